#pragma once
#include <array>
#include <chrono>
#include <map>
#include <set>
#include <unordered_map>

#include "serialization/asset_database.h"
#include "serialization/assets/asset_file.h"
#include "serialization/assets/resources_container.h"

// The assets that saved things refer to: this app's own, and the pictures and sounds that sibling apps put into the
// shared file. Use it within a DatabaseLock. An asset gets its number when something that refers to it is saved for the
// first time. Its data go into the file only if other apps will read what is saved: see ForOwnRooms.
class RuntimeAssetDatabase : public AssetDatabase {
  public:
    RuntimeAssetDatabase(std::filesystem::path databaseFile, std::filesystem::path lockFile);

    bool TryLockDatabaseFile();  // never waits
    void UnlockDatabaseFile();
    bool IsLocked() const { return file.IsLocked(); }
    bool IsBusy() const { return file.IsBusy(); }  // the last try failed because another app has the lock

    void LoadContainerDatas(ResourcesContainer container);  // sets this app's own assets
    bool mayGrow = true;                                    // false: the file is only read
    // Until this call, a crash loses all assets added since the lock was taken. Throws when they can't be written.
    void Commit();
    void DeleteExistingDataAndReset();
    int64_t Size() const { return file.Size(); }  // of the shared file, in bytes
    // Removes the data of all other assets: after an update, that may be much.
    void KeepOnlyData(const std::set<int32_t>& neededIds);

    int32_t GetUniqueIdForAsset(Object* asset) override;
    Ref<Object> GetCachedLocalAsset(int32_t id) override;
    Ref<Object> GetCachedDiskAsset(int32_t id) override;
    void CacheObject(Object* asset, int32_t id) override;
    // Reads the asset from the file even if it is loaded already. Null, with a line in the log, when it is damaged.
    Ref<Object> ReadDiskAsset(int32_t id);

    // For saving what no other app reads, like this app's rooms: then the assets' data isn't put into the shared file.
    AssetDatabase& ForOwnRooms() { return ownRooms; }

  private:
    enum Audience { ThisApp, AllApps };  // who reads what is saved: other apps need the data of pictures and sounds
    struct OwnRooms : AssetDatabase {
        explicit OwnRooms(RuntimeAssetDatabase& database) : database(database) {}
        int32_t GetUniqueIdForAsset(Object* asset) override { return database.NumberOf(asset, ThisApp); }
        Ref<Object> GetCachedLocalAsset(int32_t id) override { return database.GetCachedLocalAsset(id); }
        Ref<Object> GetCachedDiskAsset(int32_t id) override { return database.GetCachedDiskAsset(id); }
        void CacheObject(Object* asset, int32_t id) override { database.CacheObject(asset, id); }
        RuntimeAssetDatabase& database;
    } ownRooms{*this};

    int32_t NumberOf(Object* asset, Audience audience);
    int32_t FindOrAddNumber(Object* asset, Audience audience);
    int32_t FindNumber(int32_t hash) const;
    bool IsInFile(int32_t hash, bool withData) const;
    void AddToFile(const NoRefObject& asset, int32_t hash, bool withData);
    void ReadNumbers();
    Ref<Object> GetCachedObject(int32_t id);
    int32_t HashOf(int32_t id) const;  // 0 when there is no such asset

    AssetFile file;
    // When the file is started anew, numbers change and hashes don't: so all that lasts uses hashes.
    std::unordered_map<int32_t, int32_t> numbersByHash;
    std::array<std::unordered_map<int32_t, int32_t>, 2> numbersByInstanceID;  // for each Audience
    std::map<NoRefObject, ResourcesContainer::ContainerEntry> container;
    std::unordered_map<int32_t, const NoRefObject*> ownAssetsByHash;             // keys of container
    std::unordered_map<int32_t, int32_t> instanceIDsByHash, hashesByInstanceID;  // of loaded assets
};

// While it lives, no other app touches the files of any app. It waits for another app at most as long as patience says.
// The caller must test it then: false means that it has no lock. A lock within another one changes nothing.
class DatabaseLock {
  public:
    explicit DatabaseLock(RuntimeAssetDatabase& database, std::chrono::milliseconds patience = std::chrono::seconds(5));
    ~DatabaseLock();
    DatabaseLock(const DatabaseLock&) = delete;
    explicit operator bool() const { return database.IsLocked(); }

  private:
    RuntimeAssetDatabase& database;
    const bool isOuter;
    const int exceptionsBefore;
};
