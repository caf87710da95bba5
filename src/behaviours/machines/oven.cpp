#include "behaviours/machines/oven.h"

#include "behaviours/doors/door.h"
#include "behaviours/food/cooking_food.h"
#include "behaviours/food/food_item.h"
#include "behaviours/food/frying.h"
#include "behaviours/machines/dial.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/script.h"

DESCRIBE(Oven);

void Oven::UsePlace(Ref<KTSocket> behindDoor, Ref<FrameAnimation> itsDoor) {
    inside = std::move(behindDoor);
    door = std::move(itsDoor);
    if (!door) return;
    Listen(door->onStartAnimReached, &Self::HandleDoor);
    Listen(door->onEndAnimReached, &Self::HandleDoor);
}

void Oven::WhenLoaded() {
    if (!door) return;
    isOpen = door->index > 0;
    UpdateFoodLock();
}

void Oven::HandleDoor() {
    bool wasOpen = isOpen;
    isOpen = door->index > 0;
    UpdateFoodLock();
    if (wasOpen && !isOpen) HandleShut();
}

void Oven::UpdateFoodLock() {
    lockedFood.Open();
    if (!isOpen) lockedFood.CloseAll(inside);
}

bool Oven::Cook(float seconds) {
    if (cooking || isOpen || !inside || !inside->FirstPresent()) return false;
    cooking.Begin(this, seconds, &Self::HandleCooked);
    cooking.lock.CloseAll(door.get());
    return true;
}

void Oven::HandleCooked() {
    Bake(inside->gameObject, showsHeat);
    if (door && door->NumOfChilds()) MakeTouchable(door->transform->Child(0));
}

namespace {

// A microwave. Its button heats the food inside. Then it rings and opens by itself.
class Microwave : public Oven {
    COMPONENT(Microwave, Oven)
    float cookTime = 0;  // seconds
    RGameObject onLight;
    Ref<BoxCollider2D> socketCollider;  // on the socket inside
    RComponent doorClickable;           // on the door's animation
    RComponent workingAnim;             // runs while it heats
    Ref<AudioClip> finishSound, workingSound;

  protected:
    Microwave() = default;
    void UseButton(const Ref<KTClickableObject>& button) {
        UsePlace(GetFrom<KTSocket>(socketCollider), doorClickable.GetTarget<KTEClickObjectAnimation>());
        MakeTouchable(doorClickable.target);
        MakeTouchable(socketCollider);
        turning = workingAnim.GetTarget<KTEObjectAnimation>();
        cooking.signs = {.seen = onLight.Target(), .sound = LoopSound(workingSound)};
        SetShown(onLight, false);
        if (button) Listen(button->OnPointerDown, &Self::HandleButton);
    }

    void HandleCooked() override {
        if (turning) {
            turning->StopAnimation();
            turning->ResetAnimation();
        }
        Super::HandleCooked();
        PlaySoundHere(finishSound);
        OpenDoor();
    }

  private:
    void HandleButton() {
        if (!IsDoorMoving() && Cook(cookTime) && turning) turning->PlayTheAnimation();
    }

