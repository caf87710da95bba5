#include "behaviours/toolkit/lists.h"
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
    static constexpr int StylesCount = 5;

    std::vector<Ref<SpriteRenderer>> items;
    Style style{};
    float switchDelay = 0.4f, fadeSwitchDelay = 1, fadeDuration = 2;  // seconds
    bool isPlaying = false, playAtStart = false, playRandomAtStart = false;

    void Start() override {
        if (playRandomAtStart) style = Style(Random::Below(StylesCount));
        if (playAtStart) Play();
    }

    void OnPointerDown(Vector2) override {
        style = Style((int(style) + 1) % StylesCount);
        Play();
    }

    void Play() {
        Stop();
        isPlaying = true;
        StartRoutine(PlayStyle());
    }

    void Stop() {
        StopAllRoutines();
        isPlaying = false;
        for (auto& lamp : items) Tween::Stop(lamp, TweenKind::Color);
        SetAllEnable(false);
    }

    void SetAllEnable(bool on) {
        for (auto& lamp : items) lamp->SetEnabled(on);
    }

  private:
    void SetAllAlpha(float alpha) {
        for (auto& lamp : items) {
            Color color = lamp->GetColor();
            color.a = alpha;
            lamp->SetColor(color);
        }
    }

    // Switches or fades the first lamp, the third and so on, and the lamps between them.
    void SwitchLamps(bool areFirstOn, bool areOthersOn, bool fades) {
        for (size_t i = 0; i < items.size(); ++i) {
            bool on = i % 2 == 0 ? areFirstOn : areOthersOn;
            if (fades)
                Tween::FadeTo(items[i], on, fadeDuration).Ease(Ease::Linear);
            else
                items[i]->SetEnabled(on);
        }
    }

    Routine PlayStyle() {
        bool fades = style == Style::Fade || style == Style::FadeEachSecond;
        bool isRow = style == Style::Sequence || style == Style::SequenceFast;
        SetAllAlpha(fades ? 0 : 1);
        SetAllEnable(fades);
        for (bool first = true;; first = !first) {
            if (!isRow) {
                SwitchLamps(first, style == Style::Fade ? first : !first, fades);
                co_await Seconds(fades ? fadeSwitchDelay : 2 * switchDelay);
                continue;
            }
            for (auto& lamp : items) {
                lamp->SetEnabled(true);
                co_await Seconds(style == Style::SequenceFast ? 0.3f * switchDelay : switchDelay);
                lamp->SetEnabled(false);
            }
            co_await Seconds(style == Style::SequenceFast ? switchDelay : 0);
        }
    }
};
ENUM(KTCMallLightAnimation::Style, Sequence, EachSecond, Fade, FadeEachSecond, SequenceFast)
DESCRIBE(KTCMallLightAnimation, items, style, switchDelay, fadeSwitchDelay, fadeDuration, isPlaying, playAtStart,
         playRandomAtStart)
    .NotSaved();

// Every tap gives things new colours from a palette.
class KTCMallChangeColor : public KTInteractive {
    COMPONENT(KTCMallChangeColor, KTInteractive)
    enum class Mode : int32_t { Sequence, Shuffle, Random, UniqueRandom, CommonRandom };

    std::vector<Ref<SpriteRenderer>> item;
    std::vector<Color> color;
    Mode mode{};
    bool addItemsColor = false, addToBeggining = false;  // the things' own colours belong to the palette
    bool uniqueColors = false;                           // each colour only once
    bool sameColorForChilds = false;
    int index = 0;  // of the last colour that was used

    void Start() override {
        if (!addItemsColor) return;
        std::vector<Color> ownColors;
        for (auto& thing : item)
            if (!uniqueColors || !IsListed(color, thing->GetColor())) ownColors.push_back(thing->GetColor());
        color.insert(addToBeggining ? color.begin() : color.end(), ownColors.begin(), ownColors.end());
    }

    void OnPointerDown(Vector2) override {
        if (color.empty()) return;
        if (mode == Mode::UniqueRandom) {
            PaintWithUniqueColors();
            return;
        }
        if (mode == Mode::Shuffle) KTUtilities::Shuffle(color);
        int count = int(color.size());
        int commonIndex = ::Random::Below(count);
        for (size_t i = 0; i < item.size(); ++i) {
            if (mode == Mode::Sequence) index = (index + 1) % count;
            if (mode == Mode::Shuffle) index = int(i) % count;
            if (mode == Mode::Random) index = ::Random::Below(count);
            if (mode == Mode::CommonRandom) index = commonIndex;
            Paint(item[i], color[index]);
        }
    }

  private:
    void PaintWithUniqueColors() {
        std::vector<Color> colorsLeft = color;
        for (auto& thing : item) {
            if (colorsLeft.empty()) return;
            index = OtherColor(colorsLeft, thing->GetColor());
            Paint(thing, colorsLeft[index]);
            colorsLeft.erase(colorsLeft.begin() + index);
        }
    }

    // The index of a random colour that differs from the present one, if there is any.
    static int OtherColor(const std::vector<Color>& list, Color present) {
        int count = int(list.size());
        int start = ::Random::Below(count);
        for (int i = 0; i < count; ++i)
            if (list[(start + i) % count] != present) return (start + i) % count;
        return start;
    }

    void Paint(const Ref<SpriteRenderer>& picture, Color newColor) const {
        picture->SetColor(newColor);
        if (!sameColorForChilds) return;
        for (auto* part : picture->gameObject->AllBelow<SpriteRenderer>()) part->SetColor(newColor);
    }
};
ENUM(KTCMallChangeColor::Mode, Sequence, Shuffle, Random, UniqueRandom, CommonRandom)
DESCRIBE(KTCMallChangeColor, item, color, mode, addItemsColor, addToBeggining, uniqueColors, sameColorForChilds, index)
    .NotSaved();

// Columns that rise and fall as if they heard music, for a while after a tap.
class KTCMallWaveEffect : public KTInteractive {
    COMPONENT(KTCMallWaveEffect, KTInteractive)
    struct Column {
        RECORD(Column)
        std::vector<Ref<GameObject>> rows;  // from the top down
    };
    std::vector<Column> columns;
    float duration = 10, delay = 0.1f;  // seconds: of the dance, and of each step

    void Start() override { Stop(); }  // saved rooms keep rows hidden
    void OnPointerDown(Vector2) override {
        if (isPlaying) return;
        isPlaying = true;
        for (auto& column : columns)
            if (!column.rows.empty()) StartRoutine(Dance(column.rows));
        After(duration, &Self::Stop);
    }

  private:
    Routine Dance(std::vector<Ref<GameObject>> rows) {
        size_t last = rows.size() - 1;
        for (size_t row = std::min<size_t>(1, last);;) {
            co_await Seconds(delay);
            bool rises = Random::Value() <= 0.5f;
            rows[row]->SetActive(rises);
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
