#include "behaviours/animation/animation_switch.h"

namespace {

// The buttons of the carousel, and the lever that chooses how fast it turns.
struct CarouselController {
    RECORD(CarouselController)
    Ref<KTClickableObject> startButton, endButton;
    Ref<KTCMallAnim> lever;  // each movement of it chooses the next speed
    float speed = 1;         // is multiplied by one of these:
    List<float> speedMultipliers{1};
    int speedMultiplierIndex = 0;
};
DESCRIBE(CarouselController, startButton, endButton, lever, speed, speedMultipliers, speedMultiplierIndex);

// A carousel. When it is stopped, it halts where it is, and it starts again from there. A restart changes neither.
class KTCVimble1Carousel : public KTBehaviour {
    COMPONENT(KTCVimble1Carousel, KTBehaviour)
    RComponent rAnimation;
    CarouselController controller;
    Ref<Transform> round;  // the animation moves its x from 0 to 1. Without it, the carousel rests after a restart

    void WhenLoaded() override {
        animationn = rAnimation.GetTarget<KTCMallAnim>();
        if (!animationn) return;
        if (controller.startButton) Listen(controller.startButton->OnPointerDown, &Self::PlayAnimation);
        if (controller.endButton) Listen(controller.endButton->OnPointerDown, &Self::PauseAnimation);
        if (controller.lever) Listen(controller.lever->OnPlayAnimation, &Self::HandleLever);
        if (round && round->LocalPosition().x > 0 && !IsUnderWay()) GoOn();
    }

  private:
    void GoOn() {
        bool isHalted = animationn->GetAnimatorSpeed() == 0;
        animationn->PlayInteractiveState();
        animationn->TriggerJump();
        animationn->JumpCheck(round->LocalPosition().x);
        if (isHalted) PauseAnimation();
    }

    bool IsUnderWay() const { return animationn->anim && animationn->anim->IsInState(animationn->interactiveState); }
    void PlayAnimation() {
        ApplySpeed();
        if (IsUnderWay())
            animationn->UnPauseAnimator();
        else
            animationn->PlayInteractiveState();
    }

    void PauseAnimation() { animationn->PauseAnimator(); }
    void HandleLever() {
        if (controller.speedMultipliers.empty()) return;
        bool isPlaying = IsUnderWay() && !animationn->isPaused();
        controller.speedMultiplierIndex = Wrap(controller.speedMultiplierIndex + 1, controller.speedMultipliers.size());
        currentSpeed = controller.speedMultipliers[controller.speedMultiplierIndex] * controller.speed;
        ApplySpeed();
        if (!isPlaying) PauseAnimation();
    }

    void ApplySpeed() { animationn->SetAnimatorSpeed(animationn->defaultAnimatorSpeed() * currentSpeed); }

    Ref<KTCMallAnim> animationn;
    float currentSpeed = 1;
};
DESCRIBE(KTCVimble1Carousel, rAnimation, controller, round).NotSaved();

}  // namespace
