// The people in a car: how they look there, and how they find their seats again after a save.
#include "behaviours/characters/emotions.h"
#include "behaviours/characters/visibility.h"
#include "behaviours/play/instruments.h"
#include "core/game/rooms.h"
#include "core/objects/share_item.h"
#include "engine/device/services.h"
#include "engine/scene/frame.h"
#include "map/map_car.h"
#include "map/map_room.h"

static KTECharacterController* PersonOf(KTDraggableObject* thing) {
    return GetFrom<KTECharacterController>(thing).get();
}

bool GPSMapCar::ShouldIgnoreDraggable(KTDraggableObject* thing) { return !PersonOf(thing); }

// A passenger's own sockets ignore other people, so that these reach the rest of the bench. Only a baby may go into the
// passenger's hands.
bool GPSMapCar::IsForSeat(KTDraggableObject* thing) {
    return PersonOf(thing) && !thing->ContainsSocketTag(KTTagsDefinitions::DefaultSocketTags::CharLeftHand);
}

void GPSMapCar::SocketReceivedObject(KTDraggableObject* thing) {
    if (auto* person = PersonOf(thing)) SetupCharacterInCar(person);
}

void GPSMapCar::SocketRemovedObject(KTDraggableObject* thing) {
    if (auto* person = PersonOf(thing)) SetupCharacterOutOfCar(person);
}

// A passenger has lost something that they wore or held. All passengers are set up for the car again.
void GPSMapCar::HandlePassengerChanged() {
    for (auto& socket : sockets) {
        for (auto& thing : std::vector(socket->DraggablesList())) {
            if (auto* person = PersonOf(thing.get())) {
                SetupCharacterOutOfCar(person);
                SetupCharacterInCar(person);
            }
        }
    }
}

