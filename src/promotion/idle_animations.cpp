#include "behaviours/toolkit/lists.h"
#include "core/game/behaviour.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"

namespace {

// Now and then starts a random animation of something that waits for a finger, by a trigger of its animator.
class AnimationController : public KTBehaviour {
    COMPONENT(AnimationController, KTBehaviour)
    List<std::string> idleAnimations;
    float animationInterval = 2;             // seconds
    bool useSoftIntervalRandomiser = false;  // each object has an interval of its own, longer or shorter
    float randomIntervalValue = 0;           // by at most so many seconds

    void Start() override {
        if (!Get<Animator>()) {
            LogError("No Animator Found!", this);
            return;
        }
        float most = useSoftIntervalRandomiser ? randomIntervalValue : 0;
        float pause = animationInterval + Random::Range(-most, most);
        if (!idleAnimations.empty()) Every(pause, pause, &Self::ChooseRandomAnimation);
    }

    void ChooseRandomAnimation() { ChooseSpecificAnimation(RandomOf(idleAnimations)); }
    void ChooseSpecificAnimation(std::string trigger) { Get<Animator>()->SetTrigger(trigger); }
};
DESCRIBE(AnimationController, idleAnimations, animationInterval, useSoftIntervalRandomiser, randomIntervalValue)
    .NotSaved();
METHODS(AnimationController, ChooseRandomAnimation, ChooseSpecificAnimation);

// Shows its parts one after the other, whenever it is switched on.
class AnimationChainEnableElements : public KTBehaviour {
    COMPONENT(AnimationChainEnableElements, KTBehaviour)
    List<Ref<GameObject>> gameObjectsToEnable;
    float elementsPerSecond = 1;

    void OnEnable() override {
        for (auto& part : gameObjectsToEnable)
            if (part) part->SetActive(false);
        showing = StartRoutine(Show());
    }

    void OnDisable() override { showing.Stop(); }

  private:
    Routine Show() {
        for (auto& part : gameObjectsToEnable) {
            if (part) part->SetActive(true);
            co_await Seconds(1 / elementsPerSecond);
        }
    }

    RoutineHandle showing;
};
DESCRIBE(AnimationChainEnableElements, gameObjectsToEnable, elementsPerSecond).NotSaved();

}  // namespace
