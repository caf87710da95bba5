#pragma once
#include "serialization/asset_database.h"
#include "serialization/restoration.h"
#include "serialization/stream.h"

// Saves and loads a scene object with all below it: a room, or a character on its way to another app. References within
// it come back, references to other objects come back null. What is marked not to be saved is left out: loading takes
// it from content again, if it came from there.
struct RuntimePrefab {
    static void SerializeGameObject(GameObject* object, SerializationWriter& to, AssetDatabase& assets);
    // Loads the object below parent or into the active scene. Null when the stream holds none. A damaged stream leaves
    // nothing behind and throws a StreamError, which tells the stream's name and the place of the damage.
    // mustBeWhole: a stream that has lost some objects counts as damaged, too. The objects sleep until the restoration
    // wakes them up.
    static GameObject* DeserializeAsleep(SerializationReader stream, Restoration& restoration,
                                         Transform* parent = nullptr, bool mustBeWhole = false);
    // Loads an object that doesn't have to wait for others, and wakes it up.
    static GameObject* DeserializeGameObject(std::span<const uint8_t> stream, const std::string& name,
                                             Restoration& restoration, Transform* parent = nullptr);
    static GameObject* DeserializeGameObject(std::span<const uint8_t> stream, const std::string& name,
                                             AssetDatabase& assets, Transform* parent = nullptr);
    // For a stream that begins with the numbers of several objects instead of one. Null for each that is missing.
    static List<GameObject*> DeserializeGameObjects(std::span<const uint8_t> stream, const std::string& name,
                                                    AssetDatabase& assets);
};
