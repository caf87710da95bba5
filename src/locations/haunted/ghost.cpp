#include "behaviours/animation/frame_animation.h"
#include "core/basics/in_front.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "engine/object/unused_fields.h"

// A friendly ghost and its chest.
namespace {

// The ghost. It floats in the air wherever a finger lets it go.
class KTCCinemaGhostHovering : public KTInteractive {
    COMPONENT(KTCCinemaGhostHovering, KTInteractive)
    bool hover = false;
    RComponent parentForGhost;  // the parent to which it returns, also from other rooms
    float lowest = -1e6f;       // world y; from below it the ghost rises, because it would sink into the floor

    void OnPointerDown(Vector2) override {
        hover = false;
        StopAllRoutines();
    }

    void OnPointerUp(Vector2) override { StartFloating(); }
    void StartFloating() {
        StopAllRoutines();
        StartRoutine(GhostHover());
    }

    void GoHome(Vector2 position) {
        hover = false;
        StopAllRoutines();
        Draggable()->StopFalling();
        Draggable()->LeaveSocket();
        Draggable()->Physics()->SetSimulated(true);  // it was off if a person in the menu strip held the ghost
        if (parentForGhost.IsAssigned()) KTUtilities::SetParent(this, parentForGhost.target);
        SetWorldPosition(position);
        SetAlpha(0);
        SetActive(false);
    }

    void SetAlpha(float alpha) { Within<SpriteRenderer>(Inactive::Include)->SetAlpha(alpha); }

  private:
    Routine GhostHover() {
        co_await NextFrame();  // first everything else reacts to the release
        auto ghost = Draggable();
        hover = !ghost->HaveASocketParent();
        Vector2 from = WorldPosition();
        for (double time = 0.5; hover; time += 2 * Time::Delta()) {
            if (from.y < lowest) from.y = MoveTowards(from.y, lowest, 2 * Time::Delta());
            ghost->StopFalling();
            ghost->Physics()->SetKinematic(true);
            auto parent = transform->Parent();
            if (parent && parent->Get<KTPlacementCollider>())  // the ghost doesn't really stand on it
                KTUtilities::SetParent(this, Above<KTRoom>()->SaveHierarchy->transform);
            SetWorldPosition(from + Vector2(0, std::sin(time) - 0.5f));
            ghost->UpdateSorting(kInFront, SpriteLayer::S_INTERACTIVE);
            co_await NextFrame();
        }
    }
};
DESCRIBE_WITH_UNUSED(KTCCinemaGhostHovering, hover, UNUSED_FIELD(Ref<EdgeCollider2D>, parent), parentForGhost, lowest)
    .ContentOnly({"lowest"});

// The ghost's chest. A tap lets the ghost out, and the next tap calls it back. So does a look at another app.
class KTCCinemaGhostChest : public KTInteractive {
    COMPONENT(KTCCinemaGhostChest, KTInteractive)
    bool isFaded = false;  // the ghost is out
    RComponent ghost;
    Ref<AudioClip> ghostScream;
    bool canChange = true;
    Ref<KTEClickObjectAnimation> clickAnim;  // the lid; if not set, the animation on this object

    void Start() override {
        if (!clickAnim) clickAnim = Get<KTEClickObjectAnimation>();
        canChange = true;
        isFaded = false;
    }

    void WhenLoaded() override {
        if (auto theGhost = Ghost(); theGhost && !isFaded) theGhost->SetActive(false);
    }

    void WhenPaused() override {
        PutAtStart(clickAnim);
        StopAllRoutines();
        CanChange();
        isFaded = false;
        if (auto theGhost = Ghost(); theGhost && theGhost->Active()) theGhost->GoHome(WorldPosition());
    }

    void OnPointerDown(Vector2) override {
        auto theGhost = Ghost();
        if (!canChange || !theGhost) return;
        canChange = false;
        LockFor(kRest);
        After(kRest, &Self::CanChange);
        isFaded = !isFaded;
        if (isFaded) {
            theGhost->SetActive(true);
            theGhost->SetWorldPosition(WorldPosition() + Vector2(0, 3));
            PlaySound(ghostScream);
            theGhost->StartFloating();
        }
        StartRoutine(FadeGhost(isFaded));
    }

  private:
    static constexpr float kRest = 2.7f;  // seconds

    Ref<KTCCinemaGhostHovering> Ghost() const { return ghost.GetTarget<KTCCinemaGhostHovering>(); }
    void CanChange() {
        canChange = true;
        SetCollider(true);
    }

    Routine FadeGhost(bool in) {
        auto theGhost = Ghost();
        co_await Over(1, [=](float part) {
            if (theGhost) theGhost->SetAlpha(in ? part : 1 - part);
        });
        if (!in && theGhost) theGhost->GoHome(WorldPosition());
    }
};
DESCRIBE_WITH_UNUSED(KTCCinemaGhostChest, isFaded, ghost, ghostScream, UNUSED_FIELD(bool, fadeOnce, true), canChange,
                     UNUSED_FIELD(Vector3, backup), clickAnim);

}  // namespace
