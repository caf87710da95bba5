/*
 * Runs the ovens, microwaves and stoves. An oven follows its door animation: each time it reaches
 * an end, HandleDoor updates isOpen and the lock on the food, and a door that has just shut calls
 * HandleShut. Cook then starts one timed piece of work, which ends in HandleCooked, where the
 * content is baked and subclasses add their sounds and signs. A stove has no door. It reacts to
 * its ring and to the sockets in the pans, and cooks in a routine that switching off cancels.
 * Subclasses must call Use in Start, before any of this works.
 */
#include "behaviours/food/food_item.h"
#include "behaviours/food/frying.h"
#include "behaviours/machines/oven.h"
#include "behaviours/toolkit/reveal.h"
#include "core/game/named_events.h"

DESCRIBE(Oven);
DESCRIBE(Hob);

void Oven::Use(Ref<KTSocket> place, Ref<FrameAnimation> itsDoor) {
    inside = std::move(place);
    door = std::move(itsDoor);
    Listen(door->onStartAnimReached, &Self::HandleDoor);
    Listen(door->onEndAnimReached, &Self::HandleDoor);
}

void Oven::WhenLoaded() {
    if (!door) return;
    // Frame 0 is the shut door, and any later frame counts as open. The state comes from the
    // animation, so it replaces whatever isOpen held before.
    isOpen = door->index > 0;
    LetReach();
}

void Oven::HandleDoor() {
    // Both ends of the animation lead here, so the old state is kept to tell them apart. Only a
    // change from open to shut calls HandleShut; reaching frame 0 while already shut does nothing
    // more.
    bool wasOpen = std::exchange(isOpen, door->index > 0);
    LetReach();
    if (wasOpen && !isOpen) HandleShut();
}

void Oven::LetReach() {
    // The old lock is released first, so that it is built anew from what is inside now. With an
    // open door it simply stays released.
    behindDoor.Open();
    if (!isOpen) behindDoor.CloseAll(inside);
}

// Starts the work only when none is running, the door is shut and something is inside. The caller
// must check the result before it shows any signs of cooking. What is inside need not be food,
// since only the count is tested.
bool Oven::Cook(float seconds) {
    if (cooking || isOpen || inside->Count() == 0) return false;
    cooking.Begin(this, seconds, &Self::HandleCooked);
    // The door is locked as part of the work, so that it is not opened by a touch halfway.
    cooking.lock.CloseAll(door);
    return true;
}

void Oven::HandleCooked() { Bake(inside->gameObject, showsHeat); }

// -------------------------------------------------------------------------------------------------------------- stoves

void Hob::Use(Ref<KTSocket> place) {
    ring = std::move(place);
    if (!ring) return;
    Listen(ring->OnReceivedObject, &Self::HandleReceived);
    Listen(ring->OnRemovedObject, &Self::HandleRemoved);
}

void Hob::WhenLoaded() {
    if (!ring) return;
    // The handler is called directly for pans that are already on the ring. The loop goes over a
    // copy, so it does not depend on the list staying unchanged meanwhile.
    for (auto& pan : std::vector(ring->DraggablesList())) HandleReceived(this, pan);
}

void Hob::Burn(bool on) {
    if (!ring) return;
    // This comes before the branch because a teapot has to hear of both switching on and switching
    // off.
    if (auto pan = ring->FirstChild()) TellTeapot(pan, on);
    if (on) {
        Cook();
        return;
    }
    StopFrying(ring->gameObject);
    StopAllRoutines();
}

void Hob::Cook() {
    StartFrying(ring->gameObject);
    StartRoutine(YCook());
}

void Hob::HandleReceived(Object*, KTDraggableObject* pan) {
    ListenTo(pan, true);
    if (!Burns()) return;
    TellTeapot(pan, true);
    Cook();
}

