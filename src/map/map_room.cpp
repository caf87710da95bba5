#include "map/map_room.h"

#include <set>

#include "behaviours/characters/character.h"
#include "behaviours/characters/visibility.h"
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/game/sound_manager.h"
#include "core/persistence/save_manager.h"
#include "core/persistence/saved_files.h"
#include "core/persistence/sharing.h"
#include "core/persistence/travelling.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/frame.h"
#include "map/map_car.h"
#include "ui/daily_reward.h"

DESCRIBE(GPSMap, linePrefab, currentPin, targetPin, exitButton, goButton, car, animationSpeed, lineWidth,
         lineBonusHeight, routeCreateClip, exitClip, routeCreatedClip, carStartClip, carDrivingClip,
         arrivedToDestinationClip);

static KTSaveManager::CommonData& Shared() { return KTSaveManager::Instance()->commonData; }
static const Vector3 kOutOfSight{0, 100, 0};

RoomInformations* GPSMap::ArrivalRoom() { return &KTGeneralGameManager::Instance()->rooms.at(1); }
void GPSMap::GoToArrivalRoom() {
    // Leads to the middle of the room, where cars stop in full view.
    auto& cameras = *KTCameraManager::Instance();
    if (cameras.CurrentRoom()->RoomName != ArrivalRoom()->RoomName) cameras.GoToRoom(*ArrivalRoom(), 0.5f);
}

void GPSMap::Awake() {
    instance = this;
    drivingSound = LoopSound(carDrivingClip);
    Listen(KTSharing::Instance()->onAfterSave, &Self::AfterSave);
    Listen(KTSharing::Instance()->onBeforeLoad, &Self::BeforeLoad);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::AfterLoad);
    Listen(KTGameManager::Instance()->unfocused, &Self::UnFocused);
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
    if (auto rewards = GameObject::FindAny<KTDayReward>(Inactive::Include))
        rewards->shouldNotShow.Add(this, &GPSMap::ShouldNotShowDayRewards);
}

void GPSMap::Start() {
    Listen(goButton->OnPointerDown, &GPSMap::Navigate);
    Listen(exitButton->OnPointerDown, &GPSMap::Back);
    // The map may have been read again while a player looks at it.
    IsShown() ? RoomChanged(KTCameraManager::Instance()->CurrentRoom()) : UpdateGamesStatus();
}

bool GPSMap::IsShown() {
    auto* room = KTCameraManager::Instance()->CurrentRoom();  // null while the room's file is damaged
    return room && room->RoomName == kRoom;
}

// ---------------------------------------------------------------------------------------------------------- in and out

void GPSMap::RoomChanged(RoomInformations* room) {
    if (room->RoomName != kRoom) {
        KTUserInterface::Show(disabledInterfaces);
        CleanLastAnimationData();
        ParkMarkers();
        return;
    }
    KTCameraManager::Instance()->DropAllObjects();
    for (auto& piece : KTUserInterface::HideOthers()) disabledInterfaces.push_back(piece);
    UpdateGamesStatus();
    StartRoutine(Recenter());
}

Routine GPSMap::Recenter() {
    for (int frame = 0; frame < 2; ++frame) {
        auto* room = KTGeneralGameManager::Instance()->ReturnReferencedRoom(kRoom);
        KTCameraManager::Instance()->SetToDefaultPosition(*room, 0.5f);
        co_await NextFrame();
    }
}

void GPSMap::Back(Object*, Vector2) {
    auto& last = KTSaveManager::Instance()->roomInformations;
    if (!last.lastRoom.empty() && last.lastRoom != kRoom &&
        KTCameraManager::Instance()->GoToRoom(last.lastRoom, last.lastRoomPosition))
        return;
    PlaySound(exitClip);
    GoToArrivalRoom();
}

// ---------------------------------------------------------------------------------------------------------- the places

