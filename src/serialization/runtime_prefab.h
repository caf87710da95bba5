#pragma once
#include "serialization/asset_database.h"
#include "serialization/stream.h"

class GameObject;
class Transform;

// A scene object with all below it as bytes: a saved room, or a character on its way to another app. References within
// come back; those to other objects come back null, and what is marked not to be saved is left out. Content gives back
// what it had given of that.
struct RuntimePrefab {
    static void SerializeGameObject(GameObject* object, SerializationWriter& to, AssetDatabase& assets);
    // Awake, below parent or in the active scene; null when the stream holds none. A stream that isn't sound throws a
    // StreamError, which says where it is wrong and calls the stream by its name, and leaves nothing behind.
    static GameObject* DeserializeGameObject(std::span<const uint8_t> stream, const std::string& name,
                                             AssetDatabase& assets, Transform* parent = nullptr);

    // Of a stream that begins with a list of numbers instead of one; null where one of them is missing.
    static std::vector<GameObject*> DeserializeGameObjects(std::span<const uint8_t> stream, const std::string& name,
                                                           AssetDatabase& assets);

    // For several that belong together: they sleep until all are there. mustBeWhole: a stream that has lost some of its
    // objects isn't sound either.
    using Asleep = std::vector<GameObject*>;
    static GameObject* DeserializeAsleep(SerializationReader stream, AssetDatabase& assets, Transform* parent,
                                         Asleep& all, bool mustBeWhole = false);
    static void WakeUp(const Asleep& all);
};
