/*
 * Lets other code ask whether a person has rollerblades on.
 */
#pragma once
#include "core/objects/draggable.h"

bool WearsRollerblades(const KTDraggableObject* person);
