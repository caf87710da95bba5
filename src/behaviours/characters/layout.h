#pragma once
#include "engine/scene/component.h"

// Where one part of a body is in one pose, seen from its parent.
struct ComponentData {
    RECORD(ComponentData)
    List<std::string> path;  // from the body's component, by the names of its fields: "socketData", "leftHand"
    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};

    Component* PlacePart(Object& body) const;  // moves the part and returns it; null when the path is wrong
};
