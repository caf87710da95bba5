#include "behaviours/characters/character.h"

namespace {

// Sliding doors to a balcony, which can be used while they are open.
class KTCApartmentBalconyDoors : public KTBehaviour {
    COMPONENT(KTCApartmentBalconyDoors, KTBehaviour)
    RComponent socketBoxCollider;  // of the balcony
    Ref<GameObject> leftDoor, rightDoor;
    Ref<AudioClip> openSound, closeSound;

    void Start() override {
        opening = KeepSound(openSound), closing = KeepSound(closeSound);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
    }
    void WhenLoaded() override { Slide(0); }

  private:
    static constexpr float kLeft = 0.103f, kRight = 2.01f, kWay = 1.78f;  // where they are shut, and how far they open

    void Clickable_OnPointerDown() {
        isOpen = !isOpen;
        (isOpen ? closing : opening).Stop();
        (isOpen ? opening : closing).Play();
        Slide(2);
    }
    void Slide(float seconds) {
        if (auto balcony = socketBoxCollider.GetTarget<Collider2D>()) balcony->SetEnabled(isOpen);
        float way = isOpen ? kWay : 0;
        Tween::MoveTo(leftDoor, OnlyX(kLeft - way), seconds).Local().Ease(Ease::InOutSine);
        Tween::MoveTo(rightDoor, OnlyX(kRight + way), seconds).Local().Ease(Ease::InOutSine);
    }
    bool isOpen = false;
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
