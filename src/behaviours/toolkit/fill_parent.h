#pragma once
#include "engine/ui/rect_transform.h"

// Makes a widget as large as its parent, if there is this widget.
inline void FillParent(const Component* widget) {
    auto* place = widget ? As<RectTransform>(widget->transform) : nullptr;
    if (!place) return;
    place->SetAnchors({0, 0}, {1, 1});
    place->SetSizeDelta({});
    place->SetAnchoredPosition({});
}
