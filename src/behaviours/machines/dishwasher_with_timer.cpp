#include "behaviours/animation/frame_animation.h"
#include "behaviours/food/plate.h"
#include "behaviours/machines/dial.h"
#include "behaviours/machines/dishwasher.h"
#include "behaviours/toolkit/work.h"

namespace {

// A dishwasher. A tap opens its door, and the next tap shuts it. Then it washes the dishes in its rack, opens by
// itself, and the dishes sparkle. This component is on the door's object. If that has no animation, every second tap
// shuts the door.
class KTCStreetWashingMachine : public Dishwasher {
    COMPONENT(KTCStreetWashingMachine, Dishwasher)
    Ref<GameObject> onLight, offLight;  // while it washes, and at rest
    Ref<Collider2D> doorColl;
    Effect inst, sparkleInst;  // foam during the wash, sparkles after it
    Ref<SpriteRenderer> timerSR;
    List<Ref<Sprite>> timerSprites;  // at rest, in the second half and in the first half of a wash
    float timeToWash = 0;            // seconds, without the beeps at the end
    float plateMoveAmount = 0.39f;   // how far plates are lifted when they are turned onto their edge
    Ref<AudioClip> beepSound, workingSound;

    void Start() override {
        if (!socket) return;
        Super::Start();
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        door = Get<KTEClickObjectAnimation>();
        if (doorColl) doorColl->SetEnabled(true);
        washing.signs = {.seen = onLight, .hidden = offLight, .sound = LoopSound(workingSound), .effect = inst};
        washing.signs.Switch(false);
        if (door) {
            Listen(door->onEndAnimReached, &Self::HandleOpen);
            Listen(door->onStartAnimReached, &Self::HandleShut);
        }
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clicked);
    }

    void WhenLoaded() override {
        if (!socket) return;
        SetOpen(!door || IsOpen());
        for (auto& dish : socket->DraggablesList()) ItsAPlate(dish);
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (!shown) washing.Finish();
    }

  protected:
    void Arrange(KTDraggableObject* dish) override {
        if (!IsPlate(dish)) return;
        if (auto food = dish->Within<KTSocket>()) food->DiscardAll();
    }

  private:
    bool IsOpen() const { return door ? door->isPlaying != door->inverse : hasToOpen; }  // true also while it opens
    void HandleReceived(KTDraggableObject* dish) {
        After(0, [this, plate = Ref(dish)] { ItsAPlate(plate); });
    }

    void ItsAPlate(const Ref<KTDraggableObject>& dish) {
        if (!dish || !socket->Contains(dish) || !IsPlate(dish)) return;  // a finger may have taken the dish
        constexpr float kOnEdge = 90;
        if (std::abs(dish->LocalRotation() - kOnEdge) < 1) return;
        dish->SetLocalRotation(kOnEdge);
        dish->SetLocalPositionY(dish->LocalPosition().y + plateMoveAmount);
    }

    void HandleOpen() { SetOpen(true); }
    void HandleShut() { SetOpen(false); }
    void Clicked() {  // called after the door has handled the tap
        hasToOpen = !hasToOpen;
        if (!IsOpen() && !washing && socket->Count() > 0) StartWashing();
    }

    void StartWashing() {
        washing.Begin(this, timeToWash, &Self::HandleWashed);
        washing.lock.Close(doorColl);
        Beep();
        ShowTimer(2);
        After(timeToWash / 2, &Self::HandleHalfWashed);
    }

    void HandleHalfWashed() {
        Clean(*socket);
        ShowTimer(1);
    }

    void HandleWashed() {
        CancelAfter(&Self::HandleHalfWashed);
        Clean(*socket);
        ShowTimer(0);
        if (!door || !door->isPlaying)
            Get<KTClickableObject>()->SimulatePointerDown({});  // otherwise a new wash would begin
        sparkleInst.Play();
        for (float later : {0.f, 0.5f, 1.f}) After(later, &Self::Beep);
    }

    void Beep() { PlaySoundHere(beepSound); }
    void ShowTimer(size_t face) { ShowOnDial(timerSR, timerSprites, face); }

    Ref<KTEClickObjectAnimation> door;  // null: taps are counted
    bool hasToOpen = false;             // after every second tap the door is open
    TimedWork washing;
};
DESCRIBE(KTCStreetWashingMachine, onLight, offLight, socket, doorColl, inst, sparkleInst, timerSR, timerSprites,
         timeToWash, allowedNames, plateMoveAmount, beepSound, workingSound)
    .NotSaved()
    .Ignores({"isOn"});

}  // namespace
