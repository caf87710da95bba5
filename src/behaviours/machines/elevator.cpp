#include "behaviours/machines/elevator.h"

#include "behaviours/doors/door.h"
#include "behaviours/things/standing.h"
#include "behaviours/toolkit/carried.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/vehicles/driving.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "core/objects/room_navigator.h"
#include "engine/object/unused_fields.h"

DESCRIBE(Elevator);

void Elevator::WhenLoaded() {
    if (!opening.IsNow()) return;
    SetGroundSolid(false);
    MoveDoors(false);
}

bool Elevator::HasCabin() const { return CabinGround() && GroundParent() && CabinGround()->Parent() == GroundParent(); }

void Elevator::FetchCabin() {
    auto* floor = CabinGround();
    if (!floor || !GroundParent() || HasCabin()) return;
    if (auto floorBefore = floor->Above<Elevator>()) floorBefore->Shut();
    floor->SetParent(GroundParent());
    floor->SetLocalPosition({});
}

void Elevator::Open() {
    if (isOpen || destination) return;  // destination: it is on its way to another floor
    FetchCabin();
    isOpen = true;
    SetGroundSolid(true);
    MoveDoors(true);
    PlayDoorSound(true);
    After(OpeningTime() + kStaysOpen, &Self::ShutInTime);
}

static bool IsDriving() {
    auto held = KTCameraManager::Instance()->GetCurrentObjects();
    return std::ranges::any_of(held, [](auto* touched) {
        auto* clickable = As<KTClickableObject>(touched);
        return clickable && clickable->template Above<DrivenVehicle>();
    });
}

void Elevator::ShutInTime() {
    bool isBusy = CountCarriedByFingers() > 0 || IsDriving();  // somebody may be on the way in
    if (isBusy)
        After(1, &Self::ShutInTime);
    else
        Shut();
}

void Elevator::Shut() {
    if (!isOpen) return;
    isOpen = false;
    CancelAfter(&Self::ShutInTime);
    SetGroundSolid(false);
    PushDrivable();
    MoveDoors(false);
    PlayDoorSound(false);
}

void Elevator::RideTo(Elevator* floor) {
    if (!isOpen) return;
    Shut();
    destination = floor;
    After(DepartureTime(), &Self::HandleShut);
}

void Elevator::HandleShut() {
    if (!destination) return;
    destination->FetchCabin();
    After(kRides, &Self::HandleArrived);
}

void Elevator::HandleArrived() {
    auto floor = std::exchange(destination, nullptr);
    if (floor) floor->Open();
}

// Makes the cabin's ground solid or not. Behind shut doors nothing new lands there, but things that stand there stay.
void Elevator::SetGroundSolid(bool solid) {
    if (!HasCabin()) return;
    auto surface = CabinGround()->Within<KTPlacementCollider>(Inactive::Include);
    if (!surface) return;
    surface->Collider()->SetEnabled(solid);
    if (solid) return;
    float ground = surface->Collider()->GetBounds().Max().y;
    for (auto* child : surface->transform->Children()) {
        auto thing = child->gameObject->Get<KTDraggableObject>();
        if (!thing || thing->IsFalling() || !IsAboveBoard(thing, surface)) continue;
        thing->Physics()->SetKinematic(true);  // or it would fall with the next start
        float above = thing->Physics()->SupportBottom() - ground;
        constexpr float kStands = 0.1f;  // a thing higher up was falling when the town was closed
        if (above > kStands) thing->SetWorldPositionY(thing->WorldPosition().y - above);
    }
}

namespace {

// The elevator of a hotel or another house. A bell calls it. In the open cabin, each other floor has a button.
class KTCHotelElevator : public Elevator {
    COMPONENT(KTCHotelElevator, Elevator)
    List<Ref<Collider2D>> colliders;  // keep fingers out while it is shut
    RComponent colliders2;            // in the cabin, enabled while it is open; its parent takes vehicles that drive in
    RComponent relevator1, relevator2;  // the elevators of the other floors; there may be only one
    RComponent drivable;                // a vehicle that must not stand between the doors
    RComponent rCollider;               // the cabin's floor
    Ref<AudioClip> openSound, closeSound;
    float minPosY = 0, maxPosY = 0;         // heights between the doors, seen from here
    Ref<GameObject> location;               // of the cabin, on this floor
    Ref<GameObject> ElevatorDoor;           // its leaves are children
    Ref<KTClickableObject> button;          // outside
    Ref<KTRoomNavigator> button1, button2;  // a house with two floors has only one
    float aside = 0.356f;                   // how far two buttons move apart while they grow; 0: they stay

