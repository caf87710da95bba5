#include "core/objects/interactive.h"

namespace {

// Can be carried about, and bursts when it is tapped or let go. Its machine blows it again later.
class SoapBubble : public KTInteractive {
    COMPONENT(SoapBubble, KTInteractive)
    Ref<AudioClip> pop;

    void OnTapped(Object*, Vector2) override { Burst(); }
    void OnPointerUp(Object*, Vector2) override { After(0, &Self::Burst); }  // once the finger is done with it

    void Burst() {
        PlaySound(pop);
        DestroyMe();
    }
};
DESCRIBE(SoapBubble, pop);

}  // namespace
