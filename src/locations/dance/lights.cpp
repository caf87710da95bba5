#include "behaviours/play/disc.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/play_clip.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/game/utilities.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/dance/music.h"

// All that shines, blinks and smokes around a catwalk.
namespace {

constexpr float kBlink = 0.5f;  // seconds

template <class F>
void EachPicture(const RGameObject& top, F&& paint) {
    if (top.IsAssigned())
        for (auto* picture : top.Target()->AllWithin<SpriteRenderer>(Inactive::Include)) paint(picture);
}

// One of several coloured buttons. All stage lights take the colour of the one that was pressed last.
class KTCFashionShowLightColorChanger : public KTInteractive {
    COMPONENT(KTCFashionShowLightColorChanger, KTInteractive)
    RGameObject lights;
    Color colorToChange;
    RGameObject buttons, ownButton;  // pictures of all buttons that aren't pressed; the one of this button
    Ref<AudioClip> clickSound;
    List<RGameObject> reflectorLights;

    void OnPointerDown(Vector2) override { ChangeColor(); }
    void ChangeColor() {
        auto paint = [this](SpriteRenderer* light) { light->SetColor(colorToChange); };
        EachPicture(lights, paint);
        for (auto& reflector : reflectorLights)
            if (auto picture = GetFrom<SpriteRenderer>(reflector.Target())) paint(picture);
        EachPicture(buttons,
                    [this](SpriteRenderer* button) { button->SetEnabled(button->gameObject != ownButton.Target()); });
        PlaySoundHere(clickSound);
    }
};
DESCRIBE(KTCFashionShowLightColorChanger, lights, colorToChange, buttons, ownButton, clickSound, reflectorLights);
METHODS(KTCFashionShowLightColorChanger, ChangeColor);

// A disc jockey's deck. The stage lights take the colour of the disc's light, which also decides how fast the sliders
// move.
class KTCFashionShowCdSocketChangeLights : public MusicPlace {
    COMPONENT(KTCFashionShowCdSocketChangeLights, MusicPlace)
    struct DJButtons {
        RECORD(DJButtons)
        RGameObject rButton;
        Vector2 limits;  // least and greatest x of the slider
    };
    Ref<KTCFashionShowLightColorChanger> red, green, blue;
    List<Effect> particles;
    List<RGameObject> speakers;
    List<DJButtons> buttonList;

    void OnReceivedObject(KTDraggableObject* disc) override {
        disc->SetLocalPosition({});  // in the middle, wherever it was dropped
        Super::OnReceivedObject(disc);
    }

  protected:
    void StartMusic(const KTDraggableObject* disc) override {
        using enum MusicDisc::Light;
        Ref<KTCFashionShowLightColorChanger> lights;
        auto light = MusicDisc::LightOf(disc, {{"red", Red}, {"green", Green}, {"blue", Blue}});
        if (light == Red) {
            lights = red;
            pace = 0.3f;
        } else if (light == Green) {
            lights = green;
            pace = 0.2f;
        } else if (light == Blue) {
            lights = blue;
            pace = 0.15f;
        }
        if (lights && !KTSocket::isQuiet) lights->ChangeColor();  // not after a restart
        SetPartyOn(true);
        StartRoutine(MoveSliders());
    }

    void StopMusic() override {
        StopAllRoutines();
        SetPartyOn(false);
    }

  private:
    void SetPartyOn(bool on) {
        for (auto& effect : particles) effect.PlayOrStop(on);
        for (auto& speaker : speakers) RunOrReset(GetFrom<FrameAnimation>(speaker.Target()), on);
    }

    Routine MoveSliders() {
        for (;; toFirst = !toFirst) {
            for (auto& [slider, limits] : buttonList) {
                if (!slider.IsAssigned()) continue;
                float x = slider.Target()->transform->LocalPosition().x;
                float newX = Random::Range(x, toFirst ? limits.x : limits.y);
                Tween::MoveTo(slider.Target(), OnlyX(newX), pace).Ease(Ease::Linear).Local();
            }
            co_await Seconds(pace);
        }
    }

    float pace = 0.3f;    // seconds of a slider's move; a disc of another colour doesn't change it
    bool toFirst = true;  // the sliders move towards the first of their limits
};
DESCRIBE(KTCFashionShowCdSocketChangeLights::DJButtons, rButton, limits);
DESCRIBE(KTCFashionShowCdSocketChangeLights, red, green, blue, particles, speakers, buttonList);

// The base of strings of bulbs. Each tap starts the next light show. After the last show a tap turns the bulbs off.
class LightString : public KTInteractive {
    COMPONENT(LightString, KTInteractive)
    bool staysAsLeft = false;  // after a restart; a lit string begins with its first show

