#include "core/objects/spawners.h"
#include "core/script.h"

// The places for dishes in the restaurant.
namespace {

// A waiter's counter: empty plates and bowls that stand on it are filled, at once and every half a minute.
class KTCStreetBowlSocketRespawner : public KTResponse {
    COMPONENT(KTCStreetBowlSocketRespawner, KTResponse)
    Ref<KTClickSpawner> bowlFoodSpawner, plateFoodSpawner;
    bool fillsDishes = false;  // things that are called dishes count as plates

    void Start() override { Every(kPause, kPause, &Self::CheckBowlsInSocket); }
    void OnReceivedObject(KTDraggableObject* dish) override { FillDish(dish); }

  private:
    static constexpr float kPause = 30;  // seconds
    void CheckBowlsInSocket() {
        for (auto& dish : std::vector(Socket()->DraggablesList()))
            if (dish) FillDish(dish);
    }

    Ref<KTClickSpawner> SpawnerFor(const KTDraggableObject* dish) const {
        auto isCalled = [&](const char* kind) { return NameContains(dish, kind, Letters::AnyCase); };
        if (isCalled("plate")) return plateFoodSpawner;
        if (isCalled("bowl")) return bowlFoodSpawner;
        return fillsDishes && isCalled("dish") ? plateFoodSpawner : nullptr;
    }

    void FillDish(KTDraggableObject* dish) {
        auto spawner = SpawnerFor(dish);
        auto socket = dish->Within<KTSocket>();
        if (!spawner || !socket) return;
        socket->Start();  // after a restart it finds its food only now
        if (socket->Count() || spawner->AvailItemsCount() < 1) return;
        if (!spawner->GenerateNewItem()) return;
        auto food = spawner->SpawnedDraggable();
        KTSocketTag plain{socket->socketTag};  // lets a bowl for flakes take noodles, but only from this counter
        auto* tag = food->ContainsSocketTag(socket->socketTag);
        socket->Receive(food, tag ? tag : &plain);
    }
};
DESCRIBE(KTCStreetBowlSocketRespawner, bowlFoodSpawner, plateFoodSpawner, fillsDishes).ContentOnly({"fillsDishes"});

// A plate rack. Nothing can be put on a plate while it stands there.
class KTCStreetPlateInSocketDisabler : public KTResponse {
    COMPONENT(KTCStreetPlateInSocketDisabler, KTResponse)
    void OnReceivedObject(KTDraggableObject* plate) override { SetUsable(plate, false); }
    void OnRemovedObject(KTDraggableObject* plate) override { SetUsable(plate, true); }

  private:
    static void SetUsable(KTDraggableObject* plate, bool on) {
        for (auto* socket : plate->gameObject->AllOwn<KTSocket>(Inactive::Include)) {
            socket->SetEnabled(true);  // content may ship plates in the rack with their sockets off
            socket->SetCollider(on);
        }
    }
};
DESCRIBE(KTCStreetPlateInSocketDisabler);

// Gives each thing that leaves this socket the depth newZ.
class KTCStreetRecalculateZ : public KTResponse {
    COMPONENT(KTCStreetRecalculateZ, KTResponse)
    float newZ = -0.1f;
    void OnRemovedObject(KTDraggableObject* thing) override { thing->SetWorldPositionZ(newZ); }
};
DESCRIBE(KTCStreetRecalculateZ, newZ);

}  // namespace
