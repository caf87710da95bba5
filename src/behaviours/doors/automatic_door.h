#pragma once
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/town_opening.h"

class KTECharacterController;

// A door or a similar prop that other scripts open and close, for example when somebody comes near and leaves. A tap
// opens it at once, or closes it after the delay. When it was saved open, it closes after the delay.
class KTCMallPlayObjectAnimation : public KTInteractive {
    COMPONENT(KTCMallPlayObjectAnimation, KTInteractive)
    Ref<KTEClickObjectAnimation> anim;
    float delay = 5;  // seconds, when a caller gives no wait

    // The first one opens, the second one closes. False when it is open or closed already. Each cancels a call that
    // waits.
    bool PlayAnimation(float wait = -1) { return PlayLater(wait, State::Closed); }
    bool PlayInverseAnimation(float wait = -1) { return PlayLater(wait, State::Open); }

    void OnPointerDown(Vector2 position) override;
    void WhenLoaded() override {
        if (opening.IsNow()) PlayInverseAnimation();
    }

  private:
    enum class State { Closed, Open };
    State Now() const { return anim->index == 0 ? State::Closed : State::Open; }
    bool PlayLater(float wait, State needed);  // does nothing in the other state
    Routine Play(float wait, State needed);
    TownOpening opening;
};

// Opens a door while somebody is near: while a finger holds a person over the socket before the door.
class KTCMallDetectCharacter : public KTBehaviour {
    COMPONENT(KTCMallDetectCharacter, KTBehaviour)
    Delegate OnCharacterDetected;  // the sender is the character

    RComponent socket;
    Ref<KTCMallPlayObjectAnimation> anim;
    List<Ref<KTECharacterController>> characters;

    void WhenLoaded() override;

  protected:
    virtual void Socket_OnDraggableDragOverMe(KTDraggableObject* thing, Vector2 position);
    virtual void Socket_OnDraggableExitOverMe(KTDraggableObject* thing, Vector2 position);
};
