#include "ui/bottom_menu.h"

DESCRIBE(BottomMenu, isVisible);

bool BottomMenu::ContainsObjectSlowCheck(const GameObject* object) const {
    for (auto& [group, objects] : menuObjects)
        if (std::find(objects.begin(), objects.end(), object) != objects.end()) return true;
    return false;
}
