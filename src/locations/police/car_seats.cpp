#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "core/basics/touch_lock.h"
#include "engine/object/unused_fields.h"

namespace {

// The seats of the police car: two behind each door. The second one can be taken only after the first one, and only
// while the door is open.
class KTCPoliceCarDoors : public KTBehaviour {
    COMPONENT(KTCPoliceCarDoors, KTBehaviour)
    Ref<GameObject> sitSockets;  // two behind the front door, two behind the back door
    // Of the back door and the front door: on while it is open, and on while it is shut. They may be missing.
    Ref<BoxCollider2D> sitLeft, sitRight;
    Ref<PolygonCollider2D> clickableLeft, clickableRight;
    bool keepsShut = false;  // a shut door also closes the first seat

    void WhenLoaded() override {
        for (auto* door : gameObject->AllOwn<KTEClickObjectAnimation>()) {
            Listen(door->onEndAnimReached, &Self::DoorOpened);
            Listen(door->onStartAnimReached, &Self::DoorClosed);
            SetSeatsOpen(door, door->index != 0);
        }
        for (auto number : kAllSeats) {
            auto seat = Seat(number);
            if (!seat) continue;
            Listen(seat->OnReceivedObject, &Self::LockGuests);
            Listen(seat->OnRemovedObject, &Self::LockGuests);
            Listen(seat->OnGuestHidden, &Self::LockGuests);
            Listen(seat->OnGuestSeen, &Self::LockGuests);
            if (auto guest = seat->FirstChild())
                guest->Physics()->DraggableCollider()->SetEnabled(true);  // older versions saved it switched off
        }
        LockGuests();
        AddVeto(FirstInFront, &Self::IgnoreFrontSockets2);
        AddVeto(SecondInFront, &Self::IgnoreFrontSockets);
        AddVeto(FirstBehind, &Self::IgnoreBackSockets2);
        AddVeto(SecondBehind, &Self::IgnoreBackSockets);
    }

  private:
    enum SeatNumber { FirstInFront, SecondInFront, FirstBehind, SecondBehind };
    static constexpr SeatNumber kAllSeats[] = {FirstInFront, SecondInFront, FirstBehind, SecondBehind};

    Ref<KTSocket> Seat(SeatNumber number) const {  // null when there are fewer
        bool exists = sitSockets && number < sitSockets->transform->ChildCount();
        return exists ? sitSockets->transform->Child(number)->Get<KTSocket>() : nullptr;
    }

    bool IsTaken(SeatNumber number) const { return Seat(number) && Seat(number)->Count() > 0; }
    bool IsInReach(SeatNumber number) const { return Seat(number) && Seat(number)->Collider()->Enabled(); }
    void AddVeto(SeatNumber number, bool (Self::*refuses)()) {
        if (auto seat = Seat(number)) seat->draggableIgnoreInterogations.Add(this, refuses);
    }

    // While a door is open, its first seat refuses everybody while the second one is taken, and its second seat while
    // the first one is free.
    bool IgnoreFrontSockets2() { return IsTaken(SecondInFront) && IsInReach(SecondInFront); }
    bool IgnoreFrontSockets() { return !IsTaken(FirstInFront); }
    bool IgnoreBackSockets2() { return IsTaken(SecondBehind) && IsInReach(SecondBehind); }
    bool IgnoreBackSockets() { return !IsTaken(FirstBehind); }

    // Locks the people behind shut doors, but not people who wait in the menu strip: these aren't below their seats.
    void LockGuests() {
        behindDoorsLock.Open();
        for (auto number : kAllSeats) {
            auto seat = Seat(number);
            if (seat && !IsInReach(number)) behindDoorsLock.CloseAll(seat->Within<KTDraggableObject>());
        }
    }

    void DoorOpened(Object* door) { SetSeatsOpen(door, true); }
    void DoorClosed(Object* door) { SetSeatsOpen(door, false); }
    void SetSeatsOpen(Object* door, bool open) {
        constexpr auto kBackDoor = "Police_backDoor";  // the name of the door for the back seats
        bool isBack = door->GetName() == kBackDoor;
        if (auto first = Seat(isBack ? FirstBehind : FirstInFront)) first->SetCollider(open || !keepsShut);
        if (auto second = Seat(isBack ? SecondBehind : SecondInFront)) second->SetCollider(open);
        if (auto& seats = isBack ? sitLeft : sitRight) seats->SetEnabled(open);
        if (auto& doorArea = isBack ? clickableLeft : clickableRight) doorArea->SetEnabled(!open);
        LockGuests();
    }

    TouchLock behindDoorsLock;
};
DESCRIBE_WITH_UNUSED(KTCPoliceCarDoors, sitLeft, sitRight, sitSockets, clickableLeft, clickableRight,
                     UNUSED_FIELD(List<Ref<KTEClickObjectAnimation>>, doors), keepsShut)
    .ContentOnly({"keepsShut"});

}  // namespace
