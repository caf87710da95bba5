#include "core/persistence/save_meanwhile.h"

#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"
#include "core/objects/share_item.h"
#include "core/persistence/sharing.h"
#include "engine/device/background_copy.h"
#include "engine/device/touch.h"
#include "engine/scene/frame.h"

namespace {

constexpr double kEvery = 120;  // seconds
constexpr int kQuiet = 30;      // frames without a finger
bool isInstalled = false, isTouched = false, isSaving = false;
double savedAt = 0;
int quiet = 0;

// Runs in a copy of the game, and saves the town there as a pause does.
bool SaveCopy() {
    auto& game = *KTGameManager::Instance();
    game.ApplicationPause();
    return game.IsPaused && game.isSaved;
}

void Look() {
    if (isSaving && !BackgroundCopy::IsAtWork()) {
        isSaving = false;
        savedAt = Time::SinceStartup();  // counts from the end of the save, so that a slow device gets a rest
        if (BackgroundCopy::HasSucceeded())
            KTShareItem::FinishSave();
        else
            isTouched = true;  // the next save tries again
    }
    if (!isInstalled) return;
    bool isFinger = !Input::Touches().empty();
    quiet = isFinger ? 0 : quiet + 1;
    isTouched |= isFinger;
    if (!isTouched || quiet < kQuiet || Time::SinceStartup() < savedAt + kEvery) return;
    savedAt = Time::SinceStartup();
    isTouched = !SaveMeanwhile::Now();
}
const AtFrame looking(Frame::End, 200, Look);

}  // namespace

void SaveMeanwhile::Install() { isInstalled = true; }

bool SaveMeanwhile::Now() {
    auto game = KTGameManager::Instance();
    bool canSave = game && KTGameManager::GameStarted() && !game->IsPaused && !game->IsRestoring() &&
                   game->listenToFocusUnfocus && game->MaySave() && KTSharing::Instance()->IsTownRead() &&
                   !BackgroundCopy::IsAtWork();
    if (!canSave) return false;
    auto& camera = *KTCameraManager::Instance();  // the copy doesn't save the progress
    if (auto* room = camera.CurrentRoom(); room && !room->IsMap()) camera.RememberRoom();
    KTShareItem::BeginSave();  // first, because memory that changes while a copy runs must be duplicated
    return isSaving = BackgroundCopy::Run(SaveCopy);
}
