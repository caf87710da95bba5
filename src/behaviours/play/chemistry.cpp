#include "behaviours/toolkit/switched_prop.h"

// A stand with a place for a burner and, above it, one for a flask. Over a flame a flask smokes and bubbles; a little
// later it bursts, and grows back where it belongs.
namespace {

// A flask. Its liquid gives the smoke a colour.
class KTEFlask : public KTBehaviour {
    COMPONENT(KTEFlask, KTBehaviour)
    Color particleColour;  // of its smoke
};
DESCRIBE(KTEFlask, particleColour);

// A burner. A tap on its switch turns the flame on and off.
class KTEBurner : public SwitchedProp {
    COMPONENT(KTEBurner, SwitchedProp)
    Event<> onSwitched;
    KTSocketTag underSocket;  // of the place in a stand where the burner makes a flask burst sooner
    Ref<KTClickableObject> burnerSwitch;
    Ref<AudioClip> fireLoopSound;

    void Start() override {
        whileOn.sound = LoopSound(fireLoopSound);
        pressed = burnerSwitch;
        Super::Start();
        Listen(Draggable()->OnDestroyEvent, &Self::HandleOnDestroyEvent);
    }

    void HandleTap() override;
    void HandleOnDestroyEvent() {
        if (isOn) HandleTap();
    }
};
DESCRIBE(KTEBurner, underSocket, burnerSwitch, onSound, fireLoopSound, isOn);

// The stand, which runs the experiment.
class KTEStand : public KTBehaviour {
    COMPONENT(KTEStand, KTBehaviour)
    Ref<AudioClip> bubblingSound, explosionSound;
    Ref<KTSocket> underSocket, overSocket;
    Effect explosion, smoke;
    Ref<KTEFlask> flask;
    Ref<KTEBurner> burner;

    void Start() override {
        bubbling = LoopSound(bubblingSound);
        Listen(underSocket->OnReceivedObject, &Self::HandleReceivedUnderSocket);
        Listen(underSocket->OnRemovedObject, &Self::HandleRemovedUnderSocket);
        Listen(overSocket->OnReceivedObject, &Self::HandleReceivedOverSocket);
        Listen(overSocket->OnRemovedObject, &Self::HandleRemovedOverSocket);
    }

    void WhenLoaded() override { FollowBurner(); }

    void HandleReceivedUnderSocket(KTDraggableObject* thing) {
        burner = thing->Get<KTEBurner>();
        FollowBurner();
        StartExperiment();
    }

    void HandleReceivedOverSocket(KTDraggableObject* thing) {
        flask = thing->Get<KTEFlask>();
        StartExperiment();
    }

    void HandleRemovedUnderSocket() {
        StopExperiment();
        if (burner) Unlisten(burner->onSwitched, &Self::HandleSwitchDown);
        burner = nullptr;
    }

    void HandleRemovedOverSocket() {
        StopExperiment();
        flask = nullptr;
    }

    void BurstSooner() {
        if (flask) Postpone(3, &Self::Explode);
    }

  private:
    void FollowBurner() {
        if (burner) Listen(burner->onSwitched, &Self::HandleSwitchDown);
    }

    void HandleSwitchDown() {
        if (burner->isOn)
            StartExperiment();
        else
            StopExperiment();
    }

    void StartExperiment() {
        if (!flask || !burner || !burner->isOn) return;
        smoke.SetColor(flask->particleColour);
        Postpone(1.2f, &Self::StartSmoke);
        Postpone(5, &Self::Explode);
    }

    void StopExperiment() {
        StopSmoke();
        CancelAllAfter();
    }

    void StartSmoke() {
        smoke.Play();
        bubbling.Play();
    }

    void StopSmoke() {
        smoke.Stop();
        bubbling.Stop();
    }

    void Explode() {
        if (!flask) return;
        explosion.Play();
        PlaySoundHere(explosionSound);
        flask->Get<KTDraggableObject>()->DestroyMe();  // this also ends the experiment
    }

    OwnSound bubbling;
};
DESCRIBE(KTEStand, bubblingSound, explosionSound, underSocket, overSocket, explosion, smoke, flask, burner);
METHODS(KTEStand, StartExperiment, StopExperiment, StartSmoke, StopSmoke, Explode);

void KTEBurner::HandleTap() {
    Switch(!isOn);
    PlaySoundHere(onSound);
    for (auto* picture : burnerSwitch->gameObject->AllWithin<SpriteRenderer>())
        picture->SetEnabled(!picture->Enabled());
    onSwitched();
    auto socket = Draggable()->CurrentSocketParent();
    auto stand = Above<KTEStand>();
    if (isOn && stand && socket && socket->HasTag(underSocket.socketTag)) stand->BurstSooner();
}

}  // namespace
