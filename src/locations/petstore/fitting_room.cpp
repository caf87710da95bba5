#include "behaviours/pets/pet.h"
#include "behaviours/pets/wearable.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"

namespace {

// The curtains of a fitting room. They close for a moment while the mannequin is changed. A pet that comes in rings the
// bell until a mannequin of its own kind is there. Then the bell's state machine gets "Stays".
class KTCPetStoreCurtainController : public KTBehaviour {
    COMPONENT(KTCPetStoreCurtainController, KTBehaviour)
    RGameObject curtainParentRGO;  // first children: the left and the right curtain; at full width they are shut
    Ref<Transform> mannequins;     // its children; the one on show has the local y 0
    Ref<AudioClip> curtainSound;
    Ref<StateMachineFSM> bell;

    void WhenLoaded() override {
        if (auto seat = Within<KTSocket>(Inactive::Include)) Listen(seat->OnReceivedObject, &Self::HandlePet);
    }

    void CloseCurtains() {
        if (!curtainParentRGO.IsAssigned()) return;
        if (FitsPet(MannequinOnShow())) {
            if (bell) bell->SendEvent("Stays");
            return;
        }
        PlaySoundHere(curtainSound);
        for (int side : {kLeft, kRight}) {
            moving[side].Stop();
            moving[side] = StartRoutine(CloseForMoment(side));
        }
    }

    void BeforeSave() override {
        if (!curtainParentRGO.IsAssigned()) return;
        for (int side : {kLeft, kRight}) {
            if (!moving[side]) continue;
            moving[side].Stop();
            Tween::Stop(Curtain(side));
            Vector3 scale = Curtain(side)->LocalScale();
            Curtain(side)->SetLocalScale({kOpenWidth * MirrorSign(side), scale.y, scale.z});
        }
    }

  private:
    static constexpr int kLeft = 0, kRight = 1;
    static constexpr float kOpenWidth = 0.1f;

    static float MirrorSign(int side) { return side == kRight ? -1 : 1; }
    Transform* Curtain(int side) const { return curtainParentRGO.Target()->transform->Child(side); }
    Ref<KTEPetMannequin> MannequinOnShow() const {
        Ref<KTEPetMannequin> shown;
        if (!mannequins) return shown;
        for (auto* mannequin : mannequins->Children())
            if (mannequin->LocalPosition().y == 0) shown = mannequin->Get<KTEPetMannequin>();
        return shown;
    }

    bool FitsPet(const Ref<KTEPetMannequin>& mannequin) const {
        auto pet = Within<KTEPetController>();
        return pet && mannequin && mannequin->bodyType == pet->bodyType;
    }

    void HandlePet() {
        if (bell && !FitsPet(MannequinOnShow())) bell->SendEvent("OnPointerDown");
    }

    Routine CloseForMoment(int side) {
        Ref<Transform> curtain = Curtain(side);
        co_await Tween::ScaleTo(curtain, OnlyX(MirrorSign(side)), 0.5f).Ease(Ease::OutSine);
        co_await Seconds(0.5f);
        co_await Tween::ScaleTo(curtain, OnlyX(kOpenWidth * MirrorSign(side)), 0.5f).Ease(Ease::OutSine);
    }

    RoutineHandle moving[2];
};
DESCRIBE(KTCPetStoreCurtainController, curtainParentRGO, mannequins, curtainSound, bell).ContentOnly({"bell"});
METHODS(KTCPetStoreCurtainController, CloseCurtains);

// Switches the pet's seat off while the curtains are closed.
class KTCPetstoreCurtainSocket : public KTBehaviour {
    COMPONENT(KTCPetstoreCurtainSocket, KTBehaviour)
    Ref<KTClickableObject> curtainLeft, curtainRight;
    Ref<GameObject> petSocket;

    void Update() override {
        constexpr float kClosedWidth = 0.95f;  // the right curtain is mirrored
        if (!curtainLeft || !curtainRight || !petSocket) return;
        bool areClosed = curtainLeft->Scale().x > kClosedWidth && curtainRight->Scale().x < -kClosedWidth;
        petSocket->SetActive(!areClosed);
    }
};
DESCRIBE(KTCPetstoreCurtainSocket, curtainLeft, curtainRight, petSocket);

}  // namespace
