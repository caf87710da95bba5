#include "core/persistence/sharing.h"

#include "core/game/debug_log.h"
#include "core/game/game_manager.h"
#include "core/persistence/save_manager.h"
#include "core/persistence/share_item.h"
#include "engine/device/device.h"

namespace fs = std::filesystem;

static const AtReset forgetListeners([] { *KTSharing::Instance() = {}; });

KTSharing* KTSharing::Instance() {
    static KTSharing sharing;
    return &sharing;
}

void KTSharing::SetupSharing() {
    auto& shared = KTGameManager::SharedFolder();
    for (auto& folder : {shared / "SharedObjects", shared / KTGameManager::Instance()->GameName / "Restore"})
        fs::create_directories(folder);
}

void KTSharing::Save(Object*) {
    if (!KTGameManager::Instance()->enableSharing) return;
    double start = Time::SinceStartup();
    beforeSave = true;
    onBeforeSave();
    beforeSave = false;
    TempFileHolder files(Folders::Cache());
    onAfterSave(files);
    if (KTSaveManager::Instance()) KTSaveManager::Instance()->Save();
    files.Move();
    KTCDebugLogDisplayer::OwnPrinter("Save:" + std::to_string(Time::SinceStartup() - start));
}

void KTSharing::Load(Object*) {
    isLoading = KTGameManager::Instance()->enableSharing;
    if (isLoading) {
        if (KTSaveManager::Instance()) KTSaveManager::Instance()->Load();
        onBeforeLoad();
    }
    onAfterLoad();
    isLoading = false;
}

void KTSharing::DeleteAllSavesOfGames() {
    auto kept = [](const std::string& path) {
        return path.ends_with("Save.json") || path.ends_with(".lock") || path.ends_with(".assets") ||
               path.ends_with(".zrw") || path.find("lvk_") != path.npos;
    };
    std::vector<fs::path> files;
    std::error_code error;
    for (auto& entry : fs::recursive_directory_iterator(KTGameManager::SharedFolder(), error))
        if (entry.is_regular_file(error) && !kept(entry.path().string())) files.push_back(entry.path());
    for (auto& file : files)
        if (!fs::remove(file, error))
            LogError("Error while deleting all datas" + error.message() + ": " + file.string());

    auto* progress = KTSaveManager::Instance().get();
    if (!progress) return;
    progress->versioning.lastReset = ++progress->commonData.lastReset;  // the other apps see it and start anew
    progress->Save();
}

void KTSharing::SaveToRestoreFolder(KTShareItem* item) {
    throw std::runtime_error(item->Describe() + " can't be sent home: rooms aren't written yet");
}
