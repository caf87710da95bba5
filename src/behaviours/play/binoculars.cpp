#include "core/script.h"
#include "engine/animate/animator.h"

namespace {

// Binoculars. Before somebody's eyes they show the eyes large, and the eyes blink.
class KTEBinocular : public KTInteractive {
    COMPONENT(KTEBinocular, KTInteractive)
    KTSocketTag inGlassSocket, inHandLeftSocket, inHandRightSocket;
    Ref<Transform> disableThis, enableThis;  // while it isn't before the eyes, and while it is
    Ref<Transform> lying, inhand;

    void OnPointerDown(Object*, Vector2) override { Show(false, false); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        bool atEyes = socket->socketTag == inGlassSocket.socketTag;
        bool held = socket->socketTag == inHandLeftSocket.socketTag || socket->socketTag == inHandRightSocket.socketTag;
        if (atEyes || held) Show(held, atEyes);
        if (held) disableThis->gameObject->SetActive(false);
        if (atEyes) Every(4, 5, &Self::Blinking);
    }

    void OnRemovedFromSocket(Object*, KTSocket*) override { Show(false, false); }

  private:
    void Show(bool held, bool atEyes) {
        CancelAfter(&Self::Blinking);
        inhand->gameObject->SetActive(held);
        lying->gameObject->SetActive(!held);
        enableThis->gameObject->SetActive(atEyes);
        disableThis->gameObject->SetActive(!atEyes);
    }

    void Blinking() { enableThis->Get<Animator>()->Play("Blinking"); }
};
DESCRIBE(KTEBinocular, inGlassSocket, inHandLeftSocket, inHandRightSocket, disableThis, enableThis, lying, inhand);

}  // namespace
