#pragma once
// What the scripts of the town are written with; compiled once for all of them.
#include "core/objects/interactive.h"
#include "core/objects/response.h"
#include "core/persistence/saved_references.h"
#include "engine/scene/frame.h"

// Content is known by parts of its names: NameContains(draggable, "teapot").
enum class Letters { Exact, AnyCase };
bool NameContains(const Object* thing, std::string_view part, Letters letters = Letters::Exact);

// Of several pictures or stages one is seen; none when there is no such number. The one that stays isn't switched off.
void ShowOnly(const std::vector<Ref<GameObject>>& looks, int number);
void ShowOnlyChild(const Transform* parent, int number);

// Gives a thing another picture, and fits both its colliders to it.
void ShowPicture(KTDraggableObject* thing, const Ref<Sprite>& picture);

// Whether a thing has been held over its region for longer than that. Then the time begins anew, for the next bite.
bool WasHeldFor(KTDraggableObject* thing, float seconds);
