#include "behaviours/animation/run_animation.h"
#include "behaviours/doors/door_follower.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/tween.h"

// Doors and lids in the garage and the showroom.
namespace {

// The sign on a door. It can be touched only while the door is shut.
class KTCGarageDoorSigen : public DoorFollower {
    COMPONENT(KTCGarageDoorSigen, DoorFollower)
    Ref<BoxCollider2D> bc2d;

  private:
    void Follow(bool isOpen) override {
        if (bc2d) bc2d->SetEnabled(!isOpen);
    }
};
DESCRIBE(KTCGarageDoorSigen, bc2d).NotSaved();

// A laptop. Its screen shines while the laptop is open.
class KTCGarageLeptopOn : public DoorFollower {
    COMPONENT(KTCGarageLeptopOn, DoorFollower)
    Ref<GameObject> screen;

  private:
    void Follow(bool isOpen) override { SetShown(screen, isOpen); }
};
DESCRIBE(KTCGarageLeptopOn, screen).Ignores({"isUp"}).NotSaved();

// A door with two halves: a tap on one half moves the other half, too.
class KTCGarageOpenCloseDoor : public KTBehaviour {
    COMPONENT(KTCGarageOpenCloseDoor, KTBehaviour)
    Ref<KTClickableObject> clickable1, clickable2;
    Ref<KTEClickObjectAnimation> anim1, anim2;

    void WhenLoaded() override {
        if (clickable1) Listen(clickable1->OnPointerDown, &Self::Clickable1_OnPointerDown);
        if (clickable2) Listen(clickable2->OnPointerDown, &Self::Clickable2_OnPointerDown);
    }

  private:
    void Clickable1_OnPointerDown() { RunAnimation(anim2, true); }
    void Clickable2_OnPointerDown() { RunAnimation(anim1, true); }
};
DESCRIBE(KTCGarageOpenCloseDoor, clickable1, clickable2, anim1, anim2).Ignores({"notanim"}).NotSaved();

// The door of a fridge, which slides to the side.
class KTCGarageFridgeDoor : public SwitchedProp {
    COMPONENT(KTCGarageFridgeDoor, SwitchedProp)
    float startPos = 0, targetPos = 0;  // shut and open

    void Start() override {  // as it was left
        float x = LocalPosition().x;
        isOn = std::abs(x - targetPos) < std::abs(x - startPos);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        Tween::MoveTo(this, OnlyX(on ? targetPos : startPos)).Local().Ease(Ease::Linear);
    }
};
DESCRIBE(KTCGarageFridgeDoor, startPos, targetPos).NotSaved();

}  // namespace
