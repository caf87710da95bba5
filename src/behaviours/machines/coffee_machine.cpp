/*
 * Fills cups look by look, and adds two machines and a spawner helper that use this. Pour starts
 * two things side by side: the work, which holds the locks and ends in HandlePoured, and the
 * filling routine, which changes the looks on the way. The police machine gets a new cup from its
 * spawner, lowers it with the socket and times the tap and the press to the pouring. The other
 * machine fills the cup that already stands in its socket. Overrides of HandlePoured call the base
 * first, which completes the cup.
 */
#include "behaviours/machines/coffee_machine.h"

#include "behaviours/toolkit/make_touchable.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

DESCRIBE(CoffeeMachine);

// How many looks are missing until the cup is full.
static int MissingLooks(const KTEFoodItem& cup) { return cup.StateCount() - 1 - std::max(0, cup.currentState); }

// The work lasts for the delay and the pouring together, so the cup stays locked from the call on,
// also before any coffee is seen.
void CoffeeMachine::Pour(Ref<KTEFoodItem> into, float seconds, float delay) {
    cup = std::move(into);
    pouring.Begin(this, delay + seconds, &Self::HandlePoured);
    pouring.lock.CloseAll(cup);
    filling = StartRoutine(YPour(seconds, delay));
}

Routine CoffeeMachine::YPour(float seconds, float delay) {
    co_await Seconds(delay);
    // Counted after the delay, from the look the cup has by then. With three missing looks and 2
    // seconds, Reset gets 3, 2 and 1, two thirds of a second apart, and HandlePoured does the last
    // Reset. With none missing the loop is skipped, and nothing is divided by zero.
    int missing = cup ? MissingLooks(*cup) : 0;
    for (int left = missing; left > 0 && cup; --left) {
        cup->Reset(left);
        co_await Seconds(seconds / float(missing));
    }
}

void CoffeeMachine::HandlePoured() {
    // Stopped first, so that the routine can't set an earlier look on a cup that is already full.
    filling.Stop();
    if (cup) cup->Reset();
}

// ---- with a button for a new cup

DESCRIBE_WITH_UNUSED(KTCPoliceCoffeeMachine, clickSpawner, clickMachine, socketMachine,
                     UNUSED_FIELD(float, coinPos, -0.06f), socketMachineCurrentPos, socketMachineAfterPos, spawner, tap,
                     UNUSED_FIELD(Ref<Transform>, cupPos), isPouring, loopSound);

void KTCPoliceCoffeeMachine::Start() {
    isPouring = false;  // the save has ended the pouring
    hum = LoopSound(loopSound, 0.65f);
    if (clickSpawner) {
        clickSpawner->SetColliders(true);
        Listen(clickSpawner->OnPointerDown, &Self::ClickSpawner_OnPointerDown);
    }
    if (!socketMachine) return;
    if (spawner) Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
    Listen(socketMachine->OnRemovedObject, &Self::SocketMachine_OnRemovedObject);
    socketMachine->SetCollider(false);  // takes only new cups
}

void KTCPoliceCoffeeMachine::WhenLoaded() {
    if (socketMachine) MakeTouchable(socketMachine->FirstPresent());
}

void KTCPoliceCoffeeMachine::ClickSpawner_OnPointerDown() {
    // The stock is checked before DiscardAll: when the spawner has run out, the old cup stays in
    // the socket.
    if (isPouring || !socketMachine || !spawner || spawner->AvailItemsCount() == 0) return;
    constexpr float kRuns = 2;  // seconds
    socketMachine->DiscardAll();
    // If no item comes out, the button stays free and the hum doesn't start.
    isPouring = spawner->GenerateNewItem();
    if (!isPouring) return;
    hum.Play();
    After(kRuns, &Self::StopHum);
}

void KTCPoliceCoffeeMachine::Spawner_OnDraggableSpawned(KTDraggableObject* cup) {
    constexpr float kSpeed = 1.3f, kUntilItPours = 1.5f, kPours = 2;
    if (!socketMachine->Contains(cup)) socketMachine->Receive(cup);
    cup->SetLocalPosition({});
    auto coffee = cup->Get<KTEFoodItem>();
    if (coffee) Empty(coffee);
    // Places 0.65 apart take half a second. The tap is then lowered at 0.5 seconds, the machine is
    // pressed and the pouring begins at 2, and the cup is full at 4.
    float descent = std::abs(socketMachineCurrentPos - socketMachineAfterPos) / kSpeed;  // seconds
    Pour(coffee, kPours, descent + kUntilItPours);
    pouring.lock.CloseAll(clickSpawner);
    // Pour locks just the KTEFoodItem it is given, so a cup without one is locked here. The work
    // runs its time for such a cup too.
    if (!coffee) pouring.lock.CloseAll(cup);
    Tween::MoveTo(socketMachine, OnlyY(socketMachineAfterPos), descent).Local().Ease(Ease::InSine);
    After(descent, &Self::LowerTap);
    After(descent + kUntilItPours, &Self::PressMachine);
}

