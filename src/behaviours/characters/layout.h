#pragma once
#include "engine/scene/component.h"

// Where one part of a body stands in one pose, below its parent.
struct ComponentData {
    RECORD(ComponentData)
    std::vector<std::string> path;  // from the body's component, by the names of its fields: "socketData", "leftHand"
    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};

    Component* Place(Object& body) const;  // answers the part; null when the path leads nowhere
};
