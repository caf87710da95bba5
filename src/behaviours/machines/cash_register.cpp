#include "behaviours/machines/cash_register.h"

#include "engine/animate/animator.h"

DESCRIBE(CashRegister);

void CashRegister::TriggerCashRegister() {
    if (isOpen)
        CloseCashRegister();
    else if (++numberTimesClicked >= clickTimeNeeded)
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
