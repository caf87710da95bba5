#pragma once
#include "core/objects/draggable.h"

// Faint pictures of a thing that a finger holds. They show where the thing can go. A finger can't touch them, and they
// are never saved.
class Ghosts {
  public:
    Ghosts() = default;
    ~Ghosts() { Clear(); }
    Ghosts(const Ghosts&) = delete;
    Ghosts& operator=(const Ghosts&) = delete;

    void Show(KTDraggableObject* thing, Transform* place, float alpha, Vector2 scale = {1, 1});
    void Clear();

  private:
    std::vector<Ref<GameObject>> shown;
};
