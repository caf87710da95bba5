#include "core/objects/character.h"
#include "core/objects/pool.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "core/persistence/identifier.h"
#include "engine/scene/scene.h"

// How a spawner always has one more.

// In nobody's hand, nothing in it, and no script busy with it.
static bool LiesAbout(KTDraggableObject* piece) {
    auto collider = piece->Physics()->DraggableCollider();
    bool isFree = piece->Enabled() && collider->Enabled() && !collider->IsLocked() && piece->Sprites()->Active();
    if (!isFree || piece->IsMoving() || piece->CurrentSocketParent() || piece->Above<ICharacter>()) return false;
    auto places = piece->gameObject->AllBelow<KTSocket>();
    return std::none_of(places.begin(), places.end(), [](auto* place) { return place->Count() > 0; });
}

std::vector<Ref<KTDraggableObject>> KTSpawnerBase::PiecesOut() const {
    std::vector<std::pair<ptrdiff_t, Ref<KTDraggableObject>>> out;
    for (auto* component : Census::All(TypeOf<KTIdentifier>())) {
        auto* identifier = static_cast<KTIdentifier*>(component);
        if (!identifier->ID || !IsMine(identifier->ID) || !identifier->gameObject->ActiveInHierarchy()) continue;
        auto piece = identifier->Get<KTDraggableObject>();
        if (!piece || identifier->gameObject->GetScene() != Scene::Active() || IsOffered(piece)) continue;
        auto when = std::find(given.begin(), given.end(), identifier->ID);
        out.emplace_back(when == given.end() ? -1 : when - given.begin(), piece);
    }
    std::stable_sort(out.begin(), out.end(), [](auto& a, auto& b) { return a.first < b.first; });
    std::vector<Ref<KTDraggableObject>> pieces;
    for (auto& [when, piece] : out) pieces.push_back(piece);
    return pieces;
}

void KTSpawnerBase::Gather(int enough) {
    if (int(PooledItems(enough).size()) >= enough) return;
    for (auto& piece : PiecesOut()) {
        if (piece && piece->gameObject->ActiveInHierarchy() && LiesAbout(piece)) piece->DestroyMe();
        if (int(PooledItems(enough).size()) >= enough) return;
    }
}

static bool HasGrown(const std::vector<int>& pieces) {
    const auto all = Census::All(TypeOf<KTIdentifier>());
    return std::any_of(all.begin(), all.end(), [&](auto* component) {
        auto found = std::find(pieces.begin(), pieces.end(), static_cast<KTIdentifier*>(component)->ID);
        return component->gameObject->shipped.IsCopy() && found != pieces.end();
    });
}

// All that content has may be about. Then one more is there, and stays in the pool as the model of those that come when
// all others are in use.
void KTSpawnerBase::KeepOne() {
    constexpr size_t kMost = 40;
    if (runsOut || prefabsToSpawn.size() < 2 || Get<KTSocket>()) return;
    auto left = PooledItems(2);
    if (left.empty() || HasGrown(prefabsToSpawn)) Gather(2), left = PooledItems(2);
    if (left.size() == 1 && prefabsToSpawn.size() < kMost) AddLike(left[0]);
    if (!left.empty()) return;
    for (auto& piece : PiecesOut())  // in a town that was played before
        if (!piece->IsMoving()) return piece->DestroyMe();
}

void KTSpawnerBase::AddLike(const GameObject* piece) {
    auto* another = Instantiate(piece, poolTransform);
    const size_t letters = piece->name.find_last_not_of("0123456789") + 1;  // after "Box 3" comes "Box 4"
    another->name = piece->name.substr(0, letters);
    if (letters < piece->name.size()) another->name += std::to_string(prefabsToSpawn.size() + 1);
    KTIdentifier::NumberAnew(another);
    prefabsToSpawn.push_back(KTIdentifier::NumberOf(another));
}
