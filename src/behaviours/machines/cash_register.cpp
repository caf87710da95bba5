/*
 * Counts taps on a shut drawer until it opens and hands out an item; a tap on an open one shuts
 * it.
 */
#include "behaviours/machines/cash_register.h"

#include "engine/animate/animator.h"

DESCRIBE(CashRegister);
METHODS(CashRegister, TriggerCashRegister, OpenCashRegister, CloseCashRegister);

void CashRegister::TriggerCashRegister(bool forceOpen) {
    // With clickTimeNeeded at 3 the third tap opens. A forced call skips the count, and on an open
    // drawer it hands out once more.
    if (isOpen && !forceOpen)
        CloseCashRegister();
    else if (forceOpen || ++numberTimesClicked >= clickTimeNeeded)
        OpenCashRegister();
}

void CashRegister::OpenCashRegister() {
    isOpen = true;
    numberTimesClicked = 0;
    ShowDrawer();
    PlaySound(openSound);
    HandOut();
}

void CashRegister::CloseCashRegister() {
    isOpen = false;
    ShowDrawer();
    PlaySound(closeSound);
}

void CashRegister::ShowDrawer() {
    if (auto drawer = Get<Animator>()) drawer->Play(isOpen ? open : close);
}

void CashRegister::HandOut() {
    if (spawner) spawner->GenerateNewItem();
}
