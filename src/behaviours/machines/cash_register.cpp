#include "behaviours/machines/cash_register.h"

DESCRIBE(CashRegister);

void CashRegister::WhenLoaded() {
    if (!firstStart) clickSum = -1;
    firstStart = true;
}

void CashRegister::OnPointerDown(Vector2) {
    if (!canChange) return;
    ++clickSum;
    if (isOpen) {
        isOpen = false;
        HandleShut();
    } else if (clickSum == nrOfClicks) {
        clickSum = -2;  // the tap that shuts it makes this -1
        isOpen = true;
        HandleOpened();
    }
}

Ref<KTDraggableObject> CashRegister::Money() const {
    return spawner ? spawner->spawnTarget->Below<KTDraggableObject>() : nullptr;
}

void CashRegister::HandOutMoney() {
    if (!spawner || Money() || !spawner->GenerateNewItem() || !spawnCustomAngle) return;
    spawner->SpawnedDraggable()->Sprites()->SetLocalRotation(customAngle);
}
