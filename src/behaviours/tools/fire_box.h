#pragma once
#include "core/script.h"

// A box behind glass, which cracks a little more at every blow until what is in there can be taken.
class KTCMuseumFirebox : public KTInteractive {
    COMPONENT(KTCMuseumFirebox, KTInteractive)

    Ref<AudioClip> tapSound, breakSound;
    Ref<EdgeCollider2D> selfCollider;  // is there once the glass is broken
    Ref<KTSocket> socket;              // behind the glass
    RGameObject windowsStates;         // its children are the glass, whole and ever more cracked
    std::vector<Ref<GameObject>> glassShards;
    bool canBreak = true;  // the glass is still there
    int curr = 0;          // its crack

    void ChangeWindowState();  // one blow

    void Start() override;
    void OnPointerDown(Object* sender, Vector2 position) override;

  private:
    void BreakGlass();
    void FadeAway();
};