    void WhenLoaded() override {
        if (!staysAsLeft || show != Dark) return;  // after a pause the show goes on
        auto bulbs = transform->Children();
        bool wasLit = std::ranges::any_of(bulbs, [](auto* bulb) { return bulb->gameObject->ActiveSelf(); });
        PlayShow(Dark);
        if (wasLit) PlayShow(Fill);
    }

    void OnPointerDown(Vector2) override { PlayShow((show + 1) % (showCount + 1)); }

  protected:
    LightString() = default;
    float blinkSeconds = kBlink;
    int showCount = 2;      // it has this many of the three light shows
    bool goesDark = false;  // before its first show, too

  private:
    enum Show { Dark, Fill, Chase, Alternate };

    void PlayShow(int number) {
        StopAllRoutines();
        show = number;
        if (show != Fill || goesDark) LightBulbs([](int) { return false; });
        if (show != Dark) StartRoutine(YPlay());
    }

    template <class F>
    void LightBulbs(F&& isOn) const {
        for (int i = 0; i < NumOfChilds(); ++i) transform->Child(i)->gameObject->SetActive(isOn(i));
    }

    Routine YPlay() {
        int count = std::max(NumOfChilds() + (show == Fill), 1);  // all stay lit, or dark, for one more step
        for (int beat = 0;; ++beat) {
            int bulb = Wrap(beat, count);
            bool isFilling = beat / count % 2 == 0;  // otherwise the bulbs go out one after the other
            if (show == Fill && bulb < NumOfChilds()) transform->Child(bulb)->gameObject->SetActive(isFilling);
            if (show == Chase) LightBulbs([=](int i) { return i == bulb; });
            if (show == Alternate) LightBulbs([=](int i) { return i % 2 == beat % 2; });
            co_await Seconds(show == Alternate ? 2 * blinkSeconds : blinkSeconds);
        }
    }

    int show = Dark;
};
DESCRIBE(LightString);

// The bulbs around the entrance.
class KTCFashionShowLightsAnimEntrace : public LightString {
    COMPONENT(KTCFashionShowLightsAnimEntrace, LightString)
};
DESCRIBE(KTCFashionShowLightsAnimEntrace, staysAsLeft).NotSaved();

// The bulbs around the logo. They are faster, and have a third show.
class KTCFashionShowLogoLights : public LightString {
    COMPONENT(KTCFashionShowLogoLights, LightString)
    void Start() override {
        blinkSeconds = 0.1f;
        showCount = 3;
        goesDark = true;
    }
};
DESCRIBE(KTCFashionShowLogoLights, staysAsLeft).NotSaved();

// Lights like photographers' flashes: one after the other, in random order. A tap switches them. Model lets all flash.
class KTCFashionShowTurnOnRandomLights : public KTInteractive {
    COMPONENT(KTCFashionShowTurnOnRandomLights, KTInteractive)
    List<Ref<GameObject>> lights;
    bool staysAsLeft = false;  // after a restart and after Model; false: the lights are on then

    void Start() override {
        std::erase(lights, nullptr);
        if (staysAsLeft) isOn = std::ranges::any_of(lights, [](auto& light) { return light->ActiveSelf(); });
        SetFlashing(isOn);
    }

    void BeforeSave() override { SetFlashing(isOn); }  // or Start would think that Model's lights were switched on
    void OnPointerDown(Vector2) override { SetFlashing(!isOn); }
    void Model() {
        StopAllRoutines();
        StartRoutine(Flash());
    }

  private:
    void SetAllLit(bool on) {
        for (auto& light : lights) light->SetActive(on);
    }

    void SetFlashing(bool on) {
        isOn = on;
        StopAllRoutines();
        SetAllLit(false);
        if (on) StartRoutine(Chase());
    }

    Routine Chase() {
        int count = int(lights.size());
        if (count < 2) co_return SetAllLit(true);
        while (true) {
            lit = OtherIndex(lit, count);
            ShowOnly(lights, lit);
            co_await Seconds(kBlink);
        }
    }

