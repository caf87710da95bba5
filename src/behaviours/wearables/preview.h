#pragma once
#include "core/objects/draggable.h"

// A preview: a copy of a held thing that shows how it would look in the socket below the finger. Previews are named
// "…(Preview)". Fingers can't touch them, and they aren't saved.
struct Preview {
    static KTDraggableObject* Of(KTDraggableObject* thing, Transform* parent);  // at the parent's place
    static Transform* PlaceIn(KTSocket* socket, KTDraggableObject* thing);      // the target below the finger, if any
    static bool IsPreview(const GameObject* thing);

    // Both return the hidden pictures, for ShowAgain.
    static List<Ref<SpriteRenderer>> Hide(GameObject* thing);
    static List<Ref<SpriteRenderer>> HideContentOf(KTSocket* socket);  // the thing that is in it
    static void ShowAgain(List<Ref<SpriteRenderer>>& hidden);          // and clears the list

    static constexpr float kFaint = 0.4f;                  // alpha of the held thing during a preview
    static constexpr float kSlow = 2, kFast = 8;           // change of alpha in a second
    static void SetAlpha(GameObject* thing, float alpha);  // of all its pictures
    static Routine Fade(GameObject* thing, float alpha, float speed = kFast);  // the same, within a moment
    // Fades slowly to kFaint and fast back. Replaces the fade that still runs.
    static void StartFade(KTBehaviour* thing, RoutineHandle& running, float alpha);
};
