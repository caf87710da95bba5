#include <set>

#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/pool.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "core/persistence/identifier.h"

// How a spawner always has one more.

// Nothing is in it or on it, but what it came with.
static bool IsEmpty(const KTDraggableObject* piece) {
    return std::ranges::none_of(piece->gameObject->AllBelow<KTDraggableObject>(Inactive::Include), [&](auto* thing) {
        auto place = thing->CurrentSocketParent();
        bool isLoad = place ? thing->startSocket != place->IdentifierID() : thing->gameObject->ActiveInHierarchy();
        return thing != piece && isLoad;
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
    auto order = prefabsToSpawn;  // first those that were given on an earlier day
    std::erase_if(order, [&](int id) { return std::count(given.begin(), given.end(), id) > 0; });
    order.insert(order.end(), given.begin(), given.end());
    std::vector<Ref<KTDraggableObject>> pieces;
    for (auto* object : KTPoolManager::Instance()->GetPresent(order))
        if (auto piece = object->Get<KTDraggableObject>(); piece && !IsOffered(piece)) pieces.push_back(piece);
    return pieces;
}

void KTSpawnerBase::NoteGiven(const KTDraggableObject* piece) {
    std::erase(given, piece->IdentifierID());
    given.push_back(piece->IdentifierID());
}

void KTSpawnerBase::Gather(int enough) {
    for (auto& piece : PiecesOut()) {
        if (int(PooledItems(enough).size()) >= enough) return;
        if (piece && piece->gameObject->ActiveInHierarchy() && LiesAbout(piece)) piece->DestroyMe();
    }
}

size_t KTSpawnerBase::Copies() const {
    size_t all = 0;
    std::set<Origin> models;
    for (auto* identifier : Census::All(TypeOf<KTIdentifier>()))
        if (IsMine(static_cast<KTIdentifier*>(identifier)->ID)) {
            ++all;
            models.insert(identifier->gameObject->shipped.Original());
        }
    return all - models.size();
}

// Before one is taken: then another one stays, as the model of more. All that content has may lie about, and always a
// few; after that, what lies about comes back before there are more.
void KTSpawnerBase::KeepOneMore() {
    constexpr size_t kFew = 6, kMost = 40;
    auto left = PooledItems(2);
    if (runsOut || left.size() > 1) return;
    if (left.empty() || (PiecesOut().size() >= kFew && Copies() > 0)) {
        Gather(2);
        left = PooledItems(2);
    }
    if (left.size() == 1 && prefabsToSpawn.size() < kMost) AddLike(left[0]);
}

// Whoever shows what is left knows only as many as content has.
void KTSpawnerBase::DropSurplus() {
    const size_t own = prefabsToSpawn.size() - Copies();
    auto here = PooledItems();
    std::ranges::stable_partition(here, [](auto* piece) { return !piece->shipped.IsCopy(); });
    for (; here.size() > own && here.back()->shipped.IsCopy(); here.pop_back()) {
        if (!IsEmpty(here.back()->Get<KTDraggableObject>())) continue;  // a plate with somebody's food
        std::erase(prefabsToSpawn, KTIdentifier::NumberOf(here.back()));
        Destroy(here.back());
    }
    ForceUpdateAvailItemsCount();
}

// Those that were added on an earlier day, told by their models.
static void FindCopies(std::vector<int>& pieces) {
    const auto all = Census::All(TypeOf<KTIdentifier>());
    auto isKnown = [&](auto* one) {
        return std::find(pieces.begin(), pieces.end(), static_cast<KTIdentifier*>(one)->ID) != pieces.end();
    };
    std::set<Origin> models;
    for (auto* one : all)
        if (isKnown(one)) models.insert(one->gameObject->shipped);
    for (auto* one : all) {
        auto& origin = one->gameObject->shipped;
        if (origin.IsCopy() && models.contains(origin.Original()) && !isKnown(one))
            pieces.push_back(static_cast<KTIdentifier*>(one)->ID);
    }
}

// In a town that was played before all may be about. Another one comes back as they all do: whole.
void KTSpawnerBase::WhenLoaded() {
    if (!poolTransform) return;  // its saver finds it, and calls this again
    auto room = Above<KTRoom>();
    bool isBeside = room && room->SaveHierarchy && !transform->IsBelow(room->SaveHierarchy->transform);
    if (isBeside) FindCopies(prefabsToSpawn);  // it isn't saved itself, and knows only what content has
    if (runsOut || !PooledItems(1).empty()) return;
    auto models = KTPoolManager::Instance()->GetPresent(prefabsToSpawn);
    if (models.empty()) models = KTPoolManager::Instance()->GetObjectsFromList(prefabsToSpawn);  // all still grow
    for (auto* object : models) {
        auto piece = object->Get<KTDraggableObject>();
        if (!piece || !IsEmpty(piece)) continue;
        auto another = AddLike(object)->Get<KTDraggableObject>();
        KTUtilities::FreeTransform(another);
        another->SetActive(true);  // so that its scripts begin
        return another->After(0, &KTBehaviour::DestroyMe);
    }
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
