#include "behaviours/food/popcorn_box.h"

DESCRIBE(KTEPopcornBox, popcorn, currLevel, popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed,
         selectedPopcorn);
METHODS(KTEPopcornBox, popcornState, Open);

void KTEPopcornBox::Start() {
    for (auto& spawner : {popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed})
        Listen(spawner->OnDraggableSpawned, &Self::HandlePieceTaken);
    Listen(Get<KTDraggableObject>()->OnDestroyEvent, &Self::HandleBoxDestroy);
    popcornState(currLevel);
    if (currLevel > 0 && !IsOpen()) Open(selectedPopcorn);  // an update of a saved town closes it
}

void KTEPopcornBox::popcornState(int level) {
    if (level > 5 || level < 0) return;
    if (level > currLevel && IsGrowingBack()) return;
    currLevel = level;
    auto position = popcorn->transform->LocalPosition();
    constexpr float kLowest = 0.133f, kStep = 0.05f;
    popcorn->transform->SetLocalPosition({position.x, kLowest + kStep * float(level), position.z});
    for (auto& spawner : {popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed}) {
        spawner->itemsLeft = int16_t(level);
        if (level == 0) spawner->SetCollider(false);
    }
}

void KTEPopcornBox::Open(whatPopCornIsSelected kind) {
    if (IsGrowingBack()) return;
    selectedPopcorn = kind;
    popcornSpawnerBlue->SetCollider(kind == whatPopCornIsSelected::blue);
    popcornSpawnerRed->SetCollider(kind == whatPopCornIsSelected::red);
    popcornSpawnerYellow->SetCollider(kind == whatPopCornIsSelected::yellow);
}

bool KTEPopcornBox::IsOpen() const {
    auto isOpen = [](const Ref<KTClickSpawner>& spawner) { return spawner->Get<Collider2D>()->Enabled(); };
    return isOpen(popcornSpawnerBlue) || isOpen(popcornSpawnerYellow) || isOpen(popcornSpawnerRed);
}

bool KTEPopcornBox::IsGrowingBack() const { return Get<KTDraggableObject>()->IsGrowingBack(); }
void KTEPopcornBox::HandlePieceTaken() { popcornState(currLevel - 1); }
void KTEPopcornBox::HandleBoxDestroy() { popcornState(0); }
