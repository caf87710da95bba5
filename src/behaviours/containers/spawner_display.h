#pragma once
#include "core/script.h"

// Shows how many things a spawner still has, for example the slices of a cake.
class KTESpawnerContentDisplay : public KTBehaviour {
    COMPONENT(KTESpawnerContentDisplay, KTBehaviour)
    Ref<Transform> stateObjectsParent;  // its children are the pictures, from nearly empty to full
    Ref<Transform> emptyState;
    bool useIncremental = false;  // true: shows all pictures up to the present one
    float delay = 0;              // seconds until a thing that was put back counts

    void Refresh();
    void ShowLevel(int level) const;  // the number of a picture; below 0: the emptyState

    void Start() override;
    void OnEnable() override;

  private:
    void OnSpawned() { Refresh(); }
    void OnAdded();
    List<double> delays;  // for each thing that was put back: the time when it begins to count
    bool started = false;
};
