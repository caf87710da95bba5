#pragma once
#include "behaviours/generic/frame_animation.h"

class KTECharacterController;

// A prop that is opened and closed by others after a while, and by a tap: what stays open shuts by itself.
class KTCMallPlayObjectAnimation : public KTInteractive {
    COMPONENT(KTCMallPlayObjectAnimation, KTInteractive)
    Ref<KTEClickObjectAnimation> anim;
    float delay = 5;  // seconds, where a caller gives none

    // False when it is at that end already. Both call off what was waiting.
    bool PlayAnimation(float wait = -1) { return PlayLater(wait, true); }
    bool PlayInverseAnimation(float wait = -1) { return PlayLater(wait, false); }

    void OnPointerDown(Object* sender, Vector2 position) override;
    void WhenLoaded() override { PlayInverseAnimation(); }

  private:
    bool PlayLater(float wait, bool isClosed);
    Routine YPlay(float wait);
};

// Notices who is held over a socket: as long as somebody is, its prop stands open.
class KTCMallDetectCharacter : public KTBehaviour {
    COMPONENT(KTCMallDetectCharacter, KTBehaviour)
    Delegate OnCharacterDetected;  // the sender is the character

    RComponent socket;
    Ref<KTCMallPlayObjectAnimation> anim;
    std::vector<Ref<KTECharacterController>> characters;

    void WhenLoaded() override;

  protected:
    virtual void Socket_OnDraggableDragOverMe(Object* sender, KTDraggableObject* draggable, Vector2 position);
    virtual void Socket_OnDraggableExitOverMe(Object* sender, KTDraggableObject* draggable, Vector2 position);
};
