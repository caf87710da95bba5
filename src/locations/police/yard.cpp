#include "behaviours/animation/frame_animation.h"
#include "behaviours/pets/pet.h"
#include "behaviours/pets/wearable.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "core/basics/touch_lock.h"
#include "core/objects/placement.h"
#include "core/objects/spawners.h"
#include "engine/animate/animator.h"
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
    Ref<KTClickableObject> unlock;
    Ref<AudioClip> lockSound, unlockSound;

    void Awake() override { screwInitialPos = screw->LocalPosition(); }
    void WhenLoaded() override {
        auto door = Get<KTEClickObjectAnimation>();
        Listen(door->onEndAnimReached, &Self::Anim_onEndAnimReached);
        Listen(door->onStartAnimReached, &Self::Anim_onStartAnimReached);
        Listen(unlock->OnPointerDown, &Self::Unlock_OnPointerDown);
        if (door->index != 0)
            HandleOpen();
        else
            Lock();
    }

    void BeforeSave() override {
        if (Get<KTEClickObjectAnimation>()->index == 0) Lock();
    }

  private:
    void Unlock_OnPointerDown() {
        constexpr float kOut = 0.6f, kSpeed = 1.5f;
        PlaySoundHere(unlockSound);
        screwLock.Close(unlock.get());
        Tween::RotateBy(screw, -2, kOut / kSpeed).Ease(Ease::Linear);
        Tween::MoveTo(screw, OnlyX(screwInitialPos.x + kOut))
            .Local()
            .Speed(kSpeed)
            .Ease(Ease::InSine)
            .Then(this, &Self::BeforeOpen);
    }

    void BeforeOpen() {
        doorLock.Open();
        screwLock.Open();
        screwLock.Close(unlock.get());
        SetLockVisible(false);
    }

    void Anim_onEndAnimReached() { HandleOpen(); }
    void Anim_onStartAnimReached() {
        PlaySoundHere(lockSound);
        Lock();
    }

    void HandleOpen() {
        BeforeOpen();
        insideLock.Open();
    }

    void Lock() {
        Tween::Stop(screw);
        screw->SetLocalPosition(screwInitialPos);
        screw->SetLocalEuler({});
        screwLock.Open();
        doorLock.Open();
        insideLock.Open();
        doorLock.Close(this);
        insideLock.CloseAll(Below<KTSocket>().get());
        SetLockVisible(true);
    }

    void SetLockVisible(bool visible) {
        screw->gameObject->SetActive(visible);
        locker->SetActive(visible);
    }

    Vector3 screwInitialPos;
    TouchLock screwLock, doorLock, insideLock;
};
DESCRIBE(KTCPoliceDogHouse, screw, locker, unlock, lockSound, unlockSound).NotSaved();

class KTCPoliceAnimatorSounds : public KTBehaviour {
    COMPONENT(KTCPoliceAnimatorSounds, KTBehaviour)
    Ref<AudioClip> tireSound, woodSound, slideSound;
};
DESCRIBE(KTCPoliceAnimatorSounds, tireSound, woodSound, slideSound);

// A course for dogs, over tyres and planks and down a slide. A pet that is put on its seat runs the whole course.
class KTCPoliceSlide : public KTBehaviour {
    COMPONENT(KTCPoliceSlide, KTBehaviour)

    void WhenLoaded() override {
        Listen(Seat()->OnReceivedObject, &Self::Socket_OnReceivedObject);
        if (Seat()->Count() == 0) return;
        Get<Animator>()->Play("PetArea");
        Seat()->SetLocalPosition({0, 0});
        LetOff();
    }

    Ref<KTSocket> Seat() const { return Below<KTSocket>(); }
    void LetOff() {
        riding.Open();
        auto pet = Seat()->FirstChild();
        Seat()->DiscardAll();
        if (auto dog = GetFrom<KTEPetController>(pet)) dog->ChangeToSit();
    }

  private:
    void Socket_OnReceivedObject(KTDraggableObject* pet) {
        riding.CloseAll(pet);
        Get<Animator>()->Play("New State");
    }

    TouchLock riding;
};
DESCRIBE(KTCPoliceSlide);

