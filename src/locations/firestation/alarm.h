#pragma once
#include "behaviours/animation/frame_animation.h"
#include "core/objects/socket.h"

// A loud sound of the alarm. Up to four buttons switch it on and off, and other scripts can do the same.
class AlarmLoop : public KTBehaviour {
    COMPONENT(AlarmLoop, KTBehaviour)
    RComponent alarmButton1, alarmButton2, alarmButton3, alarmButton4;
    Ref<AudioClip> sound;
    bool isOn = false;

    virtual void SetSound(bool on);

    void WhenLoaded() override;

  protected:
    AlarmLoop() = default;

  private:
    void AlarmButton_OnPointerDown() { SetSound(!isOn); }
    OwnSound ringing;
};

// The loudspeaker of the station. It trembles while it sounds.
class KTCFireStationSpeakerSound : public AlarmLoop {
    COMPONENT(KTCFireStationSpeakerSound, AlarmLoop)
    RComponent RAnim;
    Ref<KTEObjectAnimation> anim;

    void SetSpeaker(bool on) { SetSound(on); }
    void SetSound(bool on) override;
};

// The alarm of the station. Four buttons switch it, and a mission starts it: then lamps flash, bells ring, the crew in
// the beds wakes up, and the button that starts a mission throbs.
class KTCFireStationAllAlarmButton : public KTBehaviour {
    COMPONENT(KTCFireStationAllAlarmButton, KTBehaviour)
    RComponent alarmButton1, alarmButton2, alarmButton3, alarmButton4;
    List<RComponent> Beds, alarmAnims;
    List<RGameObject> switchOn, switchOff;  // shown while the alarm is on, and while it is off
    List<RGameObject> lightsOn;             // lamps that flash during the alarm
    bool isOn = false;
    RGameObject letGoToMssionButton;

    void StartAlarm() { Switch(true, this); }
    void StopAlarm() { Switch(false, this); }

    void WhenLoaded() override;

  private:
    void ListenToButtons();
    void AlarmButton_OnPointerDown(Object* sender) { Switch(!isOn, As<Component>(sender)); }
    void Switch(bool on, Component* button);
    void ShowAlarm();
    void HandleRecieve() { UpdateSleepers(); }
    void HandleRemove(KTDraggableObject* sleeper);
    void UpdateSleepers();
    Routine Flash();
    Routine Throb();
    RoutineHandle flashing;  // during an alarm
};
