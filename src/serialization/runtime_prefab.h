#pragma once
#include "serialization/asset_database.h"
#include "serialization/restoration.h"
#include "serialization/stream.h"

// A scene object with all below it as bytes: a saved room, or a character on its way to another app. References within
// come back; those to other objects come back null, and what is marked not to be saved is left out. Content gives back
// what it had given of that.
struct RuntimePrefab {
    static void SerializeGameObject(GameObject* object, SerializationWriter& to, AssetDatabase& assets);
    // Below parent or in the active scene; null when the stream holds none. A stream that isn't sound throws a
    // StreamError, which says where it is wrong and calls the stream by its name, and leaves nothing behind.
    // mustBeWhole: one that has lost some of its objects isn't sound either. All sleep until the restoration wakes them
    // up.
    static GameObject* DeserializeAsleep(SerializationReader stream, Restoration& restoration,
                                         Transform* parent = nullptr, bool mustBeWhole = false);
    // One that belongs to no others, and is awake.
    static GameObject* DeserializeGameObject(std::span<const uint8_t> stream, const std::string& name,
                                             Restoration& restoration, Transform* parent = nullptr);
    static GameObject* DeserializeGameObject(std::span<const uint8_t> stream, const std::string& name,
                                             AssetDatabase& assets, Transform* parent = nullptr);
    // Of a stream that begins with a list of numbers instead of one; null where one of them is missing.
    static std::vector<GameObject*> DeserializeGameObjects(std::span<const uint8_t> stream, const std::string& name,
                                                           AssetDatabase& assets);
};
