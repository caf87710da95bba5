#include "behaviours/food/sliced_cake.h"

#include "behaviours/containers/spawner_display.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/pool.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"

DESCRIBE(SlicedCake);
DESCRIBE(CakeServer);

// The parent of the slices that aren't taken. The spawner only knows it after its Start, so look for it until then.
static Transform* PoolOf(const Ref<KTClickSpawner>& slices) {
    if (slices->poolTransform) return slices->poolTransform;
    return slices->NumOfChilds() ? slices->transform->Child(0) : slices->transform;
}

// Takes all things off a slice, like a candle.
static void RemoveToppings(KTBehaviour* slice) {
    for (auto* thing : slice->gameObject->AllWithin<KTDraggableObject>(Inactive::Include))
        if (thing->gameObject != slice->gameObject) thing->DestroyMe();
}

// Brings all slices of a cake back from the town. False if some are still missing.
static bool MakeUncut(const Ref<KTClickSpawner>& slices) {
    for (Ref<KTIdentifier> identifier : GameObject::FindAll<KTIdentifier>()) {
        auto thing = GetFrom<KTDraggableObject>(identifier);
        if (thing && IsListed(slices->prefabsToSpawn, identifier->ID)) thing->DestroyMe();
    }
    if (!SlicedCake::IsWhole(slices)) return false;
    slices->itemsLeft = SlicedCake::kSlices;
    if (auto display = slices->Get<KTESpawnerContentDisplay>()) display->Refresh();
    return true;
}

// ---- the cake

Ref<KTClickSpawner> SlicedCake::SlicesOf(const Component* cake) {
    return cake->Within<KTClickSpawner>(Inactive::Include);
}

bool SlicedCake::IsWhole(const Ref<KTClickSpawner>& slices) { return PoolOf(slices)->ChildCount() == kSlices; }

static constexpr float kGrowing = KTPoolManager::kGrowBackTime - 2;  // so it is whole before it is seen again

void SlicedCake::Start() {
    slices = SlicesOf(this);
    if (!slices) return;
    slices->runsOut = true;  // copies would join the five slices
    slices->answersTaps = false;
    Listen(slices->OnDraggableSpawned, &Self::HandleSpawned);
    Listen(slices->OnDraggableAdded, &Self::HandleBack);
    Listen(Thing()->OnDestroyEvent, &Self::HandleReturned);
    if (slices->itemsLeft == 0) GrowAgain();
    if (auto area = slices->Get<KTClickableObject>()) {
        Listen(area->OnPointerHold, &Self::HandleHold);
        Listen(area->OnPointerUp, &Self::HandleUp);
    }
}

void SlicedCake::HandleHold(Object* area, Vector2 position) {
    constexpr float kRestSeconds = 0.3f, kCarriedDistance = 0.5f;
    if (!press) press = {position, Time::Now()};
    if (press->isAnswered) return;
    if (Distance(press->place, position) > kCarriedDistance) {
        press->isAnswered = true;
        auto* cake = Carried();
        cake->SetPointerOffset(cake->WorldPosition() - press->place);
        cake->IgnoreThisTap();  // or else a quick release would leave it in the air
        KTCameraManager::Instance()->SetDraggable(As<IInput>(area), cake, position);
    } else if (Time::Now() - press->since >= kRestSeconds) {
        press->isAnswered = true;
        slices->canSpawn = true;  // older saves have it off
        slices->GenerateNewItem();
    }
}

// A short tap on the slices counts as a tap on the cake.
void SlicedCake::HandleUp(Vector2 position) {
    if (press && !press->isAnswered) Thing()->OnTapped(Thing(), position);
    press.reset();
}

void SlicedCake::HandleSpawned(KTDraggableObject* slice) {
    if (!slice->CurrentSocketParent()) {
        KTUtilities::FreeTransform(slice);  // the cake may be gone in a moment
        if (!slices->generateInPointer) slice->BeginDrop();
    }
    slice->SetScale({1, 1});
    HandleSlice(slice, slices->itemsLeft);
    if (slices->itemsLeft != 0) return;
    SetCuttable(false);
    HandleEaten();
    Thing()->DestroyMe();
}

void SlicedCake::HandleBack(KTBehaviour* slice) { RemoveToppings(slice); }

void SlicedCake::HandleReturned() {
    SetScale({1, 1});
    Thing()->SortingGroup()->SetEnabled(true);
    SetCollider(true);
    SetCuttable(true);
    After(kGrowing, &Self::GrowAgain);
}

// A cake that is inactive is made whole by its CakeServer instead.
void SlicedCake::GrowAgain() {
    if (gameObject->ActiveInHierarchy() && slices->itemsLeft == 0) MakeUncut(slices);
}

// ---- who serves it

// A spawner that never runs out would add copies of cakes and slices, and then no cake could be whole.
void CakeServer::Awake() {
    KTPoolManager::Instance()->StartListenToDestroy(this, &Self::HandleDestroyed);
    for (auto* spawner : gameObject->AllWithin<KTClickSpawner>(Inactive::Include)) spawner->runsOut = true;
}

void CakeServer::WhenLoaded() {
    After(0.2f, [this] {
        ReturnMissing();
        HandleLoaded();
    });
}

// Puts slices that were thrown away back into inactive cakes, because an inactive cake gets no events.
bool CakeServer::HandleDestroyed(KTBehaviour* thing) {
    auto identifier = thing->Get<KTIdentifier>();
    if (!identifier) return true;
    for (auto* slices : gameObject->AllWithin<KTClickSpawner>(Inactive::Include)) {
        if (slices->gameObject->ActiveInHierarchy()) continue;
        if (!IsListed(slices->prefabsToSpawn, identifier->ID)) continue;
        RemoveToppings(thing);
        KTUtilities::SetParent(thing, PoolOf(slices));
        thing->SetActive(false);
        return false;
    }
    return true;
}

bool CakeServer::MakeWhole(KTDraggableObject* cake, KTSocket* socket) {
    auto slices = SlicedCake::SlicesOf(cake);
    if (!slices || MakeUncut(slices)) return true;
    if (socket) socket->Remove(cake);
    KTUtilities::SetParent(cake, this);
    cake->SetActive(false);
    missingSlice.push_back(cake);
    return false;
}

void CakeServer::ReturnMissing() {
    for (auto& cake : std::exchange(missingSlice, {})) {
        if (!cake) continue;
        if (!SlicedCake::IsWhole(SlicedCake::SlicesOf(cake))) {
            missingSlice.push_back(cake);
            continue;
        }
        cake->SetActive(true);
        cake->DestroyMe();
    }
}
