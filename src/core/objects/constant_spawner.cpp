/*
 * Keeps a set of targets stocked with items from a pool. YStart prepares the stock and then lets
 * OnEnable fill the free targets through SpawnAll. From then on Loop hands out one item at a time,
 * with a random pause before each, and sleeps while the pool is empty or no target is free.
 * GeneratePrefab does the handing out for both: it picks a target, places the item and lets it pop
 * up. The running popups are in one list for all spawners, so that a save can finish them.
 */
#include "core/basics/saving.h"
#include "core/game/sound_manager.h"
#include "core/objects/pool.h"
#include "core/objects/spawners.h"
#include "engine/math/random.h"
#include "engine/scene/frame.h"

DESCRIBE(KTConstantSpawner, spawnTargets, randomSpawnTarget, randomItem, TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd,
         lastSpawned, lastSpawnIndex, spawnAfterOldDestroyed, layer, sortOrder);
METHODS(KTConstantSpawner, GenerateNewItem, SpawnAll);

namespace {

constexpr float kLongWait = 120;  // seconds of a long wait, which ends early when there is work

// An item that is popping up. The list has the items of all spawners.
struct Popup {
    Ref<KTDraggableObject> draggable;
    RoutineHandle routine;
};
List<Popup> popupAnimations;

Routine Grow(Ref<KTDraggableObject> thing, float size) {
    // The step grows by the frame time: with frames of 0.1 seconds it is 0.1, then 0.2, then 0.3.
    // The exact comparison can end the loop because MoveTowards stops on the target and doesn't
    // pass it.
    for (float speed = 0; thing && !thing->IsMoving() && thing->Scale() != Vector2(size, size);) {
        speed += Time::Delta();
        thing->SetScale(MoveTowards(thing->Scale(), {size, size}, speed));
        co_await NextFrame();
    }
}

Routine YPopup(Ref<KTDraggableObject> thing) {
    // The current scale is the final size, so it must be read before the item shrinks to nothing.
    // An item of size 1 grows from 0 to 1.2 and settles back to 1.
    float size = thing->Scale().x;
    thing->SetScale({});
    co_await Grow(thing, 1.2f * size);
    co_await Grow(thing, size);
    if (thing) thing->SetScale({size, size});  // a finger that takes it ends its growth early
    std::erase_if(popupAnimations, [&](auto& popup) { return popup.draggable == thing; });
}

}  // namespace

void KTConstantSpawner::Prepare() {
    Super::Prepare();
    // With this option the next item waits for the last one to come back, so a second item in the
    // pool is a mistake in the content.
    if (spawnAfterOldDestroyed && poolChildrens.size() >= 2)
        throw std::runtime_error(Describe() + " Why do i have more childrens in pool(" + poolTransform->Describe() +
                                 ") if spawnAfterOldDestroyed is set to true?");
    Listen(Saving::Instance()->onBeforeSave, &Self::OnBeforeSave);
    Listen(OnHaveItemsAgain, &Self::RestartLoop);
}

void KTConstantSpawner::Start() { StartRoutine(YStart()); }

Routine KTConstantSpawner::YStart() {
    if (spawnTargets.empty()) {
        LogError("You must define a spawn target!", gameObject);
        co_return;
    }
    PrepareStock();
    co_await NextFrame();
    HidePool();
    // Until this is set, OnEnable does nothing, because the stock isn't ready yet. That is why
    // OnEnable is called again by hand below.
    started = true;
    co_await NextFrame();
    OnEnable();
}

void KTConstantSpawner::OnEnable() {
    constexpr float kNever = 9999;
    float pause = TimeBetweenSpawnsEnd;
    // Equal times of -1, or above 9999, turn off the automatic start, and items then come when a
    // script asks for them.
    bool waitsForScript = TimeBetweenSpawnsStart == pause && (pause == -1 || pause > kNever);
    if (started && !waitsForScript) StartRoutine(YSpawnAll());
}

void KTConstantSpawner::OnDisable() {
    // An item may go back to the pool while it is still growing, so its scale is put right here.
    for (auto& child : poolChildrens) {
        if (auto thing = GetFrom<KTDraggableObject>(child)) thing->SetScale({1, 1});
    }
}

Routine KTConstantSpawner::YSpawnAll() {
    co_await FrameEnd();
    SpawnAll();
}

void KTConstantSpawner::SpawnAll() {
    // The number of items is read once, at the start, so the loop ends even if items return to the
    // pool meanwhile.
    for (size_t left = PooledItems().size(); left > 0 && GetSpawnTarget(); --left)
        if (!GenerateNewItem()) break;
    RestartLoop();
}

void KTConstantSpawner::RestartLoop() {
    // Stopped first, so that two loops never hand out items side by side.
    loop.Stop();
    loop = StartRoutine(Loop());
}

// ---- handing out an item

// A target is also empty when it has only sounds below it.
static bool IsEmpty(const Transform* target) {
    for (auto* child : target->Children())
        if (!child->Get<KTAudioController>()) return false;
    return true;
}

