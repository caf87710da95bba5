#include "behaviours/animation/frame_animation.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// The yard, where the police dogs play.
namespace {

// A dog house. Its door can be opened only after the screw is out of the lock. When the door is shut, it locks again,
// also with somebody inside.
class KTCPoliceDogHouse : public KTBehaviour {
    COMPONENT(KTCPoliceDogHouse, KTBehaviour)
    Ref<Transform> screw;
    Ref<GameObject> locker;
    Ref<KTClickableObject> unlock;  // without it the door never locks
    Ref<BoxCollider2D> doorBoxCl;   // optional: closes the doorway while the door is shut
    Ref<AudioClip> lockSound, unlockSound;
    float screwOut = 2.508f;  // x of the screw in its parent's space, when it is out
    float screwSpeed = 4;     // units a second

    void Awake() override {
        if (!screw) return;
        screwInitialPos = screw->LocalPosition();
        screwInitialTurn = screw->LocalEuler();
    }

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        auto door = Get<KTEClickObjectAnimation>();
        Listen(door->onEndAnimReached, &Self::Anim_onEndAnimReached);
        Listen(door->onStartAnimReached, &Self::Anim_onStartAnimReached);
        if (unlock) Listen(unlock->OnPointerDown, &Self::Unlock_OnPointerDown);
        if (auto click = Get<KTClickableObject>()) Listen(click->OnPointerDown, &Self::DoorOpen);
        if (door->index != 0)
            HandleOpen();
        else
            Lock();
    }

    void BeforeSave() override { PutScrewBack(); }  // Awake expects it in the lock, also when the door is open

  private:
    void Unlock_OnPointerDown() {
        PlaySoundHere(unlockSound);
        if (!screw) {
            BeforeOpen();
            return;
        }
        screwLock.Close(unlock.get());
        Tween::RotateBy(screw, -2, std::abs(screwOut - screwInitialPos.x) / screwSpeed).Ease(Ease::Linear);
        Tween::MoveTo(screw, OnlyX(screwOut))
            .Local()
            .Speed(screwSpeed)
            .Ease(Ease::InSine)
            .Then(this, &Self::BeforeOpen);
    }

    void BeforeOpen() {
        for (auto* area : gameObject->AllOwn<BoxCollider2D>()) area->SetEnabled(true);  // off in content that is locked
        doorLock.Open();
        screwLock.Open();
        screwLock.Close(unlock.get());
    }

    void DoorOpen() { SetLockVisible(false); }
    void Anim_onEndAnimReached() { HandleOpen(); }
    void Anim_onStartAnimReached() {
        PlaySoundHere(lockSound);
        Lock();
    }

    void HandleOpen() {
        BeforeOpen();
        DoorOpen();
        insideLock.Open();
        SetDoorwayOpen(true);
    }

    void PutScrewBack() {
        if (!screw) return;
        Tween::Stop(screw);
        screw->SetLocalPosition(screwInitialPos);
        screw->SetLocalEuler(screwInitialTurn);
    }

    void Lock() {
        PutScrewBack();
        OpenFor(screwLock, unlock);
        doorLock.Open();
        insideLock.Open();
        if (unlock) doorLock.Close(this);
        for (auto* area : gameObject->AllOwn<BoxCollider2D>()) {
            bool staysOn = !unlock || !area->IsTrigger() || area == doorBoxCl || area->gameObject == unlock->gameObject;
            if (!staysOn) doorLock.Close(Ref<Collider2D>(area));
        }
        for (auto* place : gameObject->AllOwn<KTSocket>()) insideLock.CloseAll(place);
        SetDoorwayOpen(false);
        SetLockVisible(true);
    }

    void SetDoorwayOpen(bool open) {
        constexpr int kOpenDoor = 2;  // this child may have a collider, which is on only while the door is open
        if (doorBoxCl) doorBoxCl->SetEnabled(!open);
        auto* openDoor = transform->ChildCount() > kOpenDoor ? transform->Child(kOpenDoor) : nullptr;
        if (auto area = GetFrom<BoxCollider2D>(openDoor)) area->SetEnabled(open);
    }

    void SetLockVisible(bool visible) {
        if (screw) SetPictureShown(screw->gameObject, visible);
        if (locker) SetPictureShown(locker.get(), visible);
    }

    Vector3 screwInitialPos, screwInitialTurn;
    TouchLock screwLock, doorLock, insideLock;
    TownOpening opening;
};
DESCRIBE(KTCPoliceDogHouse, screw, locker, unlock, doorBoxCl, lockSound, unlockSound, screwOut, screwSpeed).NotSaved();

// On a socket: which kinds of pets it takes. On a thing: which kinds of pets may wear it.
class KTCAllowPet : public KTBehaviour {
    COMPONENT(KTCAllowPet, KTBehaviour)
    bool dog = false, cat = false, bird = false, hamster = false, lizard = false, sloth = false, bunny = false;