void Hob::HandleRemoved(Object*, KTDraggableObject* pan) {
    ListenTo(pan, false);
    TellTeapot(pan, false);
    // Once the pan has left the ring, Burn(false) no longer reaches it, so its frying has to end
    // here.
    StopFrying(pan->gameObject);
}

void Hob::HandleFilled() {
    if (Burns()) Cook();
}

void Hob::ListenTo(KTDraggableObject* pan, bool on) {
    for (auto* inside : pan->gameObject->AllBelow<KTSocket>()) {
        // Both listeners are taken off in either case. This makes the call repeatable: with on,
        // each socket ends up with exactly one of each.
        Unlisten(inside->OnReceivedObject, &Self::HandleFilled);
        Unlisten(inside->OnRemovedObject, &Self::HandleEmptied);
        if (!on) continue;
        Listen(inside->OnReceivedObject, &Self::HandleFilled);
        Listen(inside->OnRemovedObject, &Self::HandleEmptied);
    }
}

void Hob::TellTeapot(KTDraggableObject* pan, bool on) {
    if (pan->transform->FindChild("Steam")) Steam(pan, on);
}

void Hob::Steam(KTDraggableObject* teapot, bool on) {
    // The child must exist here. TellTeapot checks that before it calls, and an override can rely
    // on it too.
    auto steam = teapot->transform->FindChild("Steam")->Below<ParticleSystem>();
    if (steam) on ? steam->Play() : steam->Stop();
}

Routine Hob::YCook() {
    co_await Seconds(cookDelay);
    auto all = ring->gameObject->AllBelow<KTEFoodItem>();
    // The pieces are held as references because the loop below waits between frames, and a piece
    // may disappear in that time.
    std::vector<Ref<KTEFoodItem>> food(all.begin(), all.end());
    // This is called once for each run, before the first piece is cooked, and not at all when
    // there is no food.
    if (!food.empty()) OnOvenCooking();
    for (auto& item : food) {
        auto isGrowing = [&] {
            auto thing = GetFrom<KTDraggableObject>(item);
            // A piece at scale 0.5 is still waited for, and one at 1 is cooked right away. The
            // pieces take turns, so a growing one also holds up those after it.
            return thing && thing->Sprites()->Scale().x < 0.99f;
        };
        while (isGrowing()) co_await NextFrame();
        if (item) item->CookFood(true);
    }
}

namespace {

// A stove that a tap switches on and off.
class KTCStreetOven : public Hob {
    COMPONENT(KTCStreetOven, Hob)
    RComponent rSocket;
    Ref<AudioClip> turnOnStoveSound;
    bool isOff = true;

    void Start() override { Use(rSocket.GetTarget<KTSocket>()); }
    void OnPointerDown(Object*, Vector2) override {
        // The state is flipped before Burn so that Burns already gives the new answer. It is also
        // saved, so a stove left on heats its pans again in WhenLoaded.
        isOff = !isOff;
        if (!isOff) PlaySoundHere(turnOnStoveSound);
        Burn(!isOff);
    }

  protected:
    bool Burns() const override { return !isOff; }
};
DESCRIBE(KTCStreetOven, cookDelay, rSocket, turnOnStoveSound, isOff);
EVENTS(KTCStreetOven, OnOvenCooking);

// --------------------------------------------------------------------------------------------------------------- ovens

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
    void Begin(const Ref<KTClickableObject>& button) {
        Use(socketCollider->Get<KTSocket>(), doorClickable.GetTarget<KTEClickObjectAnimation>());
        turning = workingAnim.GetTarget<KTEObjectAnimation>();
        cooking.signs = {.seen = onLight.Target(), .sound = LoopSound(workingSound)};
        Reveal(onLight, false);
        Listen(button->OnPointerDown, &Self::HandleButton);
    }

    void HandleCooked() override {
        // The moving part is optional. It is stopped and set back before the door opens.
        if (turning) {
            turning->StopAnimation();
            turning->ResetAnimation();
        }
        Super::HandleCooked();
        PlaySoundHere(finishSound);
        // This only starts the animation. When it reaches its end, HandleDoor sets isOpen and
        // frees the food.
        OpenDoor();
    }

