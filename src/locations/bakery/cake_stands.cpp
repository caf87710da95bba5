#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/pool.h"
#include "core/objects/spawners.h"
#include "locations/bakery/cakes.h"

// Where cakes are shown and handed out.
namespace {

// A cake of the shop.
class KTCCakePreventRespawn : public SlicedCake {
    COMPONENT(KTCCakePreventRespawn, SlicedCake)
};
DESCRIBE(KTCCakePreventRespawn);

// A stand with a whole cake, on the same object as the cake's spawner. When a cake is eaten up, the next one comes.
class KTCCakeRespawnFull : public CakeServer {
    COMPONENT(KTCCakeRespawnFull, CakeServer)
    float waitTime = 0;  // seconds

    void WhenLoaded() override {
        Super::WhenLoaded();
        spawner = Get<KTClickSpawner>();
        Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
        Listen(spawner->OnDraggableAdded, &Self::HandleAdded);
    }

  protected:
    void HandleLoaded() override {
        auto cake = spawner->spawnTarget->Within<KTDraggableObject>();
        if (!cake || !IsListed(spawner->prefabsToSpawn, cake->IdentifierID())) SpawnNew();
    }

  private:
    bool IsFree() const { return !spawner->spawnTarget->Within<KTDraggableObject>(); }
    void HandleSpawned(KTDraggableObject* cake) { MakeWhole(cake, spawner->spawnTarget->Get<KTSocket>().get()); }

    void HandleAdded() {
        if (spawner->itemsLeft >= 0) spawner->Refill(1);
        Postpone(waitTime, &Self::SpawnNew);
    }

    void SpawnNew() {
        auto nextCake = spawner->poolTransform->Within<KTDraggableObject>(Inactive::Include);
        auto slices = nextCake ? SlicedCake::SlicesOf(nextCake) : nullptr;
        if (IsFree() && slices && SlicedCake::IsWhole(slices)) {
            spawner->GenerateNewItem();
            return;
        }
        Postpone(waitTime, &Self::SpawnNew);
    }

    Ref<KTClickSpawner> spawner;
};
DESCRIBE(KTCCakeRespawnFull, waitTime, missingSlice);

// Tidies up each cake that comes back to the spawner on the same object.
class ReturnedCake : public KTBehaviour {
    COMPONENT(ReturnedCake, KTBehaviour)
    void Start() override { Listen(Get<KTClickSpawner>()->OnDraggableAdded, &Self::HandleAdded); }

  protected:
    ReturnedCake() = default;
    virtual void Tidy(KTDraggableObject* cake) = 0;

  private:
    void HandleAdded(KTBehaviour* thing) {
        if (auto cake = thing->Get<KTDraggableObject>()) Tidy(cake);
    }
};
DESCRIBE(ReturnedCake);

// Removes all things that still lie on a returned cake.
class KTCCakeSpawnNext : public ReturnedCake {
    COMPONENT(KTCCakeSpawnNext, ReturnedCake)

  protected:
    void Tidy(KTDraggableObject* cake) override {
        auto slices = SlicedCake::SlicesOf(cake);
        for (auto* thing : cake->Sprites()->gameObject->AllWithin<KTDraggableObject>(Inactive::Include))
            if (!slices || !thing->transform->IsWithin(slices->transform)) thing->DestroyMe();
    }
};
DESCRIBE(KTCCakeSpawnNext);

// Removes the icing of a returned cake: the pictures in its first socket, and the pictures in the next two parts.
class KTCBakeryResetCakeBackInSpwner : public ReturnedCake {
    COMPONENT(KTCBakeryResetCakeBackInSpwner, ReturnedCake)

