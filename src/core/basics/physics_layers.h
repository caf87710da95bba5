#pragma once
#include "engine/scene/layers.h"

// The physics layers that the game knows by name.
namespace PhysicsLayer {
inline int L_INTERACTIVE() { return Layers::Number("L_INTERACTIVE"); }
inline int L_FLOOR() { return Layers::Number("L_FLOOR"); }
inline int L_FLOOR_CHARACTER() { return Layers::Number("L_FLOOR_CHARACTER"); }
inline int L_NON_FLOOR() { return Layers::Number("L_NON_FLOOR"); }
inline int L_SOCKET() { return Layers::Number("L_SOCKET"); }
inline int L_SHELF() { return Layers::Number("L_SHELF"); }
inline int L_DRIVABLE_ZONE() { return Layers::Number("L_DRIVABLE_ZONE"); }
}  // namespace PhysicsLayer
