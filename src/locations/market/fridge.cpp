#include "core/basics/touch_lock.h"
#include "core/script.h"

namespace {

// A small fridge: magnets stick to its closed door, and its two shelves take food while it is open.
class KTCStreetFridgeMagnets : public KTBehaviour {
    COMPONENT(KTCStreetFridgeMagnets, KTBehaviour)
    Ref<GameObject> fridgeSocket1, fridgeSocket2;  // inside
    Ref<GameObject> socket;                        // on the door
    float scale = 0;                               // width of that socket while the door moves
    bool opensAtOnce = false;                      // the door has no picture of its own for the way

    void Start() override { SetOpen(socket && !socket->ActiveSelf()); }
    void SetOpen(bool open) {
        SetShown(socket, !open);
        foodLock.Open();
        for (auto& shelf : {fridgeSocket1, fridgeSocket2}) {
            if (!shelf) continue;
            shelf->Get<Collider2D>()->SetEnabled(open);
            if (!open) foodLock.CloseAll(shelf->transform);
        }
    }

    void Activate(bool magnets) { SetOpen(!magnets); }
    void ScaleDown() { SetWidth(scale); }
    void ScaleUp() { SetWidth(1); }

  private:
    void SetWidth(float width) {
        if (socket) socket->transform->SetLocalScale({width, 1, 1});
    }

    TouchLock foodLock;  // closed while the door is shut
};
DESCRIBE(KTCStreetFridgeMagnets, fridgeSocket1, fridgeSocket2, socket, scale, opensAtOnce).ContentOnly({"opensAtOnce"});
METHODS(KTCStreetFridgeMagnets, Activate, ScaleDown, ScaleUp);

// A component on the picture of the moving fridge door, which is seen once on the way open and once on the way shut. It
// tells the fridge about both. For a fridge that opens at once, it is on the picture of the open door.
class KTCStreetFridgeDoor : public KTBehaviour {
    COMPONENT(KTCStreetFridgeDoor, KTBehaviour)
    Ref<KTCStreetFridgeMagnets> magnetScript;

    void OnEnable() override { HandleSeen(true); }
    void OnDisable() override { HandleSeen(false); }

  private:
    void HandleSeen(bool seen) {
        if (!magnetScript) return;
        if (magnetScript->opensAtOnce)
            magnetScript->SetOpen(seen);
        else if (seen)
            BeginToMove();
        else
            Arrive();
    }

    void BeginToMove() {
        opens = !opens;
        if (opens)
            magnetScript->ScaleDown();
        else
            magnetScript->SetOpen(false);
    }

    void Arrive() {
        if (opens)
            magnetScript->SetOpen(true);
        else
            magnetScript->ScaleUp();
    }

    bool opens = false;  // the door is open, or on its way there
};
DESCRIBE(KTCStreetFridgeDoor, magnetScript);

}  // namespace