void GPSMap::UpdateGamesStatus() {
    GPSAppHandler::GetInstalledApplications();
    for (auto* game : gameObject->AllBelow<GPSMapGame>(Inactive::Include)) {
        Unlisten(game->onPressed, &GPSMap::PressedOnGame);
        if (game->IsThisGame()) {
            activeGame = game;
            ParkMarkers();
            if (currentPin) currentPin->SetPosition(game->ClosestPoint()->transform->Position());
            constexpr float kAbove = 3.7f;  // the view's middle is so far above this app's place
            Below<GPSMapSlider>()->Follow(game->WorldPosition() + Vector2(0, kAbove));
            continue;
        }
        bool isThere = game->IsGameInstalled() || game->IsGameLaunched();
        game->ShowText(isThere);
        if (isThere) Listen(game->onPressed, &GPSMap::PressedOnGame);
    }
}

void GPSMap::ParkMarkers() {
    if (targetPin) targetPin->SetPosition(kOutOfSight);
    if (car && activeGame) car->SetPosition(activeGame->ClosestPoint()->transform->Position());
}

void GPSMap::SetCarSprite(const Ref<Sprite>& sprite) {
    if (auto picture = GetBelow<SpriteRenderer>(car)) picture->SetSprite(sprite);
}

void GPSMap::PressedOnGame(GPSMapGame* game) {
    if (!activeGame) {
        LogWarning("Active game is null check game identifiers");
        return;
    }
    if (movingCar) return;
    CleanLastAnimationData();
    routeClip = KTSoundManager::Instance()->Play(routeCreateClip, 1, {.isLoop = true});
    CreatePath(game);
    drawing = StartRoutine(DrawPath());
}

// ------------------------------------------------------------------------------------------------------------- the way

void GPSMap::CreatePath(GPSMapGame* to) {
    target = to;
    auto start = activeGame->ClosestPoint();
    auto end = to->ClosestPoint();
    if (targetPin) targetPin->SetPosition(end->transform->Position());
    route = Below<GPSPathFinder>()->CalculateBestPath(start, end);
    Vector2 scale = start->transform->LossyScale();
    for (size_t i = 0; i + 1 < route.size(); ++i) {
        Vector2 from = route[i]->transform->Position();
        Vector2 next = route[i + 1]->transform->Position();
        auto piece = Instantiate(linePrefab.get(), start->transform->Parent())->Get<SpriteRenderer>();
        piece->transform->SetSiblingIndex(0);
        piece->transform->SetPosition(route[i]->transform->Position());
        piece->SetDrawMode(SpriteDrawMode::Tiled);
        piece->SetSize({(Distance(from, next) + lineBonusHeight) / scale.x, lineWidth / scale.y});
        piece->transform->SetEuler(Vector3(0, 0, std::atan2(from.y - next.y, from.x - next.x) * kDegrees));
        piece->transform->SetLocalScale({0, 1, 1});
        piece->SetSortingLayer("S_INTERACTIVE");
        piece->SetSortingOrder(5);
        pieces.push_back(piece);
    }
}

float GPSMap::Speed(size_t piece) const { return animationSpeed * 10 / pieces[piece]->Size().x; }

static Vector3 Between(const std::vector<Ref<GPSPathPoint>>& route, size_t piece, float part) {
    return Lerp(route[piece]->transform->Position(), route[piece + 1]->transform->Position(), part);
}

Routine GPSMap::DrawPath() {
    auto slider = Below<GPSMapSlider>();
    for (size_t i = 0; i < pieces.size(); ++i)
        for (float part = 0; part < 1;) {
            part = std::min(part + Time::Delta() * Speed(i), 1.f);
            if (slider) slider->Follow(Between(route, i, part) + Vector3(0, 1, 0), Time::Delta() * 4);
            pieces[i]->transform->SetLocalScale({part, 1, 1});
            co_await NextFrame();
        }
    PathCompleted();
}

