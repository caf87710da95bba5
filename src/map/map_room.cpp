/*
 * Carries a tap on a place through to the departure. PressedOnGame lets CreatePath fill route and
 * pieces, DrawPath stretches the pieces frame by frame, and PathCompleted either shows the go
 * button or, for an app that isn't installed, calls GoToThisGame at once. The button starts
 * MoveCar, which follows the same route and ends in CarArrived. These steps share target, route
 * and pieces, so CleanLastAnimationData has to run before a new way is made and when the player
 * leaves the map.
 */
#include "map/map_room.h"

#include <set>

#include "core/basics/saved_files.h"
#include "core/game/game_manager.h"
#include "core/game/save_manager.h"
#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "core/persistence/sharing.h"
#include "engine/scene/frame.h"
#include "map/map_car.h"
#include "map/map_slider.h"
#include "ui/daily_reward.h"

DESCRIBE(GPSMap, linePrefab, currentPin, targetPin, exitButton, goButton, car, animationSpeed, lineWidth,
         lineBonusHeight, routeCreateClip, exitClip, routeCreatedClip, carStartClip, carDrivingClip,
         arrivedToDestinationClip, belowMiddle)
    .ContentOnly({"belowMiddle"});
METHODS(GPSMap, UpdateGamesStatus, Navigate, Back, SetCarSprite, EnableGoButton, DisableGoButton,
        CleanLastAnimationData);

static const Vector3 kOutOfSight{0, 100, 0};

KTSaveManager::CommonData& GPSMap::SharedProgress() { return KTSaveManager::Instance()->commonData; }

RoomInformations* GPSMap::ArrivalRoom() { return &KTGeneralGameManager::Instance()->rooms.at(1); }
bool GPSMap::IsArrivalRoom(const RoomInformations* room) { return room->RoomName == ArrivalRoom()->RoomName; }

// Leads to the middle of the room, where cars stop in full view.
void GPSMap::GoToArrivalRoom() {
    auto& cameras = *KTCameraManager::Instance();
    if (!IsArrivalRoom(cameras.CurrentRoom())) cameras.GoToRoom(*ArrivalRoom(), kRoomMiddle);
}

void GPSMap::Awake() {
    instance = this;
    drivingSound = LoopSound(carDrivingClip);
    Listen(KTSharing::Instance()->onAfterSave, &Self::ShareMap);
    Listen(KTSharing::Instance()->onBeforeLoad, &Self::BeforeLoad);
    Listen(KTSharing::Instance()->onAfterLoad, &Self::AfterLoad);
    Listen(KTGameManager::Instance()->unfocused, &Self::UnFocused);
    Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
    if (auto rewards = GameObject::FindAny<KTDayReward>(Inactive::Include))
        rewards->shouldNotShow.Add(this, &Self::ShouldNotShowDayRewards);
}

void GPSMap::Start() {
    if (goButton) Listen(goButton->OnPointerDown, &Self::Navigate);
    if (exitButton) Listen(exitButton->OnPointerDown, &Self::Back);
    if (IsShown())  // the map may have been read again while a player looks at it
        RoomChanged(KTCameraManager::Instance()->CurrentRoom());
    else
        UpdateGamesStatus();
}

bool GPSMap::IsShown() {
    auto room = KTCameraManager::Instance()->CurrentRoom();  // null while the room's file is damaged
    return room && room->IsMap();
}

// ---- in and out

void GPSMap::RoomChanged(RoomInformations* room) {
    if (!room->IsMap()) {
        KTUserInterface::Show(disabledInterfaces);
        CleanLastAnimationData();
        ParkMarkers();
        return;
    }
    KTCameraManager::Instance()->DropAllObjects();
    KTUserInterface::HideOthers(disabledInterfaces);
    UpdateGamesStatus();
    StartRoutine(Recenter());
}

Routine GPSMap::Recenter() {
    for (int frame = 0; frame < 2; ++frame) {
        auto* room = KTGeneralGameManager::Instance()->ReturnReferencedRoom(kRoom);
        KTCameraManager::Instance()->SetToDefaultPosition(*room, kRoomMiddle);
        co_await NextFrame();
    }
}

void GPSMap::Back() {
    auto& [lastRoom, lastPosition] = KTSaveManager::Instance()->roomInformations;
    // The saved room can be the map itself, which would be no way out. That case, an empty name
    // and a failed GoToRoom all end in the arrival room.
    bool cameFromRoom = !lastRoom.empty() && lastRoom != kRoom;
    if (cameFromRoom && KTCameraManager::Instance()->GoToRoom(lastRoom, lastPosition)) return;
    PlaySound(exitClip);
    GoToArrivalRoom();
}

// ---- the places

