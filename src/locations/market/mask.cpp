#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/reach.h"
#include "core/objects/response.h"
#include "engine/object/unused_fields.h"

namespace {

// A mask for laughing gas, which hangs beside a chair on a short hose. It works on the face of a person who sits or
// lies there, and doesn't stay on other faces. A finger that lets it go beside a socket sends it back to its holder.
// While its wearer is out of sight, it waits there.
class KTCStreetMask : public KTInteractive {
    COMPONENT(KTCStreetMask, KTInteractive)
    Ref<KTSocket> ownerSocket;            // the holder
    Ref<Transform> maxPoints, minPoints;  // upper right and lower left corner of the hose's reach
    Ref<AudioClip> gasLoop;
    List<Ref<AudioClip>> maleSounds, femaleSounds, kidSounds;  // what the wearer says
    Ref<KTECharacterController> lastWearer;

    void WhenLoaded() override {
        if (!gas) gas = LoopSound(gasLoop, 0.5f);
        if (IsOnFace())
            StartGas(lastWearer);
        else if (Draggable()->CurrentSocketParent() != ownerSocket)
            WatchRange();
        else
            ReturnToWearer();
    }

    // Nobody is saved with the mask: another app that takes the wearer in would have the mask, too.
    void WhenPaused() override {
        if (!IsOnFace()) return;
        auto wearer = lastWearer;
        CurrentWearerIsOffScreen();
        WatchWearer(wearer);
    }

    bool RefusesSocket(KTSocket* socket) override {
        constexpr float kReach = 1.2f;
        return ownerSocket && std::abs(ownerSocket->WorldPosition().x - socket->WorldPosition().x) > kReach;
    }

    void OnPointerDown(Vector2) override {
        if (!IsOnFace()) ForgetWearer();  // a finger takes the mask, so it stops waiting for its last wearer
    }

    void OnPointerHold(Vector2) override { SetWorldPosition(PositionInReach()); }
    void OnPointerUp(Vector2) override {
        if (!Draggable()->CurrentSocketParent()) GoBack();
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket == ownerSocket) return;
        if (!IsFace(socket)) {
            WatchRange();
            return;
        }
        auto wearer = socket->Above<KTECharacterController>();
        auto seat = wearer ? wearer->transform->Parent() : nullptr;
        if (!seat || !seat->Above<KTSocket>()) {  // the wearer neither sits nor lies
            After(0, &Self::GoBack);
            return;
        }
        StartGas(wearer);
        PlaySound(RandomOf(SoundsOf(*wearer)));
    }

    void OnRemovedFromSocket(KTSocket*) override {
        StopAllRoutines();
        gas.Stop();
        if (lastWearer && !lastWearer->IsInMenu()) ForgetWearer();
    }

    void GoBack() { ReturnToHolder(KTSocket::Entrance::Default); }

  private:
    void ReturnToHolder(KTSocket::Entrance entrance) {
        if (!ownerSocket) return;
        if (auto socket = Draggable()->CurrentSocketParent()) {
            if (socket == ownerSocket) return;
            socket->Remove(Draggable());
        }
        ownerSocket->DiscardAll();
        ownerSocket->Receive(Draggable(), entrance);
    }

    const List<Ref<AudioClip>>& SoundsOf(const KTECharacterController& wearer) const {
        if (wearer.bodyType > CharacterBodyType::Teenager) return kidSounds;
        return wearer.gender == CharacterGender::Female ? femaleSounds : maleSounds;
    }

    void StartGas(Ref<KTECharacterController> wearer) {
        WatchWearer(wearer);
        gas.Play();
        WatchRange();
    }

    void WatchWearer(Ref<KTECharacterController> wearer) {
        if (lastWearer) {
            Unlisten(lastWearer->OnBecameInvisible, &Self::CurrentWearerIsOffScreen);
            Unlisten(lastWearer->OnBecameVisible, &Self::CurrentWearerIsOnScreen);
        }
        lastWearer = wearer;
        if (!wearer) return;
        Listen(wearer->OnBecameInvisible, &Self::CurrentWearerIsOffScreen);
        Listen(wearer->OnBecameVisible, &Self::CurrentWearerIsOnScreen);
    }

    void WatchRange() {
        StopAllRoutines();
        StartRoutine(CheckRange());
    }

    void ReturnToWearer() {
        if (!lastWearer) return;
        WatchWearer(lastWearer);
        if (!lastWearer->IsInMenu()) ReturnToFace(KTSocket::Entrance::AtOnce);  // silently: it was there before
    }

    void ForgetWearer() { WatchWearer(nullptr); }
    void CurrentWearerIsOffScreen() {
        ReturnToHolder(KTSocket::Entrance::AtOnce);
        Draggable()->Physics()->SetSimulated(true);  // it was switched off together with the wearer's
    }

    void CurrentWearerIsOnScreen() { ReturnToFace(KTSocket::Entrance::Default); }
    void ReturnToFace(KTSocket::Entrance entrance) {
        auto face = lastWearer->socketData.mask;
        if (RefusesSocket(face)) {
            ForgetWearer();
            return;
        }
        ownerSocket->Remove(Draggable());
        face->Receive(Draggable(), entrance);
    }

    static bool IsFace(const KTSocket* socket) { return socket && socket->socketTag.name == "Default\\CharMask"; }
    bool IsOnFace() { return IsFace(Draggable()->CurrentSocketParent().get()); }
    Vector2 PositionInReach() const { return ClampToReach(minPoints, maxPoints, WorldPosition()); }
    Routine CheckRange() {
        while (Distance(WorldPosition(), PositionInReach()) < 0.01f) co_await NextFrame();
        Postpone(0, &Self::GoBack);  // somebody carried the wearer out of the hose's reach
    }

    OwnSound gas;
};
DESCRIBE(KTCStreetMask, ownerSocket, maxPoints, minPoints, gasLoop, maleSounds, femaleSounds, kidSounds, lastWearer);

// The chair beside the mask. When the patient gets up, the mask goes back to its holder.
class KTCStreetMaskRemover : public KTResponse {
    COMPONENT(KTCStreetMaskRemover, KTResponse)
    RComponent mask;

    void OnRemovedObject(KTDraggableObject* patient) override {
        auto worn = mask.GetTarget<KTCStreetMask>();
        if (worn && worn->transform->IsWithin(patient->transform)) worn->GoBack();
    }
};
DESCRIBE_WITH_UNUSED(KTCStreetMaskRemover, mask, UNUSED_FIELD(Ref<KTSocket>, ownerSocket));

}  // namespace
