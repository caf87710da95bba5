#pragma once
#include "engine/scene/transform.h"

// Turns a part of a thing as it is seen. Its other two angles, by which content may have mirrored it, stay.
inline void TurnPart(Transform* part, float degrees) {
    Vector3 angles = part->LocalEuler();
    part->SetLocalEuler({angles.x, angles.y, degrees});
}
