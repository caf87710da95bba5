#include "core/persistence/auto_save.h"

#include <unistd.h>

#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"
#include "core/objects/share_item.h"
#include "core/persistence/sharing.h"
#include "engine/device/background_copy.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/scene/frame.h"

namespace {

constexpr double kInterval = 120;  // seconds
constexpr int kQuietFrames = 30;   // frames without a finger
constexpr double kPatience = 300;  // seconds after which it saves in any case: a thumb may rest on the screen for hours
bool isStarted = false, isTouchedSinceSave = false, isSaving = false;
double lastSaveTime = 0;
int quietFrames = 0;

// Runs in a copy of the game, and saves the town there as a pause does.
bool SaveInCopy() {
    // Somebody plays meanwhile, so this copy is slower than one for which the game waits.
    [[maybe_unused]] int priority = nice(5);
    constexpr unsigned kMostSeconds = 120;
    alarm(kMostSeconds);
    auto& game = *KTGameManager::Instance();
    game.ApplicationPause();
    return game.IsPaused && game.hasLastSaveSucceeded;
}

void SaveWhenDue() {
    if (isSaving && !BackgroundCopy::IsAtWork()) {
        isSaving = false;
        lastSaveTime = Time::SinceStartup();  // counts from the end of the save, so that a slow device gets a rest
        if (BackgroundCopy::HasSucceeded())
            KTShareItem::FinishSave();
        else
            isTouchedSinceSave = true;  // the next save tries again
    }
    if (!isStarted) return;
    bool isFinger = !Input::Touches().empty();
    quietFrames = isFinger ? 0 : quietFrames + 1;
    isTouchedSinceSave |= isFinger;
    double age = Time::SinceStartup() - lastSaveTime;
    if (!isTouchedSinceSave || age < kInterval || (quietFrames < kQuietFrames && age < kPatience)) return;
    lastSaveTime = Time::SinceStartup();
    isTouchedSinceSave = !AutoSave::SaveNow();
}
const AtFrame savingWhenDue(Frame::SaveInBackground, SaveWhenDue);

}  // namespace

void AutoSave::Start() { isStarted = true; }

bool AutoSave::SaveNow() {
    auto game = KTGameManager::Instance();
    bool canSave = game && KTGameManager::GameStarted() && !game->IsPaused && !game->IsRestoring() &&
                   game->listenToFocusUnfocus && game->MaySave() && KTSharing::Instance()->IsTownRead() &&
                   !BackgroundCopy::IsAtWork();
    if (!canSave) return false;
    auto& camera = *KTCameraManager::Instance();  // the copy doesn't save the progress
    if (auto room = camera.CurrentRoom(); room && !room->IsMap()) camera.RememberRoom();
    isSaving = BackgroundCopy::Run(SaveInCopy);
    return isSaving;
}

void AutoSave::SaveBeforeEnd() {
    auto game = KTGameManager::Instance();
    if (Device::IsPaused() && game && !game->hasLastSaveSucceeded) KTSharing::Instance()->Save();
}

void AutoSave::SaveWithoutScreen() {
    if (BackgroundCopy::IsCopy()) return;
    if (BackgroundCopy::IsAtWork()) BackgroundCopy::Await();  // what it saves is older
    if (SaveNow()) BackgroundCopy::Await();
}
