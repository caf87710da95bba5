/*
 * Ties pets to sockets and surfaces: a landing plays a sound or makes a pet sit, an arriving pet
 * changes the sign of its place, and a filter tells a socket which things to ignore. The classes
 * share no state; they subscribe in Start or WhenLoaded and then wait for calls. Where pets may
 * already be in place at loading, WhenLoaded sends them down the same path as later arrivals.
 */
#include "behaviours/pets/pet.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/placement.h"
#include "engine/object/unused_fields.h"

// Places for pets.
namespace {

// A surface that sounds when something drops onto it.
class KTCMallCollision : public KTBehaviour {
    COMPONENT(KTCMallCollision, KTBehaviour)
    void Start() override {
        if (auto surface = Get<KTPlacementCollider>()) Listen(surface->OnCollision, &Self::HandleCollision);
    }

  private:
    void HandleCollision() {
        if (auto sound = Get<KTCMallSoundManager>()) sound->Play();
    }
};
DESCRIBE_WITH_UNUSED(KTCMallCollision, UNUSED_FIELD(std::string, Notes));

// A surface on which pets sit down.
class KTCMallPetCollider : public KTBehaviour {
    COMPONENT(KTCMallPetCollider, KTBehaviour)
    bool sitDown = false;

    void Start() override {
        if (auto surface = Get<KTPlacementCollider>()) Listen(surface->OnCollision, &Self::HandleCollision);
    }

    void WhenLoaded() override {
        for (auto* child : transform->Children()) SitDownSoon(child->Get<KTEPetController>());
    }

  private:
    void HandleCollision(const Collision2D& collision) {
        if (collision.other) SitDownSoon(collision.other->Above<KTEPetController>());
    }

    // Both callers may pass null, for something that isn't a pet; that ends here.
    void SitDownSoon(Ref<KTEPetController> pet) {
        constexpr float kOnItsFeet = 0.1f;  // seconds: the pet stands on its feet first
        if (!sitDown || !pet) return;
        // During the wait the pet may vanish, get another parent or start to move, so this is
        // tested when the time is over.
        After(kOnItsFeet, [this, pet] {
            if (pet && pet->transform->Parent() == transform && !pet->DraggableObject()->IsMoving()) pet->ChangeToSit();
        });
    }
};
DESCRIBE(KTCMallPetCollider, sitDown);

// Signs that show which kind of pet was last at each place.
class KTCMallPetLogo : public KTBehaviour {
    COMPONENT(KTCMallPetLogo, KTBehaviour)
    struct Item {
        RECORD(Item)
        RComponent socket;
        Ref<SpriteRenderer> logo;
    };
    struct PetLogo {
        RECORD(PetLogo)
        KTEPetController::PetBodyType pet{};
        Ref<Sprite> newLogo;
        int sortingOrder = 0;
    };
    List<Item> items;
    List<PetLogo> pets;
    List<Ref<Sprite>> lastStates;  // for RestoreStates, in the order of the items

    void WhenLoaded() override {
        for (auto& item : items) {
            if (auto socket = item.socket.GetTarget<KTSocket>()) {
                Listen(socket->OnReceivedObject, &Self::HandleReceived);
                if (auto guest = socket->FirstChild()) HandleReceived(socket, guest);
            }
        }
    }

    // Pairs pictures and signs by index, up to the shorter list: with 3 items and 2 pictures, the
    // third sign stays as it is. The list is then emptied, so a second call changes nothing.
    // Drawing orders aren't restored.
    void RestoreStates() {
        for (size_t i = 0; i < std::min(items.size(), lastStates.size()); ++i)
            if (items[i].logo) items[i].logo->SetSprite(lastStates[i]);
        lastStates.clear();
    }

  private:
    void HandleReceived(Object* sender, KTDraggableObject* guest) {
        auto pet = guest->Get<KTEPetController>();
        // Without a pet nothing matches, so other guests leave the sign alone. If a kind is listed
        // twice, the first entry counts.
        auto kind = std::ranges::find_if(pets, [&](auto& entry) { return pet && entry.pet == pet->bodyType; });
        if (kind == pets.end()) return;
        for (auto& item : items) {
            if (item.socket.GetTarget<KTSocket>() != sender || !item.logo) continue;
            item.logo->SetSprite(kind->newLogo);
            item.logo->SetSortingOrder(kind->sortingOrder);
        }
    }
};
DESCRIBE(KTCMallPetLogo::Item, socket, logo);
DESCRIBE(KTCMallPetLogo::PetLogo, pet, newLogo, sortingOrder);
DESCRIBE(KTCMallPetLogo, items, pets, lastStates).NotSaved();
METHODS(KTCMallPetLogo, RestoreStates);

// Takes only some kinds of pets.
class KTCMallPetFilter : public KTBehaviour {
    COMPONENT(KTCMallPetFilter, KTBehaviour)
    Ref<KTSocket> socket;
    List<KTEPetController::PetBodyType> bodies;

    void Start() override {
        if (socket) socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreThis);
    }

  private:
    // True means that the socket ignores the thing. With an empty list, that is everything.
    bool IgnoreThis(KTDraggableObject* thing) {
        auto pet = thing->Get<KTEPetController>();
        return !pet || !IsListed(bodies, pet->bodyType);
    }
};
DESCRIBE(KTCMallPetFilter, socket, bodies);

WITHOUT_EFFECT(KTCMallDastrel);

}  // namespace
