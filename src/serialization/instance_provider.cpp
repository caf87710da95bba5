#include "serialization/instance_provider.h"

#include <map>

#include "engine/scene/asset.h"

namespace {

using Provider = InstanceProvider;

int32_t WriteId(Object& asset, SerializationTree& tree) {
    int32_t id = tree.assets.GetUniqueIdForAsset(&asset);
    tree.writer.Write(id);
    return id;
}

// Pictures, sounds and fonts: only what the database knows comes back.
const Provider kById = {
    [](Object& asset, SerializationTree& tree) {
        if (!WriteId(asset, tree))
            LogInfo(asset.Describe() + " was not in the asset database and was generated, skipping serialization!");
        return false;
    },
    [](const Type&, SerializationReader& header, DeserializationTree& tree, bool&) -> Ref<Object> {
        auto id = header.Read<int32_t>();
        if (!id) return nullptr;
        auto own = tree.assets.GetCachedLocalAsset(id);
        return own ? own : tree.assets.GetCachedDiskAsset(id);
    }};

// Tables of settings: this app's own, or else one with the saved fields.
template <bool named>
const Provider kData = {
    [](Object& asset, SerializationTree& tree) {
        WriteId(asset, tree);
        if (named) tree.writer.WriteString(asset.GetName());
        return true;
    },
    [](const Type& type, SerializationReader& header, DeserializationTree& tree, bool& fieldsFollow) -> Ref<Object> {
        auto id = header.Read<int32_t>();
        if (auto own = id ? tree.assets.GetCachedLocalAsset(id) : nullptr) return own;
        if (!type.make) return nullptr;
        auto asset = detail::Counted(type.make());
        if (named) As<Asset>(asset)->name = header.ReadString();
        if (id) tree.assets.CacheObject(asset, id);
        fieldsFollow = true;
        return asset;
    }};

}  // namespace

const Provider& InstanceProvider::For(const Type& type) {
    static const std::map<std::string_view, const Provider*> providers = {{"Component", &kById},
                                                                          {"GameObject", &kById},
                                                                          {"Texture2D", &kById},
                                                                          {"AudioClip", &kById},
                                                                          {"Font", &kById},
                                                                          {"Asset", &kData<true>},
                                                                          {"PhysicsMaterial2D", &kData<false>}};
    for (auto* t = &type; t; t = t->base)
        if (auto found = providers.find(t->name); found != providers.end()) return *found->second;
    return kData<false>;
}
