#include "behaviours/characters/character.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"

namespace {

// The sliding doors of a balcony. People can only be put on the balcony while the doors are open.
class KTCApartmentBalconyDoors : public KTBehaviour {
    COMPONENT(KTCApartmentBalconyDoors, KTBehaviour)
    RComponent socketBoxCollider;  // of the balcony
    Ref<GameObject> leftDoor, rightDoor;
    Ref<AudioClip> openSound, closeSound;

    void Start() override {
        opening = KeepSound(openSound);
        closing = KeepSound(closeSound);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
    }

    void WhenLoaded() override {
        isOpen = leftDoor->transform->LocalPosition().x < kLeft - kWay / 2;
        Settle();
    }

    void BeforeSave() override { Settle(); }

  private:
    static constexpr float kLeft = 0.103f, kRight = 2.01f, kWay = 1.78f;  // x of the shut doors, and how far they open

    void Clickable_OnPointerDown() {
        isOpen = !isOpen;
        (isOpen ? closing : opening).Stop();
        (isOpen ? opening : closing).Play();
        Slide();
    }

    void Slide() {
        CloseBalcony();
        Tween::MoveTo(leftDoor, OnlyX(kLeft - Way()), 2).Local().Ease(Ease::InOutSine);
        Tween::MoveTo(rightDoor, OnlyX(kRight + Way()), 2).Local().Ease(Ease::InOutSine);
    }

    void Settle() {
        CloseBalcony();
        Place(leftDoor, kLeft - Way());
        Place(rightDoor, kRight + Way());
    }

    void CloseBalcony() {
        auto balcony = socketBoxCollider.GetTarget<Collider2D>();
        if (!balcony) return;
        balcony->SetEnabled(isOpen);
        behind.Open();
        if (!isOpen) behind.CloseAll(balcony);  // a tap reaches the doors, not the people behind them
    }

    float Way() const { return isOpen ? kWay : 0; }
    static void Place(const Ref<GameObject>& door, float x) {
        Tween::Stop(door);
        auto place = door->transform->LocalPosition();
        door->transform->SetLocalPosition({x, place.y, place.z});
    }

    bool isOpen = false;
    TouchLock behind;
    OwnSound opening, closing;
};
DESCRIBE(KTCApartmentBalconyDoors, socketBoxCollider, leftDoor, rightDoor, openSound, closeSound)
.NotSaved();

// A seat for babies alone.
class KTCApartmentToddlerSittingPosition : public KTResponse {
    COMPONENT(KTCApartmentToddlerSittingPosition, KTResponse)
    bool Refuses(KTDraggableObject* who) override {
        auto character = who->Get<KTECharacterController>();
        return !character || character->bodyType != CharacterBodyType::Baby;
    }
};
DESCRIBE(KTCApartmentToddlerSittingPosition);

}  // namespace
