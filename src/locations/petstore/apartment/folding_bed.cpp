#include "behaviours/animation/frame_animation.h"
#include "core/objects/placement.h"

namespace {

// A folding bed. A tap folds it out. The next tap folds it in again, but only if nobody lies in it.
class KTCApartmentFoldingBed : public KTInteractive {
    COMPONENT(KTCApartmentFoldingBed, KTInteractive)
    Ref<AudioClip> openSound, closeSound;
    bool isOut = false;

    void WhenLoaded() override {
        Listen(Get<KTEObjectAnimation>()->onStartAnimReached, &Self::ObjAnim_onStartAnimReached);
        Listen(Get<KTEObjectAnimation>()->onEndAnimReached, &Self::ObjAnim_onStartAnimReached);
        SetPlaces();
    }

    void OnPointerDown(Vector2) override {
        if (Get<KTEObjectAnimation>()->isPlaying || (isOut && Bed()->Count())) return;
        isOut = !isOut;
        PlaySoundHere(isOut ? openSound : closeSound);
        SetPlaces();
        Get<KTEObjectAnimation>()->PlayTheAnimation();
    }

  private:
    void SetPlaces() {
        Bed()->SetCollider(isOut);
        auto edge = Within<KTPlacementCollider>(Inactive::Include);
        if (edge && isOut) edge->EnableCollider();
        if (edge && !isOut) edge->DisableCollider();  // things on the edge fall down
    }

    Ref<KTSocket> Bed() const { return Within<KTSocket>(Inactive::Include); }
    void ObjAnim_onStartAnimReached() {
        if (!isOut) Bed()->DiscardAll();
    }
};
DESCRIBE(KTCApartmentFoldingBed, openSound, closeSound, isOut);

}  // namespace
