/*
 * Steers animations from outside, through events that are hooked up on loading. The adapter uses
 * one handler for all animations and one for all buttons: the handler gets the sender, looks for
 * the entries that name it as their trigger, and acts on their targets. A playing animation pushes
 * its targets to their next state, while a button only sets the flag isJumpTriggered on its target
 * and may change a picture. The activator switches a whole list of animators together, following
 * an object that is shown or hidden.
 */
#include "behaviours/animation/animation_switch.h"
#include "behaviours/toolkit/set_shown.h"
#include "locations/amusement/trigger.h"

namespace {

// Each time the trigger animation plays, the target animation gets the next one of these states.
struct StateTrigger {
    RECORD(StateTrigger)
    Ref<KTBehaviour> trigger;
    Ref<KTCMallAnim> target;
    List<std::string> interactiveStates;
    int currentIndex = 0;
};

struct JumpTriggerState {
    RECORD(JumpTriggerState)
    Ref<SpriteRenderer> spriteRenderer;
    Ref<Sprite> jumpOnState, jumpOffState;

    void SetTriggerState(bool isJumpTriggered) const {
        // Without a picture for "on", the "off" picture is used for both.
        ShowSprite(spriteRenderer, isJumpTriggered && jumpOnState ? jumpOnState : jumpOffState);
    }
};

// A button that makes an animation start its state again, at the moment when the clip calls JumpCheck.
struct JumpTrigger {
    RECORD(JumpTrigger)
    Ref<KTBehaviour> trigger;
    Ref<KTCMallAnim> target;
    bool revocable = false;  // a second press takes it back
    JumpTriggerState triggerState;
};

// Links buttons and animations to other animations.
class KTCVimble1AnimsAdapter : public KTBehaviour {
    COMPONENT(KTCVimble1AnimsAdapter, KTBehaviour)
    List<StateTrigger> stateTriggers;
    List<JumpTrigger> jumpTriggers;

    void WhenLoaded() override {
        for (auto& link : stateTriggers) {
            if (auto* animation = As<KTCMallAnim>(link.trigger))
                Listen(animation->OnPlayAnimation, &Self::HandlePlayAnimation);
        }
        for (auto& jump : jumpTriggers) {
            auto* button = As<KTClickableObject>(jump.trigger);
            if (!button) continue;
            Listen(button->OnPointerDown, &Self::HandlePressed);
            // The picture has to match a flag that may already be set on loading. Buttons that
            // can't be taken back never get their picture changed here or by a press.
            if (jump.revocable) jump.triggerState.SetTriggerState(jump.target && jump.target->isJumpTriggered);
        }
    }

    void SetTriggerStateOn(int jumpTriggerIndex) { SetTriggerState(jumpTriggerIndex, true); }
    void SetTriggerStateOff(int jumpTriggerIndex) { SetTriggerState(jumpTriggerIndex, false); }

  private:
    // Changes only the picture and leaves isJumpTriggered of the target alone. An index outside
    // the list is ignored.
    void SetTriggerState(int index, bool on) const {
        if (index >= 0 && index < int(jumpTriggers.size())) jumpTriggers[index].triggerState.SetTriggerState(on);
    }

    void HandlePlayAnimation(Object* animation) {
        for (auto& link : stateTriggers) {
            if (link.trigger != animation || !link.target || link.interactiveStates.empty()) continue;
            // The index moves on before it is used: with three states and an index of 0, the plays
            // give states 1, 2, 0 and so on. The empty list was skipped above, so there is always
            // a state to pick.
            link.currentIndex = Wrap(link.currentIndex + 1, link.interactiveStates.size());
            link.target->SetInteractiveState(link.interactiveStates[link.currentIndex]);
        }
    }

    void HandlePressed(Object* button) {
        for (auto& jump : jumpTriggers) {
            if (jump.trigger != button || !jump.target) continue;
            // If revocable, each press flips the flag. Otherwise the result is always true, so
            // pressing again while a jump is waiting changes nothing.
            jump.target->isJumpTriggered = !(jump.revocable && jump.target->isJumpTriggered);
            if (jump.revocable) jump.triggerState.SetTriggerState(jump.target->isJumpTriggered);
        }
    }
};

// Lets animations run or stand still. Content calls its methods by name, or the animations run while whileShown is on.
class KTCVimble1AnimatorActivator : public KTBehaviour {
    COMPONENT(KTCVimble1AnimatorActivator, KTBehaviour)
    List<Ref<Animator>> animators;
    Ref<KTCVimble1Trigger> whileShown;

    void WhenLoaded() override {
        if (!whileShown) return;
        Listen(whileShown->onEnable, &Self::EnableAnimators);
        Listen(whileShown->onDisable, &Self::DisableAnimators);
        // The events only tell of later changes, so the animators get their first state from
        // whether the object is active now, its parents included.
        SetAnimatorsEnabled(whileShown->gameObject->ActiveInHierarchy());
    }

    void EnableAnimators() { SetAnimatorsEnabled(true); }
    void DisableAnimators() { SetAnimatorsEnabled(false); }

  private:
    void SetAnimatorsEnabled(bool on) {
        for (auto& animator : animators)
            if (animator) animator->SetEnabled(on);
    }
};

DESCRIBE(StateTrigger, interactiveStates, currentIndex, trigger, target);
DESCRIBE(JumpTriggerState, spriteRenderer, jumpOnState, jumpOffState);
DESCRIBE(JumpTrigger, revocable, triggerState, trigger, target);
DESCRIBE(KTCVimble1AnimsAdapter, stateTriggers, jumpTriggers);
METHODS(KTCVimble1AnimsAdapter, SetTriggerStateOn, SetTriggerStateOff);
DESCRIBE(KTCVimble1AnimatorActivator, animators, whileShown).NotSaved();
METHODS(KTCVimble1AnimatorActivator, EnableAnimators, DisableAnimators);

}  // namespace
