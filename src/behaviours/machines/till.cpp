/*
 * Counts taps to open and shut a till, and leaves what happens then to the subclass through
 * HandleOpened and HandleShut.
 */
#include "behaviours/machines/till.h"

DESCRIBE(Till);

void Till::WhenLoaded() {
    if (!firstStart) clickSum = -1;
    firstStart = true;
}

void Till::OnPointerDown(Vector2) {
    if (!canChange) return;
    // With nrOfClicks 2 the count goes from -1 to 0, 1 and 2, so the third tap opens it.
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

Ref<KTDraggableObject> Till::Money() const {
    return spawner ? spawner->spawnTarget->Within<KTDraggableObject>() : nullptr;
}

void Till::HandOutMoney() {
    if (!spawner || Money() || !spawner->GenerateNewItem() || !spawnCustomAngle) return;
    spawner->SpawnedDraggable()->Sprites()->SetLocalRotation(customAngle);
}