void GPSMap::PathCompleted() {
    if (routeClip) routeClip->Stop();
    PlaySound(routeCreatedClip);
    if (!target) return;
    if (target->IsGameInstalled()) {
        goButton->SetActive(true);
        return;
    }
    target->GoToThisGame();
    CleanLastAnimationData();
    ParkMarkers();
}

void GPSMap::CleanLastAnimationData() {
    drawing.Stop();
    movingCar.Stop();
    drivingSound.Stop();
    if (routeClip) routeClip->Stop();
    for (auto& piece : std::exchange(pieces, {})) {
        if (piece) DestroyNow(piece->gameObject);
    }  // at once, because the map may be saved in this frame
    target = nullptr;
    if (goButton) goButton->SetActive(false);
}

void GPSMap::Navigate(Object*, Vector2) {
    if (target && !movingCar) movingCar = StartRoutine(MoveCar());
}

Routine GPSMap::MoveCar() {
    PlaySoundHere(carStartClip);
    drivingSound.Play();
    auto slider = Below<GPSMapSlider>();
    for (size_t i = 0; i < pieces.size(); ++i)
        for (float part = 0; part < 1 && pieces[i];) {
            part = std::min(part + Time::Delta() * Speed(i), 1.f);
            auto place = Between(route, i, part);
            car->SetPosition(place);
            car->SetEuler(pieces[i]->transform->Euler());
            bool isToTheRight = route[i + 1]->transform->Position().x > route[i]->transform->Position().x;
            car->SetLocalScale({1, isToTheRight ? -1.f : 1.f, 1});  // the car never drives on its roof
            slider->Follow(place + Vector3(0, 1, 0), Time::Delta() * 4);
            co_await NextFrame();
        }
    drivingSound.Stop();
    PlaySound(arrivedToDestinationClip);
    movingCar = {};
    Arrived();
}

// The first car in view takes its passengers along to the other app.
void GPSMap::Arrived() {
    auto game = target;
    if (!game) return;
    for (auto* passenger : gameObject->AllBelow<GPSMapCar>()) {
        if (!passenger->IsVisible()) continue;
        Shared().showCarInFront = passenger->targetFrontGame = game->androidIdentifier;
        Shared().car = passenger->GetName();
        KTSaveManager::Instance()->Save();
        break;
    }
    CleanLastAnimationData();
    ParkMarkers();
    GoToArrivalRoom();
    // A player who returns to this town begins in the arrival room, and not on the map.
    KTSaveManager::Instance()->roomInformations = {ArrivalRoom()->RoomName, 0.5f};
    game->GoToThisGame();
}

// ---------------------------------------------------------------------------------------------------------- other apps

void GPSMap::UnFocused(Object*) {
    if (!IsShown()) return;
    Shared().showInFront = Apps::own;
    KTSaveManager::Instance()->Save();
}

// All apps share the map room and the cars in it, so each save writes the room for all of them. This includes the app
// that the car is about to open for the first time.
void GPSMap::AfterSave(TempFileHolder& files) {
    for (auto& [temp, file] : std::vector(files.GetBuffer())) {
        if (file.filename() != "GPS.roominfo") continue;
        auto content = files.Read(file);
        std::set<std::filesystem::path> folders;
        for (auto& folder : Travelling::GetOtherGamesPath())
            if (std::filesystem::exists(folder / "Save.json")) folders.insert(folder);
        auto& target = Shared().showCarInFront;
        if (!target.empty() && Apps::IsSibling(target)) folders.insert(KTGameManager::SharedFolder() / target);
        for (auto& folder : folders)
            Guarded(this, "sharing the map", [&] { files.Write(folder / file.filename(), content); });
        return;
    }
}

// An app that was never opened has no map yet, so it takes the map of another app. Otherwise its first save would give
// all apps an empty map, and the passengers of the cars would lose their seats.
void GPSMap::BeforeLoad() {
    auto own = Travelling::OwnFolder() / "GPS.roominfo";
    if (std::filesystem::exists(own)) return;
    for (auto& folder : Travelling::GetOtherGamesPath()) {
        auto map = folder / own.filename();
        if (!std::filesystem::exists(folder / "Save.json") || !std::filesystem::exists(map)) continue;
        TempFileHolder files(KTGameManager::SharedFolder());
        files.Write(own, files.Read(map));
        files.Move();
        return;
    }
}

