#pragma once
#include "core/script.h"

// Shows how much a spawner still has: the slices of a cake.
class KTESpawnerContentDisplay : public KTBehaviour {
    COMPONENT(KTESpawnerContentDisplay, KTBehaviour)
    Ref<Transform> stateObjectsParent;  // its children are the pictures, from little to all
    Ref<Transform> emptyState;
    bool useIncremental = false;  // all pictures up to that one are seen
    float delay = 0;              // seconds until what was put back counts

    void Refresh();

    void Start() override;
    void OnEnable() override;

  private:
    void OnSpawned(Object*, KTDraggableObject*) { Refresh(); }
    void OnAdded(Object* sender, KTBehaviour* item);
    std::vector<float> delays;  // until when each that came back doesn't count
    bool started = false;
};
