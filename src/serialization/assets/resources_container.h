#pragma once
#include "engine/scene/asset.h"

// An asset or a template of this app's content by its name, which doesn't keep it in memory.
struct NoRefObject {
    const Type* type = nullptr;
    std::string name;

    // Without a type when the object is no content: a copy, or made by code.
    static NoRefObject Of(const Object& object);
    Ref<Object> GetInstance() const;

    bool operator==(const NoRefObject&) const = default;
    auto operator<=>(const NoRefObject&) const = default;
};

// The assets that saved rooms may refer to.
struct ResourcesContainer {
    struct ContainerEntry {
        NoRefObject asset;
        int32_t hash;          // the same in every app that has the same asset; never 0
        bool hasData = false;  // a picture or sound, which other apps can be given
    };
    std::vector<ContainerEntry> entries;

    // The same for every version of an asset, as this app's own rooms know it: an update that draws a cup anew is seen
    // in them, too.
    static int32_t OwnHash(const NoRefObject& asset);

    static ResourcesContainer OfContent();
};