    Ref<KTEObjectAnimation> turning;
};
DESCRIBE(Microwave);

// The microwave of the airport. Other rooms have it, too.
class KTCAirportMicrowave : public Microwave {
    COMPONENT(KTCAirportMicrowave, Microwave)
    RComponent onOffButton;
    void Start() override { UseButton(onOffButton.GetTarget<KTClickableObject>()); }
};
DESCRIBE(KTCAirportMicrowave, cookTime, onLight, socketCollider, doorClickable, onOffButton, workingAnim, finishSound,
         workingSound, isOpen);

// The same, with its button in another kind of field.
class KTCFireStationMicrowave : public Microwave {
    COMPONENT(KTCFireStationMicrowave, Microwave)
    Ref<KTClickableObject> onOffButton;
    void Start() override { UseButton(onOffButton); }
};
DESCRIBE(KTCFireStationMicrowave, cookTime, onLight, socketCollider, doorClickable, onOffButton, workingAnim,
         finishSound, workingSound);

// A kitchen oven. It bakes as soon as its door shuts with something inside. The door is the animation on the same
// object. Without one, every second tap shuts the door. A dial shows how far it is.
class KTCStreetKitchenOven : public Oven {
    COMPONENT(KTCStreetKitchenOven, Oven)
    RGameObject glowLight;
    Ref<KTSocket> socket;
    Ref<BoxCollider2D> doorColl;
    Effect inst;  // its heat
    Ref<SpriteRenderer> timerSR;
    List<Ref<Sprite>> timerSprites;  // at rest, in the second half, in the first
    float timeToWash = 0;            // seconds until it is done
    Ref<AudioClip> workingSound, finishedSound;
    bool isFood = false;  // the last thing that was put in is food
    bool isOn = false;

    void Start() override {
        showsHeat = true;
        auto door = Get<KTEClickObjectAnimation>();
        UsePlace(socket, door);
        if (auto button = Get<KTClickableObject>(); button && !door) Listen(button->OnPointerDown, &Self::HandleTap);
        cooking.signs = {.seen = glowLight.Target(), .sound = LoopSound(workingSound), .effect = inst};
        if (socket) Listen(socket->OnReceivedObject, &Self::SocketReceive);
        SetShown(glowLight, false);
        MakeTouchable(doorColl);
        ShowTime(0);
    }

  protected:
    void HandleShut() override {
        if (!Cook(timeToWash)) return;
        cooking.lock.CloseAll(doorColl);
        isOn = true;
        ShowTime(2);
        After(timeToWash / 2, &Self::HandleHalf);
    }

    void HandleCooked() override {
        Super::HandleCooked();
        for (auto& dish : socket->DraggablesList()) MakeTouchable(dish);  // content may leave this to the oven
        isOn = false;
        CancelAfter(&Self::HandleHalf);
        ShowTime(0);
        PlaySoundHere(finishedSound);
    }

  private:
    void HandleTap() {
        hasToOpen = !hasToOpen;
        if (!hasToOpen) HandleShut();
    }

    void SocketReceive(KTDraggableObject* thing) { isFood = bool(thing->Get<KTEFoodItem>()); }
    void HandleHalf() { ShowTime(1); }
    void ShowTime(size_t face) { ShowOnDial(timerSR, timerSprites, face); }

    bool hasToOpen = false;  // without an animation: the next tap shuts the door
};
DESCRIBE(KTCStreetKitchenOven, glowLight, socket, doorColl, inst, timerSR, timerSprites, timeToWash, workingSound,
         finishedSound, isFood, isOn);

// An old oven. It bakes the food inside while its door is closed.
class KTEOven : public KTBehaviour {
    COMPONENT(KTEOven, KTBehaviour)
    RComponent doorGameObject;  // counts more than `door`
    Ref<KTEDoor> door;
    Ref<AudioClip> ovenWorkingSound;

    void Start() override {
        if (auto named = doorGameObject.GetTarget<KTEDoor>()) door = named;
        if (door) {
            Listen(door->onClosing, &Self::HandleOnClosing);
            Listen(door->onOpening, &Self::HandleOnOpening);
        }
        working = LoopSound(ovenWorkingSound);
        SetCollider(false);
    }

    void HandleOnClosing() {
        SetCollider(false);
        auto food = Within<KTECookingFoodItem>();
        working.PlayOrStop(bool(food));
        if (!food) return;
        food->StartCooking();
        food->SetCollider(false);
    }

    void HandleOnOpening() {
        SetCollider(true);
        working.Stop();
        auto food = Within<KTECookingFoodItem>();
        if (!food) return;
        food->CancelCooking();
        food->SetCollider(true);
    }

  private:
    OwnSound working;
};
DESCRIBE(KTEOven, doorGameObject, door, ovenWorkingSound).NotSaved();

}  // namespace
