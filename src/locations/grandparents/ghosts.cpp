#include "behaviours/toolkit/settle.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

// The ghosts and the eyes that are seen when it is dark.
namespace {

// A ghost whose head looks out. When it is touched, the whole ghost jumps out for a moment and laughs.
class KTCGrandparentsGhost : public KTInteractive {
    COMPONENT(KTCGrandparentsGhost, KTInteractive)
    std::string animName;
    Ref<GameObject> ghostAnim;
    float disableTime = 2;  // seconds that the whole ghost is seen
    Ref<AudioClip> ghostLaugh;
    int cooldownSec = 4;

    void Start() override {
        laugh = LoopSound(ghostLaugh);
        SetActiveFalse();
        EnableAnimator();
    }

    void OnPointerDown(Vector2) override {
        if (isResting) return;
        isResting = true;
        Get<Animator>()->Play("Default");
        SetShown(ghostAnim, true);
        if (auto animator = GetFrom<Animator>(ghostAnim)) animator->Play(animName);
        laugh.Play();
        After(disableTime, &Self::SetActiveFalse);
        After(float(cooldownSec), &Self::EnableAnimator);
    }

    void SetActiveFalse() {
        SetShown(ghostAnim, false);
        laugh.Stop();
    }

    void EnableAnimator() {
        isResting = false;
        Get<Animator>()->Play("ghostHead");
    }

  private:
    bool isResting = false;
    OwnSound laugh;
};
DESCRIBE(KTCGrandparentsGhost, animName, ghostAnim, disableTime, ghostLaugh, cooldownSec).NotSaved();
METHODS(KTCGrandparentsGhost, SetActiveFalse, EnableAnimator);

// The body of a ghost. It turns into the direction in which it moves.
class KTCGrandparentsGhostBodyAngle : public KTBehaviour {
    COMPONENT(KTCGrandparentsGhostBodyAngle, KTBehaviour)
    void Start() override { lastPlace = WorldPosition(); }
    void Update() override {
        Vector2 moved = lastPlace - WorldPosition();
        lastPlace = WorldPosition();
        SetLocalRotation(moved == Vector2() ? 0 : std::atan2(moved.y, moved.x) * kDegrees);
    }

  private:
    Vector2 lastPlace;
};
DESCRIBE(KTCGrandparentsGhostBodyAngle).NotSaved();

// Eyes that look to the left and to the right while the room is shown.
class KTCGrandparentsEyes : public KTBehaviour {
    COMPONENT(KTCGrandparentsEyes, KTBehaviour)
    Ref<GameObject> targetGO;

    void Awake() override {
        if (targetGO) home = targetGO->transform->LocalPosition().x;
    }

    void BeforeSave() override { Settle(targetGO, OnlyX(home)); }
    void OnRoomShownOrHidden(bool shown) override {
        constexpr float kRight = 0.04f;
        Settle(targetGO, OnlyX(home));
        if (shown && targetGO) Tween::MoveTo(targetGO, OnlyX(kRight), 5).Local().Ease(Ease::Linear).PingPong();
    }

  private:
    float home = 0;  // where content has put them: there they look to the left
};
DESCRIBE(KTCGrandparentsEyes, targetGO).NotSaved();

}  // namespace
