#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/free_place.h"
#include "core/game/saved_references.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/math/random.h"

namespace {

// A spot for pets. A pet that stays there for some seconds leaves droppings.
class KTCPetstorePetsPoop : public KTResponse {
    COMPONENT(KTCPetstorePetsPoop, KTResponse)
    Ref<KTClickSpawner> spawner;
    Ref<AudioClip> poopSound;
    bool canBeTaken = false;  // fingers can clean up

    void Start() override { plop = KeepSound(poopSound); }
    void WhenLoaded() override {
        if (auto pet = Socket()->FirstChild()) OnReceivedObject(pet);
        if (!transform->Parent()) return;
        for (auto* beside : transform->Parent()->Children()) {
            auto pet = beside->Get<KTEPetController>();
            float aside = beside->Position().x - WorldPosition().x;
            bool isHere = std::abs(aside) < Socket()->Collider()->GetBounds().extents.x + kGap;
            if (pet && isHere) pet->ChangeToSit();  // it sat when the room was saved
        }
    }

    bool Refuses(KTDraggableObject* thing) override { return !thing->Get<KTEPetController>(); }
    void OnReceivedObject(KTDraggableObject* pet) override { StartRoutine(Poop(pet)); }
    void play() {
        if (plop.IsPlaying()) return;
        if (plop.Position() > 0)
            plop.Resume();
        else
            plop.Play();
    }

    void stop() { plop.Stop(); }

  private:
    static constexpr float kGap = 0.86f;  // between two pets
    void SitBesideOthers(KTDraggableObject* pet) {
        if (!transform->Parent()) return;
        auto isFree = [&](float x) {
            for (auto* neighbour : transform->Parent()->Children()) {
                if (neighbour == pet->transform || !neighbour->Get<KTEPetController>()) continue;
                if (std::abs(neighbour->Position().x - x) < kGap) return false;
            }
            return true;
        };
        constexpr float kEdge = 0.6f;
        pet->SetWorldPositionX(NearestFreeX(pet->WorldPosition().x, Socket()->Collider()->GetBounds(), kEdge, isFree));
    }

    Routine Poop(Ref<KTDraggableObject> pet) {
        co_await Seconds(0.03f);
        if (!pet || !Socket()->Contains(pet)) co_return;
        auto spot = transform->Parent();  // the pet stays here, and the socket is free for the next one
        Socket()->ForceRemove(pet);
        KTUtilities::SetParent(pet, spot);
        SitBesideOthers(pet.get());
        constexpr int kInFront = 1000;
        constexpr float kStays = 3;  // seconds
        pet->UpdateSorting(kInFront, SpriteLayer::S_INTERACTIVE);
        for (double end = Time::Now() + kStays; !Time::IsPast(end); co_await NextFrame())
            if (!pet || pet->transform->Parent() != spot) co_return;  // taken away, even if it comes back later
        if (!spawner || !spawner->GenerateNewItem()) co_return;
        auto droppings = spawner->SpawnedDraggable();
        if (!canBeTaken) droppings->Physics()->DraggableCollider()->SetEnabled(false);
        play();
        droppings->SetWorldPosition(pet->WorldPosition() + Vector2(Random::Range(-0.05f, 0.05f), 0.18f));
    }

    OwnSound plop;
};
DESCRIBE(KTCPetstorePetsPoop, spawner, poopSound, canBeTaken).Key("spawner", -722859755).ContentOnly({"canBeTaken"});
METHODS(KTCPetstorePetsPoop, play, stop);

// Keeps the click spawner on its object from becoming empty: the thing that came out first comes back, even if fingers
// can't take it.
class KTCPetStoreDroppingsManager : public KTBehaviour {
    COMPONENT(KTCPetStoreDroppingsManager, KTBehaviour)
    List<RGameObject> spawnedList;  // the longest out first

    void Start() override {
        auto spawner = Get<KTClickSpawner>();
        if (!spawner) return;
        spawner->runsOut = true;  // instead of adding copies
        Listen(spawner->OnDraggableSpawned, &Self::HandleDraggableSpawned);
    }

  private:
    void HandleDraggableSpawned(KTDraggableObject* newest) {
        std::erase_if(spawnedList, [&](auto& out) { return !out.Target() || out.Target() == newest->gameObject; });
        auto oldest = spawnedList.empty() ? nullptr : GetFrom<KTDraggableObject>(spawnedList.front().Target());
        if (oldest && Get<KTClickSpawner>()->AvailItemsCount() <= 0) oldest->DestroyMe();
        spawnedList.emplace_back().SetTarget(newest->gameObject);
    }
};
DESCRIBE(KTCPetStoreDroppingsManager, spawnedList)
    .NotInContent("the spawners of this town never run out")
    .Formerly("KTCPetStoreShitManager");

}  // namespace
