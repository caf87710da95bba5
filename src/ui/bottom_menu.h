#pragma once
#include <map>

#include "core/game/singletons.h"

// The strip of characters and objects below the room.
class BottomMenu : public MonoSingleton<BottomMenu> {
    COMPONENT(BottomMenu, MonoSingleton<BottomMenu>)

    std::map<std::string, std::vector<Ref<GameObject>>> menuObjects;  // by group
    bool ContainsObjectSlowCheck(const GameObject* object) const;
    bool IsVisible() const { return isVisible; }

    bool isVisible = false;
};