  protected:
    void Tidy(KTDraggableObject* cake) override {
        auto* parts = cake->transform->Child(0);
        for (int layer = 0; layer < std::min(3, parts->ChildCount()); ++layer) {
            Ref<Component> top = parts->Child(layer);
            if (layer == 0) top = parts->Child(layer)->Within<KTSocket>(Inactive::Include);
            if (!top) continue;
            for (auto* picture : top->gameObject->AllWithin<SpriteRenderer>(Inactive::Include))
                picture->SetSprite(nullptr);
        }
        cake->Physics()->UpdateDragCollider();
    }
};
DESCRIBE(KTCBakeryResetCakeBackInSpwner).NotSaved();

// ---- places

// A place that refuses a cake with other cakes on it.
class KTCBakeryDontAcceptDecoratedCakes : public KTResponse {
    COMPONENT(KTCBakeryDontAcceptDecoratedCakes, KTResponse)
    bool Refuses(KTDraggableObject* thing) override {
        auto cake = thing->Get<KTCBakeryCakeHandlerv2>();
        return cake && cake->accepted > 0;
    }
};
DESCRIBE(KTCBakeryDontAcceptDecoratedCakes).NotSaved();

// The place in the robot's belly. It refuses a cake with other cakes on it, because it is too low for them.
class KTCBakeryLifeMachineIgnoreCakes : public KTCBakeryDontAcceptDecoratedCakes {
    COMPONENT(KTCBakeryLifeMachineIgnoreCakes, KTCBakeryDontAcceptDecoratedCakes)
};
DESCRIBE(KTCBakeryLifeMachineIgnoreCakes);

// A place that takes only things with a certain name.
class KTCBigCakeSockets : public KTResponse {
    COMPONENT(KTCBigCakeSockets, KTResponse)
    std::string ignore_Name = "BigCake";  // part of the name of the things that it takes
    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, ignore_Name); }
};
DESCRIBE(KTCBigCakeSockets, ignore_Name);

// A place that always offers the next thing of its pool.
class KTCCakesDecoratorSocket : public KTResponse {
    COMPONENT(KTCCakesDecoratorSocket, KTResponse)
    Ref<GameObject> pool;  // null: it offers nothing

    void Start() override { KTPoolManager::Instance()->StartListenToDestroy(this, &Self::HandleBack); }
    void WhenLoaded() override {
        if (!pool) return;
        for (auto* thing : pool->AllWithin<KTDraggableObject>()) thing->SetActive(false);
        OfferNextThing();
    }

    void OnRemovedObject(KTDraggableObject*) override { OfferNextThing(); }

  private:
    void OfferNextThing() {
        if (!pool || Socket()->Count() > 0) return;
        auto nextThing = pool->Within<KTDraggableObject>(Inactive::Include);
        if (!nextThing) return;
        nextThing->SetActive(true);
        Socket()->Receive(nextThing);
    }

    // Whether the thing began in the pool, or in an object below it. What lies on a thing there isn't meant.
    bool IsFromPool(const KTBehaviour* thing) const {
        return pool && pool->AnyWithin<Transform>(Inactive::Include, [&](auto* holder) {
            bool isHolder =
                holder->gameObject->sceneOrigin.NamesakeIndexOf(thing->gameObject->sceneOrigin, thing->GetName()) >= 0;
            return isHolder && !holder->template Above<KTDraggableObject>();
        });
    }

    // A thing that was eaten or thrown away comes back to the pool at once, without a wait.
    bool HandleBack(KTBehaviour* thing) {
        if (!IsFromPool(thing)) return true;
        KTUtilities::SetParent(thing, pool->transform);
        thing->SetActive(false);
        After(0, &Self::OfferNextThing);
        return false;
    }
};
DESCRIBE(KTCCakesDecoratorSocket, pool);

// The first muffin of this object's spawner comes to the first place, and all later muffins come to the second place.
class KTCBakeryMuffinSpawnerFix : public KTBehaviour {
    COMPONENT(KTCBakeryMuffinSpawnerFix, KTBehaviour)
    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::HandleDraggableSpawned); }

  private:
    void HandleDraggableSpawned() {
        auto& places = Get<KTConstantSpawner>()->spawnTargets;
        if (places.size() > 1) places[0] = places[1];
    }
};
DESCRIBE(KTCBakeryMuffinSpawnerFix);

}  // namespace