// The things in a person's hands. A baby may still wait in the strip while its bearer doesn't: it returns to the
// bearer's arms.
static List<Ref<KTDraggableObject>> PullOutHeldThings(const KTECharacterController& person) {
    List<Ref<KTDraggableObject>> heldThings;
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

static constexpr float kOutOfSight = 9999;  // above the hands of passengers

void GPSMapCar::SetupCharacterInCar(KTECharacterController* person) {
    SetupCharacterOutOfCar(person);
    auto& passenger = passengers[person];
    for (auto& held : PullOutHeldThings(*person)) {
        passenger.held.emplace_back(held, held->LocalPosition());
        held->SetLocalPosition({0, kOutOfSight});
    }
    if (maskedMaterial)
        for (auto* renderer : person->gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) {
            if (renderer->Above<KTEEmotions>()) continue;  // the face looks out of the car
            passenger.materials.emplace_back(renderer, renderer->SharedMaterial());
            renderer->SetSharedMaterial(maskedMaterial);
        }
    for (auto* socket : person->gameObject->AllWithin<KTSocket>(Inactive::Include))
        Listen(socket->OnRemovedObject, &Self::HandlePassengerChanged);
    for (auto* region : person->gameObject->AllWithin<ISensitive>(Inactive::Include))
        region->draggableIgnoreInterogations.Add(this, &Self::IsForSeat);
    StartRoutine(SilenceInstruments(person));
}

// Waits for the frame's end, because instruments begin to play when they hear that the passenger has arrived.
Routine GPSMapCar::SilenceInstruments(Ref<KTECharacterController> person) {
    co_await FrameEnd();
    auto passenger = passengers.find(person);
    if (!person || passenger == passengers.end()) co_return;
    for (auto* instrument : person->gameObject->AllWithin<KTEInstrument>()) {
        if (!instrument->isPlaying) continue;
        instrument->StopEffects();
        passenger->second.instruments.emplace_back(instrument);
    }
}

void GPSMapCar::SetupCharacterOutOfCar(KTECharacterController* person) {
    auto passenger = passengers.extract(person);
    if (!passenger) return;
    PullOutHeldThings(*person);
    for (auto& [held, place] : passenger.mapped().held) {
        if (!held) continue;
        if (held->transform->IsWithin(person->transform))
            held->SetLocalPosition(place);
        else if (held->WorldPosition().y > kOutOfSight / 2)  // the passenger has just let it go
            held->SetWorldPosition({held->WorldPosition().x, person->WorldPosition().y});
    }
    for (auto& [renderer, material] : passenger.mapped().materials)
        if (renderer) renderer->SetSharedMaterial(material);
    for (auto& instrument : passenger.mapped().instruments)
        if (instrument && instrument->Above<KTECharacterController>()) instrument->PlayEffects();
    for (auto* socket : person->gameObject->AllWithin<KTSocket>(Inactive::Include))
        Unlisten(socket->OnRemovedObject, &Self::HandlePassengerChanged);
    for (auto* region : person->gameObject->AllWithin<ISensitive>(Inactive::Include))
        region->draggableIgnoreInterogations.Remove(this, &Self::IsForSeat);
}

// ---- saves and loads

// Passengers are saved in an ordinary room, from which they can travel to other apps.
static Transform* PlaceOfPassengers() {
    for (auto* room : KTRoom::rooms())
        if (room->SaveHierarchy && !room->RoomTag.IsMap()) return room->SaveHierarchy->transform;
    return nullptr;
}

// The number that content gives this person, or else one that is made from where the person comes from.
static int NumberInAllApps(const KTShareItem& item) {
    auto& infos = item.shareInformations;
    return infos.staticObjectID ? infos.staticObjectID : Hash(infos.ToString());
}

// All apps have the car, but its passengers are only in the app where the car is.
static bool IsInThisApp(const GPSMapCar& car) {
    return car.lastGame == Apps::thisApp || car.targetFrontGame == Apps::thisApp;
}

// Passengers are saved in another room. The car only notes who sat where.
void GPSMapCar::BeforeSave() {
    if (!IsInThisApp(*this)) return;
    if (!arePassengersNoted) socketData.clear();  // after a failed save, the second try still needs the notes
    arePassengersNoted = true;
    for (int seat = 0; seat < int(sockets.size()); ++seat) {
        for (auto& thing : std::vector(sockets[seat]->DraggablesList())) {
            auto item = thing->Get<KTShareItem>();
            if (!PersonOf(thing.get()) || !item) continue;
            sockets[seat]->Remove(thing);
            thing->transform->SetParent(PlaceOfPassengers());
            socketData.push_back({seat, NumberInAllApps(*item)});
        }
    }
}

// A load may replace the map's room, and this car with it. People who still sit in the car, or who would return to it,
// would be lost, too.
void GPSMapCar::BeforeLoad() {
    for (auto& socket : sockets) {
        for (auto& thing : std::vector(socket->DraggablesList()))
            if (auto* person = PersonOf(thing.get())) person->PullOutFromMenu();
    }
    BeforeSave();
}

// When the town couldn't be saved, the load hasn't replaced this car. So its passengers have to sit down again.
void GPSMapCar::AfterLoad() {
    if (isParked) StartRoutine(SeatPassengers());
}

Routine GPSMapCar::SeatPassengers() {
    co_await FrameEnd();
    co_await NextFrame();
    co_await FrameEnd();  // now all people who came along are there
    ReassignCharactersToSockets();
    co_await NextFrame();  // now every car has taken its own passengers
    for (auto* person : std::vector(KTECharacterController::characters)) {
        bool wasInStrip = person->WorldPosition().y < 0;  // the strip's people are saved there, too, but far below
        if (person->transform->Parent() == PlaceOfPassengers() && !wasInStrip)
            person->Draggable()->BeginDrop();  // their car has left
    }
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
            if (freeSeat == sockets.end() || !isFree(*freeSeat)) freeSeat = std::ranges::find_if(sockets, isFree);
            if (freeSeat != sockets.end()) (*freeSeat)->Receive(person->Draggable());
            item->UpdateCurrentGame();
            break;
        }
    }
}
