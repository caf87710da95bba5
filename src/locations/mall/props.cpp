/*
 * Props and places that react to taps, landings and guests, and one component that works in every
 * frame. The breakable thing goes round between two states: taps are counted while it is whole,
 * the last one hides it, and a timer shows it again. The surfaces and signs listen for events, and
 * those for pets also look at what is already there when the room is loaded. The drawing order of
 * a moving thing is worked out anew from the height of its lower edge.
 */
#include "behaviours/pets/pet.h"
#include "behaviours/sounds/object_sound.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "engine/object/kept.h"
#include "engine/particles/particle_system.h"

namespace {

// A thing that bursts after a few taps. After a while it is whole again.
class KTCMallBreak : public KTInteractive {
    COMPONENT(KTCMallBreak, KTInteractive)
    Ref<SpriteRenderer> breakThis;
    int clickCount = 0;
    bool isActive = true;  // whole
    int requiredClicks = 3;
    Ref<AudioClip> clickSound, psSound;
    Ref<ParticleSystem> ps;

    void Start() override {
        // If it starts broken, it goes through Break again, and so waits the full time before it
        // is whole.
        isActive ? Show(true) : Break();  // saved rooms keep its parts hidden
    }

    void OnPointerDown(Object*, Vector2) override {
        if (!isActive) return;
        // With 3 required taps, the first two only click and the third bursts it. The count is
        // raised before it is compared, so requiredClicks must be at least 1.
        if (++clickCount != requiredClicks) {
            PlaySound(clickSound);
            return;
        }
        PlaySound(psSound);
        if (ps) ps->Play();
        Break();
    }

  private:
    // Runs only at the start or from a tap on a whole thing, so no second Repair is ever waiting.
    // The count goes back to 0 here, and the repaired thing needs all its taps again.
    void Break() {
        constexpr float kGone = 15;  // seconds
        clickCount = 0;
        Show(false);
        After(kGone, &Self::Repair);
    }

    void Repair() { Show(true); }
    void Show(bool whole) {
        // Set before the check for breakThis, because taps depend on it even if there is nothing
        // to hide.
        isActive = whole;
        if (!breakThis) return;
        for (auto* box : breakThis->gameObject->GetAll<BoxCollider2D>()) box->SetEnabled(whole);
        for (auto* part : breakThis->gameObject->AllBelow<SpriteRenderer>()) part->SetEnabled(whole);
    }
};
DESCRIBE(KTCMallBreak, breakThis, clickCount, isActive, requiredClicks, clickSound, psSound, ps)
.NotSaved();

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
DESCRIBE_WITH_KEPT(KTCMallCollision, KEPT(std::string, Notes));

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
    void HandleCollision(Object*, const Collision2D& collision) {
        // The collider may belong to a part of the pet, so the controller is looked for upwards
        // from it.
        if (collision.collider) SitDownSoon(collision.collider->Above<KTEPetController>());
    }

    void SitDownSoon(Ref<KTEPetController> pet) {
        constexpr float kOnItsFeet = 0.1f;  // seconds: the pet stands on its feet first
        if (!sitDown || !pet) return;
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
    std::vector<Item> items;
    std::vector<PetLogo> pets;

    void WhenLoaded() override {
        for (auto& item : items) {
            if (auto socket = item.socket.GetTarget<KTSocket>()) {
                Listen(socket->OnReceivedObject, &Self::HandleReceived);
                // A guest that is already there sets its sign through the same method as one that
                // arrives later.
                if (auto guest = socket->FirstChild()) HandleReceived(socket, guest);
            }
        }
    }

  private:
    void HandleReceived(Object* place, KTDraggableObject* guest) {
        auto pet = guest->Get<KTEPetController>();
        auto kind =
            std::find_if(pets.begin(), pets.end(), [&](auto& each) { return pet && each.pet == pet->bodyType; });
        if (kind == pets.end()) return;
        for (auto& item : items) {
            // The sender tells which socket got the guest. The loop doesn't stop at the first
            // match, so several signs can belong to one socket.
            if (item.socket.GetTarget<KTSocket>() != place || !item.logo) continue;
            item.logo->SetSprite(kind->newLogo);
            item.logo->SetSortingOrder(kind->sortingOrder);
        }
    }
};
DESCRIBE(KTCMallPetLogo::Item, socket, logo);
DESCRIBE(KTCMallPetLogo::PetLogo, pet, newLogo, sortingOrder);
DESCRIBE(KTCMallPetLogo, items, pets)
.NotSaved();

// A thing that moves in its room. It is always drawn in front of things that stand higher.
class KTCMallUpdateOrder : public KTBehaviour {
    COMPONENT(KTCMallUpdateOrder, KTBehaviour)
    void Update() override {
        // A draggable thing is placed by the bottom of its support, which its physics knows;
        // anything else by the lower edge of its picture. With neither, nothing happens.
        if (auto thing = Get<KTDraggableObject>())
            thing->SetSortingOrder(KTUtilities::GetOrderByY(thing->Physics()->SupportBottom()));
        else if (auto picture = Get<SpriteRenderer>())
            KTUtilities::QuickSort(Get<SortingGroup>(), KTUtilities::GetOrderByY(picture->GetBounds().Min().y));
    }
};
// Update hands the SortingGroup on without checking it, so the component asks for one here.
DESCRIBE(KTCMallUpdateOrder)
.NotSaved().Needs<SortingGroup>();

}  // namespace
