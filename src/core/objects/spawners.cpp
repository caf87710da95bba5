#include "core/objects/spawners.h"

#include "core/basics/saving.h"
#include "core/game/saved_references.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/pool.h"
#include "core/objects/share_item.h"
#include "core/objects/socket.h"
#include "engine/math/random.h"

DESCRIBE(KTSpawnerBase, poolTransform, prefabsToSpawn, runsOut).Content({"runsOut"});
DESCRIBE(KTClickSpawner, randomItem, generateInPointer, TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd, spawnTarget,
         lastSpawned, spawnAfterOldDestroyed, itemsLeft, layer, sortOrder, canSpawn);
METHODS(KTClickSpawner, GenerateNewItem);

// ------------------------------------------------------------------------------------------------------------ the pool

void KTSpawnerBase::Prepare() {
    Saving::Instance()->StartListenLoadObjectFromRestore(this, &KTSpawnerBase::HandleCreatedObject);
    if (auto& pool = KTPoolManager::Instance()) pool->StartListenToDestroy(this, &KTSpawnerBase::HandleDestroyObject);
    if (!poolTransform && transform->ChildCount() > 0) poolTransform = transform->Child(0);
    if (!poolTransform && Saving::IsLoading()) {  // an update has removed the pool of a saved spawner
        SetEnabled(false);
        Destroy(this);
        return;
    }
    if (!poolTransform) throw std::runtime_error("prefabsTransform could not be auttomaticaly assigned");
    for (auto* child : poolTransform->Children()) poolChildrens.push_back(child);
    for (auto& child : poolChildrens) {  // an update may have brought more
        auto identifier = KTUtilities::GetIdentifier(child);
        if (identifier && !IsMine(identifier->ID)) prefabsToSpawn.push_back(identifier->ID);
    }
}

bool KTSpawnerBase::IsMine(int identifier) const {
    return std::find(prefabsToSpawn.begin(), prefabsToSpawn.end(), identifier) != prefabsToSpawn.end();
}

// In a saved town, things that an update added to the pool may lie elsewhere. They are found by their original place.
void KTSpawnerBase::FindStock(int& lastSpawned) {
    Origin pool = poolTransform->gameObject->sceneOrigin;
    if (prefabsToSpawn.empty() && pool.IsInScene())
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include)) {
            if (thing->gameObject->sceneOrigin == pool.Below(thing->gameObject->name))
                prefabsToSpawn.push_back(thing->IdentifierID());
        }
    if (prefabsToSpawn.empty())
        LogError("There are no items to pool from!", gameObject);
    else if (lastSpawned == -1)
        lastSpawned = prefabsToSpawn.front();
}

std::vector<GameObject*> KTSpawnerBase::PooledItems(int most) {
    return KTPoolManager::Instance()->GetObjectsFromChild(prefabsToSpawn, poolTransform, most);
}

// Leaves out things in sockets, for example a plant that is switched off in its bed until it is ripe.
static bool IsInNoSocket(GameObject* object) {
    auto thing = object->Get<KTDraggableObject>();
    return !thing || !thing->HaveASocketParent();
}

int KTSpawnerBase::GetAvailItems(std::vector<GameObject*>& items) {
    items = PooledItems();
    if (items.empty()) items = KTPoolManager::Instance()->GetObjectsFromList(prefabsToSpawn, 0, IsInNoSocket);
    return int(items.size());
}

int KTSpawnerBase::Recount() {
    std::vector<GameObject*> items;
    return availItemsCount = GetAvailItems(items);
}

int KTSpawnerBase::AvailItemsCount() { return availItemsCount != -1 ? availItemsCount : Recount(); }

void KTSpawnerBase::SetAvailItemsCount(int count) {
    int before = std::exchange(availItemsCount, count);
    if (count >= 1 && before == 0) OnHaveItemsAgain(this);
    if (count == 0 && before != 0) OnRanOutOfItems(this);
}

