#pragma once
#include "core/objects/draggable.h"

// What a person would look like with a thing that is held over one of its sockets. Such copies are named "…(Preview)";
// fingers go through them, and rooms are saved without them.
struct Preview {
    static KTDraggableObject* Of(KTDraggableObject* thing, Transform* parent);  // at the parent's place

    // Hides what the socket holds already. The answer is what to show again.
    static std::vector<Ref<SpriteRenderer>> HideContentOf(KTSocket* socket);

    static void SetAlpha(GameObject* thing, float alpha);  // of all its pictures
    static Routine Fade(GameObject* thing, float alpha);   // the same, within a moment
    static constexpr float kFaint = 0.4f;                  // what is held, meanwhile
};
