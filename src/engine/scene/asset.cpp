#include "engine/scene/asset.h"

#include <map>
#include <nlohmann/json.hpp>

#include "engine/device/device.h"
#include "engine/scene/content.h"

const std::string& Asset::GetName() const { return name; }
DESCRIBE(Asset, name)
.Content({"name"});

namespace {
std::map<const Type*, Assets::Loader>& Loaders() {
    static std::map<const Type*, Assets::Loader> loaders;
    return loaders;
}

// The nearest base that has a loader, or Asset.
const Type& KindOf(const Type& type) {
    for (auto* t = &type; t; t = t->base)
        if (Loaders().contains(t)) return *t;
    return TypeOf<Asset>();
}

// The instance id of the loaded asset, 0 before that. An id doesn't keep the asset alive.
int32_t& LoadedId(const Type& type, const std::string& name) {
    static std::map<std::pair<const Type*, std::string>, int32_t> loaded;
    return loaded[{&KindOf(type), name}];
}

Ref<Object> LoadData(const Type& wanted, const std::string& name) {
    auto path = Content::Find("data/" + name + ".json");
    if (path.empty()) {
        LogErrorOnce("there is no " + wanted.name + " " + name + DidYouMean(name, Content::List("data", ".json")));
        return nullptr;
    }
    auto text = ReadFile(path);
    auto json = nlohmann::json::parse(text, nullptr, false, true);
    auto typeName = json.contains("type") && json["type"].is_string() ? json["type"].get<std::string>() : wanted.name;
    auto* type = Type::Find(typeName);
    if (!type || !type->make || !type->Is(wanted)) {
        LogErrorOnce("data/" + name + ".json: " + typeName + " is no " + wanted.name + " that can be made");
        return nullptr;
    }
    Ref<Object> asset = detail::Counted(type->make());
    static_cast<Asset*>(asset.get())->name = name;
    return asset;
}
}  // namespace

void Assets::SetLoader(const Type& type, Loader loader) { Loaders()[&type] = loader; }

Ref<Object> Assets::Load(const Type& type, const std::string& name) {
    int32_t& id = LoadedId(type, name);
    if (auto* asset = Object::Find(id); asset && asset->GetType().Is(type)) return asset;
    auto found = Loaders().find(&KindOf(type));
    bool isData = found == Loaders().end();
    auto asset = isData ? LoadData(type, name) : found->second(type, name);
    if (!asset) return nullptr;
    id = asset->GetInstanceID();
    if (isData)
        ContentReader::ReadAsset(asset, "data/" + name + ".json", ReadFile(Content::Find("data/" + name + ".json")));
    return asset;
}

const Type* Assets::LoadedAs(const Object& asset) {
    return LoadedId(asset.GetType(), asset.GetName()) == asset.GetInstanceID() ? &KindOf(asset.GetType()) : nullptr;
}
