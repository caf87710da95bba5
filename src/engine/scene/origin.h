#pragma once
#include <cstdint>
#include <string>
#include <string_view>

class GameObject;

// The place in the content from which an object was made.
struct Origin {
    int32_t file = 0;      // hash of a template's name; below 0: of an object at the top of the scene; 0: made by code
    int32_t pathHash = 0;  // of the path inside of the file; 0 at its top; below 0: of a copy that was made in play

    Origin ForChild(std::string_view name) const;  // of a child with this name; namesakes differ
    bool IsInScene() const { return file < 0; }
    bool IsCopy() const { return pathHash < 0; }
    bool IsPart() const { return pathHash; }  // not at the top of the file
    Origin Copy() const { return {file, file ? pathHash | INT32_MIN : 0}; }
    Origin Original() const { return {file, pathHash & INT32_MAX}; }
    auto operator<=>(const Origin&) const = default;

    // The object with that origin. Null when it is gone, or was carried away from its object at the top of the scene.
    static GameObject* Find(Origin origin);
    static int32_t FileOfTemplate(std::string_view name);

    // Sets the origins of a template and its parts, or of all that stands in the active scene of an app.
    static void MarkTemplate(GameObject* top, std::string_view name);
    static void MarkScene(const std::string& app);
};
