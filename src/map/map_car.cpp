#include "map/map_car.h"

#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/play/instruments.h"
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/persistence/save_manager.h"
#include "core/persistence/share_item.h"
#include "core/persistence/sharing.h"
#include "engine/device/services.h"
#include "engine/scene/frame.h"
#include "map/car_fittings.h"
#include "map/map_button.h"
#include "map/map_room.h"

DESCRIBE(GPSMapCar::SocketData, socket, character);
DESCRIBE(GPSMapCar, socketData, mapSprite, uiSprite, carID, carSpeed, lastGame, lastGamePosition, targetFrontGame,
         wheels, blockCollider, blockDraggable, rollSpeed, objectAnimations, entering, stopping, idle, leaving,
         maskedMaterial);

constexpr float kElsewhere = -999;  // x of cars that are in another app

// ----------------------------------------------------------------------------------------------------------- its place

void GPSMapCar::Awake() {
    for (auto* socket : gameObject->AllOwn<KTSocket>(Inactive::Include)) {
        if (!socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharSitArea)) continue;  // no seat
        sockets.push_back(socket);
        Listen(socket->OnReceivedObject, &Self::SocketReceivedObject);
        Listen(socket->OnRemovedObject, &Self::SocketRemovedObject);
        socket->draggableIgnoreInterogations.Add(this, &Self::ShouldIgnoreDraggable);
    }
    enterSound = LoopSound(entering);
    leaveSound = LoopSound(leaving);
    idleSound = LoopSound(idle);
    Listen(KTSharing::Instance()->onBeforeLoad, &Self::BeforeLoad);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::AfterLoad);
}

static float MiddleOfArrivalRoom() {
    auto* room = GPSMap::ArrivalRoom();
    return (room->leftLimit + room->rightLimit) / 2;
}

void GPSMapCar::ParkWhereItWas() {
    if (lastGame != Apps::own) {
        SetWorldPositionX(kElsewhere);
        return;
    }
    if (lastGamePosition == 0) lastGamePosition = MiddleOfArrivalRoom();
    SetWorldPositionX(lastGamePosition);
    isVisible = IsInArrivalRoom();
}

float GPSMapCar::Width() const { return KTUtilities::CalculateBoundsFromRenderers(this).width; }

bool GPSMapCar::IsInArrivalRoom() const {
    auto* room = GPSMap::ArrivalRoom();
    float x = WorldPosition().x;
    float half = Width() / 2;
    return room->rightLimit > x - half && room->leftLimit < x + half;
}

void GPSMapCar::Start() {
    isParked = true;
    ParkWhereItWas();
    StartRoutine(YStart());
}

// Passengers are saved in an ordinary room, from which they can travel to other apps.
static Transform* PlaceOfPassengers() {
    for (auto* room : KTRoom::rooms())
        if (room->SaveHierarchy && room->RoomTag.RoomName != GPSMap::kRoom) return room->SaveHierarchy->transform;
    return nullptr;
}

Routine GPSMapCar::YStart() {
    if (isVisible) idleSound.Play();
    if (targetFrontGame == Apps::own) WaitEnter();
    co_await SeatPassengers();
}

Routine GPSMapCar::SeatPassengers() {
    co_await FrameEnd();
    co_await NextFrame();
    co_await FrameEnd();  // now all people who came along are there
    ReassignCharactersToSockets();
    co_await NextFrame();  // now every car has taken its own passengers
    for (auto* person : std::vector(KTECharacterController::characters))
        if (person->transform->Parent() == PlaceOfPassengers()) person->Draggable()->BeginDrop();  // their car has left
}

// ---------------------------------------------------------------------------------------------------------- in and out

std::vector<Ref<GPSMapCar>> GPSMapCar::OtherVisibleCars() const {
    std::vector<Ref<GPSMapCar>> cars;
    if (!transform->Parent()) return cars;
    for (auto* car : transform->Parent()->gameObject->AllBelow<GPSMapCar>(Inactive::Include))
        if (car != this && car->isVisible) cars.push_back(car);
    return cars;
}

