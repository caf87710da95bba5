#pragma once
#include "engine/scene/asset.h"

// The name of an asset or a template of this app's content. It doesn't keep the asset in memory.
struct NoRefObject {
    const Type* type = nullptr;
    std::string name;

    // The type is null when the object isn't from content: a copy, or made by code.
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
        bool hasData = false;  // a picture or sound: its data can be given to other apps
    };
    List<ContainerEntry> entries;

    // The hash for this app's own rooms. It is the same for every version of an asset: when an update draws a cup anew,
    // the saved rooms show the new cup.
    static int32_t OwnHash(const NoRefObject& asset);

    static ResourcesContainer OfContent();
};
