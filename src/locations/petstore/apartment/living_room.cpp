#include <ctime>

#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/tween.h"
#include "engine/draw/text_mesh.h"

namespace {

// A model of four planets on sticks. A tap raises or lowers a planet. When all four are in line, the model opens.
class KTCApartmentPlanetsAllignment : public KTBehaviour {
    COMPONENT(KTCApartmentPlanetsAllignment, KTBehaviour)
    struct Planets {
        RECORD(Planets)
        RComponent clickable;
        RGameObject stick;
        bool isAligned = false;
    };
    Ref<AudioClip> allignedSound;
    Planets planets1, planets2, planets3, planets4;
    bool allAligned = false;

    void Start() override { SettleSticks(); }  // in older saves planets may hang half-way
    void WhenLoaded() override {
        for (auto* planet : AllPlanets()) {
            if (auto tapped = planet->clickable.GetTarget<KTClickableObject>())
                Listen(tapped->OnPointerDown, &Self::HandleTap);
        }
    }

  private:
    static constexpr float kUp = 0.4f;

    std::array<Planets*, 4> AllPlanets() { return {&planets1, &planets2, &planets3, &planets4}; }
    void SettleSticks() {
        for (auto* planet : AllPlanets())
            if (planet->stick.IsAssigned()) Settle(planet->stick.Target(), OnlyY(planet->isAligned ? 0 : kUp));
    }

    void HandleTap(Object* sender) {
        for (auto* planet : AllPlanets()) {
            if (planet->clickable.GetTarget<KTClickableObject>() != sender) continue;
            planet->isAligned = !planet->isAligned;
            if (auto stick = planet->stick.Target())
                Tween::MoveTo(stick, OnlyY(planet->isAligned ? 0 : kUp), 0.5f).Local();
        }
        CheckAllignment();
    }

    void CheckAllignment() {
        bool wereAligned = allAligned;
        allAligned = std::ranges::all_of(AllPlanets(), [](auto* planet) { return planet->isAligned; });
        if (allAligned == wereAligned) return;
        if (auto model = Get<KTEClickObjectAnimation>()) model->PlayAnimation();
        if (allAligned) PlaySoundHere(allignedSound);
    }
};
DESCRIBE(KTCApartmentPlanetsAllignment::Planets, clickable, stick, isAligned);
DESCRIBE(KTCApartmentPlanetsAllignment, allignedSound, planets1, planets2, planets3, planets4, allAligned);

// A lamp like a spaceship. Its small lights begin to blink a little later than the large ones shine.
class KTCApartmentSpaceshipLamp : public SwitchedProp {
    COMPONENT(KTCApartmentSpaceshipLamp, SwitchedProp)
    bool staysAsLeft = false;  // after a restart; false: it is off then

    void Start() override {
        whileOn.seen = Lights(kLargeLights);
        if (!staysAsLeft && whileOn.seen) whileOn.seen->SetActive(false);
        Super::Start();
        SetBlinking(isOn);
    }

    void Switch(bool on) override {
        Super::Switch(on);
        CancelAfter(&Self::StartBlinking);
        SetBlinking(false);
        if (on) After(3, &Self::StartBlinking);
    }

  private:
    static constexpr int kSmallLights = 0, kLargeLights = 1;  // children; they may be missing
    Ref<GameObject> Lights(int child) const {
        return transform->ChildCount() > child ? transform->Child(child)->gameObject : nullptr;
    }

    void StartBlinking() { SetBlinking(true); }
    void SetBlinking(bool on) {
        if (auto lights = Lights(kSmallLights)) lights->SetActive(on);
    }
};
DESCRIBE(KTCApartmentSpaceshipLamp, onSound, staysAsLeft).Ignores({"isOn"}).NotSaved();

// An air conditioner. While it is on, its flap is open, and its third child blows.
class KTCApartmentAirConditioning : public SwitchedProp {
    COMPONENT(KTCApartmentAirConditioning, SwitchedProp)
    Ref<AudioClip> sound;
    Ref<GameObject> openFlap;  // it is saved, and so tells after a restart whether the machine ran

    void Start() override {
        whileOn = {.seen = openFlap, .sound = LoopSound(sound)};
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        constexpr int kWind = 2;  // child
        if (transform->ChildCount() > kWind) PlayOrStop(transform->Child(kWind)->Within<ParticleSystem>(), on);
    }
};
DESCRIBE(KTCApartmentAirConditioning, sound, openFlap).Ignores({"isPlaying"}).NotSaved();

// A window or another pane, which sounds when a finger taps it.
class KTCApartmentTapOnGlass : public KTInteractive {
    COMPONENT(KTCApartmentTapOnGlass, KTInteractive)
    Ref<AudioClip> tapSound;
    void OnPointerDown(Vector2) override { PlaySoundHere(tapSound); }
};
DESCRIBE(KTCApartmentTapOnGlass, tapSound).NotSaved();

// A door. While it is open, it is drawn further in front. The things in its cupboard are in reach as long as any door
// of the cupboard is open.
class KTCApartmentSortingGroupChanger : public KTInteractive {
    COMPONENT(KTCApartmentSortingGroupChanger, KTInteractive)
    int sortingClosed = 0, sortingOpen = 0;
    Ref<GameObject> cupboard;  // may be missing

    void WhenLoaded() override {
        auto door = Get<KTEClickObjectAnimation>();
        Listen(door->onEndAnimReached, &Self::HandleMoved);
        Listen(door->onStartAnimReached, &Self::HandleMoved);
        HandleMoved();
    }

    void OnPointerDown(Vector2) override { HandleMoved(); }

  private:
    bool IsOpen() const { return Get<KTEClickObjectAnimation>()->index > 0; }
    void HandleMoved() {
        Get<SortingGroup>()->SetSortingOrder(IsOpen() ? sortingOpen : sortingClosed);
        if (!cupboard) return;
        auto doors = cupboard->AllWithin<KTCApartmentSortingGroupChanger>();
        bool isAnyOpen = std::ranges::any_of(doors, [](auto* door) { return door->IsOpen(); });
        SetBoardsEnabled(cupboard, isAnyOpen);
    }
};
DESCRIBE(KTCApartmentSortingGroupChanger, sortingClosed, sortingOpen, cupboard).NotSaved();

// A digital clock. A tap shows the time, and the next tap hides it.
class KTCApartmentDigitalClock : public SwitchedProp {
    COMPONENT(KTCApartmentDigitalClock, SwitchedProp)
    bool staysAsLeft = false;  // after a restart

    void Start() override {
        isOn = staysAsLeft && !Within<TextMesh>()->GetText().empty();
        Super::Start();
    }

    void WhenLoaded() override {  // also after a pause, which may take hours
        if (isOn) Every(0, 60, &Self::UpdateTime);
    }

    void Switch(bool on) override {
        Super::Switch(on);
        CancelAllAfter();
        if (on)
            Every(0, 60, &Self::UpdateTime);
        else
            Within<TextMesh>()->SetText("");
    }

  private:
    void UpdateTime() {
        std::time_t now = std::time(nullptr);
        char text[8];
        std::strftime(text, sizeof text, "%H : %M", std::localtime(&now));
        Within<TextMesh>()->SetText(text);
    }
};
DESCRIBE(KTCApartmentDigitalClock, staysAsLeft).Ignores({"currTime", "isOn"}).NotSaved();

}  // namespace
