#include "serialization/runtime_prefab.h"

#include "engine/scene/edits.h"
#include "engine/scene/game_object.h"
#include "serialization/deserialization_tree.h"
#include "serialization/serialization_tree.h"

void RuntimePrefab::SerializeGameObject(GameObject* object, SerializationWriter& to, AssetDatabase& assets) {
    to.Write(SerializationTree::kRoot);
    SerializationTree(to, assets).WriteObject(object);
}

GameObject* RuntimePrefab::DeserializeGameObject(std::span<const uint8_t> stream, const std::string& name,
                                                 AssetDatabase& assets, Transform* parent) {
    Asleep all;
    auto* object = DeserializeAsleep({stream, name}, assets, parent, all);
    WakeUp(all);
    return object;
}

std::vector<GameObject*> RuntimePrefab::DeserializeGameObjects(std::span<const uint8_t> stream, const std::string& name,
                                                               AssetDatabase& assets) {
    SerializationReader reader(stream, name);
    auto list = reader.ReadObject();
    std::vector<int32_t> roots(list.Left() / sizeof(int32_t));
    list.Read(roots.data(), roots.size() * sizeof(int32_t));
    Asleep all;
    auto objects = DeserializationTree(reader, assets).LoadObjects(roots, nullptr, all);
    WakeUp(all);
    return objects;
}

GameObject* RuntimePrefab::DeserializeAsleep(SerializationReader stream, AssetDatabase& assets, Transform* parent,
                                             Asleep& all, bool mustBeWhole) {
    auto root = stream.Read<int32_t>();
    return DeserializationTree(stream, assets, mustBeWhole).LoadObject(root, parent, all);
}

void RuntimePrefab::WakeUp(const Asleep& restored) {
    auto all = restored;
    Guarded(nullptr, "bringing what is new", [&] { Edits::Bring(all); });
    Guarded(nullptr, "completing what was restored", [&] { Shipped::GiveBack(all); });  // or all of it would sleep on
    GameObject::WakeUp(all);
}
