#include "core/objects/spawners.h"

#include "core/basics/saving.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/pool.h"
#include "core/objects/share_item.h"
#include "engine/math/random.h"

// Each spawner lists the other fields itself, in the order that saved rooms have.
DESCRIBE(KTSpawnerBase, poolTransform, prefabsToSpawn, runsOut).ContentOnly({"runsOut"});
METHODS(KTSpawnerBase, ForceUpdateAvailItemsCount);

void KTSpawnerBase::Prepare() {
    auto& pool = KTPoolManager::Instance();
    runsOut |= spawnAfterOldDestroyed || !pool || !pool->spawnersNeverRunOut;
    Saving::Instance()->StartListenLoadObjectFromRestore(this, &KTSpawnerBase::HandleCreatedObject);
    if (pool) pool->StartListenToDestroy(this, &KTSpawnerBase::HandleDestroyObject);
    if (!poolTransform && transform->ChildCount() > 0) poolTransform = transform->Child(0);
    if (!poolTransform && Saving::IsLoading()) {  // an update has removed the pool of a saved spawner
        SetEnabled(false);
        Destroy(this);
        return;
    }
    if (!poolTransform) throw std::runtime_error("prefabsTransform could not be auttomaticaly assigned");
    for (auto* child : poolTransform->Children()) poolChildrens.push_back(child);
    if (!prefabsToSpawn.empty() && IsPoolShared()) return;  // each of the spawners gives out what its own list says
    auto unmatchedIDs = prefabsToSpawn;  // things of one kind may share a number, which is in the list for each
    for (auto& child : poolChildrens) {  // an update may have brought more
        auto identifier = KTUtilities::GetIdentifier(child);
        if (!identifier) continue;
        auto entry = std::ranges::find(unmatchedIDs, identifier->ID);
        if (entry != unmatchedIDs.end())
            unmatchedIDs.erase(entry);
        else
            prefabsToSpawn.push_back(identifier->ID);
    }
}

bool KTSpawnerBase::IsPoolShared() const {
    auto spawners = GameObject::FindAll<KTSpawnerBase>(Inactive::Include);
    return std::ranges::any_of(spawners,
                               [&](auto* other) { return other != this && other->poolTransform == poolTransform; });
}

bool KTSpawnerBase::IsMine(int identifier) const {
    return std::find(prefabsToSpawn.begin(), prefabsToSpawn.end(), identifier) != prefabsToSpawn.end();
}

// In a saved town, things that an update added to the pool may lie elsewhere. They are found by their original place.
void KTSpawnerBase::PrepareStock() {
    TimeBetweenSpawnsStart = std::min(TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd);
    Origin pool = poolTransform->gameObject->sceneOrigin;
    if (prefabsToSpawn.empty() && pool.IsInScene())
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) {
            if (thing->gameObject->sceneOrigin == pool.ForChild(thing->gameObject->name))
                prefabsToSpawn.push_back(thing->IdentifierID());
        }
    if (prefabsToSpawn.empty())
        LogError("There are no items to pool from!", gameObject);
    else if (lastSpawned == -1)
        lastSpawned = prefabsToSpawn.front();
}

List<GameObject*> KTSpawnerBase::PooledItems(int maxCount) {
    auto isThing = [](KTIdentifier* item) { return bool(item->Get<KTDraggableObject>()); };
    return KTPoolManager::Instance()->GetObjectsFromChild(prefabsToSpawn, poolTransform, maxCount, isThing);
}

// Leaves out things in sockets, for example a plant that is switched off in its bed until it is ripe.
static bool IsInNoSocket(GameObject* object) {
    auto thing = object->Get<KTDraggableObject>();
    return thing && !thing->Holder();
}

List<GameObject*> KTSpawnerBase::GetAvailItems() {
    auto items = PooledItems();
    return items.empty() ? KTPoolManager::Instance()->GetObjectsFromList(prefabsToSpawn, 0, IsInNoSocket) : items;
}

int KTSpawnerBase::AvailItemsCount() {
    if (availItemsCount == -1) availItemsCount = int(GetAvailItems().size());
    return availItemsCount;
}

void KTSpawnerBase::SetAvailItemsCount(int count) {
    int before = std::exchange(availItemsCount, count);
    if (count >= 1 && before == 0) OnHaveItemsAgain(this);
    if (count == 0 && before != 0) OnRanOutOfItems(this);
}

void KTSpawnerBase::ForceUpdateAvailItemsCount() { SetAvailItemsCount(int(GetAvailItems().size())); }

// Puts the object back below the pool, with its body and colliders switched on.
void KTSpawnerBase::PutIntoPool(KTBehaviour* object) {
    if (auto thing = object->Get<KTDraggableObject>()) thing->Physics()->SwitchOn();
    KTUtilities::SetParent(object, poolTransform);
    ForceUpdateAvailItemsCount();
}

bool KTSpawnerBase::HandleDestroyObject(KTBehaviour* object) {
    auto identifier = object->Get<KTIdentifier>();
    if (!identifier) LogInfo("Could not find identifier on ", object);
    if (!identifier || !IsMine(identifier->ID)) return true;
    PutIntoPool(object);
    OnDraggableAdded(this, object);
    object->SetActive(false);
    After(0, &Self::DestroySurplus);  // later, because somebody may take one at once
    return false;
}

void KTSpawnerBase::HandleCreatedObject(KTShareItem* item) {
    if (!IsMine(item->shareInformations.objectID)) return;
    if (!poolTransform && Saving::IsLoading()) {  // the spawner's saver finds the pool at the end of the load
        After(0, [this, item = Ref(item)] {
            if (item) HandleCreatedObject(item.get());
        });
        return;
    }
    PutIntoPool(item);
    item->SetActive(true);
    auto thing = item->Get<KTDraggableObject>();
    if (thing && item->gameObject->ActiveInHierarchy()) thing->ResetToInitialPosition();
    item->SetActive(false);
    availItemsCount = int(GetAvailItems().size());
    OnDraggableAdded(this, item);
}

void KTSpawnerBase::HidePool() {
    poolTransform->gameObject->SetActive(false);
    for (auto& child : poolChildrens)
        if (child) child->gameObject->SetActive(false);
}

KTSpawnerBase::TakenItem KTSpawnerBase::TakeOne(Transform* target) {
    KeepOneMore();
    auto items = GetAvailItems();
    if (items.empty()) return {};
    int count = int(items.size());
    auto thing = items[randomItem ? Random::Index(count) : 0]->Get<KTDraggableObject>();
    RememberHandedOut(thing);
    lastSpawned = thing->IdentifierID();
    thing->SetActive(true);
    KTUtilities::SetParent(thing, target);
    thing->Physics()->SetKinematic(true);
    return {thing, count - 1};
}

void KTSpawnerBase::PutIntoSocket(KTSocket* socket, KTDraggableObject* thing, KTSocket::Entrance entrance) {
    if (auto* tag = thing->ContainsSocketTag(socket->socketTag))
        socket->Receive(thing, tag, entrance);
    else
        LogWarning(socket->GetName() + " can not go in this socket because it dosen't have " + socket->socketTag.name,
                   this);
}
