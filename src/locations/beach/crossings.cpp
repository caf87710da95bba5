#include "behaviours/animation/run_animation.h"
#include "behaviours/motion/crossing.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// Animals and a plane that pass by.
namespace {

// A fish among the corals. After a tap it swims faster for a moment.
class KTCBeachFish : public Crossing {
    COMPONENT(KTCBeachFish, Crossing)
    float startTime = 0, endTime = 0;  // seconds that it is away, from startTime to endTime + 1
    bool useRandomSpeed = false;
    float leftPosition = 0, rightPosition = 0, topPosition = 0, bottomPosition = 0;  // where it swims
    Ref<GameObject> ps;                                                              // the template of its bubbles

    void Start() override {
        if (auto clickable = Get<KTClickableObject>()) Listen(clickable->OnPointerUp, &Self::SpeedUp);
        if (useRandomSpeed || speed == 0) speed = float(1 + Random::Index(2));
    }

    // These make the present place of the fish an end of its way.
    void SetLeftLimit() { leftPosition = LocalPosition().x; }
    void SetRightLimit() { rightPosition = LocalPosition().x; }
    void SetTopLimit() { topPosition = LocalPosition().y; }
    void SetBottomLimit() { bottomPosition = LocalPosition().y; }

  private:
    Vector2 EndPosition(bool isLeft) override {
        return {isLeft ? leftPosition : rightPosition, Random::Range(bottomPosition, topPosition)};
    }

    float PauseTime() const override { return Random::Range(startTime, endTime + 1); }
    void SetMoving(bool on) override {
        RunAnimation(Get<KTEObjectAnimation>(), on);  // the fins
    }

    void SpeedUp() {
        HurryFor(2);
        if (!instantiatedPs && ps) {
            instantiatedPs = Instantiate(ps, transform);
            instantiatedPs->hideFlags |= GameObject::DontSave;
        }
        if (instantiatedPs) PlayOrStop(instantiatedPs->Within<ParticleSystem>(), true);
    }

    Ref<GameObject> instantiatedPs;
};
DESCRIBE(KTCBeachFish, left, startTime, endTime, useRandomSpeed, speed, leftPosition, rightPosition, topPosition,
         bottomPosition, ps);
METHODS(KTCBeachFish, SetLeftLimit, SetRightLimit, SetTopLimit, SetBottomLimit);

// A shark. Mostly only its fin is seen; now and then it comes up. A tap makes it dive again.
class KTCBeachShark : public Crossing {
    COMPONENT(KTCBeachShark, Crossing)
    float thisLength = 2;  // how far it swims to each side
    Ref<AudioClip> sharkSound, sharkSubmergeSound;

    void Awake() override {
        home = LocalPosition();
        speed = 1;
    }

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleOnPointerUp); }
    void BeforeSave() override { Settle(this, home); }  // Awake takes the saved place for the middle of its way

  protected:
    void Follow(bool isShown) override {
        Super::Follow(isShown);
        Dive();
        coming.Stop();
        if (isShown) coming = StartRoutine(ComeAndGo(2, 5));  // soon after the room is shown
    }

  private:
    Vector2 EndPosition(bool isLeft) override { return home + Vector2(isLeft ? -thisLength : thisLength, 0); }
    void Dive() {
        lock.Close(this);
        Get<Animator>()->Play("Descending");
    }

    Routine ComeAndGo(float shortest, float longest) {
        for (;;) {
            co_await Seconds(Random::Range(shortest, longest));
            PlaySoundHere(sharkSound, 0.3f);
            Get<Animator>()->Play("Ascending");
            OpenFor(lock, this);
            co_await Seconds(Random::Range(10, 20));
            Dive();
            shortest = 10;
            longest = 20;
        }
    }

    void HandleOnPointerUp() {
        PlaySoundHere(sharkSubmergeSound, 0.5f);
        coming.Stop();
        Dive();
        coming = StartRoutine(ComeAndGo(10, 20));
    }

    Vector2 home;
    RoutineHandle coming;
    TouchLock lock;
};
DESCRIBE(KTCBeachShark, thisLength, sharkSound, sharkSubmergeSound).NotSaved();

