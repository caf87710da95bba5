#include <set>

#include "core/game/identifier.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/pool.h"
#include "core/objects/spawners.h"

// How a spawner makes sure that it always has one more thing to hand out.

// Whether somebody who sits in the piece is out of view. They wait in the menu strip, but their seat still knows them.
static bool KeepsSeat(const KTDraggableObject* piece) {
    return piece->gameObject->AnyWithin<KTSocket>(Inactive::Include, [](auto* seat) {
        return std::ranges::any_of(seat->DraggablesList(),
                                   [&](auto& guest) { return guest && !guest->transform->IsWithin(seat->transform); });
    });
}

// Whether nothing is in or on the piece, except for the things with which it was made.
static bool CarriesNothing(const KTDraggableObject* piece) {
    if (KeepsSeat(piece)) return false;
    return std::ranges::none_of(piece->gameObject->AllWithin<KTDraggableObject>(Inactive::Include), [&](auto* thing) {
        auto socket = thing->CurrentSocketParent();
        bool isCarried = socket ? thing->startSocket != socket->IdentifierID() : thing->gameObject->ActiveInHierarchy();
        return thing != piece && isCarried;
    });
}

bool KTSpawnerBase::IsUnused(KTDraggableObject* piece) {
    auto collider = piece->Physics()->DraggableCollider();
    bool isFree = piece->Enabled() && collider->Enabled() && !collider->IsLocked() && piece->Sprites()->Active();
    auto holder = piece->transform->Parent();
    bool isCarried = piece->CurrentSocketParent() || (holder && holder->Above<KTDraggableObject>());
    return isFree && !piece->IsMoving() && !piece->IsFalling() && !isCarried && !piece->Get<ICharacter>() &&
           CarriesNothing(piece);
}

List<Ref<KTDraggableObject>> KTSpawnerBase::PiecesOutsidePool() const {
    auto idsInOrder = prefabsToSpawn;  // first those that were handed out before the last start
    std::erase_if(idsInOrder, [&](int id) { return std::count(handedOutIDs.begin(), handedOutIDs.end(), id) > 0; });
    idsInOrder.insert(idsInOrder.end(), handedOutIDs.begin(), handedOutIDs.end());
    List<Ref<KTDraggableObject>> pieces;
    for (auto* object : KTPoolManager::Instance()->GetActiveObjects(idsInOrder)) {
        auto piece = object->Get<KTDraggableObject>();
        bool isListed = std::ranges::count(pieces, piece) > 0;  // some things share a number
        if (piece && !isListed && !IsOffered(piece)) pieces.push_back(piece);
    }
    return pieces;
}

void KTSpawnerBase::RememberHandedOut(const KTDraggableObject* piece) {
    std::erase(handedOutIDs, piece->IdentifierID());
    handedOutIDs.push_back(piece->IdentifierID());
}

void KTSpawnerBase::FillPool(int leastCount) {
    for (auto& piece : PiecesOutsidePool()) {
        if (int(PooledItems(leastCount).size()) >= leastCount) return;
        if (piece && piece->gameObject->ActiveInHierarchy() && IsUnused(piece)) piece->DestroyMe();
    }
}

size_t KTSpawnerBase::CountCopies() const {
    size_t count = 0;
    std::set<Origin> models;
    for (auto* identifier : ComponentIndex::All(TypeOf<KTIdentifier>())) {
        if (IsMine(static_cast<KTIdentifier*>(identifier)->ID)) {
            ++count;
            models.insert(identifier->gameObject->sceneOrigin.Original());
        }
    }
    return count - models.size();
}

