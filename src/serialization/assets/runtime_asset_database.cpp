/*
 * Gives assets the numbers under which saved things refer to them, and turns such numbers back
 * into objects. A number is an entry's position in the shared file plus one. Saving goes from an
 * object to its hash and on to a number, and appends an entry when none is there and the file may
 * grow. Loading goes from the number to the hash, then to an object in memory or to the data in
 * the file. Taking the lock reads the numbers anew, and releasing it commits the additions.
 */
#include "serialization/assets/runtime_asset_database.h"

#include <algorithm>
#include <thread>

#include "serialization/assets/asset_encoders.h"

RuntimeAssetDatabase::RuntimeAssetDatabase(std::filesystem::path databaseFile, std::filesystem::path lockFile)
    : file(std::move(databaseFile), std::move(lockFile)) {
    LogInfo("A new runtime asset database");
}

bool RuntimeAssetDatabase::TryLockDatabaseFile() {
    // Only the step from unlocked to locked refreshes the tables, because another app may have
    // changed the file in between.
    if (IsLocked()) return file.TryLock();
    if (!file.TryLock()) return false;
    std::erase_if(instanceIDsByHash, [](auto& entry) { return !Object::Find(entry.second); });
    std::erase_if(hashesByInstanceID, [](auto& entry) { return !Object::Find(entry.first); });
    ReadNumbers();
    return true;
}

void RuntimeAssetDatabase::UnlockDatabaseFile() {
    // Commit can throw, so it runs guarded: the unlock below has to be reached either way.
    if (IsLocked()) RunGuarded(nullptr, "adding its assets to the shared ones", [&] { Commit(); });
    file.Unlock();
}

void RuntimeAssetDatabase::ReadNumbers() {
    numbersByHash.clear();
    numbersByInstanceID = {};
    // A later entry with the same hash overwrites the earlier one, so the newest number wins: the
    // hashes 7, 9, 7 give number 3 for 7 and 2 for 9.
    for (int32_t id = 0; auto& entry : file.Entries()) numbersByHash[entry.assetHashCode] = ++id;
}

void RuntimeAssetDatabase::LoadContainerDatas(ResourcesContainer newContainer) {
    numbersByInstanceID = {};
    // These point to keys of container, so they go before it is cleared.
    ownAssetsByHash.clear();
    container.clear();
    for (auto& entry : newContainer.entries) {
        auto& asset = container.insert_or_assign(entry.asset, entry).first->first;
        // FindOrAddNumber picks one of the two hashes by audience, so both must lead to the asset.
        // If they are equal, the second emplace finds the same asset and nothing is logged. Of two
        // different assets with one hash, the first keeps it.
        for (int32_t hash : {entry.hash, ResourcesContainer::OwnHash(asset)}) {
            auto [twin, isNew] = ownAssetsByHash.emplace(hash, &asset);
            if (!isNew && *twin->second != asset)
                LogError(asset.name + " can't be told from " + twin->second->name + " in rooms: rename one of them");
        }
    }
}

void RuntimeAssetDatabase::Commit() {
    if (!file.HasUncommitted()) return;
    try {
        file.Commit();
    } catch (...) {
        ReadNumbers();  // forgets those that couldn't be written
        throw;
    }
}

void RuntimeAssetDatabase::DeleteExistingDataAndReset() {
    if (!IsLocked()) {
        LogError("Could not DeleteExistingDataAndReset because not locked!");
        return;
    }
    file.Clear();
    numbersByHash.clear();
    numbersByInstanceID = {};
}

void RuntimeAssetDatabase::KeepOnlyData(const std::set<int32_t>& neededIds) {
    std::set<int32_t> neededHashes;  // an asset may have two numbers, and data only under the newer one
    // The ids become hashes before anything is removed, because HashOf reads the entries as they
    // are now. With the hashes 7, 9, 7 and the needed id 1, the entries numbered 1 and 3 both
    // stay.
    for (int32_t id : neededIds) neededHashes.insert(HashOf(id));
    file.KeepOnlyData([&](size_t index) { return neededHashes.contains(file.Entries()[index].assetHashCode); });
    ReadNumbers();
}

// ---- look-ups

int32_t RuntimeAssetDatabase::HashOf(int32_t id) const {
    return id > 0 && size_t(id) <= file.Entries().size() ? file.Entries()[size_t(id) - 1].assetHashCode : 0;
}

// Writes the data that sibling apps need to show or play the asset. Returns the kind of data.
static uint8_t Encode(const NoRefObject& asset, SerializationWriter& to) {
    auto instance = asset.GetInstance();
    if (auto* clip = As<AudioClip>(instance)) {
        AudioClipEncoder::Serialize(*clip, to);
        return to.Length() ? AssetFile::Clip : AssetFile::Nothing;
    }
    auto* texture = As<Texture2D>(instance);
    if (!texture || !TextureEncoder::CanSerialize(*texture)) return AssetFile::Nothing;
    TextureEncoder::Serialize(*texture, to);
    return AssetFile::Texture;
}

int32_t RuntimeAssetDatabase::GetUniqueIdForAsset(Object* asset) { return NumberOf(asset, AllApps); }

int32_t RuntimeAssetDatabase::NumberOf(Object* asset, Audience audience) {
    if (auto* component = As<Component>(asset)) asset = component->gameObject;
    if (!asset) return 0;
    // The same few are asked for thousands of times.
    int32_t& number = numbersByInstanceID[audience][asset->InstanceID()];
    // The reference into the map must stay valid during the call, so nothing that FindOrAddNumber
    // calls may reset numbersByInstanceID. A result of 0 is looked up again next time, as the
    // asset may get its number later, once the file is locked.
    if (!number) number = FindOrAddNumber(asset, audience);
    return number;
}

