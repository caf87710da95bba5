#include "behaviours/animation/frame_animation.h"
#include "behaviours/machines/coffee_machine.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/town_opening.h"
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
    Ref<Transform> socketsGo;                  // all that is in the closet
    Ref<Transform> socketUpTransform;          // what else is there; may be missing
    float socketsPos = 0, socketUpPos = 0;     // their heights while they are seen; content may keep them out of sight
    Ref<BoxCollider2D> clickableBg, fishTank;  // on while the closet is hidden; may be missing
    Ref<KTCPoliceCoffeeMachine> coffeMachine;  // may be missing
    float pitch = 1;                           // of accessDeniadSound, heard while coffee is poured
    Ref<AudioClip> goDownSound, goUpSound, accessDeniadSound;

    void Start() override {
        deniedSound = KeepSound(accessDeniadSound);
        deniedSound.SetPitch(pitch);
    }

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        Listen(Hand()->OnPointerDown, &Self::HandClick);
        if (coffeMachine) isUp = coffeMachine->Active();
        SetClosetVisible(!isUp);
        CoverCloset();
        PutAtStartOrEnd(Wall(), !isUp);
        PlaceAt(aquariumTransform, OnlyY(AquariumHeight()));
    }

  private:
    Ref<KTClickableObject> Hand() const { return handClickR.GetTarget<KTClickableObject>(); }
    Ref<KTEClickObjectAnimation> Wall() const { return coffeeMachineR.GetTarget<KTEClickObjectAnimation>(); }
    void SetClosetVisible(bool on) {
        SetVisible(socketsGo, on, socketsPos);
        SetVisible(socketUpTransform, on, socketUpPos);
    }

    static void SetVisible(const Ref<Transform>& things, bool on, float height) {
        if (!things) return;
        if (on) PlaceAt(things, OnlyY(height));
        things->gameObject->SetActive(on);
    }

    void CoverCloset() {
        for (auto& collider : {clickableBg, fishTank})
            if (collider) collider->SetEnabled(isUp);
    }

    float AquariumHeight() const { return isUp ? 4.43f : 3.285f; }
    void HandClick() {
        if (coffeMachine && coffeMachine->isPouring) {
            deniedSound.Play();
            return;
        }
        if (coffeMachine && coffeMachine->socketMachine) coffeMachine->socketMachine->DiscardAll();
        Hand()->LockFor(0.25f);
        isUp = !isUp;
        if (coffeMachine) {
            coffeMachine->SetActive(isUp);
            coffeMachine->SetColliders(true);  // content may have them off until then
        }
        CoverCloset();
        PlaySound(isUp ? goUpSound : goDownSound);
        PutAtStartOrEnd(Wall(), isUp);
        if (auto wall = Wall()) wall->PlayAnimation();
        if (!isUp || !aquariumTransform) SetClosetVisible(!isUp);
        if (!isUp) OnClosetMannequinRevealed();
        if (!aquariumTransform) return;
        auto lift = Tween::MoveTo(aquariumTransform, OnlyY(AquariumHeight())).Local().Speed(2).Ease(Ease::InSine);
        if (isUp) lift.Then(this, &Self::DisableThings);
    }

    void DisableThings() { SetClosetVisible(!isUp); }
    OwnSound deniedSound;
    TownOpening opening;
};
DESCRIBE_WITH_UNUSED(KTCPoliceLiftDown, handClickR, coffeeMachineR, isUp, aquariumTransform, socketsGo,
                     socketUpTransform, UNUSED_FIELD(Ref<GameObject>, mannequin), coffeMachine, clickableBg, fishTank,
                     pitch, socketsPos, socketUpPos, goDownSound, goUpSound, accessDeniadSound);
EVENTS(KTCPoliceLiftDown, OnClosetMannequinRevealed);

// The gate of a safe. With a key in its lock, a finger can slide it open. It locks only when the key is taken out while
// the gate is shut, so that nobody can lock the key in.
class KTCPoliceSafeGate : public KTBehaviour {
    COMPONENT(KTCPoliceSafeGate, KTBehaviour)
    Ref<KTSocket> keySocket;           // the first socket of the gate, unless set
    float maxX = 0, minX = 0;          // its x in its parent's space: shut, open
    RGameObject redLight, greenLight;  // the red one while it is locked
    RGameObject boxColl;               // follows the gate
    Ref<GameObject> poly;              // on another layer while the gate is open
    float clampY = 0;                  // the gate's height in the world while it slides; 0: as it is
    Ref<GameObject> inside;            // all things behind the gate
    Ref<AudioClip> sound;

    void Start() override {
        sliding = LoopSound(sound);
        isLockApart = bool(keySocket);
        if (!keySocket) keySocket = Within<KTSocket>();
        handle = Within<KTClickableObject>();
        if (!handle) return;
        Listen(handle->OnPointerDown, &Self::HandleDown);
        Listen(handle->OnPointerDrag, &Self::HandleDrag);
        Listen(handle->OnPointerUp, &Self::HandleUp);
    }

    void WhenLoaded() override {
        bool isRed = isLockApart && IsSeen(redLight) && !IsSeen(greenLight);
        auto area = GetFrom<BoxCollider2D>(handle);
        isLocked = isRed || !area || !area->Enabled();
        if (keySocket) {
            Listen(keySocket->OnReceivedObject, &Self::HandleKey);
            Listen(keySocket->OnRemovedObject, &Self::HandleKey);
            if (keySocket->Count() > 0) isLocked = false;
        }
        SetLocked(isLocked);
        HandleMoved();
    }

  private:
    void HandleDown(Vector2 position) { distance = WorldPosition().x - position.x; }
    void HandleDrag(Vector2 position) {
        if (isLocked) return;
        float before = LocalPosition().x;
        SetWorldPositionX(distance + position.x);
        SetLocalPositionX(Clamp(LocalPosition().x, minX, maxX));
        if (clampY != 0) SetWorldPositionY(clampY);
        if (LocalPosition().x == before)
            sliding.Stop();
        else if (!sliding.IsPlaying())
            sliding.Play();
        HandleMoved();
    }

    void HandleUp() { sliding.Stop(); }
    void HandleMoved() {
        constexpr int kOpenLayer = 9, kShutLayer = 14;
        constexpr float kOpenX = 4.05f;  // local
        SetShown(inside, !IsShut());
        if (boxColl.IsAssigned()) boxColl.Target()->transform->SetPosition(transform->Position());
        if (poly) poly->SetLayer(LocalPosition().x < kOpenX ? kOpenLayer : kShutLayer);
    }

    static bool IsSeen(const RGameObject& light) { return IsPictureShown(light.Target()); }
    bool IsShut() const { return LocalPosition().x >= maxX; }
    void HandleKey() { SetLocked(keySocket->Count() == 0 && (isLocked || IsShut())); }
    void SetLocked(bool on) {
        isLocked = on;
        if (handle && (!on || !isLockApart)) handle->SetCollider(!on);
        SetPictureShown(redLight.Target(), on);
        SetPictureShown(greenLight.Target(), !on);
    }

    Ref<KTClickableObject> handle;
    bool isLocked = false;
    bool isLockApart = false;  // then the lights tell whether it is locked, else the handle's collider
    float distance = 0;        // from the finger
    OwnSound sliding;
};
DESCRIBE(KTCPoliceSafeGate, maxX, minX, redLight, greenLight, boxColl, poly, clampY, sound, keySocket, inside)
    .ContentOnly({"keySocket", "inside"});

}  // namespace
