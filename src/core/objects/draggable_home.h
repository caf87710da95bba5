#pragma once
#include "engine/math/vector.h"
#include "engine/scene/origin.h"

class KTDraggableObject;

// Where does somebody stand whose car, chair or bed is gone after an update? Where is a thing whose shelf or machine is
// gone, whose owner has left for another app, or that was eaten or thrown away? They go home: into their home socket,
// or to the place where they began, and there beside whoever stands there now. Some have no home in this town, because
// it is in another app, or in a room that is gone: these fall from where they are. When they were on a machine that is
// gone, that is the middle of its room. When they are in no room at all, it is the middle of the first one.
//
// Two cases need no home. Furniture that is saved with its room stays after an update as long as somebody is in it, or
// something on it: see Restoration::ObjectUpdate::DestroyRemovedObjects. When a whole room is gone, its people wait in
// the menu strip, like guests from other apps: see Travelling::LoadSharableObjects.
void GoHome(KTDraggableObject& thing, bool intoSocket = true);

// Of the room to which that part of the content belongs. When there is no such room, of the first room to play in.
Vector2 MiddleOfRoom(Origin part = {});
