/*
 * Sends cars between the road and the rooms inside. A car reports to the arrows along the road in
 * its own Update, and an arrow there lists the cars in front of it, while an arrow inside looks
 * for a car at its place. Update turns either answer into currentCar, which a tap then sends off:
 * the car counts as towed during the drive and is put at its goal afterwards. The arrow on the
 * other side then raises carRecivedEvent, through which a control panel hands the car to the car
 * wash.
 */
#include "locations/garage/entrance.h"

#include "behaviours/toolkit/lists.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"
#include "locations/garage/tow.h"
#include "locations/garage/wash.h"

DESCRIBE_WITH_UNUSED(KTCGarageEntranceButton, currentCar, ButtonOff, roomSpawner, arrowAnim, targetSpawner, outsideDoor,
                     insideDoor, isEntrance, selectedRoom, hasAnimation, targetRoomButtonGameObject,
                     UNUSED_FIELD(Ref<KTCGarageEntranceButton>, targetRoomButton), carRecivedEvent, carLeftEvent,
                     drivesToDoor)
    .ContentOnly({"drivesToDoor"});
METHODS(KTCGarageEntranceButton, CarDetected, CarLeft, ActivateButton, DeactivateButton, AnimationSetActive,
        TurnButtonOn, TurnButtonOff, MoveCarAndSetPreview, Buffer);

Ref<KTCGarageEntranceButton> KTCGarageEntranceButton::OtherSide() const {
    return GetFrom<KTCGarageEntranceButton>(targetRoomButtonGameObject.Target());
}

KTCGarageCarTire* KTCGarageEntranceButton::CarInside() const {
    if (roomSpawner) return KTCGarageCarTire::FindAt(roomSpawner);
    auto otherSide = OtherSide();
    return otherSide ? KTCGarageCarTire::FindAt(otherSide->targetSpawner.Target()) : nullptr;
}

void KTCGarageEntranceButton::NotePlace(KTCGarageCarTire& car) const {
    car.SetPlace(selectedRoom == Garage ? KTCGarageCarTire::Garage : KTCGarageCarTire::CarWash);
}

void KTCGarageEntranceButton::WhenLoaded() {
    if (arrowAnim && !arrowAnim->isPlaying) arrowAnim->PlayTheAnimation();
}

// A waiting car reports again in each frame. The early return keeps it listed once, in order of
// arrival, and lets only a newly listed car release a held arrow.
void KTCGarageEntranceButton::CarDetected(GameObject* car) {
    if (IsListed(carsAtGarage, car)) return;
    carsAtGarage.emplace_back(car);
    if (isEntrance) TurnButtonOn();
}

void KTCGarageEntranceButton::CarLeft(GameObject* car) { std::erase(carsAtGarage, car); }

void KTCGarageEntranceButton::ActivateButton(GameObject* car) {
    CarDetected(car);
    TurnButtonOn();
}

void KTCGarageEntranceButton::DeactivateButton() {
    carsAtGarage.clear();
    TurnButtonOff();
}

void KTCGarageEntranceButton::Update() {
    // A car that is switched off no longer runs its gate, so nothing would call CarLeft for it.
    std::erase_if(carsAtGarage, [](auto& car) { return !car || !car->ActiveInHierarchy(); });
    if (isEntrance) {
        // If car A came first and then B, B is offered; once B leaves, it is A's turn again.
        ShowCar(leaving || isHeld || carsAtGarage.empty() ? nullptr : carsAtGarage.back().get());
        return;
    }
    auto* car = CarInside();
    ShowCar(car && !isHeld && !car->IsLifted() ? car->gameObject : nullptr);
}

// AnimationSetActive(false) hides just the arrow picture here; the car can still be sent.
void KTCGarageEntranceButton::ShowCar(GameObject* car) {
    currentCar = car;
    SetShown(ButtonOff, !car);
    SetShown(arrowAnim, car && showsArrow);
    SetCollider(car);
}

void KTCGarageEntranceButton::OnPointerDown(Vector2) {
    constexpr float kDrive = 0.75f;  // seconds
    constexpr Vector2 kWayOutOfSight{-12, 0};
    auto car = GetFrom<KTCGarageCarTire>(currentCar);
    if (!car || leaving) return;
    if (isEntrance && IsSpawnerOccupied()) {
        Tween::PunchScale(this, {0.2f, 0.2f, 0}, 0.4f);
        return;
    }
    // Raised while the car is still at its place, so that listeners let go of it before it moves.
    carLeftEvent();
    for (auto* door : {&outsideDoor, &insideDoor}) OpenDoor(*door);
    car->DropTools();
    car->SetTowed(true);
    // The car is tested again because it may be gone when the drive ends.
    leaving.Begin(this, hasAnimation ? kDrive : 0, [this, car] {
        if (car) MoveCarAndSetPreview(car);
    });
    if (!hasAnimation) return;
    // The tween is only for show, as the final position is set when the time is up. Without a door
    // the car covers 12 units in 0.75 seconds, which is 16 units a second.
    if (auto door = outsideDoor.GetTarget<Component>(); door && drivesToDoor)
        Tween::MoveTo(car, door->transform->Position(), kDrive).Ease(Ease::InSine);
    else
        Tween::MoveBy(car, kWayOutOfSight, kDrive).Ease(Ease::Linear);
}

