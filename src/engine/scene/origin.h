#pragma once
#include <cstdint>
#include <string>
#include <string_view>

class GameObject;

// The place in the content from which an object was made.
struct Origin {
    int32_t file = 0;      // hash of a template's name; below 0: of an object at the top of the scene; 0: made by code
    int32_t pathHash = 0;  // of the path inside of the file; 0 at its top; below 0: of a copy that was made in play

    // Of a child with this name. Children with the same name are counted from 0.
    Origin ForChild(std::string_view name, int namesakeIndex = 0) const;
    // The reverse: the child's number among those with its name. Below 0: it isn't a child of this origin.
    int NamesakeIndexOf(Origin child, std::string_view name) const;
    bool IsInScene() const { return file < 0; }
    bool IsCopy() const { return pathHash < 0; }
    bool IsShipped() const { return IsInScene() && !IsCopy(); }  // it stands in content, and wasn't made in play
    bool IsPart() const { return pathHash; }                     // not at the top of the file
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

// Which of an object's two origins is meant: &GameObject::sceneOrigin or &GameObject::templateOrigin.
using OriginMember = Origin GameObject::*;
