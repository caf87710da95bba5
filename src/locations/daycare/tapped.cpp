#include "behaviours/generic/lists.h"
#include "behaviours/generic/put_at_end.h"
#include "behaviours/generic/season.h"
#include "behaviours/generic/switched_prop.h"
#include "behaviours/generic/work.h"
#include "engine/animate/tween.h"

// What answers a tap in the daycare.
namespace {

// A roller blind, which is down where its parent stands. Then it covers what is behind it, also for fingers.
class KTCDaycareCurtain : public SwitchedProp {
    COMPONENT(KTCDaycareCurtain, SwitchedProp)
    Ref<GameObject> curtain;
    Ref<BoxCollider2D> down;  // is there while it is down
    Ref<AudioClip> curtainSoundUp, curtainSoundDown;
    float height = 2.5f;  // that it rises

    void Start() override {
        Listen(down->Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);  // or the window, where it is up
        isOn = curtain->transform->LocalPosition().y > height / 2;                // as it was left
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

// The wind of a fan, which is tapped together with it.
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

// A painted hand, in another colour after every tap.
class KTCDaycareHandColor : public TapCycle {
    COMPONENT(KTCDaycareHandColor, TapCycle)
    std::vector<Color> list;

    void Start() override {  // as it was left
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

// The base of what only makes its sound, from the start with every tap.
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

// A wheel behind a window: each tap turns it on to the next season, here and in all rooms that show it. A door that is
// open closes for that time.
class KTCDaycareSeasonSelector : public ShowsSeason {
    COMPONENT(KTCDaycareSeasonSelector, ShowsSeason)
    Ref<AudioClip> sound;
    std::vector<Ref<GameObject>> lists;  // what belongs to a season beside its picture
    RGameObject door;                    // shut in its first picture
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
        if (needOpen) Door()->isPlaying ? PutAtEnd(Door(), true) : Door()->PlayAnimation();
    }
    Work turning;
    bool needOpen = false;
};
DESCRIBE(KTCDaycareSeasonSelector, sound, lists, door, seasons, selectedSeason, wheel);

}  // namespace
