#include "behaviours/animation/frame_animation.h"
#include "behaviours/machines/coffee_machine.h"
#include "behaviours/toolkit/settle.h"
#include "engine/object/unused_fields.h"

// The secrets of the office: a closet and a safe.
namespace {

// A scanner for hands. It lowers the aquarium and moves the coffee machine away. Behind them is a secret closet.
class KTCPoliceLiftDown : public KTBehaviour {
    COMPONENT(KTCPoliceLiftDown, KTBehaviour)
    Event<> OnClosetMannequinRevealed;

    RComponent handClickR;      // the scanner
    RComponent coffeeMachineR;  // the wall that slides aside
    bool isUp = true;           // true: the aquarium is up, and the closet hidden
    Ref<Transform> aquariumTransform;
    Ref<Transform> socketsGo;  // all that is in the closet
    Ref<KTCPoliceCoffeeMachine> coffeMachine;
    float pitch = 1;  // of accessDeniadSound, heard while coffee is poured
    Ref<AudioClip> goDownSound, goUpSound, accessDeniadSound;

    void Start() override {
        deniedSound = KeepSound(accessDeniadSound);
        deniedSound.SetPitch(pitch);
    }

    void WhenLoaded() override {
        Listen(Hand()->OnPointerDown, &Self::HandClick);
        isUp = coffeMachine->Active();
        SetClosetVisible(!isUp);
        PutAtStartOrEnd(Wall(), !isUp);
        PlaceAt(aquariumTransform, OnlyY(AquariumHeight()));
    }

  private:
    Ref<KTClickableObject> Hand() const { return handClickR.GetTarget<KTClickableObject>(); }
    Ref<KTEClickObjectAnimation> Wall() const { return coffeeMachineR.GetTarget<KTEClickObjectAnimation>(); }
    void SetClosetVisible(bool on) { socketsGo->gameObject->SetActive(on); }
    float AquariumHeight() const { return isUp ? 4.43f : 3.285f; }
    void HandClick() {
        if (coffeMachine->isPouring) {
            deniedSound.Play();
            return;
        }
        coffeMachine->socketMachine->DiscardAll();
        Hand()->LockFor(0.25f);
        isUp = !isUp;
        coffeMachine->SetActive(isUp);
        PlaySound(isUp ? goUpSound : goDownSound);
        PutAtStartOrEnd(Wall(), isUp);
        Wall()->PlayAnimation();
        auto lift = Tween::MoveTo(aquariumTransform, OnlyY(AquariumHeight())).Local().Speed(2).Ease(Ease::InSine);
        if (isUp) {
            lift.Then(this, &Self::DisableThings);
            return;
        }
        SetClosetVisible(true);
        OnClosetMannequinRevealed();
    }

    void DisableThings() { SetClosetVisible(!isUp); }
    OwnSound deniedSound;
};
DESCRIBE_WITH_UNUSED(KTCPoliceLiftDown, handClickR, coffeeMachineR, isUp, aquariumTransform, socketsGo,
                     UNUSED_FIELD(Ref<Transform>, socketUpTransform), UNUSED_FIELD(Ref<GameObject>, mannequin),
                     coffeMachine, UNUSED_FIELD(Ref<BoxCollider2D>, clickableBg),
                     UNUSED_FIELD(Ref<BoxCollider2D>, fishTank), pitch, UNUSED_FIELD(float, socketsPos),
                     UNUSED_FIELD(float, socketUpPos), goDownSound, goUpSound, accessDeniadSound);
EVENTS(KTCPoliceLiftDown, OnClosetMannequinRevealed);

// The gate of a safe. With a key in its lock, a finger can slide it open. It locks only when the key is taken out while
// the gate is shut, so that nobody can lock the key in.
class KTCPoliceSafeGate : public KTInteractive {
    COMPONENT(KTCPoliceSafeGate, KTInteractive)
    Ref<KTSocket> keySocket;
    float maxX = 0, minX = 0;          // its x in its parent's space: shut, open
    RGameObject redLight, greenLight;  // the red one while it is locked
    Ref<GameObject> inside;            // all things behind the gate
    Ref<AudioClip> sound;

    void Start() override { sliding = LoopSound(sound); }
    void WhenLoaded() override {
        Listen(keySocket->OnReceivedObject, &Self::HandleKey);
        Listen(keySocket->OnRemovedObject, &Self::HandleKey);
        if (keySocket->Count() > 0 || !IsShut()) SetLocked(false);
        inside->SetActive(!IsShut());
    }

    void OnPointerDown(Vector2 position) override { distance = WorldPosition().x - position.x; }
    void OnPointerDrag(Vector2 position) override {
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

    void OnPointerUp(Vector2) override { sliding.Stop(); }

  private:
    bool IsShut() const { return LocalPosition().x >= maxX; }
    bool IsLocked() const { return redLight.Target()->ActiveSelf(); }
    void HandleKey() { SetLocked(keySocket->Count() == 0 && (IsLocked() || IsShut())); }
    void SetLocked(bool on) {
        redLight.Target()->SetActive(on);
        greenLight.Target()->SetActive(!on);
    }

    float distance = 0;  // from the finger
    OwnSound sliding;
};
DESCRIBE_WITH_UNUSED(KTCPoliceSafeGate, maxX, minX, redLight, greenLight, UNUSED_FIELD(RGameObject, boxColl),
                     UNUSED_FIELD(Ref<GameObject>, poly), UNUSED_FIELD(float, clampY), sound, keySocket, inside)
    .ContentOnly({"keySocket", "inside"});

}  // namespace
