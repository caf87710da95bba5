#include <set>

#include "core/game/game_manager.h"
#include "core/persistence/travelling.h"
#include "engine/audio/audio.h"
#include "engine/draw/sprite.h"
#include "serialization/assets/runtime_asset_database.h"
#include "serialization/serialization_mappings.h"

namespace fs = std::filesystem;

namespace {

// Adds the numbers of all pictures and sounds that a saved object and the objects below it use.
void AddAssetNumbers(SerializationReader object, std::set<int32_t>& numbers) {
    object.Read<int32_t>();
    object.Read<uint32_t>();
    while (object.InObject()) {
        object.Read<int32_t>();
        auto* data = SerializationMappings::Find(object.Read<int32_t>());
        auto record = object.ReadBlock();
        const Type* type = data ? data->type : nullptr;
        if (!type || record.BytesLeft() < sizeof(int32_t)) continue;
        bool isSprite = type->Is(TypeOf<Sprite>());
        if (!isSprite && !type->Is(TypeOf<Texture2D>()) && !type->Is(TypeOf<AudioClip>())) continue;
        auto id = record.Read<int32_t>();
        if (isSprite && record.BytesLeft() >= sizeof(int32_t)) id = record.Read<int32_t>();  // that of its picture
        numbers.insert(id);
    }
}

// The same for all objects in a file, if it is one of the files in which apps save things. Files that were set aside
// count, because they may come back.
void AddAssetNumbersInFile(const fs::path& file, std::set<int32_t>& numbers) {
    auto original = OriginalPathOf(file);
    auto kind = original.extension();
    bool hasSingleObject = kind == ".roominfo" || kind == ".prefab";
    bool isCarried = original.filename() == "Carried.data";
    if (!hasSingleObject && !isCarried && kind != ".objects") return;
    auto content = ReadShared(file);
    SerializationReader reader(BytesOf(content), file.native());
    if (hasSingleObject && reader.InObject()) AddAssetNumbers(reader, numbers);
    while (!hasSingleObject && reader.InObject()) {
        if (isCarried) {  // the thing's holder
            reader.Read<uint8_t>();
            reader.Read<Origin>();
        }
        AddAssetNumbers(reader.ReadBlock(), numbers);
    }
}

}  // namespace

bool Travelling::HaveAssetsGrown(const RuntimeAssetDatabase& assets) {
    constexpr int64_t kLeastSize = 32'000'000;  // bytes
    static int64_t leastSize = 0;               // since they had grown last, in bytes
    bool haveGrown = assets.Size() >= std::max(kLeastSize, leastSize * 3 / 2);
    leastSize = haveGrown ? assets.Size() : std::min(leastSize, assets.Size());
    return haveGrown;
}

void Travelling::DeleteUnusedAssets(RuntimeAssetDatabase& assets) {
    std::set<int32_t> needed;
    for (auto& file : FilesBelow(KTGameManager::SharedFolder())) {
        try {
            AddAssetNumbersInFile(file, needed);
        } catch (const std::exception&) {
            bool isSetAside = OriginalPathOf(file) != file;
            if (!isSetAside) throw;  // all data stay, because nobody knows what the file needs
        }
    }
    assets.KeepOnlyData(needed);
}