void GPSMapCar::HideOtherVisibleCars() {
    for (auto& car : OtherVisibleCars()) car->HideCar();
}

void GPSMapCar::ShowCar(std::vector<Ref<GPSMapCar>> wait) {
    if (isVisible) return;
    targetFrontGame.clear();
    lastGame = Apps::own;
    isVisible = true;
    lastGamePosition = MiddleOfArrivalRoom();
    bool reposition = true;
    if (hiding) {  // a leaving car turns back if it is still in view
        hiding.Stop();
        leaveSound.Stop();
        Rectangle pictures = KTUtilities::CalculateBoundsFromRenderers(this);
        auto& view = KTCameraBounds::Instance()->Rect();
        reposition = pictures.xMax() < view.xMin() || pictures.xMin() > view.xMax();
    }
    showing = StartRoutine(Show(reposition, std::move(wait)));
    if (GPSMap::instance) GPSMap::instance->SetCarSprite(mapSprite);
}

void GPSMapCar::CloseDoors() {
    idleSound.Stop();
    for (auto& door : objectAnimations)
        if (door && !door->isInOriginalState()) door->PlayAnimation();
    if (auto door = Below<GPSMapCarSlidingDoor>(Inactive::Include)) door->Close();
}

Routine GPSMapCar::Show(bool reposition, std::vector<Ref<GPSMapCar>> wait) {
    CloseDoors();
    float target = KTCameraManager::Instance()->CameraTransform()->Position().x;
    if (reposition) {
        SetWorldPositionX(GPSMap::ArrivalRoom()->leftLimit - Width());
        for (auto& car : wait)
            while (isVisible && car && (car->isVisible || car->hiding)) co_await NextFrame();
        if (!isVisible) co_return;
    }
    lastGamePosition = target;
    const bool drivesIn = target > WorldPosition().x;
    auto& sound = drivesIn && enterSound ? enterSound : idleSound;
    sound.Play();
    co_await Seconds(0.25f);
    while (DriveTowards(target)) co_await NextFrame();
    lastGamePosition = WorldPosition().x;
    enterSound.Stop();
    idleSound.Play();
    showing = {};
    onVisibleChanged(true);
}

bool GPSMapCar::DriveTowards(float x) {
    const float currentX = WorldPosition().x;
    if (std::abs(currentX - x) < 1e-3f) return false;  // so far out in the world, a float may never be exactly x
    SetWorldPositionX(MoveTowards(currentX, x, carSpeed * Time::Delta()));
    const float roll = rollSpeed * Time::Delta() * (currentX < x ? -1.f : 1.f);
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
        onVisibleChanged(true);
    }
    if (IsInArrivalRoom()) {
        hiding = StartRoutine(Hide());
        return;
    }
    lastGamePosition = kElsewhere;
    SetWorldPositionX(kElsewhere);
    onVisibleChanged(false);
}

Routine GPSMapCar::Hide() {
    CloseDoors();
    onVisibleChanged(false);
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
    Unlisten(changed, &Self::ShowInFront);
    Listen(changed, &Self::ShowInFront);
}

void GPSMapCar::ShowInFront(RoomInformations* room) {
    Unlisten(KTCameraManager::Instance()->onRoomChanged, &Self::ShowInFront);
    if (GPSMap::IsArrivalRoom(room)) StartRoutine(ComeFromOtherGame());
}

Routine GPSMapCar::ComeFromOtherGame() {
    lastGame = Apps::own;
    co_await NextFrame();
    isVisible = false;
    HideOtherVisibleCars();
    auto layout = GameObject::FindAny<GPSLayout>(Inactive::Include);
    if (layout && layout->HasCurrentMap() && !KTGameManager::IsLowEndDevice()) ShowCar();
}

// ------------------------------------------------------------------------------------------------------ its passengers

static KTECharacterController* PersonOf(Object* thing) {
    auto* component = As<Component>(thing);
    return GetFrom<KTECharacterController>(component).get();
}

bool GPSMapCar::ShouldIgnoreDraggable(KTDraggableObject* draggable, Vector2) { return !PersonOf(draggable); }

