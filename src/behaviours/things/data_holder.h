#pragma once
#include "engine/scene/game_object.h"

// Holds one value of each type for the other scripts on this object. Each script that reads a value says what it means.
class KTEDataHolder : public Component {
    COMPONENT(KTEDataHolder, Component)
    bool bools = false;
    List<Flag> boolsArray;
    int ints = 0;
    float floats = 0;
    std::string strings;
    Color colors;
    List<Ref<GameObject>> gameObjectsArray;
};
