/*
 * Keeps a spawner supplied by sending back pieces that it gave out earlier. Stock holds the pieces
 * in order of age, and Refill returns them from the front. NeverEmpty finds them once loaded,
 * moves each spawned one to the end, and lets Tend refill the pool, with a timer for as long as it
 * stays empty.
 */
#include "behaviours/generic/stock.h"

#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "engine/scene/scene.h"

void Stock::Find(const Ref<KTSpawnerBase>& from) {
    spawner = from;
    pieces.clear();
    if (!spawner) return;
    auto& numbers = spawner->prefabsToSpawn;
    // One slot for each number, so the pieces end up in the order of prefabsToSpawn, which stands
    // in for their age. With numbers 7, 9, 7 a piece with ID 7 always goes to the first slot, and
    // the third stays empty.
    std::vector<KTIdentifier*> found(numbers.size());  // of equal ones the first
    for (auto* component : Census::All(TypeOf<KTIdentifier>())) {
        auto* identifier = static_cast<KTIdentifier*>(component);
        auto number = std::find(numbers.begin(), numbers.end(), identifier->ID);
        if (!identifier->ID || number == numbers.end() || identifier->gameObject->GetScene() != Scene::Active())
            continue;
        auto& piece = found[size_t(number - numbers.begin())];
        if (!piece || Census::IsBefore(identifier, piece)) piece = identifier;
    }
    for (auto* piece : found)
        if (piece) pieces.push_back(piece->Get<KTDraggableObject>());
}

void Stock::HandleGiven(KTDraggableObject* piece) {
    // Removed first, so that a piece given out again is listed once, as the newest.
    std::erase(pieces, piece);
    pieces.push_back(piece);
}

void Stock::Refill(Function<bool(const KTDraggableObject*)> isKept, int enough) {
    if (!spawner) return;
    // Walks over a copy, so pieces may change meanwhile. The pool is counted again before each
    // piece, which ends the loop once enough are back.
    for (auto& piece : std::vector(pieces)) {
        if (spawner->poolTransform->ChildCount() >= enough) return;  // what sleeps elsewhere, as in a bud, isn't left
        if (piece && piece->Active() && !piece->IsMoving() && !(isKept && isKept(piece))) piece->DestroyMe();
    }
}

DESCRIBE(NeverEmpty, pause)
.NotSaved();

void NeverEmpty::WhenLoaded() {
    spawner = Below<KTSpawnerBase>(Inactive::Include);
    // With a single piece, that one would also be the newest, which is never taken back.
    if (!Enabled() || !spawner || spawner->Get<KTSocket>() || spawner->prefabsToSpawn.size() < 2) return;
    pieces.Find(spawner);
    Tend();
    Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
}

void NeverEmpty::HandleSpawned(Object*, KTDraggableObject* piece) {
    newest = piece;
    pieces.HandleGiven(piece);
    // A Tend still due from earlier would cut the new pause short.
    CancelAfter(&Self::Tend);
    pause > 0 ? After(pause, &Self::Tend) : Tend();
}

// Again after a while: a finger may hold the last one now, or take what still waits to be taken.
void NeverEmpty::Tend() {
    constexpr float kPause = 3;
    CancelAfter(&Self::Tend);
    if (!spawner) return;
    // The first round spares pieces in sockets; the second takes them only if the pool is still
    // empty.
    for (bool alsoHeld : {false, true})  // rather what lies about
        if (IsWanted())
            pieces.Refill([&](const KTDraggableObject* piece) {
                return piece == newest || IsWaiting(piece) || (!alsoHeld && piece->HaveASocketParent());
            });
    if (spawner->poolTransform->ChildCount() == 0) After(kPause, &Self::Tend);
}

// By who presses, always; else once a place is free.
bool NeverEmpty::IsWanted() const {
    auto* constant = As<KTConstantSpawner>(spawner);
    if (!constant) return true;
    return std::any_of(constant->spawnTargets.begin(), constant->spawnTargets.end(),
                       [](auto& target) { return target && !target->gameObject->template Below<KTDraggableObject>(); });
}

bool NeverEmpty::IsWaiting(const KTDraggableObject* piece) const {
    auto* constant = As<KTConstantSpawner>(spawner);
    if (!constant) return false;
    return std::any_of(constant->spawnTargets.begin(), constant->spawnTargets.end(),
                       [&](auto& target) { return target && piece->transform->IsBelow(target); });
}
