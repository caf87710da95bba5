#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/pool.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "core/persistence/identifier.h"

// How a spawner always has one more.

// Nothing is in it or on it, but what it came with.
static bool IsEmpty(const KTDraggableObject* piece) {
    auto things = piece->gameObject->AllBelow<KTDraggableObject>(Inactive::Include);
    return std::all_of(things.begin(), things.end(), [&](auto* thing) {
        auto place = thing->CurrentSocketParent();
        bool isLoad = place ? thing->startSocket != place->IdentifierID() : thing->gameObject->ActiveInHierarchy();
        return thing == piece || !isLoad;
    });
}

bool KTSpawnerBase::LiesAbout(KTDraggableObject* piece) {
    auto collider = piece->Physics()->DraggableCollider();
    bool isFree = piece->Enabled() && collider->Enabled() && !collider->IsLocked() && piece->Sprites()->Active();
    auto* ground = piece->transform->Parent();
    bool isCarried = piece->CurrentSocketParent() || (ground && ground->Above<KTDraggableObject>());
    return isFree && !piece->IsMoving() && !piece->IsFalling() && !isCarried && !piece->Get<ICharacter>() &&
           IsEmpty(piece);
}

std::vector<Ref<KTDraggableObject>> KTSpawnerBase::PiecesOut() const {
    std::vector<Ref<KTDraggableObject>> pieces;
    for (auto* object : KTPoolManager::Instance()->GetPresent(prefabsToSpawn))
        if (auto piece = object->Get<KTDraggableObject>(); piece && !IsOffered(piece)) pieces.push_back(piece);
    auto when = [&](auto& piece) {  // before all others: on an earlier day
        auto found = std::find(given.begin(), given.end(), piece->IdentifierID());
        return found == given.end() ? -1 : found - given.begin();
    };
    std::stable_sort(pieces.begin(), pieces.end(), [&](auto& a, auto& b) { return when(a) < when(b); });
    return pieces;
}

void KTSpawnerBase::Gather(int enough) {
    if (int(PooledItems(enough).size()) >= enough) return;
    for (auto& piece : PiecesOut()) {
        if (piece && piece->gameObject->ActiveInHierarchy() && LiesAbout(piece)) piece->DestroyMe();
        if (int(PooledItems(enough).size()) >= enough) return;
    }
}

static constexpr size_t kFew = 6, kMost = 40;

// Beyond what content has.
size_t KTSpawnerBase::Copies() const {
    const auto all = Census::All(TypeOf<KTIdentifier>());
    return size_t(std::count_if(all.begin(), all.end(), [&](auto* component) {
        return component->gameObject->shipped.IsCopy() && IsMine(static_cast<KTIdentifier*>(component)->ID);
    }));
}

// Before one is taken. All that content has may be about, and always a few; then one more is there, and is the model of
// those that come when all others are in use.
void KTSpawnerBase::KeepOneMore() {
    auto left = PooledItems(2);
    if (runsOut || left.size() > 1) return;
    const bool isFull = prefabsToSpawn.size() >= kMost;
    const bool isEnough = isFull || (PiecesOut().size() >= kFew && Copies() > 0);
    if (isEnough || left.empty()) Gather(2), left = PooledItems(2);
    if (left.size() == 1 && !isFull) AddLike(left[0]);
}

// Whoever shows what is left knows only as many as content has.
void KTSpawnerBase::DropSurplus() {
    auto here = PooledItems();
    if (runsOut || here.size() < 2) return;
    const size_t own = prefabsToSpawn.size() - Copies(), surplus = here.size() - std::min(here.size(), own);
    std::erase_if(here, [](auto* piece) { return !piece->shipped.IsCopy(); });
    for (size_t i = 0; i < std::min(surplus, here.size()); ++i) {
        std::erase(prefabsToSpawn, KTIdentifier::NumberOf(here[i]));
        Destroy(here[i]);
    }
    if (surplus) ForceUpdateAvailItemsCount();
}

GameObject* KTSpawnerBase::AddLike(const GameObject* piece) {
    auto* another = Instantiate(piece, poolTransform);
    const size_t letters = piece->name.find_last_not_of("0123456789") + 1;  // after "Box 3" comes "Box 4"
    another->name = piece->name.substr(0, letters);
    if (letters < piece->name.size()) another->name += std::to_string(prefabsToSpawn.size() + 1);
    KTIdentifier::NumberAnew(another);
    prefabsToSpawn.push_back(KTIdentifier::NumberOf(another));
    return another;
}

// A town that was played before may have all of them about. Another one comes back as they all do: whole.
void KTSpawnerBase::Restock() {
    constexpr float kSoon = 0.2f;  // its scripts have begun by then
    if (runsOut || !PooledItems(1).empty() || prefabsToSpawn.size() >= kMost) return;
    for (auto* object : KTPoolManager::Instance()->GetPresent(prefabsToSpawn)) {
        Ref<KTDraggableObject> piece = object->Get<KTDraggableObject>();
        if (!piece || !IsEmpty(piece)) continue;
        piece = AddLike(object)->Get<KTDraggableObject>();
        KTUtilities::SetParent(piece, transform);
        piece->SetScale({});  // unseen
        piece->Physics()->SetKinematic(true);
        return After(kSoon, [piece] {
            if (piece) piece->DestroyMe();
        });
    }
}
