#include "serialization/assets/resources_container.h"

#include <fstream>
#include <unordered_map>

#include "engine/audio/audio.h"
#include "engine/draw/font.h"
#include "engine/draw/picture_rows.h"
#include "engine/draw/sprite.h"
#include "engine/scene/content.h"

namespace {

int32_t HashOf(const NoRefObject& asset, const std::string& size) {
    int32_t hash = Hash(asset.type->name + "/" + asset.name + "/" + size);
    return hash ? hash : 1;
}

using SizesByFile = std::unordered_map<std::string, std::string>;

// The sizes of the pictures' PNGs. The build lists them, so that a start needn't open thousands of files.
SizesByFile ListedSizes() {
    SizesByFile sizes;
    for (auto& root : Content::Roots()) {
        std::ifstream list(root / "art.sizes");
        for (std::string size, file; list >> size && std::getline(list >> std::ws, file);)
            sizes[root.native() + "/" + file] = size;
    }
    return sizes;
}

// The size of a picture's PNG, or of a sound's file. It tells two versions with one name apart.
std::string MarkOf(const std::string& file, const SizesByFile& listed) {
    if (auto entry = listed.find(file); entry != listed.end()) return entry->second;
    auto picture = file.ends_with(".pixels") ? PictureHeader::Read(file) : std::nullopt;
    return std::to_string(picture ? size_t(picture->pngSize) : std::filesystem::file_size(file));
}

struct Folder {
    const char *name, *ending;
    List<const Type*> types;
    // Two apps may have different pictures or sounds of one name: then their files differ in size. The other assets are
    // known by their names alone, so that a newer app and an older one mean the same cup.
    bool bySize;
};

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

int32_t ResourcesContainer::OwnHash(const NoRefObject& asset) { return asset.type ? HashOf(asset, "") : 0; }

ResourcesContainer ResourcesContainer::OfContent() {
    const Folder folders[] = {{"art", ".pixels", {&TypeOf<Texture2D>(), &TypeOf<Sprite>()}, true},
                              {"sounds", ".ogg", {&TypeOf<AudioClip>()}, true},
                              {"sounds", ".wav", {&TypeOf<AudioClip>()}, true},
                              {"fonts", ".ttf", {&TypeOf<Font>()}, false},
                              {"templates", ".json", {&TypeOf<GameObject>()}, false},
                              {"data", ".json", {&TypeOf<Asset>()}, false}};
    auto listed = ListedSizes();
    ResourcesContainer container;
    for (auto& folder : folders) {
        for (auto& [file, path] : Content::Files(folder.name, folder.ending)) {
            auto name = file.substr(0, file.rfind('@'));  // a picture's file name may end with its scale
            auto size = folder.bySize ? MarkOf(path, listed) : "";
            for (auto* type : folder.types) {
                NoRefObject asset{type, name};
                bool hasData = type == &TypeOf<Texture2D>() || type == &TypeOf<AudioClip>();
                container.entries.push_back({asset, HashOf(asset, size), hasData});
            }
        }
    }
    return container;
}
