#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "behaviours/town/season.h"
#include "engine/animate/tween.h"

// Props of the daycare that react to a tap.
namespace {

// A roller blind. At local y = 0 it is down. Then nobody can see or touch the things behind it.
class KTCDaycareCurtain : public SwitchedProp {
    COMPONENT(KTCDaycareCurtain, SwitchedProp)
    Ref<GameObject> curtain;
    Ref<BoxCollider2D> down;  // takes the taps while the blind is down
    Ref<AudioClip> curtainSoundUp, curtainSoundDown;
    float height = 2.5f;  // how far the blind rises

    void Start() override {
        Listen(down->Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);  // the lowered blind takes taps, too
        isOn = curtain->transform->LocalPosition().y > height / 2;                // as it was saved
        Super::Start();
    }

  private:
    void Switch(bool up) override {
        Super::Switch(up);
        down->SetEnabled(!up);
        Tween::MoveTo(curtain, OnlyY(up ? height : 0), 0.2f).Local().Ease(Ease::Linear);
    }

    void HandleTap() override {
        PlaySoundHere(isOn ? curtainSoundDown : curtainSoundUp);
        Super::HandleTap();
    }
};
DESCRIBE(KTCDaycareCurtain, curtain, down, curtainSoundUp, curtainSoundDown, height)
.NotSaved();

// A fan on the ceiling.
class KTCDaycareFann : public SwitchedProp {
    COMPONENT(KTCDaycareFann, SwitchedProp)
    Ref<GameObject> go;  // the blades

    void Switch(bool on) override {
        Super::Switch(on);
        if (on && !turning) turning = StartRoutine(Rotate());
    }

  private:
    Routine Rotate() {
        constexpr float kSpeed = 300;  // degrees a second
        for (; isOn; co_await NextFrame())
            go->transform->SetLocalEuler(go->transform->LocalEuler() + Vector3(0, 0, kSpeed * Time::Delta()));
    }

    RoutineHandle turning;
};
DESCRIBE(KTCDaycareFann, go, isOn)
.Content({"go"});

// The wind of a fan. A tap on the fan switches its wind, too.
class KTCDaycareFannParticleSystem : public SwitchedProp {
    COMPONENT(KTCDaycareFannParticleSystem, SwitchedProp)
    Ref<KTEInstantiateParticleSystem> sys;

    void Start() override {
        whileOn.effect = sys;
        Super::Start();
    }
};
DESCRIBE(KTCDaycareFannParticleSystem, sys, isOn)
.Content({"sys"});

class KTCDaycareWatherDispenser : public SwitchedProp {
    COMPONENT(KTCDaycareWatherDispenser, SwitchedProp)
    Ref<GameObject> water;

    void Start() override {
        whileOn.seen = water;
        Super::Start();
    }
};
DESCRIBE(KTCDaycareWatherDispenser, water)
.NotSaved();

// A painted hand. Every tap gives it the next colour.
class KTCDaycareHandColor : public TapCycle {
    COMPONENT(KTCDaycareHandColor, TapCycle)
    std::vector<Color> list;

    void Start() override {  // as it was saved
        current = IndexOf(list, Get<SpriteRenderer>()->GetColor(), current);
        Super::Start();
    }

  private:
    int& Current() override { return current; }
    int Count() const override { return int(list.size()); }
    void Show(int number) override { Get<SpriteRenderer>()->SetColor(list.at(size_t(number))); }
    int current = 0;
};
DESCRIBE(KTCDaycareHandColor, list)
.NotSaved();

// The base of props that only make a sound. Every tap plays it from the start.
class Sounding : public KTInteractive {
    COMPONENT(Sounding, KTInteractive)
    void Start() override { own = KeepSound(Sound()); }
    void OnPointerDown(Object*, Vector2) override { own.Play(); }

  protected:
    Sounding() = default;
    virtual Ref<AudioClip> Sound() const = 0;

  private:
    OwnSound own;
};
DESCRIBE(Sounding);

class KTCDaycareGlassSound : public Sounding {
    COMPONENT(KTCDaycareGlassSound, Sounding)
    Ref<AudioClip> glassSound;
    Ref<AudioClip> Sound() const override { return glassSound; }
};
DESCRIBE(KTCDaycareGlassSound, glassSound)
.NotSaved();

class KTCDaycareToiletSound : public Sounding {
    COMPONENT(KTCDaycareToiletSound, Sounding)
    Ref<AudioClip> sound;
    Ref<AudioClip> Sound() const override { return sound; }
};
DESCRIBE(KTCDaycareToiletSound, sound);

class KTCDaycareEntranceHandSound : public Sounding {
    COMPONENT(KTCDaycareEntranceHandSound, Sounding)
    Ref<AudioClip> sound;
    Ref<AudioClip> Sound() const override { return sound; }
};
DESCRIBE(KTCDaycareEntranceHandSound, sound)
.NotSaved();

// The wheel of a box that shows the season. Each tap turns it to the next season, here and in all rooms. Open shutters
// close while the season changes.
class KTCDaycareSeasonSelector : public ShowsSeason {
    COMPONENT(KTCDaycareSeasonSelector, ShowsSeason)
    Ref<AudioClip> sound;
    std::vector<Ref<GameObject>> lists;  // more things to show, one for each season
    RGameObject door;                    // the shutters, which are shut in their first picture
    std::vector<Ref<GameObject>> seasons;
    int selectedSeason = 0;
    RGameObject wheel;

    void Start() override { turning.signs.sound = LoopSound(sound); }
    void WhenLoaded() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
        ChangeEverywhere(selectedSeason);
    }

  protected:
    void ShowSeason(int season) override {
        selectedSeason = season;
        ShowOnly(seasons, season);
        ShowOnly(lists, season);
        if (!turning) wheel.Target()->transform->SetLocalEuler({0, 0, Angle()});
    }

  private:
    float Angle() const { return 90.f * float(selectedSeason); }
    Ref<KTEClickObjectAnimation> Door() const { return door.Target()->Get<KTEClickObjectAnimation>(); }
    void HandleTap() {
        constexpr float kTurns = 1;  // seconds
        if (turning) return;
        needOpen = !Door()->objects.at(0)->ActiveSelf();
        if (needOpen) Door()->PlayAnimation();
        Tween::RotateTo(wheel.Target(), Angle() + 90, kTurns).Local().Ease(Ease::Linear);
        turning.Begin(this, kTurns, &Self::Next0);
    }

    void Next0() {
        Tween::Stop(wheel.Target());
        ChangeEverywhere((selectedSeason + 1) % int(seasons.size()));
        if (needOpen) Door()->isPlaying ? PutAtEnd(Door()) : Door()->PlayAnimation();
    }

    Work turning;
    bool needOpen = false;
};
DESCRIBE(KTCDaycareSeasonSelector, sound, lists, door, seasons, selectedSeason, wheel);

}  // namespace
