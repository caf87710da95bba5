/*
 * Runs three independent picture effects that a tap sets off: a light show, a recolouring and
 * dancing columns. The light show and the columns run as routines that loop without an end of
 * their own, so each has a Stop that ends them and puts the pictures into a known state. The
 * recolouring is finished within the tap itself and carries only its palette and last index over
 * to the next one. In Start each component drops null entries from its lists, and the later loops
 * rely on that when they use the entries unchecked.
 */
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/utilities.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// Lights and colours that a tap starts or changes.
namespace {

// A row of lamps. Every tap starts the next style of light show.
class KTCMallLightAnimation : public KTInteractive {
    COMPONENT(KTCMallLightAnimation, KTInteractive)
    enum class Style : int32_t { Sequence, EachSecond, Fade, FadeEachSecond, SequenceFast };
    // Must equal the number of values in Style: the step to the next style, the random choice and
    // the check in SetStyle all depend on it.
    static constexpr int StylesCount = 5;

    List<Ref<SpriteRenderer>> items;
    Style style{};
    // With these defaults Sequence lights each lamp for 0.4 s, EachSecond holds each half for 0.8
    // s, and SequenceFast takes 0.12 s a lamp with a 0.4 s pause after each round. The fading
    // styles turn after 1 s, halfway through a fade of 2 s.
    float switchDelay = 0.4f, fadeSwitchDelay = 1, fadeDuration = 2;  // seconds
    bool isPlaying = false, playAtStart = false, playRandomAtStart = false;

    void Start() override {
        std::erase(items, nullptr);
        if (playRandomAtStart) style = Style(Random::Index(StylesCount));
        if (playAtStart) Play();
    }

    void OnPointerDown(Vector2) override {
        // The step comes before the show, so a tap never repeats the present style: from Sequence
        // (0) it goes to EachSecond (1), and from SequenceFast (4) back to 0. Play on its own, as
        // in Start, shows the stored style.
        style = Style((int(style) + 1) % StylesCount);
        Play();
    }

    void Play() {
        // The routine of the last show would otherwise go on switching the same lamps.
        Stop();
        isPlaying = true;
        bool fades = style == Style::Fade || style == Style::FadeEachSecond;
        // Fading styles work through alpha, so their lamps start transparent but enabled. The
        // others switch lamps on and off, so they start hidden, and opaque again in case a fade
        // was cut short.
        SetAllAlpha(fades ? 0 : 1);
        SetAllEnable(fades);
        StartRoutine(PlayStyle());
    }

    void Stop() {
        StopAllRoutines();
        isPlaying = false;
        // No routine waits for the fades, so stopping the routines isn't enough to end them.
        for (auto& lamp : items) Tween::Stop(lamp, TweenKind::Color);
        SetAllEnable(false);
    }

    void SetAllEnable(bool on) {
        for (auto& lamp : items) SetPictureShown(lamp, on);
    }

    void SetAllAlpha(int alpha) {  // 0 is transparent; 1 and more, as 255, is opaque
        for (auto& lamp : items) lamp->SetAlpha(alpha > 0 ? 1 : 0);
    }

    void SetStyle(int newStyle) {  // does nothing if there is no such style
        // A running show keeps its style until the next Play. A tap moves on first: after
        // SetStyle(2) it shows style 3.
        if (newStyle >= 0 && newStyle < StylesCount) style = Style(newStyle);
    }

  private:
    Routine PlayStyle() {
        switch (style) {
            case Style::Sequence: return LightOneByOne(switchDelay, 0);
            case Style::SequenceFast: return LightOneByOne(0.3f * switchDelay, switchDelay);
            case Style::EachSecond: return Alternate();
            case Style::Fade: return FadeTogether();
            default: return FadeAlternately();
        }
    }

    Routine LightOneByOne(float seconds, float pause) {
        for (;;) {
            for (auto& lamp : items) {
                SetPictureShown(lamp, true);
                co_await Seconds(seconds);
                lamp->SetEnabled(false);
            }
            co_await Seconds(pause);
        }
    }

    Routine Alternate() {  // every second lamp is lit, and then the lamps between them
        for (bool areFirstLit = true;; areFirstLit = !areFirstLit) {
            for (size_t i = 0; i < items.size(); ++i) SetPictureShown(items[i], (i % 2 == 0) == areFirstLit);
            co_await Seconds(2 * switchDelay);
        }
    }

    Routine FadeAlternately() {
        for (bool areFirstLit = true;; areFirstLit = !areFirstLit) {
            // All lamps start transparent, so in the first turn the odd ones have nothing to fade
            // and only the even ones appear.
            for (size_t i = 0; i < items.size(); ++i) Fade(items[i], (i % 2 == 0) == areFirstLit);
            co_await Seconds(fadeSwitchDelay);
        }
    }

    Routine FadeTogether() {
        for (bool areLit = true;; areLit = !areLit) {
            for (auto& lamp : items) Fade(lamp, areLit);
            co_await Seconds(fadeSwitchDelay);
        }
    }

    void Fade(const Ref<SpriteRenderer>& lamp, bool in) { Tween::FadeTo(lamp, in, fadeDuration).Ease(Ease::Linear); }
};
DESCRIBE(KTCMallLightAnimation, items, style, switchDelay, fadeSwitchDelay, fadeDuration, isPlaying, playAtStart,
         playRandomAtStart)
    .NotSaved();
METHODS(KTCMallLightAnimation, Play, Stop, SetAllEnable, SetAllAlpha, SetStyle);

// Every tap gives things new colours from a palette.
class KTCMallChangeColor : public KTInteractive {
    COMPONENT(KTCMallChangeColor, KTInteractive)
    enum class Mode : int32_t { Sequence, Shuffle, Random, UniqueRandom, CommonRandom };

