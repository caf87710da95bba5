#pragma once
#include <map>

#include "core/game/singletons.h"
#include "engine/draw/sprite.h"

// The strip of characters and objects below the room.
class BottomMenu : public MonoSingleton<BottomMenu> {
    COMPONENT(BottomMenu, MonoSingleton<BottomMenu>)

    Ref<Sprite> wall;        // of which the strip is made
    float maxOffset = 1.6f;  // how far it may be slid past the edge of the view
    float yOffset = 0;       // of what stands in it
    float spaceBetwenObjects = 2;
    std::map<std::string, std::vector<Ref<GameObject>>> menuObjects;  // by group

    bool ContainsObjectSlowCheck(const GameObject* object) const;
    bool IsVisible() const { return isVisible; }

  private:
    bool isVisible = false, isClosing = false;
};