// A plane that flies past, for example with a banner.
class KTCBeachPlane : public Crossing {
    COMPONENT(KTCBeachPlane, Crossing)
    float startTime = 0, endTime = 0;
    Vector2 leftPosition, rightPosition;
    Ref<AudioClip> planeSound;
    float volume = 1;

    void Awake() override {
        if (speed == 0) speed = 2;
    }

    // These make the present place of the plane an end of its way.
    void SetLeftPosition() { leftPosition = LocalPosition(); }
    void SetRightPosition() { rightPosition = LocalPosition(); }

  private:
    Vector2 EndPosition(bool isLeft) override { return isLeft ? leftPosition : rightPosition; }
    float PauseTime() const override { return Random::Range(startTime, endTime + 1); }
    void SetMoving(bool on) override {
        if (on) After(0.5f, [this] { PlaySoundHere(planeSound, volume); });
        RunAnimation(Get<KTEObjectAnimation>(), on);  // the propeller
    }
};
DESCRIBE(KTCBeachPlane, left, speed, startTime, endTime, leftPosition, rightPosition, planeSound, volume).NotSaved();
METHODS(KTCBeachPlane, SetLeftPosition, SetRightPosition);

// A butterfly. It rests on flowers and other places, and flies from one to another. After a tap it flies on at once.
class KTCBeachButterfly : public WhileShown {
    COMPONENT(KTCBeachButterfly, WhileShown)
    Ref<Transform> pathContainer;                                // the places to rest are its children
    int timeBetweenFlightsStart = 0, timeBetweenFlightsEnd = 0;  // seconds
    Ref<AudioClip> butterflySound;

    void Start() override { Listen(Within<KTClickableObject>()->OnPointerUp, &Self::HandleOnPointerUp); }
    void BeforeSave() override { Land(); }  // it would rest in the air after a restart

  private:
    Routine Play() override {
        Land();  // the player may have left during a flight
        return Fly(Begin::Resting);
    }

    void HandleOnPointerUp() {
        StopAllRoutines();
        StartRoutine(Fly(Begin::AtOnce));
    }

    static constexpr int kInFrontOfAll = 30000;  // a sorting order

    enum class Begin { Resting, AtOnce };
    Routine Fly(Begin begin) {
        auto butterfly = Within<KTClickableObject>();
        int count = pathContainer ? pathContainer->ChildCount() : 0;
        if (count == 0) co_return;
        for (;; begin = Begin::Resting) {
            int more = timeBetweenFlightsEnd - timeBetweenFlightsStart + 1;
            if (begin == Begin::Resting) co_await Seconds(float(timeBetweenFlightsStart + Random::Index(more)));
            int number = Random::Index(count);
            Vector2 from = butterfly->WorldPosition();
            if (Vector2(pathContainer->Child(number)->Position()) == from) number = Wrap(number + 1, count);
            Vector2 to = pathContainer->Child(number)->Position();
            if (from == to) continue;  // there is no other place
            goal = pathContainer->Child(number);
            butterfly->SetScale({to.x > from.x ? -1.f : 1, 1});
            butterfly->SetSortingOrder(kInFrontOfAll);
            lock.Close(butterfly.get());
            After(0.5f, [this] { PlaySoundHere(butterflySound, 0.5f); });
            RunAnimation(Within<KTEObjectAnimation>(), true);  // the wings
            co_await Tween::MoveTo(butterfly, to).Speed(2).Ease(Ease::InOutQuad);
            Land();
        }
    }

    void Land() {
        lock.Open();
        if (!goal) return;
        auto butterfly = Within<KTClickableObject>();
        Tween::Stop(butterfly);
        butterfly->SetWorldPosition(goal->Position());
        RunAnimation(Within<KTEObjectAnimation>(), false);
        if (auto group = goal->Get<SortingGroup>()) butterfly->SetSortingOrder(group->SortingOrder());
        MakeTouchable(butterfly);
        goal = nullptr;
    }

    Ref<Transform> goal;  // while it flies

    TouchLock lock;
};
DESCRIBE(KTCBeachButterfly, pathContainer, timeBetweenFlightsStart, timeBetweenFlightsEnd, butterflySound).NotSaved();

}  // namespace
