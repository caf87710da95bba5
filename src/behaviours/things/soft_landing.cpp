#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// A thing that is squashed a little when it lands, and when it is tapped.
class SoftLanding : public KTInteractive {
    COMPONENT(SoftLanding, KTInteractive)
    void OnGroundDroped(const Collision2D&) override { Squash(); }
    void OnGroundPlaced(Collider2D*) override { Squash(); }
    void OnTapped(Vector2) override {
        auto& lifted = Draggable()->pointerDown;
        PlaySound(lifted.sound, lifted.volume);
        Squash();
    }

    void Squash() { Tween::PunchScale(Draggable()->Sprites()->gameObject, {0.12f, -0.16f}, 0.4f); }
};
DESCRIBE(SoftLanding);

}  // namespace