// Needs a car that isn't null. Unlike a tap, it ignores isHeld, opens no door and doesn't wait.
void KTCGarageEntranceButton::SendOut(KTCGarageCarTire* car) {
    carLeftEvent();
    car->DropTools();
    car->Unlift();
    MoveCarAndSetPreview(car);
}

void KTCGarageEntranceButton::OpenDoor(const RComponent& door) {
    auto leaf = door.GetTarget<KTEClickObjectAnimation>();
    if (leaf && !leaf->IsAtEnd()) leaf->PlayAnimation();
}

void KTCGarageEntranceButton::Buffer() {
    if (auto car = GetFrom<KTCGarageCarTire>(currentCar)) MoveCarAndSetPreview(car);
}

bool KTCGarageEntranceButton::MoveCarAndSetPreview(KTCGarageCarTire* car) {
    if (!car) return false;
    // Comes before the checks, so that a car that can't be moved doesn't stay towed.
    car->SetTowed(false);
    // Asked again after the tap, since another car may have taken the place during the drive. On
    // the way out there is no such check, because StandOnRoad finds room beside other cars.
    if (!targetSpawner.IsAssigned() || (isEntrance && IsSpawnerOccupied())) return false;
    auto* goal = targetSpawner.Target()->transform;
    bool isWatched = IsRoomShown();
    if (auto body = car->Get<KTCGarageCarRepairTool>()) body->DeactivatePreviews();
    if (isEntrance) {
        car->StandAt(goal->Position(), goal);
        NotePlace(*car);
    } else {
        car->StandOnRoad(goal->Position(), goal->Parent());
        car->SetPlace(KTCGarageCarTire::Road);
    }
    // Other cars that still stand in front are listed again by their gates.
    carsAtGarage.clear();
    if (auto otherSide = OtherSide()) {
        if (isEntrance) otherSide->TurnButtonOn();
        otherSide->carRecivedEvent();
    }
    // The camera follows the car only if the player was looking at this arrow's room.
    if (auto room = car->Above<KTRoom>(); room && isWatched) KTCameraManager::Instance()->GoToRoom(room->Name(), 0.5f);
    return true;
}

namespace {

// On a car: tells the buttons along the road that this car stands in front of them.
class KTCGarageCarDetectGate : public KTBehaviour {
    COMPONENT(KTCGarageCarDetectGate, KTBehaviour)
    RGameObject garageButton, carWashButton, truckButton;

    void Update() override {
        ReportTo<KTCGarageEntranceButton>(garageButton);
        ReportTo<KTCGarageEntranceButton>(carWashButton);
        ReportTo<KTCGarageCallTruckNew>(truckButton);
    }

  private:
    template <class Button>
    void ReportTo(const RGameObject& buttonObject) {
        constexpr float kBefore = 1.9f;  // units to each side of the button
        auto button = GetFrom<Button>(buttonObject.Target());
        if (!button) return;
        // With the button at x = 10, a car at 11.5 is in front and one at 12 is not.
        bool isInFront = std::abs(button->WorldPosition().x - WorldPosition().x) < kBefore;
        auto car = Get<KTCGarageCarTire>();
        // A towed car counts as gone, so no arrow offers it during its drive. CarLeft may be
        // repeated, as erasing an unlisted car does nothing.
        if (isInFront && car && !car->IsTowed())
            button->CarDetected(gameObject);
        else
            button->CarLeft(gameObject);
    }
};
DESCRIBE(KTCGarageCarDetectGate, garageButton, carWashButton, truckButton);

// Tells the car wash which car is in it.
class KTCGarageControlPanel : public KTBehaviour {
    COMPONENT(KTCGarageControlPanel, KTBehaviour)
    Ref<KTCGarageCarWasher> carWasher;
    RComponent rEntranceButton;  // the way out

    void WhenLoaded() override {
        auto button = rEntranceButton.GetTarget<KTCGarageEntranceButton>();
        if (!button || !carWasher) return;
        Listen(button->carRecivedEvent, &Self::OnCarRecived);
        Listen(button->carLeftEvent, &Self::OnCarLeft);
        // A car that was already inside when the game was loaded raises no event, so it is looked
        // up here.
        OnCarRecived();
    }

  private:
    void OnCarRecived() { carWasher->SetCar(rEntranceButton.GetTarget<KTCGarageEntranceButton>()->CarInside()); }

    // Passes null instead of asking CarInside, which could still find the departing car at its
    // place.
    void OnCarLeft() { carWasher->SetCar(nullptr); }
};
DESCRIBE(KTCGarageControlPanel, carWasher, rEntranceButton).ContentOnly({"carWasher"});

}  // namespace