int32_t RuntimeAssetDatabase::FindOrAddNumber(Object* asset, Audience audience) {
    auto loadedHash = hashesByInstanceID.find(asset->InstanceID());
    // An asset that came from the file keeps its entry's hash, so it isn't appended again as one
    // of this app's own.
    if (loadedHash != hashesByInstanceID.end()) return FindNumber(loadedHash->second);
    auto ownEntry = container.find(NoRefObject::Of(*asset));
    if (ownEntry == container.end()) return 0;
    auto& entry = ownEntry->second;
    int32_t hash = audience == AllApps ? entry.hash : ResourcesContainer::OwnHash(entry.asset);
    bool withData = audience == AllApps && entry.hasData;
    // Without the lock, or with mayGrow off, the file stays as it is. The result is then 0, or the
    // number of an entry that lacks the data.
    if (!IsInFile(hash, withData) && mayGrow && IsLocked()) AddToFile(entry.asset, hash, withData);
    return FindNumber(hash);
}

// 0 when the file doesn't have the asset.
int32_t RuntimeAssetDatabase::FindNumber(int32_t hash) const {
    auto number = numbersByHash.find(hash);
    return number == numbersByHash.end() ? 0 : number->second;
}

bool RuntimeAssetDatabase::IsInFile(int32_t hash, bool withData) const {
    int32_t number = FindNumber(hash);
    return number && (!withData || file.Entries()[size_t(number) - 1].typeId != AssetFile::Nothing);
}

// An asset that is in the file without its data gets a second number, and has the data there.
void RuntimeAssetDatabase::AddToFile(const NoRefObject& asset, int32_t hash, bool withData) {
    SerializationWriter data;
    auto kind = withData ? Encode(asset, data) : uint8_t(AssetFile::Nothing);
    // Without this return, such an asset would get one more entry whenever FindOrAddNumber looks
    // it up.
    if (FindNumber(hash) && kind == AssetFile::Nothing) return;  // it has no data that can be saved
    file.Append(kind, hash, data.Bytes());
    // The new entry is the last one, so its number is the size. The older number still works:
    // ReadDiskAsset goes from it to the hash, and from there to this one.
    numbersByHash[hash] = int32_t(file.Entries().size());
}

void RuntimeAssetDatabase::CacheObject(Object* asset, int32_t id) {
    int32_t hash = HashOf(id);
    if (!hash || !asset) return;
    instanceIDsByHash[hash] = asset->InstanceID();
    hashesByInstanceID[asset->InstanceID()] = hash;
    // Numbers remembered so far may come from a hash in container, but from now on the loaded hash
    // goes first.
    numbersByInstanceID = {};
}

Ref<Object> RuntimeAssetDatabase::GetCachedObject(int32_t id) {
    auto instance = instanceIDsByHash.find(HashOf(id));
    return instance == instanceIDsByHash.end() ? nullptr : Object::Find(instance->second);
}

Ref<Object> RuntimeAssetDatabase::GetCachedLocalAsset(int32_t id) {
    if (auto present = GetCachedObject(id)) return present;
    auto asset = ownAssetsByHash.find(HashOf(id));
    return asset == ownAssetsByHash.end() ? nullptr : asset->second->GetInstance();
}

Ref<Object> RuntimeAssetDatabase::GetCachedDiskAsset(int32_t id) {
    if (auto present = GetCachedObject(id)) return present;
    auto asset = ReadDiskAsset(id);
    // A failed read gives null, which CacheObject ignores, so the next call tries again.
    CacheObject(asset, id);
    return asset;
}

Ref<Object> RuntimeAssetDatabase::ReadDiskAsset(int32_t id) {
    // An asset that lost its data got a second number when it was saved again.
    auto newest = numbersByHash.find(HashOf(id));
    if (newest == numbersByHash.end()) return nullptr;
    auto& entry = file.Entries()[size_t(newest->second) - 1];
    if (!entry.dataSize) return nullptr;
    try {
        auto data = file.Read(entry);
        auto name = file.Name() + ", asset " + std::to_string(id);
        SerializationReader reader(data, name);
        if (entry.typeId == AssetFile::Texture) return TextureEncoder::Deserialize(reader);
        if (entry.typeId == AssetFile::Clip) return AudioClipEncoder::Deserialize(reader);
        reader.Fail("an asset of the unknown kind " + std::to_string(entry.typeId));
    } catch (const std::exception& error) {
        LogError(error.what());
        return nullptr;
    }
}

// ---- locking

DatabaseLock::DatabaseLock(RuntimeAssetDatabase& database, std::chrono::milliseconds patience)
    : database(database), isOuter(!database.IsLocked()), exceptionsBefore(std::uncaught_exceptions()) {
    auto end = std::chrono::steady_clock::now() + patience;
    while (isOuter && !database.TryLockDatabaseFile()) {
        // Waiting goes on only while another app has the lock. The first try comes before the test
        // of the time, so even a patience of 0 makes one.
        if (!database.IsBusy()) return;
        if (std::chrono::steady_clock::now() >= end) {
            LogErrorOnce("another app has kept the shared files for " + std::to_string(patience.count()) + " ms");
            return;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(15));
    }
}

DatabaseLock::~DatabaseLock() {
    if (!isOuter || !database.IsLocked()) return;
    // Compared with the count at the start, because the lock may have been taken while another
    // exception was already unwinding. The unlock follows in both cases.
    if (std::uncaught_exceptions() > exceptionsBefore)
        LogWarning("the work with the shared files failed, their lock ends here");
    database.UnlockDatabaseFile();
}
