#include "serialization/runtime_prefab.h"

#include "engine/scene/game_object.h"
#include "serialization/deserialization_tree.h"
#include "serialization/serialization_tree.h"

void RuntimePrefab::SerializeGameObject(GameObject* object, SerializationWriter& to, AssetDatabase& assets) {
    to.Write(object->GetInstanceID());
    SerializationTree(to, assets).WriteObject(object);
}

GameObject* RuntimePrefab::DeserializeGameObject(std::span<const uint8_t> stream, const std::string& name,
                                                 AssetDatabase& assets, Transform* parent,
                                                 const std::function<void()>& beforeWaking) {
    SerializationReader reader(stream, name);
    auto root = reader.Read<int32_t>();
    return DeserializationTree(reader, assets).LoadObject(root, parent, beforeWaking);
}
