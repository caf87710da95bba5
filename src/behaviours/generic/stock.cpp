#include "behaviours/generic/stock.h"

#include "core/objects/spawners.h"
#include "engine/scene/scene.h"

void Stock::Find(const Ref<KTSpawnerBase>& from) {
    spawner = from;
    pieces.clear();
    if (!spawner) return;
    auto& numbers = spawner->prefabsToSpawn;
    std::vector<KTIdentifier*> found(numbers.size());  // of equal ones the first
    for (auto* component : Census::All(TypeOf<KTIdentifier>())) {
        auto* identifier = static_cast<KTIdentifier*>(component);
        auto number = std::find(numbers.begin(), numbers.end(), identifier->ID);
        if (!identifier->ID || number == numbers.end() || identifier->gameObject->GetScene() != Scene::Active())
            continue;
        auto& piece = found[size_t(number - numbers.begin())];
        if (!piece || Census::IsBefore(identifier, piece)) piece = identifier;
    }
    for (auto* piece : found)
        if (piece) pieces.push_back(piece->Get<KTDraggableObject>());
}

void Stock::HandleGiven(KTDraggableObject* piece) {
    std::erase(pieces, piece);
    pieces.push_back(piece);
}

void Stock::Refill(Function<bool(const KTDraggableObject*)> isKept, int enough) {
    if (!spawner) return;
    for (auto& piece : std::vector(pieces)) {
        if (spawner->poolTransform->ChildCount() >= enough) return;  // what sleeps elsewhere, as in a bud, isn't left
        if (piece && piece->Active() && !piece->IsMoving() && !(isKept && isKept(piece))) piece->DestroyMe();
    }
}

DESCRIBE(NeverEmpty)
.NotSaved();

void NeverEmpty::WhenLoaded() {
    auto spawner = Below<KTSpawnerBase>(Inactive::Include);
    if (!spawner) return;
    pieces.Find(spawner);
    pieces.Refill();
    Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
}

void NeverEmpty::HandleSpawned(Object*, KTDraggableObject* newest) {
    pieces.HandleGiven(newest);
    pieces.Refill([newest](const KTDraggableObject* piece) { return piece == newest; });
}
