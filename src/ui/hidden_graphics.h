#pragma once
#include "engine/ui/graphic.h"

// Hides the widgets of a screen while its objects stay active. Later it shows only the widgets that it has hidden.
class HiddenGraphics {
  public:
    void SetVisible(const Component* screen, bool visible);

  private:
    List<Ref<Graphic>> disabled;
};