void GPSMap::UpdateGamesStatus() {
    GPSAppHandler::GetInstalledApplications();
    for (auto* game : gameObject->AllWithin<GPSMapGame>(Inactive::Include)) {
        // This runs again at each entry to the map. With the listener removed first, an app that
        // is no longer available stops answering taps.
        Unlisten(game->onPressed, &Self::PressedOnGame);
        if (game->IsThisGame()) {
            // Has to be set before ParkMarkers, which puts the car at activeGame.
            activeGame = game;
            ParkMarkers();
            if (currentPin) currentPin->SetPosition(game->ClosestPoint()->transform->Position());
            if (auto slider = Within<GPSMapSlider>()) slider->ScrollTo(game->WorldPosition() + Vector2(0, belowMiddle));
            continue;
        }
        // A launched app can be chosen even if it isn't installed; PathCompleted then skips the
        // drive.
        bool isAvailable = game->IsGameInstalled() || game->IsGameLaunched();
        game->SetTextVisible(isAvailable);
        if (isAvailable) Listen(game->onPressed, &Self::PressedOnGame);
    }
}

void GPSMap::ParkMarkers() {
    if (targetPin) targetPin->SetPosition(kOutOfSight);
    if (car && activeGame) car->SetPosition(activeGame->ClosestPoint()->transform->Position());
}

void GPSMap::SetCarSprite(const Ref<Sprite>& sprite) {
    if (auto picture = GetWithin<SpriteRenderer>(car)) picture->SetSprite(sprite);
}

void GPSMap::PressedOnGame(GPSMapGame* game) {
    if (!activeGame) {
        LogWarning("Active game is null check game identifiers");
        return;
    }
    // A tap during the drive is ignored, but one during the drawing replaces the way. The cleaning
    // must come before CreatePath, which only appends: leftover pieces would no longer match the
    // points of the route by number.
    if (movingCar) return;
    CleanLastAnimationData();
    routeClip = KTSoundManager::Instance()->Play(routeCreateClip, 1, {.isLoop = true});
    CreatePath(game);
    drawing = StartRoutine(DrawPath());
}

// ---- the way

void GPSMap::CreatePath(GPSMapGame* to) {
    target = to;
    auto start = activeGame->ClosestPoint();
    auto end = to->ClosestPoint();
    if (targetPin) targetPin->SetPosition(end->transform->Position());
    // Piece i leads from point i to point i + 1, so four points give three pieces. An empty route
    // gives none, as i + 1 can't wrap round like size() - 1 would, and DrawPath then goes straight
    // to PathCompleted.
    route = Within<GPSPathFinder>()->CalculateBestPath(start, end);
    for (size_t i = 0; i + 1 < route.size(); ++i) pieces.push_back(AddPiece(*route[i], *route[i + 1]));
}

// A piece of the way between two points. It isn't seen before DrawPath makes it longer.
Ref<SpriteRenderer> GPSMap::AddPiece(const GPSPathPoint& from, const GPSPathPoint& to) const {
    constexpr int kAboveMap = 5;  // sorting order
    auto* start = route.front()->transform;
    Vector2 scale = start->LossyScale();
    // The picture extends to the left of its origin, so its angle is that of the way back. From
    // (0, 0) to (5, 0), backwards is (-5, 0) and the angle 180 degrees, which swings the picture
    // round to the right.
    Vector2 backwards = from.transform->Position() - to.transform->Position();  // the picture begins at its right end
    auto piece = Instantiate(linePrefab.get(), start->Parent())->Get<SpriteRenderer>();
    piece->transform->SetSiblingIndex(0);
    piece->transform->SetPosition(from.transform->Position());
    piece->SetDrawMode(SpriteDrawMode::Tiled);
    // The size is in local units, hence the division: a distance of 100 plus the default bonus of
    // 20 at a scale of 2 gives 60. The bonus reaches past the end point, so the piece overlaps the
    // next one at a bend.
    piece->SetSize({(backwards.Length() + lineBonusHeight) / scale.x, lineWidth / scale.y});
    piece->transform->SetEuler(Vector3(0, 0, std::atan2(backwards.y, backwards.x) * kDegrees));
    piece->transform->SetLocalScale({0, 1, 1});
    piece->SetSortingLayer("S_INTERACTIVE");
    piece->SetSortingOrder(kAboveMap);
    return piece;
}

float GPSMap::ShareOfPieceInFrame(size_t piece) const {
    // Dividing by the length gives long and short pieces the same speed. At the default speed of
    // 4, a frame of 0.02 s covers 0.8 units, or 0.02 of a piece 40 long, which then takes about a
    // second.
    return Time::Delta() * animationSpeed * 10 / pieces[piece]->Size().x;
}

