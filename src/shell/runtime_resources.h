#pragma once
#include "core/game/singletons.h"
#include "engine/draw/sprite.h"

// Pictures that are in memory only while their room is shown.
class KTRuntimeResources : public ManagerSingleton<KTRuntimeResources> {
    ASSET(KTRuntimeResources, ManagerSingleton<KTRuntimeResources>)
    Ref<Sprite> transparentSprite;  // stands in for them meanwhile
};

// Something of a room that is loaded when the camera enters it, and unloaded when it leaves.
class RuntimeResourceBase : public Component {
    COMPONENT(RuntimeResourceBase, Component)
    virtual void Load() = 0;
    virtual void Unload() = 0;
};
