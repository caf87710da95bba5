#pragma once
#include "core/objects/input.h"
#include "core/objects/sprites.h"
#include "engine/physics/colliders.h"

class Rigidbody2D;

// A thing that fingers press but never carry, like a button or a lamp. With actAsBackground (the default), a finger
// that slides over it moves the camera, and a finger that lifts quickly or rests for a moment presses it.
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
    void SimulatePointerDown(Vector2 position);  // raises the event without a sound
    void SimulatePointerUp(Vector2 position);
    // How far a quick finger has slid across the screen, if it lifts at position. Zero for a tap, and for a finger that
    // has pressed or slid for a moment already.
    Vector2 Swipe(Vector2 position) const;

    Vector2 PointerPosition() const { return pointerPosition; }
    Ref<Collider2D> EventCollider();
    Ref<Rigidbody2D> RigidbodyClickable();
    Ref<KTAudioController> PointerHoldController();

    void OnDisable() override;  // a finger that holds it no longer presses it

  private:
    // What the finger does on a clickable that acts as background.
    enum class Touch : uint8_t {
        Undecided,  // it has come down just now, or there is none
        Rests,      // the finger presses the clickable
        Slides      // the finger moves the camera; meanwhile, another one may press
    };
    void Press(Vector2 position);
    void Release(Vector2 position);
    void PlayOnce(const Ref<AudioClip>& clip, float volume, int& playID);

    Vector2 pointerPosition, pressPosition;
    Vector2 cameraPositionAtPress;
    Touch touch = Touch::Undecided;
    double lastTime = 0;   // game time at which the touch is decided
    bool started = false;  // a finger presses
    OwnSound holdSound;
    int pDownID = 0, pUpID = 0;
};
