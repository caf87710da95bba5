#pragma once
#include "core/script.h"

// An emergency box behind glass. With each blow the glass cracks a little more, until it breaks and the thing inside
// can be taken.
class KTCMuseumFirebox : public KTInteractive {
    COMPONENT(KTCMuseumFirebox, KTInteractive)
    // At this tap or blow the glass is heard to break. Glass with more pictures cracks on without a sound.
    static constexpr int kBlows = 3;

    Ref<AudioClip> tapSound, breakSound;
    Ref<EdgeCollider2D> selfCollider;  // enabled once the glass is broken
    Ref<KTSocket> socket;              // behind the glass
    RGameObject windowsStates;         // its children: the whole glass, then cracked ones, usually kBlows in all
    List<Ref<GameObject>> glassShards;
    bool canBreak = true;  // the glass is still there
    int curr = 0;          // the child of windowsStates that is shown

    void ChangeWindowState();  // one blow
    void Simulate();           // lets the shards move by themselves

    void Start() override;
    void OnPointerDown(Vector2 position) override;

  private:
    Ref<Transform> Glass() const { return GetFrom<Transform>(windowsStates.Target()); }
    void BreakGlass();
    void FadeAway();
};
