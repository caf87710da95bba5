/*
 * Cooks what stands on a stove's socket while the flame is on. Flame changes come in through
 * SetBurning and things through the socket's events; both lead to Cook, which starts the frying at
 * once and a countdown for the other food. Sockets inside a pan are listened to from its arrival
 * until its removal, so food added to a pan on a lit ring cooks too. UseRing must come first,
 * because the handlers use ring unchecked.
 */
#include "behaviours/machines/cooking_ring.h"

#include "behaviours/food/food_item.h"
#include "behaviours/food/frying.h"
#include "engine/particles/particle_system.h"

DESCRIBE(CookingRing);
EVENTS(CookingRing, OnOvenCooking);

void CookingRing::UseRing(Ref<KTSocket> socket) {
    ring = std::move(socket);
    if (!ring) return;
    Listen(ring->OnReceivedObject, &Self::HandleReceived);
    Listen(ring->OnRemovedObject, &Self::HandleRemoved);
}

// Things already on the ring at the opening go through the same steps as new arrivals, so their
// inner sockets are heard and a lit ring starts cooking them.
void CookingRing::WhenLoaded() {
    if (!opening.IsNow() || !ring) return;
    for (auto& pan : std::vector(ring->DraggablesList())) HandleReceived(pan);
}

// Some teapots and kettles are known by their steam, others by their name.
static bool IsTeapot(const KTDraggableObject* pan) {
    return pan->transform->FindChild("Steam") || NameContains(pan, "teapot", Letters::AnyCase);
}

// The thing that stands on the ring, or one in this holder. Null: neither of them.
static Ref<KTDraggableObject> TeapotOn(const KTDraggableObject* pan) {
    for (auto* thing : pan->gameObject->AllWithin<KTDraggableObject>())
        if (IsTeapot(thing)) return thing;
    return nullptr;
}

void CookingRing::SetBurning(bool burns) {
    if (!ring) return;
    for (auto& pan : std::vector(ring->DraggablesList()))
        if (auto teapot = pan ? TeapotOn(pan) : nullptr) SetSteaming(teapot, burns);
    if (burns) {
        if (ring->Count() > 0) Cook();
        return;
    }
    // Putting out the flame drops the running countdowns. With a cookDelay of 5, food heated for 3
    // seconds waits the full 5 after the next lighting.
    StopFrying(ring->gameObject);
    StopAllRoutines();
}

void CookingRing::Cook() {
    StartFrying(ring->gameObject);
    StartRoutine(YCook());
}

void CookingRing::HandleReceived(KTDraggableObject* pan) {
    for (auto* inside : pan->gameObject->AllWithin<KTSocket>()) {
        Listen(inside->OnReceivedObject, &Self::HandleFilled);
        Listen(inside->OnRemovedObject, &Self::HandleEmptied);
    }
    // The listening above is set up even without a flame, since the ring may be lit later while
    // the pan stays.
    if (!IsBurning()) return;
    if (auto teapot = TeapotOn(pan)) SetSteaming(teapot, true);
    Cook();
}

void CookingRing::HandleRemoved(KTDraggableObject* pan) {
    // Otherwise filling this pan elsewhere would still start cooking here.
    StopListeningTo(pan);
    if (auto teapot = TeapotOn(pan)) SetSteaming(teapot, false);
    StopFrying(pan->gameObject);
    if (!ring->Count()) StopAllRoutines();  // the next pan needs its full time
}

void CookingRing::HandleFilled(KTDraggableObject* thing) {
    if (!IsBurning()) return;
    if (IsTeapot(thing)) SetSteaming(thing, true);
    Cook();
}

void CookingRing::HandleEmptied(KTDraggableObject* thing) {
    if (IsTeapot(thing)) SetSteaming(thing, false);
}

void CookingRing::StopListeningTo(KTDraggableObject* pan) {
    for (auto* inside : pan->gameObject->AllWithin<KTSocket>()) {
        Unlisten(inside->OnReceivedObject, &Self::HandleFilled);
        Unlisten(inside->OnRemovedObject, &Self::HandleEmptied);
    }
}

void CookingRing::SetSteaming(KTDraggableObject* teapot, bool steams) {
    auto spout = teapot->transform->FindChild("Steam");
    // A teapot known by its name may have no such child, so its first particle system serves
    // instead.
    auto steam = spout ? spout->Within<ParticleSystem>() : teapot->Within<ParticleSystem>();
    if (steam && steams) steam->Play();
    if (steam && !steams) steam->Stop();
}

Routine CookingRing::YCook() {
    co_await Seconds(cookDelay);
    // Food is looked up after the delay, so things added meanwhile are included and things taken
    // away are not.
    auto items = ring->gameObject->AllWithin<KTEFoodItem>();
    List<Ref<KTEFoodItem>> food(items.begin(), items.end());  // some may disappear while others still grow
    if (!food.empty()) OnOvenCooking();
    for (auto& item : food) {
        auto isGrowing = [&] {
            auto thing = GetFrom<KTDraggableObject>(item);
            // At a scale of 0.98 the food is still waited for, at 0.995 it counts as grown. Food
            // that has vanished ends the wait.
            return thing && thing->Sprites()->Scale().x < 0.99f;
        };
        while (isGrowing()) co_await NextFrame();
        if (item) item->CookFood(true);
    }
}

namespace {

// A stove that a tap switches on and off.
class KTCStreetOven : public CookingRing {
    COMPONENT(KTCStreetOven, CookingRing)
    RComponent rSocket;
    Ref<AudioClip> turnOnStoveSound;
    bool isOff = true;

    void Start() override { UseRing(rSocket.GetTarget<KTSocket>()); }
    void OnPointerDown(Vector2) override {
        isOff = !isOff;
        if (!isOff) PlaySoundHere(turnOnStoveSound);
        SetBurning(!isOff);
    }

  protected:
    bool IsBurning() const override { return !isOff; }
};
DESCRIBE(KTCStreetOven, cookDelay, rSocket, turnOnStoveSound, isOff);
EVENTS(KTCStreetOven, OnOvenCooking);

}  // namespace
