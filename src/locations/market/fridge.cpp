#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"

namespace {

// A small fridge: magnets stick to its closed door, and its two shelves take food while it is open.
class KTCStreetFridgeMagnets : public KTBehaviour {
    COMPONENT(KTCStreetFridgeMagnets, KTBehaviour)
    Ref<GameObject> fridgeSocket1, fridgeSocket2;  // inside
    Ref<GameObject> socket;                        // on the door

    void Start() override { SetOpen(!socket->ActiveSelf()); }
    void SetOpen(bool open) {
        socket->SetActive(!open);
        foodLock.Open();
        for (auto& shelf : {fridgeSocket1, fridgeSocket2}) {
            shelf->Get<Collider2D>()->SetEnabled(open);
            if (!open) foodLock.CloseAll(shelf->transform);
        }
    }

  private:
    TouchLock foodLock;  // closed while the door is shut
};
DESCRIBE_WITH_UNUSED(KTCStreetFridgeMagnets, fridgeSocket1, fridgeSocket2, socket, UNUSED_FIELD(float, scale));

// A component on the picture of the open fridge door. It tells the fridge when the door opens and closes.
class KTCStreetFridgeDoor : public KTBehaviour {
    COMPONENT(KTCStreetFridgeDoor, KTBehaviour)
    Ref<KTCStreetFridgeMagnets> magnetScript;

    void OnEnable() override { SetOpen(true); }
    void OnDisable() override { SetOpen(false); }

  private:
    void SetOpen(bool open) {
        if (magnetScript) magnetScript->SetOpen(open);
    }
};
DESCRIBE(KTCStreetFridgeDoor, magnetScript);

}  // namespace
