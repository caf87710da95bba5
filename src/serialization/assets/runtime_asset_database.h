#pragma once
#include <chrono>
#include <map>
#include <unordered_map>

#include "serialization/asset_database.h"
#include "serialization/assets/asset_file.h"
#include "serialization/assets/resources_container.h"

// The assets that rooms refer to: this app's own, and the pictures and sounds that sibling apps put into the shared
// file. Use it within a DatabaseLock.
class RuntimeAssetDatabase : public AssetDatabase {
  public:
    RuntimeAssetDatabase(std::filesystem::path databaseFile, std::filesystem::path lockFile);

    // At once or not at all. Afterwards all of this app's own assets have a number.
    bool TryLockDatabaseFile();
    void UnlockDatabaseFile() { file.Unlock(); }
    bool IsLocked() const { return file.IsLocked(); }
    bool IsBusy() const { return file.IsBusy(); }  // another app was in when this one tried

    // From now on these are this app's own. Those that the file doesn't know are added to it.
    void LoadContainerDatas(ResourcesContainer container);
    bool mayGrow = true;  // false: the file is only read
    void DeleteExistingDataAndReset();

    int32_t GetUniqueIdForAsset(Object* asset) override;
    Ref<Object> GetCachedLocalAsset(int32_t id) override;
    Ref<Object> GetCachedDiskAsset(int32_t id) override;
    void CacheObject(Object* asset, int32_t id) override;
    // From the file, even if it is loaded. Null, and a line in the log, when it is damaged.
    Ref<Object> ReadDiskAsset(int32_t id);

  private:
    void Register();
    Ref<Object> GetCachedObject(int32_t id);
    int32_t HashOf(int32_t id) const;  // 0 when there is no such asset

    AssetFile file;
    // Numbers change when the file is started anew. Hashes don't, so all else goes by them.
    std::unordered_map<int32_t, int32_t> numbers;
    ResourcesContainer container;
    std::unordered_map<int32_t, NoRefObject> own;
    std::map<NoRefObject, int32_t> ownHashes;
    std::unordered_map<int32_t, int32_t> loaded;        // instance ids
    std::unordered_map<int32_t, int32_t> loadedHashes;  // by instance id
};

// While it lives, no other app touches the files of any app. Waits for its turn, but not for ever, and not at all when
// the files can't be had: ask whether it has come. One within another changes nothing.
class DatabaseLock {
  public:
    explicit DatabaseLock(RuntimeAssetDatabase& database, std::chrono::milliseconds patience = std::chrono::seconds(5));
    ~DatabaseLock();
    DatabaseLock(const DatabaseLock&) = delete;
    explicit operator bool() const { return database.IsLocked(); }

  private:
    RuntimeAssetDatabase& database;
    const bool isOuter;
    const int failures;
};