    List<Ref<SpriteRenderer>> item;
    List<Color> color;
    Mode mode{};
    bool addItemsColor = false, addToBeggining = false;  // the things' own colours belong to the palette
    bool uniqueColors = false;                           // each colour only once
    bool sameColorForChilds = false;
    int index = 0;  // of the last colour that was used

    void Start() override {
        std::erase(item, nullptr);
        if (!addItemsColor) return;
        List<Color> ownColors;
        for (auto& thing : item) {
            // The end iterator means "not in the palette", so without uniqueColors every thing's
            // colour is added.
            auto paletteColor = uniqueColors ? std::ranges::find(color, thing->GetColor()) : color.end();
            if (paletteColor == color.end())
                ownColors.push_back(thing->GetColor());
            else
                std::swap(*paletteColor, color.front());  // the palette begins with a colour that is seen
        }
        // Added only after the loop, so the search above sees just the palette's original colours.
        color.insert(addToBeggining ? color.begin() : color.end(), ownColors.begin(), ownColors.end());
    }

    void OnPointerDown(Vector2) override {
        if (color.empty()) return;
        if (mode == Mode::UniqueRandom) {
            PaintWithUniqueColors();
            return;
        }
        if (mode == Mode::Shuffle) KTUtilities::Shuffle(color);
        // Drawn once before the loop, so that CommonRandom gives all things the same colour.
        int commonIndex = ::Random::Index(int(color.size()));
        for (size_t i = 0; i < item.size(); ++i) {
            // In Sequence each thing moves the index on, also across taps: with three colours, two
            // things and index 0, the first tap uses colours 1 and 2, the next 0 and 1.
            index = ColorOf(i, commonIndex);
            Paint(item[i], color[index]);
        }
    }

  private:
    int ColorOf(size_t thing, int commonIndex) const {
        int count = int(color.size());
        switch (mode) {
            case Mode::Sequence: return Wrap(index + 1, count);
            case Mode::Shuffle: return Wrap(int(thing), count);
            case Mode::Random: return ::Random::Index(count);
            default: return commonIndex;
        }
    }

    void PaintWithUniqueColors() {
        // Used colours are removed from a copy, so the palette is whole again at the next tap. If
        // there are more things than colours, the last things keep the colours they have.
        List<Color> colorsLeft = color;
        for (auto& thing : item) {
            if (colorsLeft.empty()) return;
            index = OtherColor(colorsLeft, thing->GetColor());
            Paint(thing, colorsLeft[index]);
            colorsLeft.erase(colorsLeft.begin() + index);
        }
    }

    // The index of a random colour that differs from the present one, if there is any.
    static int OtherColor(const List<Color>& list, Color present) {
        int count = int(list.size());
        // The list must not be empty. The search runs on from a random start and wraps: with three
        // colours, start 2 and the present colour there, it returns 0. If all equal the present
        // one, the start is returned.
        int start = ::Random::Index(count);
        for (int i = 0; i < count; ++i)
            if (list[Wrap(start + i, count)] != present) return Wrap(start + i, count);
        return start;
    }

    void Paint(const Ref<SpriteRenderer>& picture, Color newColor) const {
        picture->SetColor(newColor);
        if (!sameColorForChilds) return;
        for (auto* part : picture->gameObject->AllWithin<SpriteRenderer>()) part->SetColor(newColor);
    }
};
DESCRIBE(KTCMallChangeColor, item, color, mode, addItemsColor, addToBeggining, uniqueColors, sameColorForChilds, index)
    .NotSaved();

// Columns that rise and fall as if they heard music, for a while after a tap.
class KTCMallWaveEffect : public KTInteractive {
    COMPONENT(KTCMallWaveEffect, KTInteractive)
    struct Column {
        RECORD(Column)
        List<Ref<GameObject>> rows;  // from the top down
    };
    List<Column> columns;
    float duration = 10, delay = 0.1f;  // seconds: of the dance, and of each step

    void Start() override {
        for (auto& column : columns) std::erase(column.rows, nullptr);
    }

    void BeforeSave() override {
        if (isPlaying) Stop();  // a save would keep rows hidden
    }

    void OnPointerDown(Vector2) override {
        // A second tap during the dance is ignored, or two routines would move the same column.
        if (isPlaying) return;
        isPlaying = true;
        for (auto& column : columns) {
            if (column.rows.empty()) continue;
            column.rows.front()->SetActive(true);
            StartRoutine(Dance(column.rows));
        }
        After(duration, &Self::Stop);
    }

  private:
    Routine Dance(List<Ref<GameObject>> rows) {
        // Would wrap around for an empty column, which is why the caller skips those.
        size_t last = rows.size() - 1;
        for (size_t row = std::min<size_t>(1, last);;) {
            co_await Seconds(delay);
            bool rises = Random::Value() <= 0.5f;
            rows[row]->SetActive(rises);
            // The step goes up after showing a row and down after hiding one, and stays within the
            // column. From row 1 a fall hides row 1 and goes to 2; a rise then shows row 2 and
            // returns to 1. The maximum keeps the unsigned index from going below 0.
            row = rises ? std::max<size_t>(row, 1) - 1 : std::min(row + 1, last);
        }
    }

    void Stop() {
        StopAllRoutines();
        isPlaying = false;
        for (auto& column : columns)
            for (auto& row : column.rows) row->SetActive(true);
    }

    bool isPlaying = false;
};
DESCRIBE(KTCMallWaveEffect::Column, rows);
DESCRIBE(KTCMallWaveEffect, columns, duration, delay).NotSaved();

}  // namespace
