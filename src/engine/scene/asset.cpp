/*
 * Finds assets by class and name and makes them on first use. Load looks up the instance id of an
 * asset made earlier; if that one is gone, it calls the loader of the nearest base class, or makes
 * a data asset from its JSON file and then reads the fields. LoadedAs goes the other way, from an
 * asset to the class it is listed under.
 */
#include "engine/scene/asset.h"

#include <map>
#include <nlohmann/json.hpp>

#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/scene/missing_asset.h"

const std::string& Asset::GetName() const { return name; }
DESCRIBE(Asset, name).ContentOnly({"name"});

namespace {
std::map<const Type*, Assets::Loader>& Loaders() {
    // Made on first call, so global AssetLoaders in other files can register before this file's
    // own globals exist.
    static std::map<const Type*, Assets::Loader> loaders;
    return loaders;
}

// The nearest base that has a loader, or Asset.
const Type& KindOf(const Type& type) {
    for (auto* ancestor = &type; ancestor; ancestor = ancestor->base)
        if (Loaders().contains(ancestor)) return *ancestor;
    return TypeOf<Asset>();
}

// The instance id of the loaded asset, 0 before that. An id doesn't keep the asset alive.
int32_t& LoadedId(const Type& type, const std::string& name) {
    static std::map<std::pair<const Type*, std::string>, int32_t> loaded;
    // A new key starts with 0. Classes that share a loader share their names too.
    return loaded[{&KindOf(type), name}];
}

// Makes a data asset, whose fields aren't read yet.
Ref<Object> MakeDataAsset(const Type& expected, const std::string& name) {
    auto path = Content::Find("data/" + name + ".json");
    if (path.empty()) {
        ReportMissingAsset("there is no " + expected.name + " " + name +
                           DidYouMean(name, Content::NamesIn("data", ".json")));
        return nullptr;
    }
    // Comments are allowed. Broken text gives a discarded value, not an exception; it contains no
    // type, so the expected class is used.
    auto json = nlohmann::json::parse(ReadFile(path), nullptr, false, true);
    bool namesType = json.contains("type") && json["type"].is_string();
    auto typeName = namesType ? json["type"].get<std::string>() : expected.name;
    auto* type = Type::Find(typeName);
    if (!type || !type->make || !type->Is(expected)) {
        LogErrorOnce("data/" + name + ".json: " + typeName + " is no " + expected.name + " that can be made");
        return nullptr;
    }
    Ref<Object> asset = detail::OwnedByRefs(type->make());
    static_cast<Asset*>(asset.get())->name = name;
    return asset;
}
}  // namespace

void ReportMissingAsset(const std::string& what) {
    LogErrorOnce((ReadingAt::current ? ReadingAt::current() + ": " : "") + what);
}

void Assets::SetLoader(const Type& type, Loader loader) { Loaders()[&type] = loader; }

Ref<Object> Assets::Load(const Type& type, const std::string& name) {
    // The reference stays valid while a loader loads further assets, because a map doesn't move
    // its entries.
    int32_t& id = LoadedId(type, name);
    // All data assets share one kind, so the one found may be of another class than asked for.
    if (auto* asset = Object::Find(id); asset && asset->GetType().Is(type)) return asset;
    auto loader = Loaders().find(&KindOf(type));
    bool isData = loader == Loaders().end();
    auto asset = isData ? MakeDataAsset(type, name) : loader->second(type, name);
    if (!asset) return nullptr;
    id = asset->InstanceID();  // before its fields are read, because they may lead back to this asset
    if (isData) {
        auto file = "data/" + name + ".json";
        ContentReader::ReadAsset(asset, file, ReadFile(Content::Find(file)));
    }
    return asset;
}

const Type* Assets::LoadedAs(const Object& asset) {
    // A copy has the same class and name but another instance id, so it doesn't match.
    return LoadedId(asset.GetType(), asset.GetName()) == asset.InstanceID() ? &KindOf(asset.GetType()) : nullptr;
}
