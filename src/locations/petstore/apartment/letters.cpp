/*
 * One delayed call at a time drives the letters: each spawn books the next while items remain, and
 * OnHaveItemsAgain restarts the chain.
 */
#include "behaviours/toolkit/lists.h"
#include "core/objects/spawners.h"
#include "core/script.h"

namespace {

// Brings letters. Every few minutes one appears at a free place, until all of them are there.
class KTCApartmentLetterSpawner : public KTBehaviour {
    COMPONENT(KTCApartmentLetterSpawner, KTBehaviour)
    List<Ref<Transform>> spawnTargets;
    int waitTime = 180;  // seconds

    void WhenLoaded() override {
        Listen(Get<KTClickSpawner>()->OnHaveItemsAgain, &Self::SpawnLetters);
        SpawnLetters();
    }

  private:
    void SpawnLetters() {
        // A request during a countdown is dropped, so one made after 60 of 180 seconds neither
        // restarts the wait nor adds a second letter.
        if (!HasDelayedCalls()) After(float(waitTime), &Self::Spawn);
    }

    void Spawn() {
        List<Ref<Transform>> freePlaces;
        for (auto& place : spawnTargets)
            if (place && place->ChildCount() == 0) freePlaces.push_back(place);
        auto spawner = Get<KTClickSpawner>();
        if (!freePlaces.empty()) {
            spawner->spawnTarget = RandomOf(freePlaces);
            spawner->GenerateNewItem();
        }
        // Even when all places were taken, the wait begins anew, so a place emptied later still
        // gets its letter.
        if (spawner->AvailItemsCount() > 0) SpawnLetters();
    }
};
DESCRIBE(KTCApartmentLetterSpawner, spawnTargets, waitTime);

}  // namespace
