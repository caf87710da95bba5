#pragma once
#include "core/game/singletons.h"
#include "engine/draw/sprite.h"

// What the strip of characters and objects below the room looks like. Nobody waits there yet: who makes it work fills
// IMenu, by which all others reach it.
class BottomMenu : public MonoSingleton<BottomMenu> {
    COMPONENT(BottomMenu, MonoSingleton<BottomMenu>)

    Ref<Sprite> wall;        // of which the strip is made
    float maxOffset = 1.6f;  // how far it may be slid past the edge of the view
    float yOffset = 0;       // of what stands in it
    float spaceBetwenObjects = 2;

  private:
    bool isVisible = false, isClosing = false;
};
