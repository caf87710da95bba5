#include "core/script.h"

namespace {

// An umbrella that opens in a hand.
class KTEUmbrella : public KTInteractive {
    COMPONENT(KTEUmbrella, KTInteractive)
    Ref<AudioClip> openingUmbrella, closingUmbrella;
    KTSocketTag leftHand, rightHand, umbrellaHolder;
    Ref<Transform> flipThis;    // the open umbrella
    Ref<GameObject> notInHand;  // the closed umbrella

    void OnPointerDown(Object*, Vector2) override {
        if (flipThis->gameObject->ActiveSelf()) PlaySound(closingUmbrella);
        Open(false);
    }

    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        bool isLeft = socket->socketTag == leftHand.socketTag, isRight = socket->socketTag == rightHand.socketTag;
        if (isLeft || isRight) PlaySound(openingUmbrella);
        if (isLeft || isRight || socket->socketTag == umbrellaHolder.socketTag) Open(isLeft || isRight, isLeft);
    }

  private:
    void Open(bool on, bool mirrored = false) {
        flipThis->gameObject->SetActive(on);
        flipThis->SetLocalScale({mirrored ? -1.f : 1, 1, 1});
        notInHand->SetActive(!on);
        Draggable()->Physics()->UpdateDragCollider();
        Draggable()->Physics()->UpdateSupportCollider();
    }
};
DESCRIBE(KTEUmbrella, openingUmbrella, closingUmbrella, leftHand, rightHand, umbrellaHolder, flipThis, notInHand);

}  // namespace
