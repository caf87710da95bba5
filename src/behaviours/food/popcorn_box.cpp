/*
 * Keeps the popcorn level of a box in step with its picture and its spawners. Changes of level go
 * through popcornState: a machine raises it, each piece taken lowers it by one, and destroying the
 * box sets it to 0. Open is separate and chooses which colour can be taken.
 */
#include "behaviours/food/popcorn_box.h"

#include "behaviours/toolkit/fill_in.h"
#include "core/game/utilities.h"

DESCRIBE(KTEPopcornBox, popcorn, currLevel, popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed,
         selectedPopcorn, step)
    .ContentOnly({"step"});
METHODS(KTEPopcornBox, popcornState, Open);

// Of the colours that this box has.
List<Ref<KTClickSpawner>> KTEPopcornBox::Spawners() const {
    List<Ref<KTClickSpawner>> all{popcornSpawnerBlue, popcornSpawnerYellow, popcornSpawnerRed};
    std::erase(all, nullptr);
    return all;
}

void KTEPopcornBox::Start() {
    FillIn(popcorn, this);
    for (auto& spawner : Spawners()) Listen(spawner->OnDraggableSpawned, &Self::HandlePieceTaken);
    Listen(Get<KTDraggableObject>()->OnDestroyEvent, &Self::HandleBoxDestroy);
    popcornState(currLevel);
    if (currLevel > 0 && !IsOpen()) Open(selectedPopcorn);  // an update of a saved town closes it
}

void KTEPopcornBox::popcornState(int level) {
    // Levels outside 0 to 5 change nothing, so a piece taken at level 0 can't lead to -1.
    if (level > kFull || level < 0) return;
    // A box that grows back can still be emptied, but not filled.
    if (level > currLevel && IsGrowingBack()) return;
    currLevel = level;
    auto position = popcorn->transform->LocalPosition();
    constexpr float kLowest = 0.133f;
    // Only the height changes: level 3 with a step of 0.05 gives 0.133 + 0.15 = 0.283.
    popcorn->transform->SetLocalPosition({position.x, kLowest + step * float(level), position.z});
    for (auto& spawner : Spawners()) {
        spawner->itemsLeft = int16_t(level);
        // Level 0 closes the spawners, but a higher level doesn't open them again; that takes a
        // call of Open.
        if (level == 0) spawner->SetCollider(false);
    }
}

void KTEPopcornBox::Open(whatPopCornIsSelected kind) {
    if (IsGrowingBack()) return;
    selectedPopcorn = kind;
    // At most one of the three colliders is on afterwards, the one of the chosen kind.
    KTUtilities::ComponentSetActive<Collider2D>(popcornSpawnerBlue, kind == whatPopCornIsSelected::blue);
    KTUtilities::ComponentSetActive<Collider2D>(popcornSpawnerRed, kind == whatPopCornIsSelected::red);
    KTUtilities::ComponentSetActive<Collider2D>(popcornSpawnerYellow, kind == whatPopCornIsSelected::yellow);
}

bool KTEPopcornBox::IsOpen() const {
    auto isOpen = [](const Ref<KTClickSpawner>& spawner) { return spawner->Get<Collider2D>()->Enabled(); };
    return std::ranges::any_of(Spawners(), isOpen);
}

bool KTEPopcornBox::IsGrowingBack() const { return Get<KTDraggableObject>()->IsGrowingBack(); }
void KTEPopcornBox::HandlePieceTaken() { popcornState(currLevel - 1); }
void KTEPopcornBox::HandleBoxDestroy() { popcornState(0); }
