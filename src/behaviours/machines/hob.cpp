/*
 * Heats what lies on a stove's ring. Use connects the ring, and from then on three things lead to
 * Cook: the stove is switched on, a pan arrives, or something is put into a pan while the ring
 * burns. Cook starts the frying at once and leaves the food to YCook, which first waits for
 * cookDelay. Burn(false) ends both.
 */
#include "behaviours/machines/hob.h"

#include "behaviours/food/food_item.h"
#include "behaviours/food/frying.h"
#include "core/game/named_events.h"
#include "engine/particles/particle_system.h"

DESCRIBE(Hob);

void Hob::Use(Ref<KTSocket> place) {
    ring = std::move(place);
    if (!ring) return;
    Listen(ring->OnReceivedObject, &Self::HandleReceived);
    Listen(ring->OnRemovedObject, &Self::HandleRemoved);
}

void Hob::WhenLoaded() {
    if (!ring) return;
    // Pans that are already there after loading take the same way as new ones, so their sockets
    // are listened to and a burning stove heats them again.
    for (auto& pan : std::vector(ring->DraggablesList())) HandleReceived(this, pan);
}

void Hob::Burn(bool on) {
    if (!ring) return;
    if (auto pan = ring->FirstChild()) TellTeapot(pan, on);
    if (on) {
        Cook();
        return;
    }
    Fry(ring->gameObject, false);
    // This drops each YCook that is still waiting, so food whose delay has not run out stays as it
    // is.
    StopAllRoutines();
}

void Hob::Cook() {
    Fry(ring->gameObject, true);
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
    Fry(pan->gameObject, false);
}

void Hob::HandleFilled() {
    if (Burns()) Cook();
}

void Hob::ListenTo(KTDraggableObject* pan, bool on) {
    for (auto* inside : pan->gameObject->AllBelow<KTSocket>()) {
        // Removing the listeners first keeps a pan that comes here twice from being heard twice.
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
    auto steam = teapot->transform->FindChild("Steam")->Below<ParticleSystem>();
    if (steam) on ? steam->Play() : steam->Stop();
}

Routine Hob::YCook() {
    co_await Seconds(cookDelay);
    // The food is looked up after the delay, so what was added meanwhile is cooked too, and what
    // was taken away is not.
    auto all = ring->gameObject->AllBelow<KTEFoodItem>();
    std::vector<Ref<KTEFoodItem>> food(all.begin(), all.end());
    if (!food.empty()) OnOvenCooking();
    for (auto& item : food) {
        auto isGrowing = [&] {
            auto thing = GetFrom<KTDraggableObject>(item);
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
        // This must change before Burn is called, because Burns reads it.
        isOff = !isOff;
        if (!isOff) PlaySoundHere(turnOnStoveSound);
        Burn(!isOff);
    }

  protected:
    bool Burns() const override { return !isOff; }
};
DESCRIBE(KTCStreetOven, cookDelay, rSocket, turnOnStoveSound, isOff);
EVENTS(KTCStreetOven, OnOvenCooking);

}  // namespace
