#include "core/basics/touch_lock.h"
#include "core/script.h"

namespace {

// One half of a cupboard's double door, drawn picture by picture. While it is shut, fingers can't reach the things
// below otherDoor. That is the other half, or this half itself.
class KTCMuseumRightDoorFix : public KTInteractive {
    COMPONENT(KTCMuseumRightDoorFix, KTInteractive)
    Ref<KTCMuseumRightDoorFix> otherDoor;
    List<Ref<GameObject>> doorGameobjects;  // from shut to open
    bool isOpen = false;
    int curr = 0;

    void WhenLoaded() override {
        if (swinging) return;  // after a pause it goes on
        isOpen = !doorGameobjects.empty() && doorGameobjects.back()->ActiveSelf();
        // Content may have them off, because the door is shut. MakeTouchable would also make worn clothes solid.
        for (auto* box : CollidersBehind()) {
            auto thing = box->Get<KTDraggableObject>();
            if (!thing || !thing->IsGrowingBack()) box->SetEnabled(true);
        }
        SettleDoor();
    }

    void BeforeSave() override { SettleDoor(); }
    void OnPointerDown(Vector2) override {
        isOpen = !isOpen;
        swinging.Stop();
        if (!isOpen) SetPassable(false);
        swinging = StartRoutine(SwingDoor());
    }

  private:
    void SettleDoor() {
        curr = isOpen ? LastIndex() : 0;
        ShowOnly(doorGameobjects, curr);
        SetPassable(isOpen);
    }

    int LastIndex() const { return std::max(0, int(doorGameobjects.size()) - 1); }
    Routine SwingDoor() {
        constexpr float kPicture = 0.1f;  // seconds
        while (curr != (isOpen ? LastIndex() : 0)) {
            co_await Seconds(kPicture);
            curr += isOpen ? 1 : -1;
            ShowOnly(doorGameobjects, curr);
        }
        co_await Seconds(kPicture);
        if (isOpen) SetPassable(true);
    }

    void SetPassable(bool on) {
        behindDoorLock.Open();
        if (on) return;
        for (auto* box : CollidersBehind()) behindDoorLock.Close(Ref<Collider2D>(box));
    }

    List<BoxCollider2D*> CollidersBehind() const {
        List<BoxCollider2D*> boxes;
        if (otherDoor) boxes = otherDoor->gameObject->AllWithin<BoxCollider2D>();
        std::erase_if(boxes, [&](auto* box) { return !box->IsTrigger() || box->gameObject == otherDoor->gameObject; });
        return boxes;
    }

    RoutineHandle swinging;
    TouchLock behindDoorLock;
};
DESCRIBE(KTCMuseumRightDoorFix, otherDoor, doorGameobjects).NotSaved().Ignores({"isOpen", "curr"});

}  // namespace
