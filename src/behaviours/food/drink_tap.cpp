/*
 * Runs a tap that turns touches into portions of a drink. OnPointerDown either starts a stream,
 * ends one or, with an empty tank, only asks for a refill. A stream into a cup lasts until the cup
 * reports that it is full, while one into nothing is ended by a timer. Both meet in StopPouring,
 * which clears isOn, the flag that decides what the next touch does.
 */
#include "behaviours/food/drink_tap.h"

DESCRIBE(DrinkTap);
METHODS(DrinkTap, Refill);
METHOD_AS(DrinkTap, CurrentLevel, [](DrinkTap& tap, int portions) { tap.SetCurrentLevel(portions); });
EVENTS(DrinkTap, OnIsFull, OnFilling);

void DrinkTap::Start() {
    filling = LoopSound(sound);
    spilling = LoopSound(soundWithNoGlass);
    Refill();
    EndSpill();  // it may have been saved while it ran
}

void DrinkTap::WhenLoaded() {
    if (!_socket) return;
    _socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreInteractionWithDraggable);
    Listen(_socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
    Listen(_socket->OnRemovedObject, &Self::Socket_OnRemovedObject);
    // This cup was in the socket before the listeners above were added, so its full signal is
    // hooked up here.
    if (auto cup = Cup()) Listen(cup->OnIsFull, &Self::Controller_OnIsFull);
}

void DrinkTap::SetCurrentLevel(int portions) {
    _currentLevel = portions;
    // With 10 refills and 3 portions left, the gauge is scaled to 0.3 of its height. The max keeps
    // a tank with 0 refills from dividing by zero.
    if (liquidLevel) liquidLevel->transform->SetLocalScale({1, float(portions) / float(std::max(1, refills)), 1});
}

void DrinkTap::OnPointerDown(Vector2) {
    if (_currentLevel <= 0) {
        RefillLater();
        return;
    }
    if (isOn) {
        if (IsTaken())
            Controller_OnIsFull();
        else
            StopPouring();
        return;
    }
    auto cup = Cup();
    if (!IsTaken()) {
        StartPouring(spilling);
        After(SpillTime(), &Self::EndSpill);
    } else if (!cup || cup->IsFilled()) {
        // Only the flag is set, without stream or portion; the next touch clears it through
        // Controller_OnIsFull.
        isOn = true;
    } else {
        StartPouring(filling);
        FillCup(cup);
        SetCurrentLevel(_currentLevel - 1);
        if (_currentLevel == 0) RefillLater();
    }
}

void DrinkTap::StartPouring(OwnSound& noise) {
    isOn = true;
    ShowTap(true);
    noise.Play();
    partInst.SetColor(liquidColor);
    partInst.Play();
}

void DrinkTap::FillCup(const Ref<KTECup>& cup) {
    cup->color = liquidColor;
    cup->FillAll(0.05f, liquidColor);
    OnFilling(this);
}

void DrinkTap::StopPouring() {
    CancelAfter(&Self::EndSpill);
    isOn = false;
    ShowTap(false);
    filling.Stop();
    spilling.Stop();
    partInst.Stop();
}

void DrinkTap::EndSpill() {
    StopPouring();
    partInst.Clear();
}

void DrinkTap::Socket_OnReceivedObject() {
    auto cup = Cup();
    if (!cup) return;
    Listen(cup->OnIsFull, &Self::Controller_OnIsFull);
    // A spill that a cup catches must not be cut off by its timer; now the full cup ends it.
    CancelAfter(&Self::EndSpill);
    if (!isOn) return;
    if (cup->IsFilled())
        StopPouring();
    else
        FillCup(cup);
}

void DrinkTap::Socket_OnRemovedObject(KTDraggableObject* thing) {
    if (auto cup = thing->Within<KTECup>()) {
        cup->StopFilling();
        Unlisten(cup->OnIsFull, &Self::Controller_OnIsFull);
    }
    StopPouring();
    OnIsFull(this);
}

void DrinkTap::Controller_OnIsFull() {
    if (!IsTaken()) return;
    if (auto cup = Cup()) cup->StopFilling();
    StopPouring();
    OnIsFull(this);
}

void DrinkTap::RefillLater() {
    if (refillWhenEmpty) After(refillInterval, &Self::Refill);
}

void DrinkTap::Refill() {
    CancelAfter(&Self::Refill);
    SetCurrentLevel(refills);
}
