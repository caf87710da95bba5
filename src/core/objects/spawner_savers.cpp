/*
 * Restores what a spawner lost when its room was loaded. Each saver listens for the end of a load
 * from Start, looks up the spawner on its own object, fills in the missing references from the
 * saved ones and then calls WhenLoaded.
 */
#include "core/basics/saving.h"
#include "core/game/saved_references.h"
#include "core/objects/spawners.h"

// After a room was loaded, its objects are new. The savers find the pool and the targets of a spawner again.

static void FindAgain(Ref<Transform>& lost, const RGameObject& saved) {
    if (!lost && saved.IsAssigned()) lost = saved.Target()->transform;
}

class KTClickSpawnerSaver : public KTBehaviour {
    COMPONENT(KTClickSpawnerSaver, KTBehaviour)
    RGameObject poolTarget, spawnTarget;

    void Start() override { Listen(Saving::Instance()->onAfterLoad, &Self::AfterLoad); }
    void AfterLoad() {
        auto spawner = Get<KTClickSpawner>();
        if (!spawner) return;
        FindAgain(spawner->poolTransform, poolTarget);
        FindAgain(spawner->spawnTarget, spawnTarget);
        // This has to come after the pool is found, because WhenLoaded returns at once while
        // poolTransform is null.
        spawner->WhenLoaded();
    }
};
DESCRIBE(KTClickSpawnerSaver, poolTarget, spawnTarget);

class KTConstantSpawnerSaver : public KTBehaviour {
    COMPONENT(KTConstantSpawnerSaver, KTBehaviour)
    RGameObject poolTarget;
    List<RGameObject> spawnTargets;

    void Start() override { Listen(Saving::Instance()->onAfterLoad, &Self::AfterLoad); }
    void AfterLoad() {
        auto spawner = Get<KTConstantSpawner>();
        if (!spawner) return;
        FindAgain(spawner->poolTransform, poolTarget);
        // The lists may differ in length: with three targets and two saved references, the third
        // target stays as it is.
        for (size_t i = 0; i < std::min(spawner->spawnTargets.size(), spawnTargets.size()); ++i)
            FindAgain(spawner->spawnTargets[i], spawnTargets[i]);
        spawner->WhenLoaded();
    }
};
DESCRIBE(KTConstantSpawnerSaver, poolTarget, spawnTargets);
