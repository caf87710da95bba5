#pragma once
#include "engine/scene/game_object.h"

// All that is saved of an object and what is below it, as text: two hierarchies are equal when their texts are.
std::string Tell(const GameObject* object);