    Routine Flash() {
        SetAllLit(true);
        co_await Seconds(2);
        for (int flash = 0; flash < 6; ++flash) {
            SetAllLit(flash % 2 == 1);
            co_await Seconds(kBlink);
        }
        if (isOn || staysAsLeft) After(0, [this] { SetFlashing(isOn); });
    }

    int lit = 0;  // number of the light that flashed last
    bool isOn = true;
};
DESCRIBE(KTCFashionShowTurnOnRandomLights, lights, staysAsLeft).NotSaved();
METHODS(KTCFashionShowTurnOnRandomLights, Model);

// A spotlight. A tap switches it, and a finger that moves aims it.
class KTCFashionShowReflectorRotating : public KTInteractive {
    COMPONENT(KTCFashionShowReflectorRotating, KTInteractive)
    RGameObject rotatingPart, lightt;
    bool isFlipped = false;  // it shines to the left

    void OnPointerDown(Vector2) override {
        if (auto beam = lightt.Target()) beam->SetActive(!beam->ActiveSelf());
    }
    void OnPointerDrag(Vector2 finger) override {
        if (!rotatingPart.IsAssigned()) return;
        Vector2 direction = finger - WorldPosition();
        float angle = std::atan2(direction.y, direction.x) * kDegrees;
        angle = isFlipped ? Clamp(DeltaAngle(180, angle), -45.f, 10.f) : Clamp(angle, -10.f, 45.f);
        rotatingPart.Target()->transform->SetEuler({0, 0, angle});
    }
};
DESCRIBE(KTCFashionShowReflectorRotating, rotatingPart, lightt, isFlipped).NotSaved();

// Two groups of lamps, one of three and one of four, which always take turns.
class KTCFashionShowSideLightsAnimation : public KTBehaviour {
    COMPONENT(KTCFashionShowSideLightsAnimation, KTBehaviour)
    Ref<GameObject> threelights, fourlights;

    void Start() override { Every(0.1f, kBlink, &Self::SwitchGroups); }

  private:
    void SwitchGroups() {
        isThree = !isThree;
        SetLit(threelights, isThree);
        SetLit(fourlights, !isThree);
    }

    static void SetLit(const Ref<GameObject>& group, bool on) {
        if (!group) return;
        group->SetActive(on);
        if (!on) return;
        for (auto* lamp : group->AllWithin<SpriteRenderer>()) lamp->SetEnabled(true);
    }

    bool isThree = false;
};
DESCRIBE(KTCFashionShowSideLightsAnimation, threelights, fourlights).NotSaved();

// A smoke machine, with one button for on and one for off.
class KTCFashionShowSmokeMachine : public SwitchedProp {
    COMPONENT(KTCFashionShowSmokeMachine, SwitchedProp)
    Ref<GameObject> buttonOn, buttonOff;
    Effect psInstantiate;

    void Start() override {
        whileOn = {.seen = buttonOn, .hidden = buttonOff};
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        psInstantiate.PlayOrStop(on);
    }

  protected:
    void HandleTap() override {
        Switch(!isOn);
        PlayClip(this, click, isOn ? onSound : offSound);
    }

  private:
    OwnSound click;
};
DESCRIBE(KTCFashionShowSmokeMachine, buttonOn, buttonOff, psInstantiate, onSound, offSound).NotSaved();

// A catwalk with panels. Every tap gives the panels new colours, a different one for each.
class KTCFashionShowCatwalkColorChange : public KTInteractive {
    COMPONENT(KTCFashionShowCatwalkColorChange, KTInteractive)
    List<Color> colorToChange;
    List<Ref<SpriteRenderer>> changeTargets;
    bool keepsColors = false;  // after a restart

    void Start() override {
        std::erase(changeTargets, nullptr);
        bool isColored = !changeTargets.empty() && changeTargets[0]->GetColor() != kWhite;
        if (!keepsColors || !isColored) ChangeColor();
    }

    void OnPointerDown(Vector2) override { ChangeColor(); }

  private:
    void ChangeColor() {
        KTUtilities::Shuffle(colorToChange);
        for (size_t i = 0; i < std::min(colorToChange.size(), changeTargets.size()); ++i)
            changeTargets[i]->SetColor(colorToChange[i]);
    }
};
DESCRIBE(KTCFashionShowCatwalkColorChange, colorToChange, changeTargets, keepsColors).NotSaved();
METHODS(KTCFashionShowCatwalkColorChange, ChangeColor);

}  // namespace
