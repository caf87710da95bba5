/*
 * Switches off a screen's enabled graphics and remembers them, so that showing restores just those
 * that still exist; hiding again while some are remembered changes nothing.
 */
#include "ui/hidden_graphics.h"

#include "engine/scene/game_object.h"

void HiddenGraphics::SetVisible(const Component* screen, bool visible) {
    if (visible) {
        for (auto& graphic : std::exchange(disabled, {}))
            if (graphic) graphic->SetEnabled(true);
    } else if (disabled.empty()) {
        for (auto* graphic : screen->gameObject->AllWithin<Graphic>(Inactive::Include)) {
            if (graphic->Enabled()) {
                graphic->SetEnabled(false);
                disabled.push_back(graphic);
            }
        }
    }
}
