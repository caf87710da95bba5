/*
 * Moves a car in and out of the arrival room and keeps its saved place in step. Start parks the
 * car from lastGame and lastGamePosition; later ShowCar and HideCar start routines that move it
 * frame by frame through DriveTowards. isVisible changes as soon as a drive is asked for, while
 * the handles showing and hiding tell that one is still under way. lastGamePosition runs ahead of
 * the car: it holds the destination during a drive, so a save halfway doesn't leave the car
 * between two places.
 */
#include "map/map_car.h"

#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/lists.h"
#include "core/basics/named_events.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/save_manager.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/persistence/sharing.h"
#include "engine/device/services.h"
#include "engine/object/unused_fields.h"
#include "engine/scene/frame.h"
#include "map/car_fittings.h"
#include "map/map_button.h"
#include "map/map_room.h"

DESCRIBE(GPSMapCar::SocketData, socket, character);
EVENTS(GPSMapCar, onVisibleChanged);
DESCRIBE_WITH_UNUSED(GPSMapCar, socketData, mapSprite, uiSprite, UNUSED_FIELD(std::string, carID), carSpeed, lastGame,
                     lastGamePosition, targetFrontGame, wheels, UNUSED_FIELD(Ref<Collider2D>, blockCollider),
                     UNUSED_FIELD(Ref<KTDraggableObject>, blockDraggable), rollSpeed, objectAnimations, entering,
                     UNUSED_FIELD(Ref<AudioClip>, stopping), idle, leaving, maskedMaterial, shelves)
    .ContentOnly({"shelves"});
METHODS(GPSMapCar, HideCar, HideInstantly, HideOtherVisibleCars, WaitEnter);
// A default argument isn't part of a function's type, so the lambda supplies a ShowCar without
// arguments.
METHOD_AS(GPSMapCar, ShowCar, [](GPSMapCar& car) { car.ShowCar(); });

constexpr float kElsewhere = -999;  // x of cars that are in another app

// ---- its place

void GPSMapCar::Awake() {
    for (auto* socket : gameObject->AllOwn<KTSocket>(Inactive::Include)) {
        if (IsListed(shelves, socket)) continue;
        // The order counts: socketData saves a seat as its index in this list.
        sockets.push_back(socket);
        Listen(socket->OnReceivedObject, &Self::SocketReceivedObject);
        Listen(socket->OnRemovedObject, &Self::SocketRemovedObject);
        Listen(socket->OnGuestHidden, &Self::CharacterEnterMenu);
        Listen(socket->OnGuestSeen, &Self::CharacterExitMenu);
        socket->draggableIgnoreInterogations.Add(this, &Self::ShouldIgnoreDraggable);
    }
    enterSound = KeepSound(entering);
    leaveSound = KeepSound(leaving);
    idleSound = LoopSound(idle);
    Listen(KTSharing::Instance()->onBeforeLoad, &Self::BeforeLoad);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::AfterLoad);
}

static float MiddleOfArrivalRoom() {
    auto* room = GPSMap::ArrivalRoom();
    return (room->leftLimit + room->rightLimit) / 2;
}

void GPSMapCar::ParkWhereItWas() {
    if (lastGame != Apps::thisApp) {
        SetWorldPositionX(kElsewhere);
        return;
    }
    if (lastGamePosition == 0) lastGamePosition = MiddleOfArrivalRoom();
    SetWorldPositionX(lastGamePosition);
    // This reads the position, so it must come after the move. A car saved while it drove out
    // stands past the right limit and starts hidden.
    isVisible = IsInArrivalRoom();
}

float GPSMapCar::Width() const {
    return KTUtilities::CalculateBoundsFromRenderers(gameObject, KTUtilities::Pictures::All).width;
}

bool GPSMapCar::IsInArrivalRoom() const {
    auto* room = GPSMap::ArrivalRoom();
    float x = WorldPosition().x;
    float half = Width() / 2;
    // The spans must overlap, not just touch. In a room from -10 to 10, a car 4 wide is inside at
    // x = 11 (left edge 9), but not at 12 (left edge 10).
    return room->rightLimit > x - half && room->leftLimit < x + half;
}

void GPSMapCar::Start() {
    // Until this is set, AfterLoad seats nobody, because YStart does it.
    isParked = true;
    ParkWhereItWas();
    StartRoutine(YStart());
}

Routine GPSMapCar::YStart() {
    if (isVisible) idleSound.Play();
    if (targetFrontGame == Apps::thisApp) WaitEnter();
    co_await SeatPassengers();
}

// ---- in and out

List<Ref<GPSMapCar>> GPSMapCar::OtherVisibleCars() const {
    // Cars that are driving out are no longer isVisible and are left out. Whoever wants to wait
    // for them must take this list before hiding them, as GPSCarButton does.
    List<Ref<GPSMapCar>> cars;
    if (!transform->Parent()) return cars;
    for (auto* car : transform->Parent()->gameObject->AllWithin<GPSMapCar>(Inactive::Include))
        if (car != this && car->isVisible) cars.push_back(car);
    return cars;
}

void GPSMapCar::HideOtherVisibleCars() {
    for (auto& car : OtherVisibleCars()) car->HideCar();
}