static Vector3 PlaceOnRoute(const List<Ref<GPSPathPoint>>& route, size_t piece, float part) {
    return Lerp(route[piece]->transform->Position(), route[piece + 1]->transform->Position(), part);
}

void GPSMap::ScrollTowards(Vector3 position) {
    Vector3 above{0, 1, 0};
    if (auto slider = Within<GPSMapSlider>()) slider->ScrollTo(position + above, Time::Delta() * 4);
}

Routine GPSMap::DrawPath() {
    for (size_t i = 0; i < pieces.size(); ++i) {
        for (float part = 0; part < 1;) {
            // The cap ends each piece at exactly its full length: 0.98 + 0.05 becomes 1, and the
            // surplus isn't carried into the next piece.
            part = std::min(part + ShareOfPieceInFrame(i), 1.f);
            ScrollTowards(PlaceOnRoute(route, i, part));
            pieces[i]->transform->SetLocalScale({part, 1, 1});
            co_await NextFrame();
        }
    }
    PathCompleted();
}

void GPSMap::PathCompleted() {
    if (routeClip) routeClip->Stop();
    PlaySound(routeCreatedClip);
    if (!target) return;
    if (target->IsGameInstalled()) {
        EnableGoButton();
        return;
    }
    // Comes before the cleaning, which sets target to null.
    target->GoToThisGame();
    CleanLastAnimationData();
    ParkMarkers();
}

void GPSMap::CleanLastAnimationData() {
    // Both routines use the pieces by number, so they stop before the pieces go. The old route
    // stays until CreatePath replaces it.
    drawing.Stop();
    movingCar.Stop();
    drivingSound.Stop();
    if (routeClip) routeClip->Stop();
    for (auto& piece : std::exchange(pieces, {}))
        if (piece) DestroyNow(piece->gameObject);  // at once, because the map may be saved in this frame
    target = nullptr;
    DisableGoButton();
}

void GPSMap::EnableGoButton() {
    if (goButton) goButton->SetActive(true);
}

void GPSMap::DisableGoButton() {
    if (goButton) goButton->SetActive(false);
}

void GPSMap::Navigate() {
    if (target && !movingCar) movingCar = StartRoutine(MoveCar());
}

Routine GPSMap::MoveCar() {
    PlaySoundHere(carStartClip);
    drivingSound.Play();
    for (size_t i = 0; i < pieces.size(); ++i) {
        for (float part = 0; part < 1 && pieces[i];) {
            part = std::min(part + ShareOfPieceInFrame(i), 1.f);
            auto position = PlaceOnRoute(route, i, part);
            PutCarAt(position, i);
            ScrollTowards(position);
            co_await NextFrame();
        }
    }
    drivingSound.Stop();
    PlaySound(arrivedToDestinationClip);
    // Emptied before CarArrived, so that the cleaning there doesn't stop the routine that is just
    // calling it.
    movingCar = {};
    CarArrived();
}

void GPSMap::PutCarAt(Vector3 position, size_t piece) {
    if (!car) return;
    // A piece's angle points backwards, which suits a picture that faces left. On the way to the
    // right, 180 degrees would turn the car upside down, and the negative height flips it back.
    // The sign is put on the absolute height, so repeated calls don't flip it to and fro.
    bool drivesToRight = route[piece + 1]->transform->Position().x > route[piece]->transform->Position().x;
    car->SetPosition(position);
    car->SetEuler(pieces[piece]->transform->Euler());
    Vector3 scale = car->LocalScale();
    float height = std::abs(scale.y);
    car->SetLocalScale({scale.x, drivesToRight ? -height : height, scale.z});  // the car never drives on its roof
}

void GPSMap::CarArrived() {
    // Kept because the cleaning below clears target, while GoToThisGame still needs the place at
    // the end.
    auto game = target;
    if (!game) return;
    TakePassengersTo(game->androidIdentifier);
    CleanLastAnimationData();
    ParkMarkers();
    GoToArrivalRoom();
    // A player who returns to this town begins in the arrival room, and not on the map.
    KTSaveManager::Instance()->roomInformations = {ArrivalRoom()->RoomName, kRoomMiddle};
    game->GoToThisGame();
}

// The car that stands in the arrival room goes to the other app, with all who sit in it.
void GPSMap::TakePassengersTo(const std::string& app) {
    for (auto* townCar : gameObject->AllWithin<GPSMapCar>()) {
        // Only the first visible car travels; without one, nothing is saved here.
        if (!townCar->IsVisible()) continue;
        townCar->targetFrontGame = app;
        // Has to be set before Save, which also copies the map to the folder of this app, even if
        // it was never played. After its own load, the other app compares this name with its own
        // and looks for the car by name.
        SharedProgress().showCarInFront = app;
        SharedProgress().car = townCar->GetName();
        KTSaveManager::Instance()->Save();
        return;
    }
}