// The run on this course, with its sounds. The pet loses its hat, because the run is so fast.
class KTCPoliceAnimatorPlaying : public AnimatorStateBehaviour {
    ASSET(KTCPoliceAnimatorPlaying, AnimatorStateBehaviour)

    void OnStateEnter(Animator* animator) override {
        course = animator->Get<KTCPoliceSlide>();
        sounds = animator->Get<KTCPoliceAnimatorSounds>();
        tireNextTime = woodNextTime = 0;
        hasSlid = false;
    }

    void OnStateUpdate(Animator*) override {
        constexpr float slidePos = 3.926059f, kTires = 3.113f, kWood = 7.78f;  // where each part ends
        constexpr float pauseTime = 0.9f, pauseTimeWood = 0.65f;
        if (!course || !sounds || !course->Seat()) return;
        float x = course->Seat()->LocalPosition().x;
        auto pet = course->Seat()->FirstChild();
        auto dog = GetFrom<KTEPetController>(pet);
        if (dog && x > slidePos && dog->socketData.hat) dog->socketData.hat->DiscardAll();
        if (x < kTires)
            Repeat(sounds->tireSound, tireNextTime, pauseTime);
        else if (x < kWood)
            Repeat(sounds->woodSound, woodNextTime, pauseTimeWood);
        else if (!hasSlid) {
            hasSlid = true;
            sounds->PlaySoundHere(sounds->slideSound);
        }
    }

    void OnStateExit(Animator*) override {
        auto seat = course ? course->Seat() : nullptr;
        if (!seat || seat->Count() == 0) return;
        Effect(course->Below<KTEInstantiateParticleSystem>()).PlayAt(seat->WorldPosition());
        course->LetOff();
    }

  private:
    void Repeat(const Ref<AudioClip>& sound, float& nextTime, float pause) {
        if (!Time::IsPast(nextTime)) return;
        nextTime = Time::Now() + pause;
        sounds->PlaySoundHere(sound);
    }

    Ref<KTCPoliceSlide> course;
    Ref<KTCPoliceAnimatorSounds> sounds;
    float tireNextTime = 0, woodNextTime = 0;
    bool hasSlid = false;
};
DESCRIBE(KTCPoliceAnimatorPlaying).NotPlaced("the state of an animator names it");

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
    std::vector<Ref<KTDraggableObject>> currentDraggables;  // the pets that are here

    void Start() override { currentDraggables.clear(); }  // their time begins again
    void WhenLoaded() override {
        Listen(Get<KTPlacementCollider>()->OnLayerUpdate, &Self::LookAround);
        LookAround();
    }

  private:
    void LookAround() {
        std::erase_if(currentDraggables, [&](auto& pet) { return !IsHere(pet); });
        for (auto* controller : gameObject->AllBelow<KTEPetController>()) {
            auto pet = controller->Get<KTDraggableObject>();
            auto& pets = currentDraggables;
            if (IsListed(pets, pet)) continue;
            pets.push_back(pet);
            StartRoutine(SpawnPoop(pet));
        }
    }

    bool IsHere(const Ref<KTDraggableObject>& pet) const { return pet && pet->transform->Parent() == transform; }
    Routine SpawnPoop(Ref<KTDraggableObject> pet) {
        float end = Time::Now() + 60 + float(Random::Below(60));
        co_await Until([=, this] { return !IsHere(pet) || Time::IsPast(end); });
        if (!IsHere(pet)) {
            std::erase(currentDraggables, pet);
            co_return;
        }
        if (spawner->AvailItemsCount() == 0 || !spawner->GenerateNewItem()) co_return;
        auto poop = spawner->SpawnedDraggable();
        poop->SetWorldPosition(pet->WorldPosition());
        poop->BeginDrop();
    }
};
DESCRIBE(KTCPolicePoop, spawner, currentDraggables);

// Unused. Older saved rooms have it on each poop, to silence the bag machine. Now this machine does so by itself.
class KTCPolicePoopDestroy : public KTBehaviour {
    COMPONENT(KTCPolicePoopDestroy, KTBehaviour)
    Ref<KTClickSpawner> spawner;
    RGameObject anim;
};
DESCRIBE(KTCPolicePoopDestroy, spawner, anim).NotPlaced("only kept, for saved rooms");

}  // namespace
