/*
 * Brings out one piece from the pool for each accepted tap or script call. Taps pass the time
 * checks in HandlePointerDown, while scripts reach GeneratePrefab through the offset methods
 * without them. GeneratePrefab takes the piece, places it on the target or in its socket, may hand
 * it to the finger, and then tells listeners. A socket on the spawner itself works the other way:
 * it takes the spawner's own pieces back.
 */
#include "core/objects/camera_manager.h"
#include "core/objects/pool.h"
#include "core/objects/spawners.h"
#include "core/objects/visible_place.h"
#include "engine/math/random.h"

DESCRIBE(KTClickSpawner, randomItem, generateInPointer, TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd, spawnTarget,
         lastSpawned, spawnAfterOldDestroyed, itemsLeft, layer, sortOrder, canSpawn);
METHODS(KTClickSpawner, GenerateNewItem, Refill);
METHOD_AS(KTClickSpawner, GenerateNewItemOffseted,
          [](KTClickSpawner& spawner, Vector3 offset) { spawner.GenerateNewItemOffseted(offset.x, offset.y); });
METHOD_AS(KTClickSpawner, GenerateNewItemOffsetedAndDrop,
          [](KTClickSpawner& spawner, Vector3 offset) { spawner.GenerateNewItemOffsetedAndDrop(offset.x, offset.y); });

// Without a target, the spawner is its own target. GeneratePrefab tests for this: the piece then
// stays at the local origin and isn't put into the spawner's own socket, which is there for
// returns.
void KTClickSpawner::Prepare() {
    if (!spawnTarget) spawnTarget = transform;
    Super::Prepare();
    clickableObject = Get<KTClickableObject>();
}

void KTClickSpawner::Start() {
    if (clickableObject) Listen(clickableObject->OnPointerDown, &Self::HandlePointerDown);
    PrepareStock();
    HidePool();
    if (auto placeBackSocket = Get<KTSocket>()) {
        placeBackSocket->draggableIgnoreInterogations.Add(this, &Self::IsForeign);
        Listen(placeBackSocket->OnReceivedObject, &Self::PlaceBack);
    }
}

// Keeps out things of other spawners. Also the thing that this tap has just brought out: it falls, and doesn't go back.
bool KTClickSpawner::IsForeign(KTDraggableObject* thing) {
    return !IsMine(thing->IdentifierID()) || (thing == spawnedDraggable && Time::Now() < pressTime + kTappedOut);
}

void KTClickSpawner::PlaceBack(KTDraggableObject* thing) { thing->DestroyMe(); }

void KTClickSpawner::HandlePointerDown(Vector2 position) {
    if (!answersTaps || Time::Now() < oldTime) return;
    if (spawnAfterOldDestroyed && !KTPoolManager::Instance()->GetObject(lastSpawned)) return;
    if (!GeneratePrefab(position)) return;
    pressTime = Time::Now();
    // With 1 and 3, the next tap counts 1 to 3 seconds from now. A tap that brought out nothing
    // has returned above and starts no pause.
    oldTime = pressTime + Random::Range(TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd);
}

// The middle of the tray, or else a free place beside the pieces there. On a full tray, a place between two pieces.
static Vector2 FreePlaceOn(const Transform& tray, KTDraggableObject* piece) {
    // With a width of 2, a place is free if no other piece lies less than 1 from it. If all tries
    // fail, the piece goes to x = 1.
    float width = piece->Physics()->DraggableCollider()->GetBounds().Size().x;
    auto isFree = [&](float x) {
        auto pieces = tray.Children();
        return std::ranges::none_of(pieces, [&](Transform* neighbour) {
            return neighbour != piece->transform && neighbour->Get<KTDraggableObject>() &&
                   std::abs(neighbour->LocalPosition().x - x) < width / 2;
        });
    };
    constexpr int kPlaces = 5;
    for (int attempt = 0; attempt < kPlaces; ++attempt)
        if (float x = -width * SidewaysStep(attempt); isFree(x)) return {x, 0};
    return {width / 2, 0};
}

bool KTClickSpawner::GeneratePrefab(Vector2 position) {
    if (!canSpawn || itemsLeft == 0) return false;
    auto [thing, itemsInPool] = TakeOne(spawnTarget);
    if (!thing) return false;
    // Stored before the socket and the listeners see the piece, because IsForeign and
    // GenerateNewItemOffsetedAndDrop look it up here.
    spawnedDraggable = thing;
    thing->transform->SetLocalPosition({});
    if (spawnTarget != transform) thing->SetLocalPosition(FreePlaceOn(*spawnTarget, thing));
    if (auto socket = spawnTarget->Get<KTSocket>(); socket && spawnTarget != transform) {
        PutIntoSocket(socket, thing, KTSocket::Entrance::Default);
        bool fits = thing->ContainsSocketTag(socket->socketTag);  // other things stay beside the socket
        // A full socket leaves the piece outside but still a child of the target. The parent is
        // checked too, because a piece that has gone elsewhere meanwhile must not be dropped.
        bool isRefused = fits && !socket->Contains(thing) && thing->transform->Parent() == spawnTarget;
        if (isRefused) thing->BeginDrop();  // the socket is full
    }
    if (!Above<KTSprites>()) thing->UpdateSorting(sortOrder, layer);
    if (generateInPointer) {
        thing->IgnoreThisTap();
        KTCameraManager::Instance()->SetDraggable(clickableObject, thing, position);
    }
    // A negative stock is endless: it isn't counted down, so it doesn't reach the 0 that stops
    // GeneratePrefab.
    if (itemsLeft > 0) --itemsLeft;
    SetAvailItemsCount(itemsInPool);
    OnDraggableSpawned(this, thing);
    return true;
}

bool KTClickSpawner::GenerateNewItemOffseted(float offsetX, float offsetY) {
    return GeneratePrefab(WorldPosition() + Vector2(offsetX, offsetY));
}

bool KTClickSpawner::GenerateNewItemOffsetedAndDrop(float offsetX, float offsetY) {
    // Off during this call, since a piece in a finger couldn't fall.
    ScopedBool notInPointer(generateInPointer, false);
    if (!GenerateNewItemOffseted(offsetX, offsetY)) return false;
    spawnedDraggable->BeginDrop();
    return true;
}

void KTClickSpawner::Refill(int16_t bonus) {
    itemsLeft = int16_t(itemsLeft + bonus);
    if (itemsLeft < 0) itemsLeft = -1;
}
