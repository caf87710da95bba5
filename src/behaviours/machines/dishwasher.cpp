#include "behaviours/machines/dishwasher.h"

#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/food/plate.h"
#include "behaviours/food/vessels.h"
#include "behaviours/machines/dial.h"
#include "engine/object/unused_fields.h"

DESCRIBE(Dishwasher);

void Dishwasher::Start() {
    Listen(socket->OnBeforeReceivedObject, &Self::HandleOnBeforeReceiveObject);
    Listen(socket->OnRemovedObject, &Self::HandleOnRemovedObject);
}

static void SetTouchable(const GameObject* dishes, bool touchable) {
    for (auto* dish : dishes->AllWithin<KTDraggableObject>()) dish->SetCollider(touchable);
}

void Dishwasher::SetOpen(bool open) {
    isOpen = open;
    socket->SetCollider(open);
    SetTouchable(socket->gameObject, open);
}

bool Dishwasher::CanEnter(KTDraggableObject* thing) const {
    return allowedNames.empty() ||
           std::ranges::any_of(allowedNames, [&](auto& name) { return NameContains(thing, name, Letters::AnyCase); });
}

// Takes the food out of a dish. Food on a plate stays until it is washed off.
static void DiscardFoodFrom(KTDraggableObject* dish) {
    for (auto* inside : dish->gameObject->AllWithin<KTSocket>()) {
        if (!inside->Get<KTEPlate>())
            for (auto& thing : std::vector(inside->DraggablesList()))
                if (thing && thing->Get<KTEFoodItem>()) inside->Discard(thing);
    }
}

// Dishes in the rack can't be filled, so that the next dish finds its place beside them.
static void SetFillable(KTDraggableObject* dish, bool fillable) {
    for (auto* inside : dish->gameObject->AllWithin<KTSocket>(Inactive::Include)) inside->SetCollider(fillable);
    if (auto stackable = dish->Within<KTEStackable>(Inactive::Include)) stackable->SetEnabled(fillable);
}

void Dishwasher::HandleOnBeforeReceiveObject(KTDraggableObject* dish) {
    if (!CanEnter(dish)) {
        socket->Discard(dish);
        return;
    }
    DiscardFoodFrom(dish);
    SetFillable(dish, false);
    auto stack = dish->Get<KTEStackable>();
    if (stack && !stack->stack.empty())
        socket->Discard(dish);
    else
        Arrange(dish);
}

void Dishwasher::HandleOnRemovedObject(KTDraggableObject* dish) {
    SetFillable(dish, true);
    if (!isOpen) SetTouchable(dish->gameObject, true);  // a finger had it already when the door closed
}

void Dishwasher::Clean(const KTSocket& rack) {
    for (auto& dish : std::vector(rack.DraggablesList())) {
        if (!dish) continue;
        if (auto cup = dish->Get<KTECup>()) cup->SetLevel(0);
        auto drink = dish->Get<KTEFoodItem>();
        if (drink && drink->cookType == KTEFoodItem::CookType::Drink) drink->Reset(drink->StateCount() - 1);
        if (auto bowl = dish->Get<KTEBowl>()) {
            bowl->RemoveAll();
            bowl->SetLevel(0);
        }
        auto plate = dish->Within<KTEPlate>();
        if (!plate) continue;
        plate->RemoveSoup();
        for (auto& food : std::vector(plate->PlateSocket()->DraggablesList()))
            if (food) food->DestroyMe();
    }
}

namespace {

// A dishwasher. When its door shuts with dishes inside, it washes them, opens by itself and lets them sparkle. It is on
// the same object as its door.
class KTCDishWasher : public Dishwasher {
    COMPONENT(KTCDishWasher, Dishwasher)
    Ref<GameObject> onLight, offLight;  // while it is shut, and open
    Effect bubbleParticles, sparkleParticles;
    Ref<SpriteRenderer> timerSR;
    List<Ref<Sprite>> timerSprites;  // at rest, in the second half and in the first half of a wash
    float timeToWash = 0;            // seconds, without the beeps at the end
    Ref<AudioClip> beepSound, workingSound;

    void WhenPaused() override {
        if (!washing) return;
        Clean(*socket);
        StopDishWasher();
    }

    void Start() override {
        Super::Start();
        working = LoopSound(workingSound);
        door = Get<KTEObjectAnimation>();
        Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleDoorClicked);
        Listen(door->onEndAnimReached, &Self::HandleOnDoorOpen);
        Listen(door->onStartAnimReached, &Self::HandleOnDoorClose);
        SetOpen(isOpen || door->inverse);  // its next way is back: it stands open
        SetRunningIndicator(isOpen);
    }

  private:
    void HandleDoorClicked() {
        if (!washing) door->PlayTheAnimation();
    }

    void HandleOnDoorOpen() {
        SetOpen(true);
        SetRunningIndicator(true);
    }

    void HandleOnDoorClose() {
        SetOpen(false);
        SetRunningIndicator(false);
        if (socket->FirstPresent()) washing = StartRoutine(StartWashing());
    }

    void SetRunningIndicator(bool open) {
        SetShown(onLight, !open);
        SetShown(offLight, open);
        if (!open) ShowTimer(0);
    }

    void ShowTimer(size_t number) { ShowOnDial(timerSR, timerSprites, number); }
    Routine StartWashing() {
        working.Play();
        PlaySoundHere(beepSound);
        bubbleParticles.Play();
        ShowTimer(2);
        co_await Seconds(timeToWash / 2);
        ShowTimer(1);
        Clean(*socket);
        co_await Seconds(timeToWash / 2);
        PlaySoundHere(beepSound);
        for (int i = 0; i < 2; ++i) {
            co_await Seconds(0.5f);
            PlaySoundHere(beepSound);
        }
        StopDishWasher();
    }

    void StopDishWasher() {
        if (!washing) return;
        washing.Stop();
        SetRunningIndicator(false);
        bubbleParticles.Stop();
        working.Stop();
        door->PlayTheAnimation();
        if (socket->FirstPresent()) sparkleParticles.Play();
    }

    OwnSound working;
    Ref<KTEObjectAnimation> door;
    RoutineHandle washing;
};
DESCRIBE_WITH_UNUSED(KTCDishWasher, socket, onLight, offLight, bubbleParticles, sparkleParticles, timerSR, timerSprites,
                     timeToWash, allowedNames, UNUSED_FIELD(float, plateMoveAmount, 0.39f), beepSound, workingSound,
                     isOpen);
METHODS(KTCDishWasher, StopDishWasher);

}  // namespace
