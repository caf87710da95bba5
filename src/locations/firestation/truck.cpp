/*
 * Works the parts of a fire truck or an ambulance: roller doors, blinking lights with a siren, and
 * the vehicle, which passes commands on to its parts. A roller door reads its state from its
 * height at the start and opens the socket behind it once it is up. The lights keep their state in
 * clickCount, which decides what a tap may do. The vehicle has doors and lights of several kinds,
 * so a call such as CloseDoors addresses whichever are set. The seat class closes a rider's hands
 * and opens them when the rider goes.
 */
#include "locations/firestation/truck.h"

#include "behaviours/characters/character.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/tools/oxygen_mask.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"
#include "locations/firestation/hose.h"

DESCRIBE_WITH_UNUSED(KTCFireStationCarScaleDoors, sound, DoorSocket, UNUSED_FIELD(bool, recalcCollider));
METHODS(KTCFireStationCarScaleDoors, CloseDoor);
DESCRIBE(KTCFireStationCarLights, clickCount, sound);
METHODS(KTCFireStationCarLights, StartLights, StopLights, GoOnMissionWithAlarm, GoHomeWithoutSirens);
DESCRIBE(KTCFireStationFireAmbulanceTruck, line, charSockets, discardSocket, lights, doorsFsm, door1, door2, mud);
METHODS(KTCFireStationFireAmbulanceTruck, SetLight, CloseDoors, Discard, Unlock, HideMud, ResetLine);
// ShowMud has a default argument, which a pointer to the method would lose, so a lambda makes the
// call.
METHOD_AS(KTCFireStationFireAmbulanceTruck, ShowMud, [](KTCFireStationFireAmbulanceTruck& truck) { truck.ShowMud(); });

// ---- roller doors

static constexpr float kRolledUp = 0.2f;  // part of the door's height that stays visible, so that a finger can find it

// Takes the state from the height, then snaps to a proper end: a door found at 0.4 becomes rolled
// up at 0.2, one at 0.7 becomes shut at 1.
void KTCFireStationCarScaleDoors::Start() {
    doorisup = Scale().y < 0.5f;
    SetScale({Scale().x, doorisup ? kRolledUp : 1});
    OpenOrCloseSocket();
}

void KTCFireStationCarScaleDoors::OpenOrCloseSocket() {
    if (auto behind = DoorSocket.GetTarget<KTSocket>()) behind->SetCollider(doorisup);
}

void KTCFireStationCarScaleDoors::OnPointerDown(Vector2) {
    PlaySoundHere(sound);
    SetRolledUp(!doorisup, 1);
}

void KTCFireStationCarScaleDoors::CloseDoor() {
    if (doorisup) SetRolledUp(false, 0.2f);
}

void KTCFireStationCarScaleDoors::SetRolledUp(bool up, float seconds) {
    doorisup = up;
    LockFor(seconds);
    Tween::ScaleTo(this, OnlyY(up ? kRolledUp : 1), seconds).Ease(Ease::Linear);
    // The socket changes when the movement is over. doorisup is read at that time, so after a
    // CloseDoor during the opening, a call left from the opening can't open the socket.
    After(seconds, &Self::OpenOrCloseSocket);
}

// ---- lights

void KTCFireStationCarLights::Start() {
    siren = LoopSound(sound);
    if (auto button = Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandleTap);
    // Only 1 switches them on again; 2, the silent drive home, comes back as off.
    Switch(clickCount == 1);
}

void KTCFireStationCarLights::Switch(bool on) {
    clickCount = on;
    // Ends a Blink that still runs. Without this, two would switch the same lamps, and lamps
    // switched off would light up again.
    StopAllRoutines();
    Show(on);
    siren.SetPlaying(on);
    if (on) StartRoutine(Blink());
}

void KTCFireStationCarLights::GoHomeWithoutSirens() {
    // Switch sets clickCount to 1 and starts the siren, so both are changed after it. With 2, taps
    // are ignored until Switch is called again.
    Switch(true);
    siren.Stop();
    clickCount = 2;
}

void KTCFireStationCarLights::Show(bool on) {
    for (auto* light : gameObject->AllWithin<SpriteRenderer>()) light->SetEnabled(on);
}

Routine KTCFireStationCarLights::Blink() {
    for (bool on = true;; on = !on) {
        Show(on);
        co_await Seconds(0.5f);
    }
}

// ---- vehicle

void KTCFireStationFireAmbulanceTruck::Start() {
    for (auto& door : door1) MakeTouchable(door);
    Unlock();
}

