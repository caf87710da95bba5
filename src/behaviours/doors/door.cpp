/*
 * Turns taps into door movements. A tap leads to NextState on one or more doors, which counts
 * taps, calls Open or Close and then tells the listeners of onOpening or onClosing. Two helpers
 * listen to these events: one switches a collider, the other closes further doors. The button at
 * the end is separate and drives a frame animation or a state machine instead.
 */
#include "behaviours/doors/door.h"

#include "behaviours/animation/frame_animation.h"
#include "engine/machine/state_machine.h"
#include "engine/physics/colliders.h"

DESCRIBE(KTEDoor, size, offset, isControlled, doubleOpen, door1, door2, openWhenThis, clickSound, openSound, closeSound,
         clickNum, open)
    .ContentOnly({"open"});
METHODS(KTEDoor, Open, Close, NextState, ResetCollider, OpenSound, CloseSound, ClickSound);
EVENTS(KTEDoor, onOpening, onClosing);

void KTEDoor::Start() {
    // A door with two wings only passes taps on, so it returns before its own clickable and
    // animator are needed.
    if (door1 && door2) {
        Listen(door1->Get<KTClickableObject>()->OnPointerUp, &Self::HandleDoor1);
        Listen(door2->Get<KTClickableObject>()->OnPointerUp, &Self::HandleDoor2);
        return;
    }
    if (auto click = Get<KTClickableObject>()) Listen(click->OnPointerUp, &Self::HandleClick);
    if (Anim()) open ? Open(false) : Close(false);  // another script may have opened it already
}

void KTEDoor::Open(bool sound) {
    open = true;
    Anim()->Play("open1");
    if (sound) OpenSound();
}

void KTEDoor::Close(bool sound) {
    open = false;
    Anim()->Play("close1");
    if (sound) CloseSound();
}

// Follows openWhenThis from the tapped door and ends at a controlled one, even if that links
// further. With A linked to B and B to C, NextState runs on C, then B, then A.
void KTEDoor::HandleClick() {
    List<KTEDoor*> doors;  // each door once, because the links may form a ring
    for (auto* door = this; door && !door->isControlled && std::ranges::find(doors, door) == doors.end();
         door = door->openWhenThis)
        doors.push_back(door);
    for (size_t i = doors.size(); i-- > 0;) doors[i]->NextState();
}

// Calls NextState directly, because HandleClick would skip wings that are set to isControlled.
void KTEDoor::TapWing(const KTEDoor* tapped) {
    for (auto& wing : {door1, door2})
        if (doubleOpen || wing == tapped) wing->NextState();
}

void KTEDoor::NextState() {
    if (Anim()->NormalizedTime() < 1) return;
    if (open) {
        Close();
        curClick = 0;
        onClosing(this);
        return;
    }
    ClickSound();
    // With clickNum 3, the first two taps only make the click sound, and the third also opens the
    // door and resets the count.
    if (++curClick < clickNum) return;
    curClick = 0;
    Open();
    onOpening(this);
}

void KTEDoor::ResetCollider() {
    auto box = Get<BoxCollider2D>();
    // The flag serves as the index, 0 for closed and 1 for open. A list without that entry leaves
    // its part of the collider unchanged.
    if (offset.size() > size_t(open)) box->SetOffset(offset[open]);
    if (size.size() > size_t(open)) box->SetSize(size[open]);
}

namespace {

// A place behind a door: a finger reaches it while the door is open.
class KTEOnDoorOpens : public KTBehaviour {
    COMPONENT(KTEOnDoorOpens, KTBehaviour)
    RComponent door;

    void WhenLoaded() override {
        auto currDoor = door.GetTarget<KTEDoor>();
        if (!currDoor) return;
        Listen(currDoor->onOpening, &Self::Uncover);
        Listen(currDoor->onClosing, &Self::Cover);
        if (!currDoor->isOpen()) Cover();  // the collider may have been saved switched on
    }

    void Uncover() { Get<BoxCollider2D>()->SetEnabled(true); }
    void Cover() { Get<BoxCollider2D>()->SetEnabled(false); }
};
DESCRIBE(KTEOnDoorOpens, door).NotSaved();

// Closes other doors when one door has closed.
class KTCCloseDoors : public KTBehaviour {
    COMPONENT(KTCCloseDoors, KTBehaviour)
    RComponent door;
    List<RComponent> doors;

    void WhenLoaded() override {
        if (auto currDoor = door.GetTarget<KTEDoor>()) Listen(currDoor->onClosing, &Self::HandleOnClosing);
    }

    void HandleOnClosing() { After(door.GetTarget<KTEDoor>()->CloseTime(), &Self::CloseDoors); }
    void CloseDoors() {
        for (auto& reference : doors) {
            auto openDoor = reference.GetTarget<KTEDoor>();
            // Close doesn't call onClosing, so closing these doors doesn't set off other scripts
            // that listen to them.
            if (openDoor && openDoor->isOpen()) openDoor->Close();
        }
    }
};
DESCRIBE(KTCCloseDoors, door, doors);
METHODS(KTCCloseDoors, CloseDoors);

// A button that opens a door, which is a frame animation or has a state machine.
class KTEClickableOpensDoor : public KTBehaviour {
    COMPONENT(KTEClickableOpensDoor, KTBehaviour)
    Ref<GameObject> doorToOpen;
    bool justOpen = false;  // never closes the door, which is open when the animation is at animationMaxIndex
    int animationMaxIndex = 0;
    bool isFSM = false;
    std::string fsmEventToSend;

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Open); }
    void Open() {
        if (isFSM) {
            doorToOpen->Get<StateMachineFSM>()->SendEvent(fsmEventToSend);
            return;
        }
        auto clickAnimation = doorToOpen->Get<KTEClickObjectAnimation>();
        // With justOpen and animationMaxIndex 3, a press at index 3 does nothing, while one at
        // index 0 plays the animation.
        if (!justOpen || clickAnimation->index != animationMaxIndex) clickAnimation->PlayAnimation();
    }
};
DESCRIBE(KTEClickableOpensDoor, doorToOpen, justOpen, animationMaxIndex, isFSM, fsmEventToSend).NotSaved();
METHODS(KTEClickableOpensDoor, Open);

}  // namespace
