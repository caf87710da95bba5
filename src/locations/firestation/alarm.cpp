/*
 * Keeps the sounds, lamps, bells and sleepers of an alarm in step with whether it is on. AlarmLoop
 * plays one looping sound that its buttons toggle, and the loudspeaker adds trembling and a
 * flickering front. The central alarm has its own state: buttons, StartAlarm and StopAlarm go
 * through Switch to ShowAlarm, which sets everything from isOn. Both kinds apply their current
 * state once after a load.
 */
#include "locations/firestation/alarm.h"

#include "behaviours/animation/run_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/set_shown.h"
#include "engine/object/unused_fields.h"

// The sounds of an alarm button when it is pressed.
class KTCFireStationAlarmButtonSound : public KTBehaviour {
    COMPONENT(KTCFireStationAlarmButtonSound, KTBehaviour)
    Ref<AudioClip> openingSound, closingSound;

    void PlayOpen() { PlaySoundHere(openingSound); }
    void PlayClose() { PlaySoundHere(closingSound); }
};
DESCRIBE_WITH_UNUSED(KTCFireStationAlarmButtonSound, openingSound, closingSound, UNUSED_FIELD(bool, isOn));
METHODS(KTCFireStationAlarmButtonSound, PlayOpen, PlayClose);

// A bell of the alarm.
class KTCFireStationAlarmSound : public AlarmLoop {
    COMPONENT(KTCFireStationAlarmSound, AlarmLoop)
};
DESCRIBE(KTCFireStationAlarmSound, alarmButton1, alarmButton2, alarmButton3, alarmButton4, sound, isOn);

// The front of a loudspeaker, which flickers between two pictures.
class KTCFireStationSpeakers : public KTBehaviour {
    COMPONENT(KTCFireStationSpeakers, KTBehaviour)
    Ref<Sprite> Sprite1, Sprite2;

    void StartFlickering() {
        // A second call while it flickers does nothing, so two routines can't change the picture
        // against each other.
        if (!flickering) flickering = StartRoutine(BeginFlicker());
    }

    void StopFlickering() {
        flickering.Stop();
        // The routine may be stopped while the second picture shows, so the first one is put back.
        ShowSprite(Within<SpriteRenderer>(), Sprite1);
    }

  private:
    Routine BeginFlicker() {
        // Waits before each change: Sprite2 appears after 0.1 s, Sprite1 after 0.2 s, and so on.
        // The loop has no end of its own, so StopFlickering has to stop it.
        for (bool second = true;; second = !second) {
            co_await Seconds(0.1f);
            Within<SpriteRenderer>()->SetSprite(second ? Sprite2 : Sprite1);
        }
    }

    RoutineHandle flickering;
};
DESCRIBE(KTCFireStationSpeakers, Sprite1, Sprite2).NotSaved();
METHODS(KTCFireStationSpeakers, StartFlickering, StopFlickering);

DESCRIBE(AlarmLoop);
METHODS(AlarmLoop, SetSound);
DESCRIBE(KTCFireStationSpeakerSound, alarmButton1, alarmButton2, alarmButton3, alarmButton4, RAnim, anim, sound, isOn);
METHODS(KTCFireStationSpeakerSound, SetSpeaker);
DESCRIBE(KTCFireStationAllAlarmButton, alarmButton1, alarmButton2, alarmButton3, alarmButton4, Beds, alarmAnims,
         switchOn, switchOff, lightsOn, isOn, letGoToMssionButton);
METHODS(KTCFireStationAllAlarmButton, StartAlarm, StopAlarm);

void AlarmLoop::WhenLoaded() {
    if (!ringing) ringing = LoopSound(sound);
    for (auto* button : {&alarmButton1, &alarmButton2, &alarmButton3, &alarmButton4}) {
        if (auto clickable = button->GetTarget<KTClickableObject>())
            Listen(clickable->OnPointerDown, &Self::AlarmButton_OnPointerDown);
    }
    // The call is virtual, so a loudspeaker that is on after a load also trembles and flickers.
    SetSound(isOn);
}

void AlarmLoop::SetSound(bool on) {
    isOn = on;
    ringing.SetPlaying(isOn);
}

void KTCFireStationSpeakerSound::SetSound(bool on) {
    Super::SetSound(on);
    // If RAnim leads to an animation, it takes precedence over the one in anim.
    if (auto trembling = RAnim.GetTarget<KTEObjectAnimation>()) anim = trembling;
    // Acts only on a difference, so a repeated SetSound(true) doesn't disturb an animation that
    // already plays.
    if (anim && on != anim->isPlaying) RunAnimation(anim, on);
    auto front = Within<KTCFireStationSpeakers>();
    if (!front) return;
    if (on)
        front->StartFlickering();
    else
        front->StopFlickering();
}

