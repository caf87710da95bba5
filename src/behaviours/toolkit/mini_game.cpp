#include "behaviours/toolkit/mini_game.h"

#include "core/game/camera_manager.h"
#include "core/game/menu.h"
#include "core/game/surroundings.h"
#include "core/persistence/sharing.h"

static std::vector<MiniGame*> played;

void MiniGame::Begin(KTBehaviour* game, std::function<void()> ended, const KTUserInterface* mine) {
    Close();
    if (reported) ISurroundings::Tell(&ISurroundings::LogRoom, reported);
    played.push_back(this);
    auto& cameras = KTCameraManager::Instance();
    cameras->DropAllObjects();
    if (IMenu::Instance) IMenu::Instance->HideMenu(true);
    hidden = KTUserInterface::HideOthers(mine);
    auto* here = cameras->CurrentRoom();
    room = here ? here->RoomName : "";
    couldSlide = here && !std::exchange(here->DisableSliderInThisRoom, true);
    whenEnded = std::move(ended);
    if (std::exchange(isListening, true)) return;
    KTSharing::Instance()->onBeforeSave.Add(game, [this] { End(); });
    cameras->onRoomChanged.Add(game, [this](RoomInformations*) { Close(); });  // the new room is reported already
}

void MiniGame::LookAt(const Component* middle) {
    auto& cameras = KTCameraManager::Instance();
    float x = middle->transform->Position().x;
    auto camera = cameras->CameraTransform();
    camera->SetPosition({x, camera->Position().y, camera->Position().z});
    cameras->SetCameraXPosition(x);
}

void MiniGame::End() {
    const std::string here = whenEnded ? room : "";
    Close();
    if (reported && !here.empty()) ISurroundings::Tell(&ISurroundings::LogRoom, here);
}

void MiniGame::Close() {
    auto call = std::exchange(whenEnded, nullptr);
    GiveBack();
    if (call) call();
}

void MiniGame::GiveBack() {
    std::erase(played, this);
    if (!played.empty()) {  // the other game gives the interface back at its end
        auto* other = played.back();
        other->couldSlide |= couldSlide;
        std::ranges::move(std::exchange(hidden, {}), std::back_inserter(other->hidden));
    } else if (auto& rooms = KTGeneralGameManager::Instance(); couldSlide && rooms) {  // the town may have closed
        if (auto* left = rooms->ReturnReferencedRoom(room)) left->DisableSliderInThisRoom = false;
    }
    couldSlide = false;
    KTUserInterface::Show(hidden);
}
