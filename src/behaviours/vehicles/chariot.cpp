/*
 * Rolls a toy to the right over the ground it is put on, while its child pictures take turns to
 * look like movement. OnGroundPlaced starts the routine YMoveChariot, which runs once a frame
 * until the area ends. A touch, a pause or being thrown away ends it from outside through Stop.
 * The routine and Stop share the looping sound, so whichever ends the roll also has to silence it.
 */
#include "behaviours/containers/repel_object.h"
#include "behaviours/vehicles/ground.h"

namespace {

// A chariot. Put down, it rolls to the right as far as its ground reaches.
class KTEChariot : public KTInteractive {
    COMPONENT(KTEChariot, KTInteractive)
    Ref<AudioClip> movingSound;
    Ref<Transform> front;
    float animSpeed = 0;             // seconds for a picture
    Ref<Transform> animationTransf;  // its children are the pictures

    void Start() override {
        rolling = LoopSound(movingSound);
        StopWhenThrownAway(*this, &Self::Stop);
    }
    void BeforeSave() override { ComeOutOfCover(Draggable()); }
    void OnPointerDown(Vector2) override { Stop(); }
    void OnGroundPlaced(Collider2D* ground) override {
        // Only a polygon area carries the chariot, and in a socket it stays still. Stop comes
        // first so that two routines never move it at once.
        auto surface = ground->Get<PolygonCollider2D>();
        if (!surface || Above<KTSocket>()) return;
        Stop();
        StartRoutine(YMoveChariot(surface));
    }

  private:
    // A routine that is stopped from outside never reaches the rolling.Stop() at its own end, so
    // the sound is stopped here as well.
    void Stop() {
        StopAllRoutines();
        rolling.Stop();
    }

    void WhenPaused() override {
        Stop();
        Show(0);
    }

    // Hides all the pictures, then shows one. The number wraps round: with 4 children, picture 4
    // is child 0 again. Each child needs a SpriteRenderer.
    void Show(int picture) {
        if (!animationTransf || animationTransf->ChildCount() == 0) return;
        for (auto* child : animationTransf->Children()) child->gameObject->Get<SpriteRenderer>()->SetEnabled(false);
        curr = picture % animationTransf->ChildCount();
        animationTransf->Child(curr)->gameObject->Get<SpriteRenderer>()->SetEnabled(true);
    }

    bool IsBlocked() const {
        if (!front) return false;
        auto under = Physics2D::OverlapPointAll(front->Position(), LayerMask::Of("L_INTERACTIVE"));
        return std::ranges::any_of(under, [](auto* collider) { return collider->template Within<KTERepelObject>(); });
    }

    Routine YMoveChariot(Ref<Collider2D> ground) {
        double nextPicture = Time::Now() + animSpeed;
        // This is decided once, before the first step, and not again during the roll.
        bool stays = ground->Get<KTERepelObject>() || IsBlocked();
        // Looks one unit ahead to the right, so the chariot stops before its own position reaches
        // the border.
        for (; !stays && ground->Contains(WorldPosition() + Vector2(1, 0)); co_await NextFrame()) {
            SetWorldPositionX(WorldPosition().x + 6 * Time::Delta());
            if (!rolling.IsPlaying()) rolling.Play();
            // The continue still goes through the co_await in the loop's header, so each step
            // takes one frame.
            if (Time::Now() < nextPicture) continue;
            Show(curr + 1);
            nextPicture = Time::Now() + animSpeed;
        }
        rolling.Stop();
    }

    int curr = 0;
    OwnSound rolling;
};
DESCRIBE(KTEChariot, movingSound, front, animSpeed, animationTransf).NotSaved();

}  // namespace
