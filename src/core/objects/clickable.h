#pragma once
#include <optional>

#include "core/objects/input.h"
#include "core/objects/sprites.h"
#include "engine/physics/colliders.h"

class Rigidbody2D;

// Something that is pressed where it stands. As background (the default) it leaves a moving finger to the camera, and
// clicks when the finger lifts quickly or rests for a moment.
class KTClickableObject : public IRequireOrderAndLayerUpdate, public IInput {
    COMPONENT(KTClickableObject, IRequireOrderAndLayerUpdate)

    DelegatePosition OnPointerDown, OnPointerUp, OnPointerHold, OnPointerDrag;  // the sender is the clickable
    Ref<AudioClip> pointerDownSound;
    float pointerDownSoundvolume = 0;
    Ref<AudioClip> pointerUpSound;
    float pointerUpSoundvolume = 0;
    Ref<AudioClip> pointerHoldSound;  // loops while held, louder as the finger moves
    float pointerHoldSoundvolume = 0;
    bool actAsBackground = true;

    void PointerDown(Vector2 position) final;
    void PointerUp(Vector2 position) final;
    bool PointerHold(Vector2 position, int pointerIndex) final;
    void PointerDrag(Vector2 position, Vector2 delta) final;
    void SimulatePointerDown(Vector2 position);  // the event alone
    void SimulatePointerUp(Vector2 position);
    // How far across the screen a finger has gone that lifts here before it pressed anything. That of a tap is 0.
    Vector2 Swipe(Vector2 position) const;

    Vector2 PointerPosition() const { return pointerPosition; }
    Ref<Collider2D> EventCollider();
    Ref<Rigidbody2D> RigidbodyClickable();
    Ref<KTAudioController> PointerHoldController();

    void OnDisable() override;  // a finger that pressed it has lost it

  private:
    void Press(Vector2 position);
    void Release(Vector2 position);
    void PlayOnce(const Ref<AudioClip>& clip, float volume, int& playID);

    Vector2 pointerPosition, pressedAt;
    Vector2 pressedFrom;           // where the camera was then
    std::optional<Vector2> delta;  // how far the finger was from where it pressed when the window closed
    float lastTime = 0;            // when that is
    bool started = false;
    OwnSound holdSound;
    int pDownID = 0, pUpID = 0;
};
