#pragma once
#include <cstdint>
#include <string>
#include <string_view>

class GameObject;

// Where content has what an object was made from.
struct Origin {
    int32_t file = 0;   // a template; below 0: what stands at the top of the scene; 0: it was made by code
    int32_t place = 0;  // in it, told by the names on the way there; below 0: of a copy that was made while playing

    Origin Below(std::string_view name) const;  // of a child, unless another one is called like it
    bool IsInScene() const { return file < 0; }
    bool IsCopy() const { return place < 0; }
    bool IsPart() const { return place; }  // below what stands at the top of the file
    Origin Copy() const { return {file, file ? place | INT32_MIN : 0}; }
    Origin Original() const { return {file, place & INT32_MAX}; }
    auto operator<=>(const Origin&) const = default;

    // What has that origin, unless it is gone or has been carried away.
    static GameObject* Find(Origin origin);
    static int32_t FileOfTemplate(std::string_view name);

    // Gives a template, or all that stands in the active scene of an app, its origins.
    static void MarkTemplate(GameObject* top, std::string_view name);
    static void MarkScene(const std::string& app);
};