    void Start() override {
        if (auto socket = Get<KTSocket>()) socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreDraggable);
        if (auto thing = Get<KTDraggableObject>()) thing->socketIgnoreInterogations.Add(this, &Self::IgnoreSocket);
    }

  private:
    bool IgnorePet(const KTEPetController* pet) const {
        using enum KTEPetController::PetBodyType;
        switch (pet->bodyType) {
            case Dog: return !dog;
            case Cat: return !cat;
            case Hamster: return !hamster;
            case Bird: return !bird;
            case Lizard: return !lizard;
            case Sloth: return !sloth;
            case Bunny: return !bunny;
        }
        return true;
    }

    bool IgnoreDraggable(KTDraggableObject* thing) {
        auto pet = thing->Get<KTEPetController>();
        return pet && IgnorePet(pet);
    }

    bool IgnoreSocket(KTSocket* socket) {
        auto pet = socket->Above<KTEPetController>();
        return pet && IgnorePet(pet);
    }
};
DESCRIBE(KTCAllowPet, dog, cat, bird, hamster, lizard, sloth, bunny);

// Grass. A pet that stays on it for one or two minutes leaves poop behind, once.
class KTCPolicePoop : public KTBehaviour {
    COMPONENT(KTCPolicePoop, KTBehaviour)
    Ref<KTClickSpawner> spawner;
    List<Ref<KTDraggableObject>> currentDraggables;  // the pets that are here
    bool canBeTaken = false;                         // fingers can clean up

    void Start() override { currentDraggables.clear(); }  // their time begins again
    void WhenLoaded() override {
        Listen(Get<KTPlacementCollider>()->OnLayerUpdate, &Self::UpdatePets);
        UpdatePets();
    }

  private:
    void UpdatePets() {
        std::erase_if(currentDraggables, [&](auto& pet) { return !IsHere(pet); });
        for (auto* controller : gameObject->AllWithin<KTEPetController>()) {
            auto pet = controller->Get<KTDraggableObject>();
            auto& pets = currentDraggables;
            if (IsListed(pets, pet)) continue;
            pets.push_back(pet);
            StartRoutine(SpawnPoop(pet));
        }
    }

    bool IsHere(const Ref<KTDraggableObject>& pet) const { return pet && pet->transform->Parent() == transform; }
    Routine SpawnPoop(Ref<KTDraggableObject> pet) {
        double end = Time::Now() + 60 + float(Random::Index(60));
        co_await Until([=, this] { return !IsHere(pet) || Time::IsPast(end); });
        if (!IsHere(pet)) {
            std::erase(currentDraggables, pet);
            co_return;
        }
        if (!spawner || spawner->AvailItemsCount() == 0 || !spawner->GenerateNewItem()) co_return;
        auto poop = spawner->SpawnedDraggable();
        poop->SetWorldPosition(pet->WorldPosition());
        if (canBeTaken) {
            poop->BeginDrop();
            co_return;
        }
        poop->Physics()->UpdateColliders();
        poop->Physics()->DraggableCollider()->SetEnabled(false);
    }
};
DESCRIBE(KTCPolicePoop, spawner, currentDraggables, canBeTaken).ContentOnly({"canBeTaken"});

// On poop: with the last one that is cleaned up, a bag machine falls silent. Only for machines that ring for other
// things than for the poop itself.
class KTCPolicePoopDestroy : public KTBehaviour {
    COMPONENT(KTCPolicePoopDestroy, KTBehaviour)
    Ref<KTClickSpawner> spawner;  // of all the poop
    RGameObject anim;             // the machine; it has a KTCPoliceBagMachineRing

    void Start() override {
        if (auto poop = Get<KTDraggableObject>()) Listen(poop->OnDestroyEvent, &Self::Draggable_OnDestroyEvent);
    }

  private:
    void Draggable_OnDestroyEvent() {
        bool isLast = spawner && spawner->AvailItemsCount() == int(spawner->prefabsToSpawn.size()) - 1;
        if (isLast && anim.IsAssigned()) anim.Target()->TrySendMessage("Silence");
    }
};
DESCRIBE(KTCPolicePoopDestroy, spawner, anim).NotInContent("our bag machine knows by itself when to fall silent");

// A carousel for a pet. After a tap its beam turns round and round.
class KTCPoliceCarousel : public KTInteractive {
    COMPONENT(KTCPoliceCarousel, KTInteractive)
    RGameObject socket;  // for the pet
    RGameObject rotatingBeam;
    Ref<AudioClip> rotatingSound;

    void Start() override {
        sound = LoopSound(rotatingSound);
        if (auto press = Get<KTEClickObjectAnimation>()) Listen(press->onEndAnimReached, &Self::HandlePressed);
        Beam()->SetLocalEuler({});
    }

    void WhenLoaded() override {
        if (auto seat = GetFrom<KTSocket>(socket.Target())) {
            MakeTouchable(seat);
            MakeTouchable(seat->FirstPresent());
        }
    }

    void OnPointerDown(Vector2) override {
        constexpr float kTurns = 9, kSeconds = 18;
        if (turnLock) return;
        turnLock.Close(this);
        turnLock.CloseAll(GetFrom<KTSocket>(socket.Target()).get());
        sound.Play();
        Tween::RotateBy(Beam(), -kTurns, kSeconds).Ease(Ease::InOutBack).Then(this, &Self::OnComplete);
    }

  private:
    Transform* Beam() const { return rotatingBeam.Target()->transform; }
    void HandlePressed() { Get<KTEClickObjectAnimation>()->ResetAnimation(); }  // the button springs back
    void OnComplete() {
        Tween::Stop(Beam());
        Beam()->SetLocalEuler({});
        sound.Stop();
        turnLock.Open();
    }

    OwnSound sound;
    TouchLock turnLock;
};
DESCRIBE(KTCPoliceCarousel, socket, rotatingBeam, rotatingSound).NotSaved().Ignores({"moveTo"});

}  // namespace
