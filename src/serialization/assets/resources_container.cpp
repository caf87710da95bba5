#include "serialization/assets/resources_container.h"

#include "engine/audio/audio.h"
#include "engine/device/device.h"
#include "engine/draw/font.h"
#include "engine/scene/content.h"

namespace {

struct Folder {
    const char *name, *ending;
    std::vector<const Type*> types;
    // Pictures and sounds are equal when their files are. The others are known by their names alone, so that a newer
    // app and an older one mean the same cup.
    bool byContent;
};

int32_t ContentHash(std::string_view bytes, int32_t seed) {
    auto hash = uint32_t(seed);
    for (char byte : bytes) hash = (hash ^ uint8_t(byte)) * 16777619;
    return hash ? int32_t(hash) : 1;
}

}  // namespace

NoRefObject NoRefObject::Of(const Object& object) {
    if (auto* gameObject = As<const GameObject>(&object)) {
        auto name = Content::TemplateName(*gameObject);
        return name.empty() ? NoRefObject() : NoRefObject{&TypeOf<GameObject>(), name};
    }
    auto* type = As<const Asset>(&object) ? Assets::LoadedAs(object) : nullptr;
    return type ? NoRefObject{type, object.GetName()} : NoRefObject();
}

Ref<Object> NoRefObject::GetInstance() const {
    if (type == &TypeOf<GameObject>()) return Content::Template(name);
    return Assets::Load(*type, name);
}

ResourcesContainer ResourcesContainer::OfContent() {
    const Folder folders[] = {{"art", ".png", {&TypeOf<Texture2D>(), &TypeOf<Sprite>()}, true},
                              {"sounds", ".ogg", {&TypeOf<AudioClip>()}, true},
                              {"sounds", ".wav", {&TypeOf<AudioClip>()}, true},
                              {"fonts", ".ttf", {&TypeOf<Font>()}, false},
                              {"templates", ".json", {&TypeOf<GameObject>()}, false},
                              {"data", ".json", {&TypeOf<Asset>()}, false}};
    ResourcesContainer container;
    for (auto& folder : folders)
        for (auto& file : Content::List(folder.name, folder.ending)) {
            auto name = file.substr(0, file.rfind('@'));  // pictures may tell their scale
            auto path = Content::Find(std::string(folder.name) + "/" + file + folder.ending);
            auto content = folder.byContent ? ReadFile(path) : "";
            for (auto* type : folder.types)
                container.entries.push_back({{type, name}, ContentHash(content, Hash(type->name + "/" + name))});
        }
    return container;
}
