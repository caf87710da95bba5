#include "behaviours/generic/stock.h"

void Stock::Find(const Ref<KTSpawnerBase>& from) {
    spawner = from;
    pieces.clear();
    if (!spawner) return;
    auto all = KTIdentifier::GetIdentifierDictionary();
    for (int number : spawner->prefabsToSpawn)
        if (auto found = all.find(number); found != all.end())
            pieces.push_back(found->second->Get<KTDraggableObject>());
}

void Stock::HandleGiven(KTDraggableObject* piece) {
    std::erase(pieces, piece);
    pieces.push_back(piece);
}

void Stock::Refill(Function<bool(const KTDraggableObject*)> isKept) {
    std::vector<GameObject*> left;
    if (!spawner || spawner->GetAvailItems(left) > 0) return;
    for (auto& piece : pieces)
        if (piece && piece->Active() && !piece->IsMoving() && !(isKept && isKept(piece))) return piece->DestroyMe();
}