void KTCPoliceCoffeeMachine::LowerTap() { MoveTap(-0.392f, 0.5f); }
void KTCPoliceCoffeeMachine::PressMachine() {
    if (clickMachine) clickMachine->SimulatePointerDown(clickMachine->WorldPosition());
}

void KTCPoliceCoffeeMachine::StopHum() { hum.Stop(); }

void KTCPoliceCoffeeMachine::HandlePoured() {
    Super::HandlePoured();
    // When the work ends early these calls may still be waiting, and would press the machine or
    // move the tap after the end.
    CancelAfter(&Self::LowerTap);
    CancelAfter(&Self::PressMachine);
    CancelAfter(&Self::StopHum);
    hum.Stop();
    LowerTap();  // a save ends the pouring before the tap was lowered
    isPouring = false;
}

void KTCPoliceCoffeeMachine::SocketMachine_OnRemovedObject() {
    // A tween that is still lowering the socket would pull it down again after the jump back up.
    Tween::Stop(socketMachine);
    socketMachine->SetLocalPositionY(socketMachineCurrentPos);
    MoveTap(-0.084f, 1.5f);
    After(0.15f, &Self::ParticlePos);
}

void KTCPoliceCoffeeMachine::ParticlePos() {
    if (auto steam = socketMachine->Within<KTEInstantiateParticleSystem>()) steam->SetLocalPosition({0.002f, 0.175f});
}

void KTCPoliceCoffeeMachine::MoveTap(float height, float speed) {
    // Moves at a speed and not for a time: the 0.308 between the two heights takes about 0.6
    // seconds down at 0.5, and 0.2 seconds up at 1.5.
    if (tap.IsAssigned()) Tween::MoveTo(tap.Target(), OnlyY(height)).Local().Speed(speed).Ease(Ease::InSine);
}

namespace {

// A coffee machine whose button fills the cup below it. The first coffee is seen after a moment, and then it rises for
// as long as the sound lasts.
class KTCCoffeemachine : public CoffeeMachine {
    COMPONENT(KTCCoffeemachine, CoffeeMachine)
    Ref<KTSocket> cupSocket;
    Ref<KTClickableObject> button;
    Ref<AudioClip> coffeeSound;
    Effect ps;  // its steam

    void Start() override {
        pouring.signs.effect = ps;
        if (auto* steam = ps.System()) {  // its template may play at once, or have its emission off
            steam->Stop();
            for (auto* part : steam->gameObject->AllWithin<ParticleSystem>()) part->emission = true;
        }
        if (button) Listen(button->OnPointerUp, &Self::HandleClick);
    }

  protected:
    void HandlePoured() override {
        Super::HandlePoured();
        MakeTouchable(this);
    }

  private:
    void HandleClick() {
        auto cup = cupSocket ? GetFrom<KTEFoodItem>(cupSocket->FirstChild()) : nullptr;
        if (pouring || !cup || IsFull(cup)) return;
        PlaySound(coffeeSound);
        float seconds = coffeeSound ? coffeeSound->Length() : 0.2f;
        // With a sound of 3 seconds and three missing looks the delay is 1 second: the look
        // changes at 1, 2 and 3 seconds, and the cup is full at 4.
        float untilSeen = seconds / float(std::max(1, MissingLooks(*cup)));  // a cup may have only one look
        Pour(cup, seconds, untilSeen);
        pouring.lock.Close(this);
    }
};
DESCRIBE(KTCCoffeemachine, cupSocket, button, coffeeSound, ps);

// Empties the cups of the spawner on the same object before they come out.
class KTCCoffeecupSpawner : public KTBehaviour {
    COMPONENT(KTCCoffeecupSpawner, KTBehaviour)
    void Start() override {
        auto spawner = Get<KTConstantSpawner>();
        Listen(spawner->OnDraggableAdded, &Self::HandleAdd);
        // Cups waiting in the pool may be inactive, so these are searched too. Cups added later go
        // through HandleAdd.
        auto cups = spawner->poolTransform->gameObject->AllWithin<KTEFoodItem>(Inactive::Include);
        for (auto* cup : cups) CoffeeMachine::Empty(cup);
        if (!cups.empty() || spawner->spawnTargets.empty()) return;
        // With no cup in the pool, the first spawn target itself is emptied.
        if (auto onlyCup = GetWithin<KTEFoodItem>(spawner->spawnTargets.front())) CoffeeMachine::Empty(onlyCup);
    }

  private:
    void HandleAdd(KTBehaviour* item) {
        if (auto cup = item->Get<KTEFoodItem>()) CoffeeMachine::Empty(cup);
    }
};
DESCRIBE(KTCCoffeecupSpawner).Needs<KTConstantSpawner>();

}  // namespace
