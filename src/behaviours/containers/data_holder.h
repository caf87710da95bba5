#pragma once
#include "engine/scene/game_object.h"

// One value of each kind, for whoever reads them on this object; each reader says what they mean.
class KTEDataHolder : public Component {
    COMPONENT(KTEDataHolder, Component)
    bool bools = false;
    std::vector<Flag> boolsArray;
    int ints = 0;
    float floats = 0;
    std::string strings;
    Color colors;
    std::vector<Ref<GameObject>> gameObjectsArray;
};