// A passenger's own sockets ignore other people, so that these reach the rest of the bench. Only a baby may go into the
// passenger's hands.
bool GPSMapCar::IsForSeat(KTDraggableObject* draggable, Vector2) {
    return PersonOf(draggable) && !draggable->ContainsSocketTag(KTTagsDefinitions::DefaultSocketTags::CharLeftHand);
}

void GPSMapCar::SocketReceivedObject(Object*, KTDraggableObject* draggable) {
    auto* person = PersonOf(draggable);
    if (!person) return;
    SetupCharacterInCar(person);
    Listen(person->OnBecameInvisible, &Self::CharacterEnterMenu);
    Listen(person->OnBecameVisible, &Self::CharacterExitMenu);
}

void GPSMapCar::SocketRemovedObject(Object*, KTDraggableObject* draggable) {
    auto* person = PersonOf(draggable);
    if (!person) return;
    SetupCharacterOutOfCar(person);
    Unlisten(person->OnBecameInvisible, &Self::CharacterEnterMenu);
    Unlisten(person->OnBecameVisible, &Self::CharacterExitMenu);
}

void GPSMapCar::CharacterEnterMenu(Object* sender) {
    if (auto* person = PersonOf(sender)) SetupCharacterOutOfCar(person);
}
void GPSMapCar::CharacterExitMenu(Object* sender) {
    if (auto* person = PersonOf(sender)) SetupCharacterInCar(person);
}

// A passenger has lost something that they wore or held. All passengers are set up for the car again.
void GPSMapCar::PassengerChanged(Object*, KTDraggableObject*) {
    for (auto& socket : sockets) {
        for (auto& draggable : std::vector(socket->DraggablesList())) {
            if (auto* person = PersonOf(draggable.get())) {
                SetupCharacterOutOfCar(person);
                SetupCharacterInCar(person);
            }
        }
    }
}

// The things in a person's hands. A baby may still wait in the strip while its bearer doesn't: it returns to the
// bearer's arms.
static std::vector<Ref<KTDraggableObject>> HeldBy(const KTECharacterController& person) {
    std::vector<Ref<KTDraggableObject>> heldThings;
    for (auto& hand : {person.socketData.leftHand, person.socketData.rightHand})
        if (hand) heldThings.insert(heldThings.end(), hand->DraggablesList().begin(), hand->DraggablesList().end());
    for (auto& held : heldThings) {
        auto* baby = PersonOf(held.get());
        if (!baby || !baby->IsInMenu()) continue;
        baby->PullOutFromMenu();
        baby->Visibility()->isVisibleStatus = KTEVisibility::VisibleStatus::Unknown;
    }
    return heldThings;
}

void GPSMapCar::SetupCharacterInCar(KTECharacterController* person) {
    SetupCharacterOutOfCar(person);
    auto& passenger = passengers[person];
    for (auto& held : HeldBy(*person)) {
        passenger.held.emplace_back(held, held->LocalPosition());
        held->SetLocalPosition({0, 9999});
    }
    if (maskedMaterial)
        for (auto* renderer : person->gameObject->AllBelow<SpriteRenderer>(Inactive::Include)) {
            if (renderer->Above<KTEEmotions>()) continue;  // the face looks out of the car
            passenger.materials.emplace_back(renderer, renderer->SharedMaterial());
            renderer->SetSharedMaterial(maskedMaterial);
        }
    for (auto* socket : person->gameObject->AllBelow<KTSocket>(Inactive::Include))
        Listen(socket->OnRemovedObject, &Self::PassengerChanged);
    for (auto* region : person->gameObject->AllBelow<ISensitive>(Inactive::Include))
        region->draggableIgnoreInterogations.Add(this, &Self::IsForSeat);
    StartRoutine(SilenceInstruments(person));
}

// Waits for the frame's end, because instruments begin to play when they hear that the passenger has arrived.
Routine GPSMapCar::SilenceInstruments(Ref<KTECharacterController> person) {
    co_await FrameEnd();
    auto passenger = passengers.find(person);
    if (!person || passenger == passengers.end()) co_return;
    for (auto* instrument : person->gameObject->AllBelow<KTEInstrument>()) {
        if (!instrument->isPlaying) continue;
        instrument->StopEffects();
        passenger->second.instruments.emplace_back(instrument);
    }
}

