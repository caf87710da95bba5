#pragma once
#include "engine/scene/game_object.h"

// Describes all that is saved of an object and of the objects below it. Two hierarchies are equal when their texts are.
std::string SavedText(const GameObject* object);
