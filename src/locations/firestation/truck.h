#pragma once
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/socket.h"
#include "engine/machine/state_machine.h"

// A roller door on the side of a vehicle. The things behind the door can be reached while it is up.
class KTCFireStationCarScaleDoors : public KTInteractive {
    COMPONENT(KTCFireStationCarScaleDoors, KTInteractive)
    Ref<AudioClip> sound;
    RComponent DoorSocket;

    void CloseDoor();

    void Start() override;
    void OnPointerDown(Vector2 position) override;

  private:
    void OpenOrCloseSocket();
    void SetRolledUp(bool up, float seconds);
    bool doorisup = false;
};

// The warning lights of a vehicle, with its siren. A tap switches them.
class KTCFireStationCarLights : public KTBehaviour {
    COMPONENT(KTCFireStationCarLights, KTBehaviour)
    int clickCount = 0;  // 1: they are on; 2: on without the siren, and taps do nothing
    Ref<AudioClip> sound;

    void StartLights() { Switch(true); }
    void StopLights() { Switch(false); }
    void GoOnMissionWithAlarm() { Switch(true); }
    void GoHomeWithoutSirens();
    void Switch(bool on);

    void Start() override;

  private:
    void HandleTap() {
        if (clickCount < 2) Switch(!clickCount);
    }
    void Show(bool on);
    Routine Blink();
    OwnSound siren;
};

// The fire truck or the ambulance, with all that a mission needs of it.
class KTCFireStationFireAmbulanceTruck : public KTBehaviour {
    COMPONENT(KTCFireStationFireAmbulanceTruck, KTBehaviour)
    Ref<Transform> line;                  // parent of the hose, or of the oxygen mask
    List<Ref<KTSocket>> charSockets;      // its seats
    List<Ref<KTSocket>> discardSocket;    // closed by Discard, until the next drive ends
    Ref<Transform> lights;                // with a state machine, or with KTCFireStationCarLights
    List<Ref<StateMachineFSM>> doorsFsm;  // its doors, which are of three kinds
    List<Ref<KTEClickObjectAnimation>> door1;
    List<Ref<KTCFireStationCarScaleDoors>> door2;
    Ref<Transform> mud;  // with the splashes below it

    void PlaceAt(float x);  // x: units from its parking place; the wheels turn, too
    void SetLight(bool on);
    void CloseDoors();
    void Discard();
    void Unlock();
    void ShowMud(bool on = true);
    void HideMud() { ShowMud(false); }
    bool HasMud() const;
    void ShowLine();   // only while the vehicle's room is shown
    void ResetLine();  // back to the vehicle, unless somebody wears the oxygen mask
    bool HasPassenger(KTDraggableObject* person) const;

    void Start() override;
    void OnRoomShownOrHidden(bool) override { ShowLine(); }

  private:
    void SwingDoorsShut();
};
