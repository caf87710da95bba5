#include "behaviours/toolkit/fill_in.h"

namespace {

// A flashlight. It shines in a hand, and a tap there switches it.
class KTEFlashLight : public KTInteractive {
    COMPONENT(KTEFlashLight, KTInteractive)
    KTSocketTag leftHand, rightHand;  // with the sound of the switch
    Ref<SpriteRenderer> lightSprite;

    void Start() override {
        FillIn(lightSprite, this);
        click = KeepSound(leftHand.enterClip ? leftHand.enterClip : rightHand.enterClip);
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (IsHand(socket) && !KTSocket::isQuiet) SwitchLight(true);  // after a restart it stays as it was
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        if (IsHand(socket)) SwitchLight(false);
    }

    void OnTapped(Vector2) override {
        auto hand = Above<KTSocket>();
        if (hand && IsHand(hand)) SwitchLight(!lightSprite->Enabled());
    }

  private:
    bool IsHand(const KTSocket* socket) const {
        return socket->socketTag == leftHand.socketTag || socket->socketTag == rightHand.socketTag;
    }

    void SwitchLight(bool on) {
        lightSprite->SetEnabled(on);
        click.Play();
    }

    OwnSound click;
};
DESCRIBE(KTEFlashLight, leftHand, rightHand, lightSprite);

}  // namespace
