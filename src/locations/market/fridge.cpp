#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/object/kept.h"

namespace {

// A small fridge: magnets stick to its closed door, and its two shelves take food while it is open.
class KTCStreetFridgeMagnets : public KTBehaviour {
    COMPONENT(KTCStreetFridgeMagnets, KTBehaviour)
    Ref<GameObject> fridgeSocket1, fridgeSocket2;  // inside
    Ref<GameObject> socket;                        // on the door

    void Start() override { Open(!socket->ActiveSelf()); }
    void Open(bool open) {
        socket->SetActive(!open);
        food.Open();
        for (auto& shelf : {fridgeSocket1, fridgeSocket2}) {
            shelf->Get<Collider2D>()->SetEnabled(open);
            if (!open) food.CloseAll(shelf->transform);
        }
    }

  private:
    TouchLock food;  // locks the food while the door is closed
};
DESCRIBE_WITH_KEPT(KTCStreetFridgeMagnets, fridgeSocket1, fridgeSocket2, socket, KEPT(float, scale));

// A component on the picture of the open fridge door. It tells the fridge when the door opens and closes.
class KTCStreetFridgeDoor : public KTBehaviour {
    COMPONENT(KTCStreetFridgeDoor, KTBehaviour)
    Ref<KTCStreetFridgeMagnets> magnetScript;

    void OnEnable() override { SetOpen(true); }
    void OnDisable() override { SetOpen(false); }

  private:
    void SetOpen(bool open) {
        if (magnetScript) magnetScript->Open(open);
    }
};
DESCRIBE(KTCStreetFridgeDoor, magnetScript);

}  // namespace