void GPSMapCar::SetupCharacterOutOfCar(KTECharacterController* person) {
    auto passenger = passengers.extract(person);
    if (!passenger) return;
    HeldBy(*person);
    for (auto& [held, place] : passenger.mapped().held)
        if (held && held->transform->IsBelow(person->transform)) held->SetLocalPosition(place);
    for (auto& [renderer, material] : passenger.mapped().materials)
        if (renderer) renderer->SetSharedMaterial(material);
    for (auto& instrument : passenger.mapped().instruments)
        if (instrument && instrument->Above<KTECharacterController>()) instrument->PlayEffects();
    for (auto* socket : person->gameObject->AllBelow<KTSocket>(Inactive::Include))
        Unlisten(socket->OnRemovedObject, &Self::PassengerChanged);
    for (auto* region : person->gameObject->AllBelow<ISensitive>(Inactive::Include))
        region->draggableIgnoreInterogations.Remove(this, &Self::IsForSeat);
}

// The number that content gives this person, or else one that is made from where the person comes from.
static int NumberInAllApps(const KTShareItem& item) {
    auto& infos = item.shareInformations;
    return infos.staticObjectID ? infos.staticObjectID : Hash(infos.ToString());
}

// All apps have the car, but its passengers are only in the app where the car is.
static bool IsInThisApp(const GPSMapCar& car) { return car.lastGame == Apps::own || car.targetFrontGame == Apps::own; }

// Passengers are saved in another room. The car only notes who sat where.
void GPSMapCar::BeforeSave() {
    if (!IsInThisApp(*this)) return;
    if (!arePassengersNoted) socketData.clear();  // after a failed save, the second try still needs the notes
    arePassengersNoted = true;
    for (int seat = 0; seat < int(sockets.size()); ++seat) {
        for (auto& draggable : std::vector(sockets[size_t(seat)]->DraggablesList())) {
            auto item = draggable->Get<KTShareItem>();
            if (!PersonOf(draggable.get()) || !item) continue;
            sockets[size_t(seat)]->Remove(draggable);
            draggable->transform->SetParent(PlaceOfPassengers());
            socketData.push_back({seat, NumberInAllApps(*item)});
        }
    }
}

// A load may replace the map's room, and this car with it. People who still sit in the car, or who would return to it,
// would be lost, too.
void GPSMapCar::BeforeLoad() {
    for (auto& socket : sockets) {
        for (auto& draggable : std::vector(socket->DraggablesList()))
            if (auto* person = PersonOf(draggable.get())) person->PullOutFromMenu();
    }
    BeforeSave();
}

// When the town couldn't be saved, the load hasn't replaced this car. So its passengers have to sit down again.
void GPSMapCar::AfterLoad() {
    if (isParked) StartRoutine(SeatPassengers());
}

void GPSMapCar::ReassignCharactersToSockets() {
    arePassengersNoted = false;
    if (!IsInThisApp(*this)) return;
    for (auto& [seat, number] : std::exchange(socketData, {})) {
        for (auto* person : std::vector(KTECharacterController::characters)) {
            auto item = person->Get<KTShareItem>();
            if (!item || item->ImDone() || NumberInAllApps(*item) != number) continue;
            if (person->Draggable()->IsMoving() || person->Draggable()->HaveASocketParent()) break;  // taken meanwhile
            auto& menu = IMenu::Instance;
            if (menu && menu->RemoveIfInMenu(person->GetGroupString(), person->gameObject)) person->PullOutFromMenu();
            auto isFree = [&](auto& socket) { return socket && socket->CanRecieve(person->Draggable()); };
            auto freeSeat = sockets.begin() + std::min(seat, int(sockets.size()));
            if (freeSeat == sockets.end() || !isFree(*freeSeat))
                freeSeat = std::find_if(sockets.begin(), sockets.end(), isFree);
            if (freeSeat != sockets.end()) (*freeSeat)->Receive(person->Draggable());
            item->UpdateCurrentGame();
            break;
        }
    }
}