void GPSMap::AfterLoad() {
    auto cars = gameObject->AllBelow<GPSMapCar>();
    for (auto* parked : cars)  // the car's trip came to nothing
    {
        if (Shared().showCarInFront.empty() && parked->lastGame == Apps::own) parked->targetFrontGame.clear();
    }
    if (Shared().showCarInFront != Apps::own) return;
    Shared().showCarInFront.clear();
    for (auto* arriving : cars) {
        if (arriving->GetName() != Shared().car) continue;
        arriving->WaitEnter();
        GoToArrivalRoom();
        for (auto* person : KTECharacterController::characters)
            person->Visibility()->isVisibleStatus = KTEVisibility::VisibleStatus::Unknown;
        break;
    }
    KTSaveManager::Instance()->Save();
}

// ---------------------------------------------------------------------------------------------------------- for a load

namespace {

// Leads the player to the arrival room when a load has brought back an empty map.
class GPSResetCamera : public KTBehaviour {
    COMPONENT(GPSResetCamera, KTBehaviour)
    void Awake() override { Listen(KTSharing::Instance()->onAfterLoad, &Self::AfterLoad); }
    void AfterLoad() {
        auto file = KTGameManager::SharedFolder() / KTGameManager::Instance()->GameName / "GPS.roominfo";
        bool isEmpty = !Below<SpriteRenderer>() || !std::filesystem::exists(file);
        if (isEmpty && KTSaveManager::Instance()->roomInformations.lastRoom == GPSMap::kRoom) GPSMap::GoToArrivalRoom();
    }
};
DESCRIBE(GPSResetCamera)
.NotSaved();

// Keeps an object at the same distance from the left edge of the view on every screen. A distance below 0 counts from
// the right edge.
class GPSAtEdge : public KTBehaviour {
    COMPONENT(GPSAtEdge, KTBehaviour)
    float distance = 1;

    void LateUpdate() override {
        if (!GPSMap::IsShown()) return;
        auto& view = KTCameraBounds::Instance()->Rect();
        SetWorldPositionX((distance < 0 ? view.xMax() : view.xMin()) + distance);
    }
};
DESCRIBE(GPSAtEdge, distance);  // saved: a sibling app may have written the map that is read here

// The list beside the map. It closes when the player leaves the map, and shrinks when entries are hidden.
class GPSList : public KTBehaviour {
    COMPONENT(GPSList, KTBehaviour)
    std::vector<Ref<SpriteRenderer>> childs;
    std::vector<Vector3> defaultPositions;
    Vector2 defaultSliderSize;

    void Awake() override {
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
        if (!childs.empty()) return;
        for (auto* entry : gameObject->AllBelow<SpriteRenderer>(Inactive::Include)) {
            childs.push_back(entry);
            defaultPositions.push_back(entry->transform->LocalPosition());
        }
        defaultSliderSize = Above<GPSMapSlider>()->contentSize;
    }

    void RoomChanged(RoomInformations* room) {
        if (auto machine = room->RoomName == GPSMap::kRoom ? nullptr : Above<StateMachineFSM>())
            machine->SendEvent("Close");
    }

    void UpdateSize(int hiddenCount) {
        Above<GPSMapSlider>()->contentSize = defaultSliderSize - Vector2(0, float(hiddenCount));
        for (size_t i = 0; i < childs.size(); ++i)
            childs[i]->transform->SetLocalPosition(defaultPositions[i] + Vector3(0, -0.32f * float(hiddenCount), 0));
    }
};
DESCRIBE(GPSList, childs, defaultPositions, defaultSliderSize);
METHODS(GPSList, UpdateSize);

}  // namespace