  private:
    void HandleButton() {
        // The order matters: isOpen changes only when the animation reaches an end, so a door that
        // is just swinging open still counts as shut for Cook. The animation starts only if Cook
        // accepted.
        if (!IsDoorMoving() && Cook(cookTime) && turning) turning->PlayTheAnimation();
    }

    Ref<KTEObjectAnimation> turning;
};
DESCRIBE(Microwave);

class KTCAirportMicrowave : public Microwave {
    COMPONENT(KTCAirportMicrowave, Microwave)
    RComponent onOffButton;
    void Start() override { Begin(onOffButton.GetTarget<KTClickableObject>()); }
};
DESCRIBE(KTCAirportMicrowave, cookTime, onLight, socketCollider, doorClickable, onOffButton, workingAnim, finishSound,
         workingSound, isOpen);

class KTCFireStationMicrowave : public Microwave {
    COMPONENT(KTCFireStationMicrowave, Microwave)
    Ref<KTClickableObject> onOffButton;
    void Start() override { Begin(onOffButton); }
};
// isOpen is not listed here, unlike in KTCAirportMicrowave; WhenLoaded works it out from the door.
DESCRIBE(KTCFireStationMicrowave, cookTime, onLight, socketCollider, doorClickable, onOffButton, workingAnim,
         finishSound, workingSound);

// A kitchen oven. It bakes as soon as its door shuts with something inside. The door is the animation on the same
// object. A dial shows how far it is.
class KTCStreetKitchenOven : public Oven {
    COMPONENT(KTCStreetKitchenOven, Oven)
    RGameObject glowLight;
    Ref<KTSocket> socket;
    Ref<BoxCollider2D> doorColl;
    Effect inst;  // its heat
    Ref<SpriteRenderer> timerSR;
    std::vector<Ref<Sprite>> timerSprites;  // at rest, in the second half, in the first
    float timeToWash = 0;                   // seconds until it is done
    Ref<AudioClip> workingSound, finishedSound;
    bool isFood = false;  // the last thing that was put in is food
    bool isOn = false;

    void Start() override {
        showsHeat = true;
        Use(socket, Get<KTEClickObjectAnimation>());
        cooking.signs = {.seen = glowLight.Target(), .sound = LoopSound(workingSound), .effect = inst};
        Listen(socket->OnReceivedObject, &Self::SocketReceive);
        ShowTime(0);
    }

  protected:
    void HandleShut() override {
        if (!Cook(timeToWash)) return;
        cooking.lock.CloseAll(doorColl);
        isOn = true;
        ShowTime(2);
        // With a timeToWash of 10, the dial shows face 2 for the first 5 seconds, face 1 for the
        // next 5, and face 0 when the food is done.
        After(timeToWash / 2, &Self::HandleHalf);
    }

    void HandleCooked() override {
        Super::HandleCooked();
        isOn = false;
        // A halfway call that is still due would turn the dial from rest back to face 1.
        CancelAfter(&Self::HandleHalf);
        ShowTime(0);
        PlaySoundHere(finishedSound);
    }

  private:
    void SocketReceive(Object*, KTDraggableObject* thing) { isFood = bool(thing->Get<KTEFoodItem>()); }
    void HandleHalf() { ShowTime(1); }
    void ShowTime(size_t face) {
        // A face without a sprite leaves the dial as it is: with two sprites, face 2 changes
        // nothing.
        if (timerSR && face < timerSprites.size()) timerSR->SetSprite(timerSprites[face]);
    }
};
DESCRIBE(KTCStreetKitchenOven, glowLight, socket, doorColl, inst, timerSR, timerSprites, timeToWash, workingSound,
         finishedSound, isFood, isOn);

}  // namespace
