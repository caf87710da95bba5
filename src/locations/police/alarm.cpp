#include "behaviours/animation/frame_animation.h"
#include "behaviours/animation/run_animation.h"
#include "behaviours/doors/door_follower.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/game/save_manager.h"
#include "core/script.h"
#include "engine/device/device.h"

// Things of the police station that ring, flash or turn.
namespace {

// 1 while the alarm is on, and 0 after that. The name is odd, but towns that were played know it.
const TownPreference kAlarmIsOn("False");

// The alarm of the first floor. After a tap its bells ring until the alarm of the station is switched off.
class KTCPoliceAlarmFirstFloor : public KTInteractive {
    COMPONENT(KTCPoliceAlarmFirstFloor, KTInteractive)
    Ref<AudioClip> bellSound, alarmSound;

    void Start() override {
        bell = LoopSound(bellSound);
        alarm = LoopSound(alarmSound);
    }

    void OnPointerDown(Vector2) override { SetRinging(true); }
    void Press() {  // also for its other scripts
        if (auto button = Get<KTClickableObject>()) button->SimulatePointerDown(WorldPosition());
    }

    void SetRinging(bool on) {
        for (auto* sound : {&bell, &alarm}) sound->SetPlaying(on);
    }

  private:
    OwnSound bell, alarm;
};
DESCRIBE(KTCPoliceAlarmFirstFloor, bellSound, alarmSound).NotSaved().Ignores({"policeAlarm"});

// The lever of the station's alarm. While the alarm is on, everything rings and flashes, and the ways out are shut.
class KTCPoliceAlarm : public DoorFollower {
    COMPONENT(KTCPoliceAlarm, DoorFollower)
    List<Ref<KTEObjectAnimation>> alarms;
    Ref<GameObject> leverOn, leverOff;
    List<RGameObject> roomNavigator;
    Ref<AudioClip> bellSound;
    RComponent alarmFirstFloor;

    void Start() override {
        bell = LoopSound(bellSound);
        if (auto lever = Door()) howl = LoopSound(lever->endSound, lever->volume);
        if (auto click = Get<KTClickableObject>()) Listen(click->OnPointerDown, &Self::HandlePulled);
        if (Preferences::GetInt(kAlarmIsOn) == 1) PutAtEnd(Door());
    }

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        auto lever = Door();
        for (int i = 0; lever && lever->IsAtEnd() && i < int(lever->twins.size()); ++i) PutAtEnd(lever->GetTwin(i));
        Super::WhenLoaded();
    }

  private:
    static constexpr size_t kLamps = 5;  // the first ones stop with the alarm; others only begin with it

    void HandlePulled() { LockFor(0.6f); }
    void Follow(bool on) override {
        bool wasOn = Preferences::GetInt(kAlarmIsOn) == 1;  // also before a restart
        Preferences::Set(kAlarmIsOn, int(on));
        hasRung = hasRung || on;
        bell.SetPlaying(on);
        auto clip = howl.Clip();
        if (on && clip)
            howl.Play(clip->Length());  // the lever itself plays it once
        else
            howl.Stop();
        if (auto upstairs = alarmFirstFloor.GetTarget<KTCPoliceAlarmFirstFloor>()) {
            if (on && !wasOn) upstairs->Press();
            if (on || wasOn) upstairs->SetRinging(on);  // without this alarm it rings as a tap has left it
        }
        for (auto& arrow : roomNavigator) SetShown(arrow, !on);
        SetShown(leverOn, on);
        SetShown(leverOff, !on);
        for (size_t i = 0; i < alarms.size(); ++i) RunOrReset(alarms[i], on || (i >= kLamps && hasRung));
    }

    TownOpening opening;
    bool hasRung = false;  // since the start of the game
    OwnSound bell;
    OwnSound howl;  // the lever's endSound, until the alarm is off
};
DESCRIBE(KTCPoliceAlarm, alarms, leverOn, leverOff, roomNavigator, bellSound, alarmFirstFloor).NotSaved();

// A siren, which howls while its lamp turns.
class KTCPoliceGardenSiren : public KTInteractive {
    COMPONENT(KTCPoliceGardenSiren, KTInteractive)
    Ref<AudioClip> sirenSound;

    void Start() override { siren = LoopSound(sirenSound); }
    void WhenLoaded() override {
        if (!siren.IsPlaying()) FollowLamp();
    }
    void OnPointerDown(Vector2) override { After(0, &Self::FollowLamp); }

  private:
    void FollowLamp() {
        auto lamp = Get<KTEClickObjectAnimation>();
        if (lamp->isPlaying) {
            siren.Play();
            return;
        }
        lamp->ResetAnimation();
        siren.Stop();
    }

    OwnSound siren;
};
DESCRIBE(KTCPoliceGardenSiren, sirenSound).NotSaved();

// A loudspeaker. Its membrane moves while it plays.
class KTCPoliceSpeaker : public SwitchedProp {
    COMPONENT(KTCPoliceSpeaker, SwitchedProp)
    Ref<AudioClip> sound;

    void Start() override {
        whileOn = {.sound = LoopSound(sound)};
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        RunOrReset(Get<KTEObjectAnimation>(), on);  // the membrane
    }
};
DESCRIBE(KTCPoliceSpeaker, sound, isOn);

// A dish that turns as long as its signal is heard.
class KTCPoliceSatellite : public KTInteractive {
    COMPONENT(KTCPoliceSatellite, KTInteractive)
    Ref<AudioClip> sound;  // the sound of the tap, unless set

    void Start() override {
        auto press = Get<KTClickableObject>();
        signal = sound || !press ? KeepSound(sound) : KeepSound(press->pointerDownSound, 0);  // it is heard already
        auto dish = Get<KTEClickObjectAnimation>();
        Listen(dish->onEndAnimReached, &Self::StopWhenSilent);
        Listen(dish->onStartAnimReached, &Self::StopWhenSilent);
    }

    void OnPointerDown(Vector2) override {
        Get<KTEClickObjectAnimation>()->loop = true;
        signal.Play();
    }

  private:
    void StopWhenSilent() {
        if (!signal.IsPlaying()) Get<KTEClickObjectAnimation>()->loop = false;
    }

    OwnSound signal;
};
DESCRIBE(KTCPoliceSatellite, sound).NotSaved();

// A notice board, which lights up when something is held in front of it.
class KTCPoliceBoardLight : public KTBehaviour {
    COMPONENT(KTCPoliceBoardLight, KTBehaviour)
    RComponent socketBoard;  // another socket; may be missing

    void Start() override { PutAtStart(LightAnimation()); }
    void WhenLoaded() override {
        for (auto* socket : gameObject->AllOwn<KTSocket>())
            Listen(socket->OnDraggableEnterOverMe, &Self::DraggableEnter);
        if (auto board = socketBoard.GetTarget<KTSocket>())
            Listen(board->OnDraggableEnterOverMe, &Self::DraggableEnter);
    }

  private:
    Ref<KTEClickObjectAnimation> LightAnimation() const { return Get<KTEClickObjectAnimation>(); }
    void DraggableEnter() {
        constexpr float kLit = 4;  // seconds
        if (LightAnimation()->index != 0 || LightAnimation()->isPlaying) return;
        LightAnimation()->PlayAnimation();
        After(kLit, &Self::StopAnimation);
    }

    void StopAnimation() {
        if (LightAnimation()->index != 0) LightAnimation()->PlayAnimation();
    }
};
DESCRIBE(KTCPoliceBoardLight, socketBoard).NotSaved();

}  // namespace
