#include "serialization/assets/runtime_asset_database.h"

#include <algorithm>
#include <thread>

#include "serialization/assets/asset_encoders.h"

RuntimeAssetDatabase::RuntimeAssetDatabase(std::filesystem::path databaseFile, std::filesystem::path lockFile)
    : file(std::move(databaseFile), std::move(lockFile)) {
    LogInfo("A new runtime asset database");
}

bool RuntimeAssetDatabase::TryLockDatabaseFile() {
    if (IsLocked()) return file.TryLock();
    if (!file.TryLock()) return false;
    std::erase_if(loaded, [](auto& entry) { return !Object::Find(entry.second); });
    std::erase_if(loadedHashes, [](auto& entry) { return !Object::Find(entry.first); });
    Register();
    return true;
}

void RuntimeAssetDatabase::LoadContainerDatas(ResourcesContainer newContainer) {
    container = std::move(newContainer);
    own.clear(), ownHashes.clear();
    for (auto& [asset, hash] : container.entries) {
        auto [same, isNew] = own.emplace(hash, asset);
        if (!isNew) LogError(asset.name + " can't be told from " + same->second.name + " in rooms: rename one of them");
        ownHashes[asset] = hash;
    }
    if (IsLocked()) Register();
}

void RuntimeAssetDatabase::DeleteExistingDataAndReset() {
    if (!IsLocked()) return LogError("Could not DeleteExistingDataAndReset because not locked!");
    file.Clear();
    numbers.clear();
}

// -------------------------------------------------------------------------------------------------------- own assets

namespace {

// Of most kinds sibling apps only get to know the hash.
bool HasData(const NoRefObject& asset) {
    return asset.type == &TypeOf<Texture2D>() || asset.type == &TypeOf<AudioClip>();
}

// What sibling apps need to have the asset, too.
uint8_t Encode(const NoRefObject& asset, SerializationWriter& to) {
    if (!HasData(asset)) return AssetFile::Nothing;
    bool isTexture = asset.type == &TypeOf<Texture2D>();
    auto instance = asset.GetInstance();
    if (!instance) return AssetFile::Nothing;
    if (!isTexture) return AudioClipEncoder::Serialize(*As<AudioClip>(instance), to), AssetFile::Clip;
    auto& texture = *As<Texture2D>(instance);
    if (!TextureEncoder::CanSerialize(texture)) return AssetFile::Nothing;
    return TextureEncoder::Serialize(texture, to), AssetFile::Texture;
}

}  // namespace

void RuntimeAssetDatabase::Register() {
    auto number = [&] {
        numbers.clear();
        for (int32_t id = 0; auto& entry : file.Entries()) numbers[entry.assetHashCode] = ++id;
    };
    number();
    // Also what has a number, but has lost its data.
    auto isNew = [&](const ResourcesContainer::ContainerEntry& entry) {
        auto known = numbers.find(entry.hash);
        return known == numbers.end() ||
               (HasData(entry.asset) && file.Entries()[size_t(known->second) - 1].typeId == AssetFile::Nothing);
    };
    if (!mayGrow || std::ranges::none_of(container.entries, isNew)) return;
    constexpr auto kDoing = "adding its assets to the shared ones";
    Guarded(nullptr, kDoing, [&] {
        SerializationWriter data;
        for (auto& entry : container.entries) {
            if (!isNew(entry)) continue;
            data.Clear();
            auto typeId = Encode(entry.asset, data);
            if (typeId == AssetFile::Nothing && numbers.contains(entry.hash)) continue;
            file.Append(typeId, entry.hash, data.Bytes());
        }
    });
    Guarded(nullptr, kDoing, [&] { file.Commit(); });  // as many as there was room for
    number();
}

// --------------------------------------------------------------------------------------------------------- look-ups

int32_t RuntimeAssetDatabase::HashOf(int32_t id) const {
    return id > 0 && size_t(id) <= file.Entries().size() ? file.Entries()[size_t(id) - 1].assetHashCode : 0;
}

int32_t RuntimeAssetDatabase::GetUniqueIdForAsset(Object* asset) {
    if (auto* component = As<Component>(asset)) asset = component->gameObject;
    if (!asset) return 0;
    int32_t hash = 0;
    if (auto found = loadedHashes.find(asset->GetInstanceID()); found != loadedHashes.end())
        hash = found->second;
    else if (auto mine = ownHashes.find(NoRefObject::Of(*asset)); mine != ownHashes.end())
        hash = mine->second;
    auto number = numbers.find(hash);
    return number == numbers.end() ? 0 : number->second;
}

void RuntimeAssetDatabase::CacheObject(Object* asset, int32_t id) {
    int32_t hash = HashOf(id);
    if (!hash || !asset) return;
    loaded[hash] = asset->GetInstanceID();
    loadedHashes[asset->GetInstanceID()] = hash;
}

Ref<Object> RuntimeAssetDatabase::GetCachedObject(int32_t id) {
    auto found = loaded.find(HashOf(id));
    return found == loaded.end() ? nullptr : Object::Find(found->second);
}

Ref<Object> RuntimeAssetDatabase::GetCachedLocalAsset(int32_t id) {
    if (auto present = GetCachedObject(id)) return present;
    auto mine = own.find(HashOf(id));
    return mine == own.end() ? nullptr : mine->second.GetInstance();
}

Ref<Object> RuntimeAssetDatabase::GetCachedDiskAsset(int32_t id) {
    if (auto present = GetCachedObject(id)) return present;
    auto asset = ReadDiskAsset(id);
    CacheObject(asset, id);
    return asset;
}

Ref<Object> RuntimeAssetDatabase::ReadDiskAsset(int32_t id) {
    auto newest = numbers.find(HashOf(id));  // data that was lost once stands under a second number
    if (newest == numbers.end()) return nullptr;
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

// ------------------------------------------------------------------------------------------------------------ locking

DatabaseLock::DatabaseLock(RuntimeAssetDatabase& database, std::chrono::milliseconds patience)
    : database(database), isOuter(!database.IsLocked()), failures(std::uncaught_exceptions()) {
    auto end = std::chrono::steady_clock::now() + patience;
    while (isOuter && !database.TryLockDatabaseFile()) {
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
    if (std::uncaught_exceptions() > failures)
        LogWarning("the work with the shared files failed, their lock ends here");
    database.UnlockDatabaseFile();
}