void GPSMapCar::ShowCar(List<Ref<GPSMapCar>> wait) {
    if (isVisible) return;
    targetFrontGame.clear();
    lastGame = Apps::thisApp;
    isVisible = true;
    lastGamePosition = MiddleOfArrivalRoom();
    bool reposition = true;
    if (hiding) {  // a leaving car turns back if it is still in view
        hiding.Stop();
        leaveSound.Stop();
        Rectangle pictures = KTUtilities::CalculateBoundsFromRenderers(gameObject, KTUtilities::Pictures::All);
        auto& view = KTCameraBounds::Instance()->Rect();
        // With a view from -8 to 8, pictures from 6 to 10 let the car turn back where it is, while
        // pictures from 11 to 15 make it start again on the left.
        reposition = pictures.xMax() < view.xMin() || pictures.xMin() > view.xMax();
    }
    showing = StartRoutine(Show(reposition, std::move(wait)));
    if (GPSMap::instance) GPSMap::instance->SetCarSprite(mapSprite);
}

void GPSMapCar::CloseDoors() {
    idleSound.Stop();
    // GPSMapCarDoor counts as open at the end of its animation, so doors elsewhere in theirs are
    // left alone.
    for (auto& door : objectAnimations)
        if (door && door->IsAtEnd()) door->PlayAnimation();
    if (auto door = Within<GPSMapCarSlidingDoor>(Inactive::Include)) door->Close();
}

Routine GPSMapCar::Show(bool reposition, List<Ref<GPSMapCar>> wait) {
    CloseDoors();
    // Read before the wait, so the car stops where the camera was when the drive began, even if
    // the camera moves meanwhile.
    float target = KTCameraManager::Instance()->CameraTransform()->Position().x;
    if (reposition) {
        SetWorldPositionX(GPSMap::ArrivalRoom()->leftLimit - Width());
        // A car ahead has left once its hiding handle is empty, not when isVisible turns false.
        // The wait also ends if that car is destroyed.
        for (auto& car : wait)
            while (isVisible && car && (car->isVisible || car->hiding)) co_await NextFrame();
        if (!isVisible) co_return;
    }
    lastGamePosition = target;
    bool drivesIn = target > WorldPosition().x;
    auto& sound = drivesIn && enterSound ? enterSound : idleSound;
    sound.Play();
    co_await Seconds(0.25f);
    while (DriveTowards(target)) co_await NextFrame();
    lastGamePosition = WorldPosition().x;
    enterSound.Stop();
    idleSound.Play();
    // Cleared before the event, or a listener that calls HideCar would break off a finished drive
    // and send true again.
    showing = {};
    onVisibleChanged(true);
}

bool GPSMapCar::DriveTowards(float x) {
    float currentX = WorldPosition().x;
    if (std::abs(currentX - x) < 1e-3f) return false;  // so far out in the world, a float may never be exactly x
    SetWorldPositionX(MoveTowards(currentX, x, carSpeed * Time::Delta()));
    // The wheels turn at rollSpeed, whatever carSpeed is. With the defaults, a frame of 0.02 s
    // moves the car 0.08 units and turns the wheels 0.6 degrees, negative when it drives right.
    float roll = rollSpeed * Time::Delta() * (currentX < x ? -1.f : 1.f);
    for (auto& wheel : wheels)
        if (wheel) wheel->SetLocalEuler({0, 0, wheel->LocalEuler().z + roll});
    return true;
}

void GPSMapCar::HideCar() {
    if (!isVisible) return;
    isVisible = false;
    if (showing) {
        showing.Stop();
        enterSound.Stop();
        // The drive was broken off, yet listeners get a true before the false that follows.
        // isVisible is already false, so GPSLayout doesn't take this car for one that arrived.
        onVisibleChanged(true);
    }
    // A car that still waits to the left of the room has no way out to drive, so it vanishes at
    // once.
    if (IsInArrivalRoom())
        hiding = StartRoutine(Hide());
    else
        Vanish();
}

void GPSMapCar::HideInstantly() {
    if (!isVisible) return;
    isVisible = false;
    showing.Stop();
    enterSound.Stop();
    idleSound.Stop();
    Vanish();
}

void GPSMapCar::Vanish() {
    lastGamePosition = kElsewhere;
    SetWorldPositionX(kElsewhere);
    onVisibleChanged(false);
}

Routine GPSMapCar::Hide() {
    CloseDoors();
    onVisibleChanged(false);
    // This is both the saved place and the target of the loop below. With a right limit of 10 and
    // a width of 4 it is 15, where the left edge, 13, is clear of the room.
    lastGamePosition = GPSMap::ArrivalRoom()->rightLimit + Width() + 1;
    leaveSound.Play();
    while (DriveTowards(lastGamePosition)) co_await NextFrame();
    leaveSound.Stop();
    hiding = {};
}

void GPSMapCar::WaitEnter() {
    auto& progress = *KTSaveManager::Instance();
    progress.roomInformations.lastRoom = GPSMap::ArrivalRoom()->RoomName;
    progress.Save();
    auto& changed = KTCameraManager::Instance()->onRoomChanged;
    Listen(changed, &Self::ShowInFront);
}

void GPSMapCar::ShowInFront(RoomInformations* room) {
    // The first room change ends the waiting, whichever room it leads to.
    Unlisten(KTCameraManager::Instance()->onRoomChanged, &Self::ShowInFront);
    if (GPSMap::IsArrivalRoom(room)) StartRoutine(ComeFromOtherGame());
}

Routine GPSMapCar::ComeFromOtherGame() {
    lastGame = Apps::thisApp;
    co_await NextFrame();
    // ShowCar does nothing for a car that is already visible.
    isVisible = false;
    HideOtherVisibleCars();
    auto layout = GameObject::FindAny<GPSLayout>(Inactive::Include);
    // Only ShowCar clears targetFrontGame here. If it isn't called, the car still counts as on its
    // way.
    if (layout && layout->HasCurrentMap() && !KTGameManager::IsLowEndDevice()) ShowCar();
}
