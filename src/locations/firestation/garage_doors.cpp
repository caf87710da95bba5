/*
 * Moves the two views of one garage door together. The inner door leads: its SetRaised also raises
 * or lowers the outer door, while the outer SetRaised never calls back, so the two cannot call
 * each other in a circle. A press on the outer button therefore goes to the inner door first and
 * reaches the outer one from there. Both sides keep their own isUp and slide for one second.
 */
#include "locations/firestation/garage_doors.h"

#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"

// The garage door, as it is seen from outside.
class KTCFireStationGarageDoorExterior : public KTBehaviour {
    COMPONENT(KTCFireStationGarageDoorExterior, KTBehaviour)
    Delegate OnDown;  // sent when the door has come down

    Ref<Transform> garageDoor;
    Ref<KTClickableObject> buttonUp;  // opens and closes the door
    Ref<GameObject> navigator;
    RComponent InteriorDoor;
    bool isUp = false;

    void WhenLoaded() override {
        if (buttonUp) Listen(buttonUp->OnPointerDown, &Self::HandleButton);
        MakeTouchable(buttonUp);
        SetShown(navigator, isUp);
    }

    void MoveUp() { SetRaised(true); }
    void MoveDown() { SetRaised(false); }
    void SetRaised(bool up) {
        isUp = up;
        SetShown(navigator, up);
        if (buttonUp) buttonUp->LockFor(1);
        // Without a door to move, OnDown is not sent either.
        if (!garageDoor) return;
        // Starts from where the door is now, so a motion that is cut short continues without a
        // jump.
        Vector3 from = garageDoor->LocalPosition();
        Vector3 to(from.x, up ? kUp : kDown, from.z);
        StopAllRoutines();
        StartRoutine(Over(1, [=, this](float part) {
            garageDoor->SetLocalPosition(Lerp(from, to, part));
            // This is also sent when the door was down already, since the slide then runs with
            // equal ends.
            if (part == 1 && !isUp) OnDown(this);
        }));
    }

  private:
    static constexpr float kDown = 3.62f, kUp = 7.72f;

    void HandleButton() {
        bool up = !isUp;
        if (auto inside = InteriorDoor.GetTarget<KTCFireStationInteriorDoor>()) {
            inside->SetRaised(up);
            // SetRaised does not touch the lever, so it is put in place here.
            inside->SetLever(up);
        }
        if (isUp != up) SetRaised(up);  // the inner door may not know this one
    }
};
DESCRIBE_WITH_UNUSED(KTCFireStationGarageDoorExterior, garageDoor, buttonUp, navigator, InteriorDoor, isUp,
                     UNUSED_FIELD(float, offset))
    .NotSaved();
METHODS(KTCFireStationGarageDoorExterior, MoveUp, MoveDown);
EVENTS(KTCFireStationGarageDoorExterior, OnDown);

DESCRIBE_WITH_UNUSED(KTCFireStationInteriorDoor, garageDoor, rNavigator, lever, DoorExterior, isUp,
                     UNUSED_FIELD(float, offset));
METHODS(KTCFireStationInteriorDoor, PointerDown, MoveUp, MoveDown, SetLever);

static constexpr float kUpInside = 5.5f;

void KTCFireStationInteriorDoor::Start() {
    if (lever) Listen(lever->OnPointerDown, &Self::PointerDown);
    MakeTouchable(lever);
    SetRaised(isUp);
    SetLever(isUp);
}

void KTCFireStationInteriorDoor::SetRaised(bool up) {
    isUp = up;
    if (auto outside = DoorExterior.GetTarget<KTCFireStationGarageDoorExterior>()) outside->SetRaised(up);
    Ref<GameObject> door = garageDoor.Target();
    // The arrow goes away as soon as the door starts to close, but on opening it waits for the end
    // of the slide. With no door to wait for, it is shown at once.
    if (!up || !door) SetShown(rNavigator, up);
    if (!door) return;
    if (lever) lever->LockFor(1);
    StopAllRoutines();
    Vector3 from = door->transform->LocalPosition();
    Vector3 to(0, up ? kUpInside : 0, 0);
    StartRoutine(Over(1, [=, this](float part) {
        constexpr float kPulled = 0.25f;  // part of the time in which only the lever moves
        // At half time the door has done (0.5 - 0.25) / 0.75, a third of its way: about 1.83 on
        // the way from 0 to 5.5. Before a quarter of the time the clamp holds it still.
        if (door) door->transform->SetLocalPosition(Lerp(from, to, Clamp01((part - kPulled) / (1 - kPulled))));
        if (part == 1) SetShown(rNavigator, isUp);
    }));
}

void KTCFireStationInteriorDoor::Open() {
    if (isUp) return;
    SetRaised(true);
    if (lever) RunAnimation(lever->Get<KTEClickObjectAnimation>(), true);
}

void KTCFireStationInteriorDoor::SetLever(bool up) {
    if (lever) PutAtStartOrEnd(lever->Get<KTEClickObjectAnimation>(), up);
}