    void WhenLoaded() override {
        if (button) Listen(button->OnPointerUp, &Self::Open);
        if (button1) Listen(button1->OnPointerDown, &Self::HandleButtonDown1);
        if (button2) Listen(button2->OnPointerDown, &Self::HandleButtonDown2);
        Super::WhenLoaded();
        FinishButtons();  // nobody sees them change
    }

    void BeforeSave() override {
        FinishButtons();
        if (IsOpen()) PushDrivable();  // because the doors are shut after a restart
    }

  protected:
    Transform* CabinGround() const override {
        auto floor = rCollider.GetTarget<Collider2D>();
        return floor ? floor->transform->Parent() : nullptr;
    }

    Transform* GroundParent() const override { return location ? location->transform : nullptr; }
    void MoveDoors(bool open) override {
        for (auto& cover : colliders)
            if (cover) cover->SetEnabled(!open);
        for (auto* part : {&colliders2, &rCollider})
            if (auto collider = part->GetTarget<Collider2D>(); collider && HasCabin()) collider->SetEnabled(open);
        changingButtons.Stop();
        changingButtons = StartRoutine(YChangeButtons(open));
        if (!ElevatorDoor) return;
        for (auto* wing : ElevatorDoor->AllWithin<KTEDoor>()) {
            if (open && !wing->isOpen()) wing->Open();
            if (!open && wing->isOpen()) wing->Close();
        }
    }

    void PlayDoorSound(bool open) override { PlaySoundHere(open ? openSound : closeSound); }

  private:
    void FinishButtons() {
        changingButtons.Stop();
        ShowButtons(IsOpen());
    }

    void HandleButtonDown1() { RideTo(relevator1.GetTarget<Elevator>()); }
    void HandleButtonDown2() { RideTo(relevator2.GetTarget<Elevator>()); }
    void SpreadButtons(float part) const {
        if (!button1 || !button2 || aside == 0) return;
        button1->SetLocalPositionX(aside * part);
        button2->SetLocalPositionX(-aside * part);
    }

    List<Ref<KTClickableObject>> Buttons(bool open) const {  // those that can be pressed then; some may be null
        if (!open) return {button};
        bool isSecondUsed = relevator2.IsAssigned() || (button2 && !button2->goToRoom.RoomName.empty());
        return {button1, isSecondUsed ? button2 : nullptr};
    }

    void ShowButtons(bool open) const {  // at once
        for (auto& each : List<Ref<KTClickableObject>>{button, button1, button2}) {
            if (!each) continue;
            bool isShown = IsListed(Buttons(open), each);
            SetPictureShown(each->gameObject, isShown);
            each->SetCollider(isShown);
            each->SetScale({1, 1});
        }
        SpreadButtons(open ? 1 : 0);
    }

    // The buttons for the other state of the doors shrink, and then the right ones grow.
    Routine YChangeButtons(bool open) {
        constexpr float kLarge = 1.3f;
        for (auto& each : Buttons(!open))
            if (each) each->SetCollider(false);
        if (open) co_await Scale(Buttons(!open), 1, kLarge);
        co_await Scale(Buttons(!open), open ? kLarge : 1, kSmall);
        ShowButtons(open);
        co_await Scale(Buttons(open), kSmall, 1);
    }

    Routine Scale(List<Ref<KTClickableObject>> buttons, float from, float to) const {
        constexpr float kSeconds = 0.13f;
        co_await Over(kSeconds, [=, this](float part) {
            float scale = Lerp(from, to, part);
            for (auto& each : buttons)
                if (each) each->SetScale({scale, scale});
            if (IsListed(buttons, button1)) SpreadButtons(InverseLerp(kSmall, 1, scale));
        });
    }

    void PushDrivable() override {
        auto car = drivable.GetTarget<KTEDrivable>();
        auto inside = colliders2.GetTarget<Collider2D>();
        if (!car || !inside || car->Above<KTRoom>() != Above<KTRoom>()) return;
        auto cabin = inside->transform->Parent();
        float height = car->WorldPosition().y - WorldPosition().y;
        if (car->transform->Parent() == cabin || height < minPosY) return;
        if (height <= maxPosY)
            car->SetWorldPositionY(WorldPosition().y + minPosY - 0.1f);
        else
            KTUtilities::SetParent(car, cabin);
    }

    static constexpr float kSmall = 0.2f;  // the scale of a button that appears or vanishes
    RoutineHandle changingButtons;
};
DESCRIBE_WITH_UNUSED(KTCHotelElevator, colliders, colliders2, relevator1, relevator2, drivable, rCollider, openSound,
                     closeSound, minPosY, maxPosY, UNUSED_FIELD(RoomInformations, thisRoom), location, ElevatorDoor,
                     UNUSED_FIELD(Ref<GameObject>, buttons), button, button1, button2, aside)
    .ContentOnly({"aside"});
METHODS(KTCHotelElevator, Open);

}  // namespace
