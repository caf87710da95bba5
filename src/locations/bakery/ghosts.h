#pragma once
#include "core/objects/draggable.h"

// Faint pictures of a thing that a finger holds, where it would go. They are nothing but pictures: fingers go through
// them, and no room is saved with them.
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
