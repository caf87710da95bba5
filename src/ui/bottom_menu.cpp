#include "ui/bottom_menu.h"

DESCRIBE(BottomMenu, wall, maxOffset, yOffset, spaceBetwenObjects, isVisible, isClosing);

bool BottomMenu::ContainsObjectSlowCheck(const GameObject* object) const {
    for (auto& [group, objects] : menuObjects)
        if (std::find(objects.begin(), objects.end(), object) != objects.end()) return true;
    return false;
}
