/*
 * Writes an object tree as a root number followed by the tree's own data, and rebuilds it by
 * reading that number before the rest. Loading has two steps: a DeserializationTree builds the
 * objects asleep, then WakeUp on the Restoration ends their sleep. After DeserializeAsleep the
 * second step is left to the caller; the other loading functions do both.
 */
#include "serialization/runtime_prefab.h"

#include "serialization/deserialization_tree.h"
#include "serialization/serialization_tree.h"

void RuntimePrefab::SerializeGameObject(GameObject* object, SerializationWriter& to, AssetDatabase& assets) {
    to.Write(SerializationTree::kRoot);
    SerializationTree(to, assets).WriteObject(object);
}

GameObject* RuntimePrefab::DeserializeAsleep(SerializationReader stream, Restoration& restoration, Transform* parent,
                                             bool mustBeWhole) {
    auto root = stream.Read<int32_t>();
    return DeserializationTree(stream, restoration, mustBeWhole).LoadObject(root, parent);
}

GameObject* RuntimePrefab::DeserializeGameObject(std::span<const uint8_t> stream, const std::string& name,
                                                 Restoration& restoration, Transform* parent) {
    auto* object = DeserializeAsleep({stream, name}, restoration, parent);
    restoration.WakeUp();
    return object;
}

GameObject* RuntimePrefab::DeserializeGameObject(std::span<const uint8_t> stream, const std::string& name,
                                                 AssetDatabase& assets, Transform* parent) {
    // Lives only for this call, which is enough because the called overload wakes the object
    // before it returns.
    Restoration alone(assets);
    return DeserializeGameObject(stream, name, alone, parent);
}

List<GameObject*> RuntimePrefab::DeserializeGameObjects(std::span<const uint8_t> stream, const std::string& name,
                                                        AssetDatabase& assets) {
    SerializationReader reader(stream, name);
    auto list = reader.ReadBlock();
    // The block holds nothing but root numbers, so its length gives their count: 12 bytes make
    // three roots, an empty block none.
    List<int32_t> roots(list.BytesLeft() / sizeof(int32_t));
    list.Read(roots.data(), roots.size() * sizeof(int32_t));
    Restoration alone(assets);
    auto objects = DeserializationTree(reader, alone).LoadObjects(roots, nullptr);
    alone.WakeUp();
    return objects;
}