void KTSpawnerBase::ForceUpdateAvailItemsCount() {
    std::vector<GameObject*> items;
    SetAvailItemsCount(GetAvailItems(items));
}

// Puts the object back below the pool, with its body and colliders switched on.
void KTSpawnerBase::TakeBack(KTBehaviour* object) {
    if (auto draggable = object->Get<KTDraggableObject>()) draggable->Physics()->SwitchOn();
    KTUtilities::SetParent(object, poolTransform);
    ForceUpdateAvailItemsCount();
}

bool KTSpawnerBase::HandleDestroyObject(KTBehaviour* object) {
    auto identifier = KTUtilities::GetIdentifier(object);
    if (!identifier) LogInfo("Could not find identifier on ", object);
    if (!identifier || !IsMine(identifier->ID)) return true;
    TakeBack(object);
    OnDraggableAdded(this, object);
    object->SetActive(false);
    After(0, &Self::DropSurplus);  // later, because somebody may take one at once
    return false;
}

void KTSpawnerBase::HandleCreatedObject(KTShareItem* item) {
    if (!IsMine(item->shareInformations.objectID)) return;
    TakeBack(item);
    item->SetActive(true);
    auto draggable = item->Get<KTDraggableObject>();
    if (draggable && item->gameObject->ActiveInHierarchy()) draggable->ResetToInitialPosition();
    item->SetActive(false);
    Recount();
    OnDraggableAdded(this, item);
}

void KTSpawnerBase::HidePool() {
    poolTransform->gameObject->SetActive(false);
    for (auto& child : poolChildrens)
        if (child) child->gameObject->SetActive(false);
}

Ref<KTDraggableObject> KTSpawnerBase::TakeOne(bool random, Transform* target, int& candidates) {
    KeepOneMore();
    std::vector<GameObject*> items;
    candidates = GetAvailItems(items);
    if (items.empty()) return nullptr;
    auto draggable = items[random ? Random::Below(candidates) : 0]->Get<KTDraggableObject>();
    NoteGiven(draggable);
    draggable->SetActive(true);
    KTUtilities::SetParent(draggable, target);
    draggable->Physics()->SetKinematic(true);
    return draggable;
}

void KTSpawnerBase::PutInto(KTSocket* socket, KTDraggableObject* draggable, bool playSound) {
    if (auto* tag = draggable->ContainsSocketTag(socket->socketTag))
        socket->Receive(draggable, tag, playSound);
    else
        LogInfo(
            socket->gameObject->Path() + " can not go in this socket because it dosen't have " + socket->socketTag.name,
            this);
}

// -------------------------------------------------------------------------------------------------- the click spawner

void KTClickSpawner::Prepare() {
    if (!spawnTarget) spawnTarget = transform;
    runsOut |= spawnAfterOldDestroyed;
    Super::Prepare();
    clickableObject = Get<KTClickableObject>();
}

void KTClickSpawner::Start() {
    if (clickableObject) Listen(clickableObject->OnPointerDown, &Self::HandlePointerDown);
    FindStock(lastSpawned);
    TimeBetweenSpawnsStart = std::min(TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd);
    HidePool();
    if (auto placeBackSocket = Get<KTSocket>()) {
        placeBackSocket->draggableIgnoreInterogations.Add(this, &Self::IsForeign);
        Listen(placeBackSocket->OnReceivedObject, &Self::PlaceBack);
    }
}

// Keeps out things of other spawners. Also the thing that this tap has just brought out: it falls, and doesn't go back.
bool KTClickSpawner::IsForeign(KTDraggableObject* draggable) {
    constexpr float kTap = 0.4f;
    return !IsMine(draggable->IdentifierID()) || (draggable == spawnedDraggable && Time::Now() < oldTime + kTap);
}

void KTClickSpawner::PlaceBack(KTDraggableObject* draggable) { draggable->DestroyMe(); }

