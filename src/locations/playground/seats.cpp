#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/closed_hands_seat.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/basics/touch_lock.h"
#include "engine/math/random.h"

// The seats in the rooms beside the playground.
namespace {

// A toilet. Two lights show that somebody sits there. After a while this person makes a sound, and then the water
// flushes. A tap on the lid closes or opens the seat.
class KTCBakeryToilet : public ClosedHandsSeat {
    COMPONENT(KTCBakeryToilet, ClosedHandsSeat)
    Ref<SpriteRenderer> redButton1, redButton2;
    Ref<KTClickableObject> ktc;  // the lid
    Ref<KTSocket> sock;
    Ref<AudioClip> sound, flushSound;
    bool followsLid = false;  // the seat is free while the lid's animation is at its start; false: every tap counts

    void WhenLoaded() override {
        SetTakenLights(sock && sock->Count() > 0);
        if (!sock) return;
        Watch(sock);
        Listen(sock->OnReceivedObject, &Self::Sock_OnReceivedObject);
        Listen(sock->OnRemovedObject, &Self::Sock_OnRemovedObject);
        if (!ktc) return;
        if (followsLid) {
            auto lid = ktc->Get<KTEClickObjectAnimation>();  // a moving lid ignores taps
            Listen(lid->onStartAnimReached, &Self::FollowLid);
            Listen(lid->onEndAnimReached, &Self::FollowLid);
            FollowLid();
        } else {
            Listen(ktc->OnPointerDown, &Self::Ktc_OnPointerDown);
        }
    }

  private:
    void Ktc_OnPointerDown() { sock->SetCollider(!sock->Collider()->Enabled()); }
    void FollowLid() { sock->SetCollider(ktc->Get<KTEClickObjectAnimation>()->IsAtStart()); }
    void Sock_OnReceivedObject() {
        SetTakenLights(true);
        After(float(2 + Random::Index(8)), &Self::PlaySounds);
    }

    void Sock_OnRemovedObject() {
        SetTakenLights(false);
        CancelAfter(&Self::PlaySounds);
    }

    void PlaySounds() {
        constexpr float kUntilFlush = 3;  // seconds
        PlaySoundHere(sound);
        After(kUntilFlush, &Self::Flush);
    }

    void Flush() { PlaySoundHere(flushSound); }
    void SetTakenLights(bool on) {
        for (auto& light : {redButton1, redButton2}) SetPictureShown(light, on);
    }
};
DESCRIBE(KTCBakeryToilet, redButton1, redButton2, ktc, sock, sound, flushSound, followsLid).ContentOnly({"followsLid"});

// A seat that needs the left hand of its guest. Things can't be put into this hand or taken out of it.
class KTCBakeryDisableHand : public ClosedHandsSeat {
    COMPONENT(KTCBakeryDisableHand, ClosedHandsSeat)
    void WhenLoaded() override { Watch(Get<KTSocket>()); }

  protected:
    void SetHandsClosed(KTECharacterController* guest, bool close) override {
        hand.Open();
        if (auto& left = guest->socketData.leftHand) {
            MakeTouchable(left);
            if (close) hand.Close(left);
        }
    }

  private:
    TouchLock hand;
};
DESCRIBE(KTCBakeryDisableHand);

}  // namespace
