#pragma once
#include "core/objects/draggable.h"

// Faint pictures of a thing that a finger holds. They show where the thing can go. A finger can't touch them, and they
// are never saved.
class PlacePreviews {
  public:
    PlacePreviews() = default;
    ~PlacePreviews() { Clear(); }
    PlacePreviews(const PlacePreviews&) = delete;
    PlacePreviews& operator=(const PlacePreviews&) = delete;

    void Show(KTDraggableObject* thing, Transform* place, float alpha, Vector2 scale = {1, 1});
    void Clear();

  private:
    List<Ref<GameObject>> shown;
};
