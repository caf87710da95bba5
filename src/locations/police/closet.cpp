#include "behaviours/generic/put_at_end.h"
#include "behaviours/machines/coffee_machine.h"

// What the office hides.
namespace {

// A scanner for hands. It lowers the aquarium, puts the coffee machine away, and there is a closet.
class KTCPoliceLiftDown : public KTBehaviour {
    COMPONENT(KTCPoliceLiftDown, KTBehaviour)
    Event<> OnClosetMannequinRevealed;

    Ref<KTClickableObject> handClickR;
    Ref<KTEClickObjectAnimation> coffeeMachineR;  // the wall that slides aside
    Ref<Transform> aquariumTransform;
    Ref<GameObject> socketsGo;  // all that is in the closet
    Ref<KTCPoliceCoffeeMachine> coffeMachine;
    float pitch = 1;  // of the refusal, while coffee is poured
    Ref<AudioClip> goDownSound, goUpSound, accessDeniadSound;

    void Start() override { denied = KeepSound(accessDeniadSound), denied.SetPitch(pitch); }
    void WhenLoaded() override {
        Listen(handClickR->OnPointerDown, &Self::HandClick);
        isUp = coffeMachine->Active();
        socketsGo->SetActive(!isUp);
        PutAtEnd(coffeeMachineR, !isUp);
        Vector3 place = aquariumTransform->LocalPosition();
        aquariumTransform->SetLocalPosition({place.x, Height(), place.z});
    }

  private:
    float Height() const { return isUp ? 4.43f : 3.285f; }  // of the aquarium
    void HandClick() {
        if (coffeMachine->isPouring) return denied.Play();
        coffeMachine->socketMachine->DiscardAll();
        handClickR->LockFor(0.25f);
        isUp = !isUp;
        coffeMachine->SetActive(isUp);
        PlaySound(isUp ? goUpSound : goDownSound);
        PutAtEnd(coffeeMachineR, isUp);
        coffeeMachineR->PlayAnimation();
        auto lift = Tween::MoveTo(aquariumTransform, OnlyY(Height())).Local().Speed(2).Ease(Ease::InSine);
        if (isUp) return void(lift.Then(this, &Self::DisableThings));
        socketsGo->SetActive(true);
        OnClosetMannequinRevealed();
    }
    void DisableThings() { socketsGo->SetActive(!isUp); }
    bool isUp = true;
    OwnSound denied;
};
DESCRIBE(KTCPoliceLiftDown, handClickR, coffeeMachineR, aquariumTransform, socketsGo, coffeMachine, pitch, goDownSound,
         goUpSound, accessDeniadSound)
.NotSaved();

// The gate of a safe. With a key in its lock a finger slides it open; taking the key out of a shut one locks it again, so
// that nobody locks the key in.
class KTCPoliceSafeGate : public KTInteractive {
    COMPONENT(KTCPoliceSafeGate, KTInteractive)
    Ref<KTSocket> keySocket;
    float maxX = 0, minX = 0;  // its place beside its parent: shut, open
    Ref<GameObject> redLight, greenLight;  // the red one while it is locked
    Ref<GameObject> inside;  // all that lies behind it
    Ref<AudioClip> sound;

    void Start() override { sliding = LoopSound(sound); }
    void WhenLoaded() override {
        Listen(keySocket->OnReceivedObject, &Self::HandleKey);
        Listen(keySocket->OnRemovedObject, &Self::HandleKey);
        if (keySocket->Count() > 0 || !IsShut()) Lock(false);
        inside->SetActive(!IsShut());
    }
    void OnPointerDown(Object*, Vector2 position) override { distance = WorldPosition().x - position.x; }
    void OnPointerDrag(Object*, Vector2 position) override {
        if (IsLocked()) return;
        float before = LocalPosition().x;
        SetWorldPositionX(distance + position.x);
        SetLocalPositionX(std::clamp(LocalPosition().x, minX, maxX));
        if (LocalPosition().x == before)
            sliding.Stop();
        else if (!sliding.IsPlaying())
            sliding.Play();
        inside->SetActive(!IsShut());
    }
    void OnPointerUp(Object*, Vector2) override { sliding.Stop(); }

  private:
    bool IsShut() const { return LocalPosition().x >= maxX; }
    bool IsLocked() const { return redLight->ActiveSelf(); }
    void HandleKey() { Lock(keySocket->Count() == 0 && (IsLocked() || IsShut())); }
    void Lock(bool on) { redLight->SetActive(on), greenLight->SetActive(!on); }
    float distance = 0;  // from the finger
    OwnSound sliding;
};
DESCRIBE(KTCPoliceSafeGate, keySocket, maxX, minX, redLight, greenLight, inside, sound)
.NotSaved();

}  // namespace
