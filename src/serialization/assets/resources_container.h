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
        int32_t hash;  // the same in every app that has the same asset; never 0
    };
    std::vector<ContainerEntry> entries;

    static ResourcesContainer OfContent();
};