static bool IsFree(const Transform* target) {
    auto socket = target->Get<KTSocket>();
    if (!socket) return IsEmpty(target);
    // A socket with room left is free although it holds something. In random order this isn't
    // asked: there a target must be empty.
    return socket->AcceptMultipleObjects() || socket->Count() < socket->maxAcceptedItems;
}

Transform* KTConstantSpawner::GetSpawnTarget() {
    if (randomSpawnTarget) {
        List<Transform*> empty;
        for (auto& target : spawnTargets)
            if (target && IsEmpty(target)) empty.push_back(target);
        return empty.empty() ? nullptr : empty[Random::Index(int(empty.size()))];
    }
    int count = int(spawnTargets.size());
    // When all targets are taken, the index ends at count, and the next call starts again from the
    // first target. GeneratePrefab also sets it back to 0, so gaps fill from the front of the
    // list.
    if (lastSpawnIndex < 0 || lastSpawnIndex >= count) lastSpawnIndex = 0;
    while (lastSpawnIndex < count && !(spawnTargets[lastSpawnIndex] && IsFree(spawnTargets[lastSpawnIndex])))
        ++lastSpawnIndex;
    return lastSpawnIndex < count ? spawnTargets[lastSpawnIndex].get() : nullptr;
}

bool KTConstantSpawner::IsOffered(const KTDraggableObject* piece) const {
    return std::ranges::any_of(spawnTargets,
                               [&](auto& target) { return target && piece->transform->IsWithin(target); });
}

bool KTConstantSpawner::GenerateNewItem() { return GeneratePrefab(WorldPosition()); }

bool KTConstantSpawner::GeneratePrefab(Vector2) {
    Transform* target = GetSpawnTarget();
    auto [thing, itemsLeft] = target ? TakeOne(target) : TakenItem();
    if (!thing) return false;
    if (!randomSpawnTarget) lastSpawnIndex = 0;
    thing->SetLocalPositionZ(0);
    if (auto socket = target->Get<KTSocket>()) {
        thing->SetWorldPosition({thing->startXPos, thing->startYPos});
        PutIntoSocket(socket, thing, KTSocket::Entrance::Silent);
    } else {
        thing->SetLocalPosition({});
    }
    if (!Above<KTSprites>()) thing->UpdateSorting(sortOrder, layer);
    SetAvailItemsCount(itemsLeft);
    // The order matters: the scale is reset, listeners may change it, and PopUp then takes what it
    // finds as the final size.
    thing->SetScale({1, 1});
    OnDraggableSpawned(this, thing);  // a listener may change its size
    PopUp(thing);
    return true;
}

void KTConstantSpawner::PopUp(KTDraggableObject* thing) {
    for (auto& popup : popupAnimations)
        if (popup.draggable == thing && popup.routine) return;
    std::erase_if(popupAnimations, [&](auto& popup) { return !popup.draggable || popup.draggable == thing; });
    popupAnimations.push_back({thing, StartRoutine(YPopup(thing))});
}

void KTConstantSpawner::OnBeforeSave() {
    // The list is shared, so the first spawner that hears of the save settles the items of all,
    // and the others find it empty. Without this, items would be saved half-grown.
    for (auto& popup : std::exchange(popupAnimations, {}))
        if (popup.draggable) popup.draggable->ResetTransScaleAndRotationToDefault();
}

// ---- the loop

bool KTConstantSpawner::IsThereWork() { return poolTransform->ChildCount() > 0 && GetSpawnTarget(); }

Wait KTConstantSpawner::WaitForWork(float seconds) {
    double end = Time::Now() + seconds;
    return Until([this, end] { return Time::IsPast(end) || IsThereWork(); });
}

// One item after another, for ever.
Routine KTConstantSpawner::Loop() {
    while (true) {
        // Gives up a frame in each pass. The waits below can end at once, and the loop would then
        // never return.
        co_await NextFrame();
        // Waits 130 to 139 seconds, or less if an item and a free target turn up.
        if (poolTransform->ChildCount() == 0) co_await WaitForWork(kLongWait + 10 + Random::Index(10));
        if (spawnAfterOldDestroyed && spawnTargets.size() == 1)
            while (lastSpawned == -1 || !KTPoolManager::Instance()->GetObjectFromChild(lastSpawned, poolTransform))
                co_await WaitForWork(kLongWait);
        while (PooledItems(1).empty()) {
            co_await WaitForWork(kLongWait);
            if (!KTPoolManager::Instance()->GetObjectsFromList(prefabsToSpawn, 1).empty()) break;
        }
        co_await Seconds(Random::Range(TimeBetweenSpawnsStart, TimeBetweenSpawnsEnd));
        // The target may have been filled during the pause. The loop then sleeps until there is
        // work again.
        if (!GenerateNewItem()) co_await WaitForWork(kLongWait);
    }
}