// Called before a thing is taken, so that one stays in the pool as the model for copies. All things of the content may
// lie about, and at least kFew. After that, things that lie about come back before the spawner makes more copies.
void KTSpawnerBase::KeepOneMore() {
    constexpr size_t kFew = 6, kMost = 40;
    auto pooledItems = PooledItems(2);
    if (runsOut || pooledItems.size() > 1) return;
    if (pooledItems.empty() || (PiecesOutsidePool().size() >= kFew && CountCopies() > 0)) {
        FillPool(2);
        pooledItems = PooledItems(2);
    }
    if (pooledItems.size() == 1 && prefabsToSpawn.size() < kMost) AddCopyOf(pooledItems[0]);
}

// Destroys copies in the pool that are more than content has: scripts that show how many are left can't show more.
void KTSpawnerBase::DestroySurplus() {
    size_t originals = prefabsToSpawn.size() - CountCopies();
    auto pooled = PooledItems();
    std::ranges::stable_partition(pooled, [](auto* piece) { return !piece->sceneOrigin.IsCopy(); });
    for (; pooled.size() > originals && pooled.back()->sceneOrigin.IsCopy(); pooled.pop_back()) {
        auto* copy = pooled.back();
        if (!CarriesNothing(copy->Get<KTDraggableObject>())) continue;  // a plate with somebody's food
        std::erase(prefabsToSpawn, KTIdentifier::IDOf(copy));
        Destroy(copy);
    }
    ForceUpdateAvailItemsCount();
}

// Adds the identifiers of copies that were made before the last start. They are known by their models.
static void FindCopies(List<int>& pieces) {
    auto identifiers = ComponentIndex::All(TypeOf<KTIdentifier>());
    auto isKnown = [&](auto* identifier) {
        return std::find(pieces.begin(), pieces.end(), static_cast<KTIdentifier*>(identifier)->ID) != pieces.end();
    };
    std::set<Origin> models;
    for (auto* identifier : identifiers)
        if (isKnown(identifier)) models.insert(identifier->gameObject->sceneOrigin);
    for (auto* identifier : identifiers) {
        auto& origin = identifier->gameObject->sceneOrigin;
        if (origin.IsCopy() && models.contains(origin.Original()) && !isKnown(identifier))
            pieces.push_back(static_cast<KTIdentifier*>(identifier)->ID);
    }
}

// In a saved town, all things may be outside of the pool. Then a new copy goes into the pool through DestroyMe, like
// any thing that comes back, and so it is whole.
void KTSpawnerBase::WhenLoaded() {
    if (!poolTransform) return;  // the spawner's saver finds the pool, and calls this again
    auto room = Above<KTRoom>();
    bool isBeside = room && room->SaveHierarchy && !transform->IsWithin(room->SaveHierarchy->transform);
    if (isBeside) FindCopies(prefabsToSpawn);  // such a spawner isn't saved, and knows only the things of the content
    if (runsOut || !PooledItems(1).empty()) return;
    auto models = KTPoolManager::Instance()->GetActiveObjects(prefabsToSpawn);
    if (models.empty()) models = KTPoolManager::Instance()->GetObjectsFromList(prefabsToSpawn);  // all still grow back
    for (auto* object : models) {
        auto piece = object->Get<KTDraggableObject>();
        if (!piece || !CarriesNothing(piece)) continue;
        auto copy = AddCopyOf(object)->Get<KTDraggableObject>();
        KTUtilities::FreeTransform(copy);
        copy->SetActive(true);  // so that its scripts begin
        copy->After(0, &KTBehaviour::DestroyMe);
        return;
    }
}

GameObject* KTSpawnerBase::AddCopyOf(const GameObject* piece) {
    auto* copy = Instantiate(piece, poolTransform);
    size_t numberStart = piece->name.find_last_not_of("0123456789") + 1;  // after "Box 3" comes "Box 4"
    copy->name = piece->name.substr(0, numberStart);
    if (numberStart < piece->name.size()) copy->name += std::to_string(prefabsToSpawn.size() + 1);
    KTIdentifier::AssignNewIDs(copy);
    prefabsToSpawn.push_back(KTIdentifier::IDOf(copy));
    return copy;
}