void KTCFireStationAllAlarmButton::ListenToButtons() {
    for (auto* button : {&alarmButton1, &alarmButton2, &alarmButton3, &alarmButton4}) {
        if (auto clickable = button->GetTarget<KTClickableObject>())
            Listen(clickable->OnPointerDown, &Self::AlarmButton_OnPointerDown);
    }
}

void KTCFireStationAllAlarmButton::WhenLoaded() {
    ListenToButtons();
    Postpone(0, &Self::ListenToButtons);  // after the bells, which the same buttons may switch
    for (auto& bed : Beds) {
        auto socket = bed.GetTarget<KTSocket>();
        if (!socket) continue;
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        Listen(socket->OnGuestSeen, &Self::HandleRecieve);
        Listen(socket->OnRemovedObject, &Self::HandleRemove);
    }
    // If an alarm was started before this point, its routines already run, and ShowAlarm would
    // only begin them again.
    if (!flashing) ShowAlarm();
}

void KTCFireStationAllAlarmButton::Switch(bool on, Component* button) {
    isOn = on;
    // The sound is looked up on whatever caused the switch. StartAlarm and StopAlarm pass the
    // alarm itself, so they are heard only if its own object has this component.
    if (auto sound = button->Get<KTCFireStationAlarmButtonSound>()) on ? sound->PlayOpen() : sound->PlayClose();
    ShowAlarm();
}

void KTCFireStationAllAlarmButton::ShowAlarm() {
    SetShown(switchOn, isOn);
    SetShown(switchOff, !isOn);
    for (auto& bell : alarmAnims) {
        auto swinging = bell.GetTarget<KTEClickObjectAnimation>();
        // A bell that already swings is left alone when the alarm is switched on again. In the
        // other cases it is started, or reset when the alarm is off.
        bool goesOn = isOn && swinging && swinging->isPlaying;
        if (!goesOn) RunOrReset(swinging, isOn);
        if (auto sound = bell.GetTarget<KTCFireStationAlarmSound>()) sound->SetSound(isOn);
    }
    UpdateSleepers();
    // Old routines end before new ones start, or two Flash routines would switch the same lamps at
    // different times.
    StopAllRoutines();
    SetShown(lightsOn, isOn);
    // Throb can be stopped at any size, so the button gets its normal scale back here.
    if (auto button = letGoToMssionButton.Target()) button->transform->SetLocalScale({1, 1, 1});
    if (!isOn) return;
    flashing = StartRoutine(Flash());
    StartRoutine(Throb());
}

Routine KTCFireStationAllAlarmButton::Flash() {
    // Half a second on and half a second off, beginning with on. Only StopAllRoutines in ShowAlarm
    // ends it.
    for (bool on = true;; on = !on) {
        SetShown(lightsOn, on);
        co_await Seconds(0.5f);
    }
}

Routine KTCFireStationAllAlarmButton::Throb() {
    while (auto button = letGoToMssionButton.Target()) {
        // The size swings between 1 and 1.25. The absolute value doubles the beat, so one throb
        // takes pi / 4, or about 0.8 seconds.
        float size = 1 + 0.25f * std::abs(std::cos(4 * Time::Now()));
        button->transform->SetLocalScale({size, size, 1});
        co_await NextFrame();
    }
}

void KTCFireStationAllAlarmButton::HandleRemove(KTDraggableObject* sleeper) {
    if (auto person = sleeper->Get<KTECharacterController>()) person->OpenCharacterEyes(false);
}

// Runs at each change of the alarm and whenever somebody comes to a bed, so a person put to bed
// during the alarm is woken at once, and otherwise gets closed eyes. Only the first child of a bed
// counts, and things that are no characters are passed over.
void KTCFireStationAllAlarmButton::UpdateSleepers() {
    for (auto& bed : Beds) {
        auto socket = bed.GetTarget<KTSocket>();
        auto guest = socket ? socket->FirstChild() : nullptr;
        auto sleeper = GetFrom<KTECharacterController>(guest);
        if (!sleeper) continue;
        if (!isOn) {
            sleeper->visualData.CloseEyes();
            continue;
        }
        sleeper->visualData.OpenEyes();
        sleeper->OpenCharacterEyes(true);
    }
}
