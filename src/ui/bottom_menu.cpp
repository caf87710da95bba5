#include "ui/bottom_menu.h"

#include "core/game/surroundings.h"

DESCRIBE(BottomMenu, wall, maxOffset, yOffset, spaceBetwenObjects, isVisible, isClosing);

namespace {
const struct : ISurroundings {
    bool IsInMenu(const GameObject* object) const override {
        auto& menu = BottomMenu::Instance();
        return menu && menu->ContainsObjectSlowCheck(object);
    }
    bool IsMenuVisible() const override { return BottomMenu::Instance() && BottomMenu::Instance()->IsVisible(); }
} surroundings;
}  // namespace

bool BottomMenu::ContainsObjectSlowCheck(const GameObject* object) const {
    for (auto& [group, objects] : menuObjects)
        if (std::find(objects.begin(), objects.end(), object) != objects.end()) return true;
    return false;
}