// The angle follows from the place and not from the last step, so it can't drift: at x = 2 the
// wheels stand at -230 degrees, back at 0 they stand at 0.
void KTCFireStationFireAmbulanceTruck::PlaceAt(float x) {
    constexpr float kWheelDegreesPerUnit = 115;
    SetLocalPosition({x, 0});
    for (auto* part : transform->Children())
        if (NameContains(part->gameObject, "Wheel")) part->SetLocalEuler({0, 0, -x * kWheelDegreesPerUnit});
}

void KTCFireStationFireAmbulanceTruck::SetLight(bool on) {
    constexpr auto kBlinkEvent = "ev2", kStopEvent = "ev0";  // of the lamps' state machine
    if (!lights) return;
    if (auto machine = lights->Get<StateMachineFSM>())
        machine->SendEvent(on ? kBlinkEvent : kStopEvent);
    else if (auto blinker = lights->Get<KTCFireStationCarLights>())
        blinker->Switch(on);
}

void KTCFireStationFireAmbulanceTruck::CloseDoors() {
    constexpr auto kShutEvent = "ev0";  // of a door's state machine
    for (auto& door : doorsFsm)
        if (door) door->SendEvent(kShutEvent);
    for (auto& door : door2)
        if (door) door->CloseDoor();
    constexpr float kWait = 0.55f;  // seconds: the roller doors are down before the others swing shut
    // No tap can move these doors while they wait for SwingDoorsShut.
    for (auto& door : door1)
        if (door) door->LockFor(kWait);
    Postpone(kWait, &Self::SwingDoorsShut);
}

void KTCFireStationFireAmbulanceTruck::SwingDoorsShut() {
    for (auto& door : door1) {
        // A door at index 0 counts as shut and is left alone, since playing its animation would
        // move it.
        if (!door || door->index <= 0) continue;
        door->inverse = !door->circularPlay;  // also a door that is just opening turns back
        door->PlayAnimation();
    }
}

void KTCFireStationFireAmbulanceTruck::Discard() {
    for (auto& socket : discardSocket) {
        if (!socket) continue;
        socket->DiscardAll();
        socket->SetCollider(false);
    }
}

void KTCFireStationFireAmbulanceTruck::Unlock() {
    for (auto& socket : discardSocket) MakeTouchable(socket);
}

void KTCFireStationFireAmbulanceTruck::ShowMud(bool on) {
    if (!mud) return;
    for (auto* splash : mud->Children()) splash->gameObject->SetActive(on);
}

bool KTCFireStationFireAmbulanceTruck::HasMud() const {
    // The first splash speaks for all, as ShowMud switches them together. Without mud or splashes
    // the answer is false.
    return mud && mud->ChildCount() && mud->Child(0)->gameObject->ActiveSelf();
}

void KTCFireStationFireAmbulanceTruck::ShowLine() {
    if (!line) return;
    for (auto* drawn : line->gameObject->AllWithin<LineRenderer>()) drawn->SetEnabled(IsRoomShown());
}

void KTCFireStationFireAmbulanceTruck::ResetLine() {
    if (!line) return;
    if (auto hose = line->Within<KTCFireStationTruckHose>()) hose->GoBack();
    if (auto mask = line->Within<OxygenMask>(); mask && !mask->isEquiped) mask->GoBack();
}

bool KTCFireStationFireAmbulanceTruck::HasPassenger(KTDraggableObject* person) const {
    return std::ranges::any_of(charSockets, [&](auto& seat) { return seat && seat->Contains(person); });
}

namespace {

// A seat. After its rider has come back from the menu strip, nobody can put anything into the rider's hands.
class KTCFireStationCharPosMission : public KTResponse {
    COMPONENT(KTCFireStationCharPosMission, KTResponse)

    void OnGuestSeen(KTDraggableObject* rider) override {
        hands.Open();
        for (auto& hand : rider->Get<KTECharacterController>()->Hands()) hands.Close(hand);
    }

    void OnGuestHidden(KTDraggableObject* rider) override { OpenHands(rider); }
    void OnRemovedObject(KTDraggableObject* rider) override { OpenHands(rider); }

  private:
    void OpenHands(const KTDraggableObject* rider) {
        // Done before the test, so that the lock ends even if the rider has no character
        // controller.
        hands.Open();
        auto person = rider->Get<KTECharacterController>();
        if (!person) return;
        for (auto& hand : person->Hands()) hand->SetCollider(true);
    }

    TouchLock hands;
};
DESCRIBE(KTCFireStationCharPosMission).NotSaved();

}  // namespace
