/*
 * Sets a room up for a small game and puts it back afterwards. Begin hides the other interfaces,
 * turns the room's slider off and keeps the callback in whenEnded. End, a room change and another
 * Begin all pass through CallEnded, which restores interface and view before it runs that
 * callback. Sessions share the list running, so that one that ends early can hand its hidden
 * interfaces to another.
 */
#include "behaviours/toolkit/mini_game.h"

#include "core/basics/menu.h"
#include "core/basics/surroundings.h"
#include "core/objects/camera_manager.h"
#include "core/persistence/sharing.h"
#include "engine/ui/canvas.h"

static List<MiniGame*> running;

void MiniGame::Begin(KTBehaviour* game, std::function<void()> ended, const KTUserInterface* ownInterface) {
    CallEnded();
    if (reported) ISurroundings::Tell(&ISurroundings::LogRoom, reported);
    running.push_back(this);
    auto& cameras = KTCameraManager::Instance();
    cameras->DropAllObjects();
    if (IMenu::Instance) IMenu::Instance->HideMenu(true);
    KTUserInterface::HideOthers(hiddenInterfaces, ownInterface);
    whenEnded = std::move(ended);
    gameRoomName.clear();
    if (auto current = cameras->CurrentRoom()) {
        gameRoomName = current->RoomName;
        // False if the slider was off already, so that the end doesn't turn it on.
        couldSlide = !current->DisableSliderInThisRoom;
        current->DisableSliderInThisRoom = true;
    }
    // A session can begin many times, but listens only once.
    if (hasListeners) return;
    hasListeners = true;
    KTSharing::Instance()->onBeforeSave.Add(game, [this] { End(); });
    cameras->onRoomChanged.Add(game, [this](RoomInformations*) { CallEnded(); });  // the new room is reported already
}

void MiniGame::LookAt(const Component* middle) {
    Vector3 camera = KTCameraManager::Instance()->CameraTransform()->Position();
    LookFrom({middle->transform->Position().x, camera.y, camera.z});
}

void MiniGame::LookFrom(Vector3 camera) {
    auto& cameras = KTCameraManager::Instance();
    // Only the first move of a game is kept, so several moves still lead back to the start. Before
    // Begin nothing is kept.
    if (whenEnded && !cameraBeforeGame) cameraBeforeGame = cameras->CameraTransform()->Position();
    cameras->CameraTransform()->SetPosition(camera);
    cameras->SetCameraXPosition(camera.x);
    if (auto room = cameras->CurrentRoom()) room->navigator = camera.x;  // there it stays when the window changes
}

void MiniGame::End() {
    // Read before CallEnded, which empties whenEnded and whose callback may begin another game.
    std::string roomAgain = whenEnded ? gameRoomName : "";
    CallEnded();
    if (reported && !roomAgain.empty()) ISurroundings::Tell(&ISurroundings::LogRoom, roomAgain);
}

void MiniGame::CallEnded() {
    // Emptied first, so that a callback that calls End doesn't run again.
    auto ended = std::exchange(whenEnded, nullptr);
    GiveBackInterface();
    GiveBackView();
    if (ended) ended();
}

// The camera stays at its x, because the player may be in another room by now.
void MiniGame::GiveBackView() {
    auto camera = std::exchange(cameraBeforeGame, {});
    if (!camera) return;
    auto view = KTCameraManager::Instance()->CameraTransform();
    view->SetPosition({view->Position().x, camera->y, camera->z});
}

void MiniGame::GiveBackInterface() {
    std::erase(running, this);
    if (!running.empty()) {  // the other game gives the interface back at its end
        auto* otherGame = running.back();
        // The second game in a room finds the slider off and has couldSlide false. It takes over
        // the true of the first one here, and turns the slider on at its own end.
        otherGame->couldSlide |= couldSlide;
        std::ranges::move(std::exchange(hiddenInterfaces, {}), std::back_inserter(otherGame->hiddenInterfaces));
    } else if (auto& rooms = KTGeneralGameManager::Instance(); couldSlide && rooms) {  // the town may have closed
        if (auto* gameRoom = rooms->ReturnReferencedRoom(gameRoomName)) gameRoom->DisableSliderInThisRoom = false;
    }
    couldSlide = false;
    KTUserInterface::Show(hiddenInterfaces);
}

void SetOverlayShown(const Ref<GameObject>& overlay, bool shown) {
    if (!overlay) return;
    overlay->SetActive(shown);
    if (auto canvas = overlay->Get<Canvas>(); canvas && shown) canvas->SetEnabled(true);
}
