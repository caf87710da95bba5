#pragma once
// The header for the scripts of the town. It is compiled once for all of them.
#include "core/basics/named_events.h"
#include "core/game/saved_references.h"
#include "core/objects/interactive.h"
#include "core/objects/response.h"
#include "engine/animate/tween.h"
#include "engine/scene/frame.h"

// Another name of a thing, by which scripts know it. Content writes it as "alias".
class Alias : public Component {
    COMPONENT(Alias, Component)
    std::string name;
};

// Scripts recognise the things of content by a part of their name or alias: NameContains(draggable, "teapot").
enum class Letters { Exact, AnyCase };
bool NameContains(const Object* thing, std::string_view part, Letters letters = Letters::Exact);

// Shows or hides an object, if there is one. Any of its components may stand for it.
void SetShown(Tween::Target thing, bool shown);
inline void SetShown(const RGameObject& reference, bool shown) { SetShown(reference.Target(), shown); }
void SetShown(const List<RGameObject>& references, bool shown);

// Shows one of several pictures or stages, and hides the others. Shows none when there is no such number. A picture
// that is shown already isn't switched off and on again.
void ShowOnly(const List<Ref<GameObject>>& looks, int number);
void ShowOnlyChild(const Transform* parent, int number);

// Gives a thing another picture, and fits both its colliders to it.
void ShowPicture(KTDraggableObject* thing, const Ref<Sprite>& picture);

// Whether a thing has been held over its region for longer than time. If so, the time begins again at 0, for example
// for the next bite. Over hover regions, time is in seconds. Over sockets with room for the thing it runs faster: see
// KTSocket::kHoverSpeed.
bool TakeHoldTime(KTDraggableObject* thing, float time);
