/*
 * Shows and hides the app's own popups and its parental screen, and warns when saving can't work.
 * Other code gets at the canvas through the singleton or through canvasAround, and a canvas that
 * awakes replaces an older one. Gaining focus starts a fresh check of the disk, while a pause
 * closes what is open.
 */
#include "shell/main_canvas.h"

#include "core/basics/directories.h"
#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "engine/device/device.h"
#include "shell/parental_gate.h"

DESCRIBE(UICanvasMainScene, popUpMessage, popUpNoSpace, popUpUnavailableGame, screenParentalControl, isKept).NotSaved();
METHODS(UICanvasMainScene, ShowPopup, HidePopup, ShowScreen, HideScreen, ConnectionError, GameUnavailable, HideAll);

constexpr int kLittleSpace = 99;  // megabytes

// The instance is asked for anew in each call, because a canvas may be missing or may have been
// replaced by another scene's.
static const struct : ISurroundings {
    bool HasCanvas() const override { return bool(UICanvasMainScene::Instance()); }
    bool CloseFrontScreen() const override {
        auto& canvas = UICanvasMainScene::Instance();
        return canvas && canvas->HideAll();
    }
    void ShowSavingFailed() const override {
        if (auto& canvas = UICanvasMainScene::Instance()) canvas->ShowPopup(UIPopup::Type::NoSpace);
    }
} canvasAround;

void UICanvasMainScene::Awake() {
    // The canvas kept from an earlier scene gives way to the new one, not the other way round.
    if (Ref<Self> older = Instance(); older != this) {
        DestroyNow(older->gameObject);
        Prepare();  // now this canvas is the instance
    }
    Listen(Device::onPause, &Self::HandlePause);
    Listen(Device::onFocus, &Self::HandleFocus);
    for (auto* screen : gameObject->AllWithin<UIScreen>(Inactive::Include)) screen->Hide();
    for (auto* popup : gameObject->AllWithin<UIPopup>(Inactive::Include)) popup->Hide();
}

void UICanvasMainScene::Start() {
    if (isKept) Scene::KeepAcrossScenes(gameObject);
    // Starting counts as gaining focus, so that the first check of the disk needs no event.
    HandleFocus(true);
}

UIPopup* UICanvasMainScene::FindPopup(UIPopup::Type type) const {
    switch (type) {
        case UIPopup::Type::Message: return popUpMessage.get();
        case UIPopup::Type::Unavailable_Game: return popUpUnavailableGame.get();
        case UIPopup::Type::NoSpace: return popUpNoSpace.get();
        default: return nullptr;
    }
}

void UICanvasMainScene::ShowPopup(UIPopup::Type type) {
    if (auto* popup = FindPopup(type)) popup->Show();
}

void UICanvasMainScene::HidePopup(UIPopup::Type type) {
    if (auto* popup = FindPopup(type)) popup->Hide();
}

void UICanvasMainScene::ShowScreen(UIScreen::Type type) {
    if (type == UIScreen::Type::ParentalControl && screenParentalControl) screenParentalControl->Show();
}

void UICanvasMainScene::HideScreen(UIScreen::Type type) {
    if (type == UIScreen::Type::ParentalControl && screenParentalControl) screenParentalControl->Hide();
}

bool UICanvasMainScene::HideAll() {
    bool wasOpen = screenParentalControl && screenParentalControl->gameObject->ActiveInHierarchy();
    for (auto type : {UIPopup::Type::Message, UIPopup::Type::Unavailable_Game, UIPopup::Type::NoSpace}) {
        auto* popup = FindPopup(type);
        // This is read before HidePopup changes it. A popup under an inactive parent isn't seen
        // and so doesn't count as open.
        wasOpen |= popup && popup->Active() && popup->gameObject->ActiveInHierarchy();
        HidePopup(type);
    }
    HideScreen(UIScreen::Type::ParentalControl);
    return wasOpen;
}

void UICanvasMainScene::HandlePause(bool paused) {
    if (paused) HideAll();
}

void UICanvasMainScene::HandleFocus(bool focused) {
    // A check that still waits is dropped, so that two don't run together and none goes on without
    // focus.
    checkingSpace.Stop();
    if (focused) checkingSpace = StartRoutine(CheckSpace());
}

Routine UICanvasMainScene::CheckSpace() {
    co_await Until([] { return bool(KTGameManager::Instance()); });
    // A message over the balloon wouldn't answer yet.
    auto isTownSeen = [] { return KTGameManager::GameStarted() && !KTGameManager::Instance()->IsRestoring(); };
    if (KTGameManager::Instance()->enableSharing) co_await Until(isTownSeen);
    auto space = Device::FreeSpaceMB(Folders::Shared());
    LogInfo("AVAIBLE DISK SPACE = " + std::to_string(space));
    // Exactly 99 megabytes still count as too little.
    bool canSave = space > kLittleSpace && FrameworkDirectories::CanWrite(KTGameManager::SharedFolder());
    // A failed last save brings the message even when there is room now.
    if (!canSave || !KTGameManager::Instance()->hasLastSaveSucceeded) ShowPopup(UIPopup::Type::NoSpace);
}
