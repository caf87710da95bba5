/*
 * Pressing the trampoline locks its cloth and takes the people off it; after the release, a
 * repeated check waits until the trampoline stands, and then unlocks the cloth.
 */
#include "behaviours/play/trampoline.h"
#include "behaviours/characters/character.h"
#include "behaviours/things/standing.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "core/game/utilities.h"

namespace {

// A trampoline that can be carried away. People who jump on it get off first.
class KTCDanceSchoolTrampoline : public KTInteractive {
    COMPONENT(KTCDanceSchoolTrampoline, KTInteractive)
    Ref<GameObject> col;  // the cloth, with its KTCHomeJump

    void OnPointerDown(Vector2) override {
        // A press may come while the check from the last release still runs, which could unlock
        // the cloth in mid-carry.
        CancelAfter(&Self::OpenWhenStanding);
        lock.Close(col->transform);
        // The loop walks a copy of the list, so RemoveItem may change the original meanwhile.
        if (auto jump = col->Get<KTCHomeJump>())
            for (auto jumpers = jump->items; auto& jumper : jumpers) jump->RemoveItem(jumper);
        for (auto* person : col->AllWithin<KTECharacterController>()) {
            KTUtilities::FreeTransform(person);
            person->Get<KTDraggableObject>()->BeginDrop();
        }
    }

    void OnPointerUp(Vector2) override { Every(0.1f, 0.1f, &Self::OpenWhenStanding); }

  private:
    void OpenWhenStanding() {
        // Not standing yet: the repeat stays on and tries again 0.1 seconds later.
        if (!SettleIfStanding(Get<KTDraggableObject>())) return;
        CancelAfter(&Self::OpenWhenStanding);
        OpenFor(lock, col);
    }

    TouchLock lock;
};
DESCRIBE(KTCDanceSchoolTrampoline, col);

}  // namespace
