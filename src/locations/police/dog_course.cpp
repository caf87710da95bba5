#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/animator.h"

// The course for police dogs.
namespace {

// The sounds of the course.
class KTCPoliceAnimatorSounds : public KTBehaviour {
    COMPONENT(KTCPoliceAnimatorSounds, KTBehaviour)
    Ref<AudioClip> tireSound, woodSound, slideSound;
    float slideAfter = 3.5f;  // seconds until slideSound is heard

    void Start() override {
        tire = KeepSound(tireSound);
        wood = KeepSound(woodSound);
        slide = KeepSound(slideSound);
    }

    OwnSound tire, wood, slide;
};
DESCRIBE(KTCPoliceAnimatorSounds, tireSound, woodSound, slideSound, slideAfter).ContentOnly({"slideAfter"});

// A course for dogs, over tyres and planks and down a slide. A pet that is put on its seat runs the whole course.
class KTCPoliceSlide : public KTBehaviour {
    COMPONENT(KTCPoliceSlide, KTBehaviour)
    bool effectAtSeat = false;  // the effect at the end of a ride is seen where the pet is, not at its own place

    void WhenLoaded() override {
        Listen(Seat()->OnReceivedObject, &Self::Socket_OnReceivedObject);
        if (!opening.IsNow() || Seat()->Count() == 0) return;
        Get<Animator>()->Play(kRest);
        Seat()->SetLocalPosition({0, 0});
        LetPetOff();
    }

    Ref<KTSocket> Seat() const { return Within<KTSocket>(); }
    void LetPetOff() {
        auto pet = Seat()->FirstChild();
        OpenFor(rideLock, pet);
        Seat()->DiscardAll();
        auto dog = GetFrom<KTEPetController>(pet);
        if (!dog) return;
        MakeTouchable(dog->socketData.hat);
        dog->ChangeToSit();
    }

  private:
    void Socket_OnReceivedObject(KTDraggableObject* pet) {
        rideLock.CloseAll(pet);
        pet->SetLocalPosition({});
        Get<Animator>()->Play(kRun);
    }

    static constexpr auto kRest = "PetArea", kRun = "New State";  // states of its animator
    TouchLock rideLock;
    TownOpening opening;
};
DESCRIBE(KTCPoliceSlide, effectAtSeat).ContentOnly({"effectAtSeat"});

// The run on this course, with its sounds. The pet loses its hat, because the run is so fast.
class KTCPoliceAnimatorPlaying : public AnimatorStateBehaviour {
    ASSET(KTCPoliceAnimatorPlaying, AnimatorStateBehaviour)

    void OnStateEnter(Animator* animator) override {
        course = animator->Get<KTCPoliceSlide>();
        sounds = animator->Get<KTCPoliceAnimatorSounds>();
        tireNextTime = woodNextTime = 0;
        slideTime = Time::Now() + (sounds ? sounds->slideAfter : 0);
    }

    void OnStateUpdate(Animator*) override {
        constexpr float slidePos = 3.926059f, kTires = 3.113f, kWood = 7.78f;  // where each part ends
        constexpr float pauseTime = 0.9f, pauseTimeWood = 0.65f, pauseTimeSlide = 6;
        if (!course || !course->Seat()) return;
        float x = course->Seat()->LocalPosition().x;
        auto pet = course->Seat()->FirstChild();
        auto dog = GetFrom<KTEPetController>(pet);
        if (dog && x > slidePos && dog->socketData.hat) dog->socketData.hat->DiscardAll();
        if (!sounds) return;
        if (x < kTires)
            PlayAtIntervals(sounds->tire, tireNextTime, pauseTime);
        else
            sounds->tire.Stop();
        if (x >= kTires && x < kWood)
            PlayAtIntervals(sounds->wood, woodNextTime, pauseTimeWood);
        else
            sounds->wood.Stop();
        PlayAtIntervals(sounds->slide, slideTime, pauseTimeSlide);
    }

    void OnStateExit(Animator*) override {
        if (sounds) sounds->slide.Stop();
        auto seat = course ? course->Seat() : nullptr;
        if (!seat || seat->Count() == 0) return;
        Effect effect = course->Within<KTEInstantiateParticleSystem>();
        course->effectAtSeat ? effect.PlayAt(seat->WorldPosition()) : effect.Play();
        course->LetPetOff();
    }

  private:
    static void PlayAtIntervals(OwnSound& sound, double& nextTime, float pause) {
        if (!Time::IsPast(nextTime)) return;
        nextTime = Time::Now() + pause;
        sound.Play();
    }

    Ref<KTCPoliceSlide> course;
    Ref<KTCPoliceAnimatorSounds> sounds;
    double tireNextTime = 0, woodNextTime = 0, slideTime = 0;
};
DESCRIBE(KTCPoliceAnimatorPlaying).NotInContent("the state of an animator names it");

}  // namespace
