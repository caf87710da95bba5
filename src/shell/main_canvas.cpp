#include "shell/main_canvas.h"

#include "core/game/directories.h"
#include "core/game/game_manager.h"
#include "core/game/surroundings.h"
#include "engine/device/device.h"
#include "shell/parental_gate.h"

DESCRIBE(UICanvasMainScene, popUpMessage, popUpNoSpace, popUpUnavailableGame, screenParentalControl)
.NotSaved();

constexpr int kLittleSpace = 99;  // megabytes

static const struct : ISurroundings {
    bool HasCanvas() const override { return bool(UICanvasMainScene::Instance()); }
    bool GoBack() const override {
        auto& canvas = UICanvasMainScene::Instance();
        return canvas && canvas->HideAll();
    }
    void TellUnsaved() const override {
        if (auto& canvas = UICanvasMainScene::Instance()) canvas->ShowPopup(UIPopup::Type::NoSpace);
    }
} canvasAround;

void UICanvasMainScene::Awake() {
    Listen(Device::onPause, &Self::HandlePause);
    Listen(Device::onFocus, &Self::HandleFocus);
    HideAll();
}

void UICanvasMainScene::Start() { HandleFocus(true); }

void UICanvasMainScene::SetPopup(UIPopup::Type type, bool shown) {
    UIPopup* popup = type == UIPopup::Type::Message            ? popUpMessage.get()
                     : type == UIPopup::Type::Unavailable_Game ? popUpUnavailableGame.get()
                     : type == UIPopup::Type::NoSpace          ? popUpNoSpace.get()
                                                               : nullptr;
    if (popup) shown ? popup->Show() : popup->Hide();
}

void UICanvasMainScene::ShowScreen(UIScreen::Type type) {
    if (type == UIScreen::Type::ParentalControl && screenParentalControl) screenParentalControl->Show();
}

void UICanvasMainScene::HideScreen(UIScreen::Type type) {
    if (type == UIScreen::Type::ParentalControl && screenParentalControl) screenParentalControl->Hide();
}

bool UICanvasMainScene::HideAll() {
    auto isOpen = [](auto& part) { return part && part->gameObject->ActiveInHierarchy(); };
    const bool wasOpen =
        isOpen(popUpMessage) || isOpen(popUpNoSpace) || isOpen(popUpUnavailableGame) || isOpen(screenParentalControl);
    for (auto type : {UIPopup::Type::Message, UIPopup::Type::Unavailable_Game, UIPopup::Type::NoSpace}) HidePopup(type);
    HideScreen(UIScreen::Type::ParentalControl);
    return wasOpen;
}

void UICanvasMainScene::HandlePause(bool paused) {
    if (paused) HideAll();
}

void UICanvasMainScene::HandleFocus(bool focused) {
    checkingSpace.Stop();
    if (focused) checkingSpace = StartRoutine(CheckSpace());
}

Routine UICanvasMainScene::CheckSpace() {
    if (KTGameManager::Instance()->enableSharing) co_await Until(&KTGameManager::GameStarted);
    auto space = Device::FreeSpaceMB(Folders::Shared());
    LogInfo("AVAIBLE DISK SPACE = " + std::to_string(space));
    if (space <= kLittleSpace || !FrameworkDirectories::CanWrite(KTGameManager::SharedFolder()) ||
        !KTGameManager::Instance()->isSaved)
        ShowPopup(UIPopup::Type::NoSpace);
}
