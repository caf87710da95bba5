/*
 * Computes origins, the pairs of file and path hash that identify objects of the content, and
 * finds objects by them. Mark walks a tree from its top and derives each child's hash from its
 * parent's, so ForChild and NamesakeIndexOf must stay exact inverses.
 */
#include "engine/scene/origin.h"

#include <unordered_set>

#include "engine/scene/scene.h"

// So many siblings can have the same name. Each takes the next free hash.
constexpr int kNamesakes = 20;

// The sum is unsigned so that it wraps on overflow. A child takes over from its parent whether it
// is a copy. With pathHash 2 and a name hash of 5, the child gets 2 * 31 + 5 = 67, and namesake 2
// gets 69.
Origin Origin::ForChild(std::string_view name, int namesakeIndex) const {
    if (!file) return {};
    Origin child{file, int32_t(uint32_t(pathHash) * 31 + uint32_t(Hash(name)))};
    child = IsCopy() ? child.Copy() : child.Original();
    child.pathHash += namesakeIndex;
    return child;
}

int Origin::NamesakeIndexOf(Origin child, std::string_view name) const {
    // In 64 bits the difference can't overflow. For the hash 69 against 67 the index is 2.
    int64_t index = int64_t(child.pathHash) - ForChild(name).pathHash;
    return child.file == file && index >= 0 && index < kNamesakes ? int(index) : -1;
}

GameObject* Origin::Find(Origin origin) {
    if (!origin.IsInScene()) return nullptr;
    GameObject* object = nullptr;
    for (auto* root : Scene::Active()->roots) {
        if (root->gameObject->sceneOrigin.file != origin.file) continue;
        root->gameObject->AnyWithin<Transform>(Inactive::Include, [&](auto* node) {
            if (node->gameObject->sceneOrigin != origin) return false;
            object = node->gameObject;
            return true;
        });
    }
    return object;
}

static void Mark(GameObject* top, OriginMember which, int32_t file) {
    std::unordered_set<int32_t> taken;
    auto mark = [&](auto& self, GameObject* object, Origin origin) -> void {
        while (!taken.insert(origin.pathHash).second) origin.pathHash = (origin.pathHash + 1) & INT32_MAX;
        object->*which = origin;
        for (auto* child : object->transform->Children())
            self(self, child->gameObject, origin.ForChild(child->gameObject->name));
    };
    mark(mark, top, {file});
}

// Drops the sign bit, which marks scene files, and avoids 0, which means made by code.
int32_t Origin::FileOfTemplate(std::string_view name) { return std::max(Hash(name) & INT32_MAX, 1); }

void Origin::MarkTemplate(GameObject* top, std::string_view name) {
    Mark(top, &GameObject::templateOrigin, FileOfTemplate(name));
}

void Origin::MarkScene(const std::string& app) {
    std::unordered_set<int32_t> files;
    for (auto* root : Scene::Active()->roots) {
        // The sign bit keeps scene files below 0, also when the loop steps on from -1.
        int32_t file = Hash(app + "/" + root->gameObject->name) | INT32_MIN;
        while (!files.insert(file).second) file = (file + 1) | INT32_MIN;
        Mark(root->gameObject, &GameObject::sceneOrigin, file);
    }
}

bool GameObject::HasOriginalParent() const {
    auto parent = transform->Parent();
    return parent ? parent->gameObject->IsOriginalParentOf(*this) : !sceneOrigin.pathHash;
}

bool GameObject::IsOriginalParentOf(const GameObject& thing) const {
    return sceneOrigin.NamesakeIndexOf(thing.sceneOrigin, thing.name) >= 0;
}
