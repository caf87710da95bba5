#include "core/objects/interactive.h"

namespace {

// A soap bubble. It can be carried, and bursts when it is tapped or let go. Later its machine blows it again.
class SoapBubble : public KTInteractive {
    COMPONENT(SoapBubble, KTInteractive)
    Ref<AudioClip> pop;

    void OnTapped(Vector2) override { Burst(); }
    void OnPointerUp(Vector2) override { After(0, &Self::Burst); }  // after the drag has ended completely

    void Burst() {
        PlaySound(pop);
        DestroyMe();
    }
};
DESCRIBE(SoapBubble, pop);

}  // namespace