void KTClickSpawner::HandlePointerDown(Vector2 position) {
    if (Time::Now() < oldTime) return;
    if (spawnAfterOldDestroyed && !KTPoolManager::Instance()->GetObject(lastSpawned)) return;
    if (GeneratePrefab(position)) oldTime = Time::Now() + Random::Range(TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd);
}

// The middle of the tray, or else a free place beside the pieces there. On a full tray, a place between two pieces.
static Vector2 FreePlaceOn(const Transform& tray, KTDraggableObject* piece) {
    float width = piece->Physics()->DraggableCollider()->GetBounds().Size().x;
    auto isFree = [&](float x) {
        auto pieces = tray.Children();
        return std::ranges::none_of(pieces, [&](Transform* neighbour) {
            return neighbour != piece->transform && neighbour->Get<KTDraggableObject>() &&
                   std::abs(neighbour->LocalPosition().x - x) < width / 2;
        });
    };
    constexpr int kPlaces = 5;
    for (int i = 0; i < kPlaces; ++i)
        if (float x = width * float((i + 1) / 2) * (i % 2 ? -1.f : 1.f); isFree(x)) return {x, 0};
    return {width / 2, 0};
}

bool KTClickSpawner::GeneratePrefab(Vector2 position) {
    if (!canSpawn || itemsLeft == 0) return false;
    int candidates = 0;
    Ref<KTDraggableObject> draggable = TakeOne(randomItem, spawnTarget, candidates);
    if (!draggable) return false;
    spawnedDraggable = draggable;
    lastSpawned = draggable->IdentifierID();
    draggable->transform->SetLocalPosition({});
    if (spawnTarget != transform) draggable->SetLocalPosition(FreePlaceOn(*spawnTarget, draggable));
    if (auto socket = spawnTarget->Get<KTSocket>(); socket && spawnTarget != transform) {
        PutInto(socket, draggable, true);
        bool isRefused = !socket->Contains(draggable) && draggable->transform->Parent() == spawnTarget;
        if (isRefused) draggable->BeginDrop();  // the socket is full
    }
    if (!Above<KTSprites>()) draggable->UpdateSorting(sortOrder, layer);
    if (generateInPointer) {
        draggable->IgnoreThisTap();
        KTCameraManager::Instance()->SetDraggable(clickableObject, draggable, position);
    }
    if (itemsLeft > 0) --itemsLeft;
    SetAvailItemsCount(candidates - 1);
    OnDraggableSpawned(this, draggable);
    return true;
}

bool KTClickSpawner::GenerateNewItemOffseted(float offsetX, float offsetY) {
    return GeneratePrefab(WorldPosition() + Vector2(offsetX, offsetY));
}

bool KTClickSpawner::GenerateNewItemOffsetedAndDrop(float offsetX, float offsetY) {
    ScopedBool notInPointer(generateInPointer, false);
    if (!GenerateNewItemOffseted(offsetX, offsetY)) return false;
    spawnedDraggable->BeginDrop();
    return true;
}

void KTClickSpawner::Refill(int16_t bonus) {
    itemsLeft = int16_t(itemsLeft + bonus);
    if (itemsLeft < 0) itemsLeft = -1;
}

// Finds the spawner's pool and target again after a room was loaded.
class KTClickSpawnerSaver : public KTBehaviour {
    COMPONENT(KTClickSpawnerSaver, KTBehaviour)
    RGameObject poolTarget, spawnTarget;

    void Start() override { Listen(Saving::Instance()->onAfterLoad, &Self::AfterLoad); }
    void AfterLoad() {
        auto spawner = Get<KTClickSpawner>();
        if (!spawner->poolTransform && poolTarget.IsAssigned()) spawner->poolTransform = poolTarget.Target()->transform;
        if (!spawner->spawnTarget && spawnTarget.IsAssigned()) spawner->spawnTarget = spawnTarget.Target()->transform;
        spawner->WhenLoaded();
    }
};
DESCRIBE(KTClickSpawnerSaver, poolTarget, spawnTarget);
