/*
 * Switches between an open and a closed picture: a press closes the umbrella, and a drop into a
 * hand opens it.
 */
#include "core/script.h"

namespace {

// An umbrella that opens in a hand.
class KTEUmbrella : public KTInteractive {
    COMPONENT(KTEUmbrella, KTInteractive)
    Ref<AudioClip> openingUmbrella, closingUmbrella;
    KTSocketTag leftHand, rightHand, umbrellaHolder;
    Ref<Transform> flipThis;    // the open umbrella
    Ref<GameObject> notInHand;  // the closed umbrella

    void OnPointerDown(Vector2) override {
        // Asked before Show(false) hides the open umbrella, so a closed one makes no sound.
        if (flipThis && flipThis->gameObject->ActiveSelf()) PlaySound(closingUmbrella);
        Show(false);
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        bool isLeft = socket->socketTag == leftHand.socketTag;
        bool isRight = socket->socketTag == rightHand.socketTag;
        if (isLeft || isRight) PlaySound(openingUmbrella);
        // The holder shows it closed; sockets with other tags change nothing.
        if (isLeft || isRight || socket->socketTag == umbrellaHolder.socketTag) Show(isLeft || isRight, isLeft);
    }

  private:
    void Show(bool isOpen, bool isMirrored = false) {
        if (flipThis) {
            flipThis->gameObject->SetActive(isOpen);
            // The left hand holds it mirrored, with an x scale of -1.
            flipThis->SetLocalScale({isMirrored ? -1.f : 1, 1, 1});
        }
        SetShown(notInHand, !isOpen);
        // Comes after the switch, because the active objects have changed.
        Draggable()->Physics()->UpdateColliders();
    }
};
DESCRIBE(KTEUmbrella, openingUmbrella, closingUmbrella, leftHand, rightHand, umbrellaHolder, flipThis, notInHand);

}  // namespace
