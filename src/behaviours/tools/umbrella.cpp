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
        if (flipThis->gameObject->ActiveSelf()) PlaySound(closingUmbrella);
        ShowClosed();
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        bool isLeft = socket->socketTag == leftHand.socketTag;
        bool isRight = socket->socketTag == rightHand.socketTag;
        if (isLeft || isRight) {
            PlaySound(openingUmbrella);
            ShowOpen(isLeft);
        } else if (socket->socketTag == umbrellaHolder.socketTag) {
            ShowClosed();
        }
    }

  private:
    void ShowOpen(bool mirrored) {
        flipThis->SetLocalScale({mirrored ? -1.f : 1, 1, 1});
        SwitchLook(true);
    }

    void ShowClosed() { SwitchLook(false); }
    void SwitchLook(bool isOpen) {
        flipThis->gameObject->SetActive(isOpen);
        notInHand->SetActive(!isOpen);
        Draggable()->Physics()->UpdateColliders();
    }
};
DESCRIBE(KTEUmbrella, openingUmbrella, closingUmbrella, leftHand, rightHand, umbrellaHolder, flipThis, notInHand);

}  // namespace
