#include <list>

#include "behaviours/animation/frame_animation.h"
#include "behaviours/doors/door_follower.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/placement.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// The machines of the spa, its aquarium, and its flower bed.
namespace {

class KTCSpaFan : public SwitchedProp {
    COMPONENT(KTCSpaFan, SwitchedProp)
    Ref<AudioClip> loop;

    void Start() override {
        whileOn.sound = LoopSound(loop);
        whileOn.effect = Below<KTEInstantiateParticleSystem>();
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        Tween::Stop(this);
        SetLocalRotation(0);
        if (on) Tween::RotateBy(this, -1).Local().Ease(Ease::Linear).Loop();
    }
};
DESCRIBE(KTCSpaFan, loop, isOn)
.NotSaved();

// A radio. After every start it is silent.
class KTCSpaRadio : public SwitchedProp {
    COMPONENT(KTCSpaRadio, SwitchedProp)
    Effect part;
    Ref<AudioClip> loop;

    void Start() override {
        whileOn.sound = LoopSound(loop);
        whileOn.effect = part;
        Super::Start();
    }
};
DESCRIBE(KTCSpaRadio, part, loop);

// An air conditioner. It blows while its flap is open.
class KTCSpaAirConditioner : public DoorFollower {
    COMPONENT(KTCSpaAirConditioner, DoorFollower)
    Ref<AudioClip> onLoop;

    void Start() override { blowing.sound = LoopSound(onLoop); }
    void WhenLoaded() override {
        blowing.effect = Below<KTEInstantiateParticleSystem>();
        Super::WhenLoaded();
    }

  private:
    void Follow(bool isOpen) override { blowing.Switch(isOpen); }
    Signs blowing;
};
DESCRIBE(KTCSpaAirConditioner, onLoop)
.NotSaved();

// The base of training machines. They work while somebody is in them.
class TrainingMachine : public KTResponse {
    COMPONENT(TrainingMachine, KTResponse)
    Ref<AudioClip> loop;
    RComponent part;

    void Start() override { training.sound = LoopSound(loop); }
    void WhenLoaded() override {
        Listen(Socket()->OnGrownBack, &Self::Train);
        Train();
    }

    void OnReceivedObject(Object*, KTDraggableObject*) override { Train(); }
    void OnRemovedObject(Object*, KTDraggableObject*) override { Train(); }

  protected:
    TrainingMachine() = default;
    virtual void Run(bool on) = 0;

  private:
    void Train() {
        auto athlete = Socket()->FirstPresent();
        const bool on(athlete);
        auto sweat = part.GetTarget<KTEInstantiateParticleSystem>();
        if (sweat && on) {  // the sweat flies from the head, so it depends on the person's height
            const float top = athlete->Physics()->DraggableCollider()->GetBounds().Max().y;
            sweat->transform->SetPosition(Vector3(sweat->transform->Position().x, top, 0));
        }
        training.effect = sweat;
        training.Switch(on);
        Run(on);
    }

    Signs training;
};
DESCRIBE(TrainingMachine);

class KTCSpaChestMachine : public TrainingMachine {
    COMPONENT(KTCSpaChestMachine, TrainingMachine)
    RComponent anim;
    RGameObject weights;

  private:
    void Run(bool on) override {
        constexpr float kTop = 3.54f, kBottom = 1.85f;  // heights of the weights
        if (auto bar = anim.GetTarget<KTEObjectAnimation>())
            on ? bar->PlayTheAnimation() : (bar->StopAnimation(), bar->ResetAnimation());
        auto stack = weights.Target();
        if (!stack) return;
        Tween::Stop(stack);
        if (on) {
            stack->transform->SetLocalPosition({stack->transform->LocalPosition().x, kBottom});
            Tween::MoveTo(stack, OnlyY(kTop), 0.75f).Local().Ease(Ease::Linear).PingPong();
        } else {
            Tween::MoveTo(stack, OnlyY(kBottom), 0.2f).Local().Ease(Ease::Linear);
        }
    }
};
DESCRIBE(KTCSpaChestMachine, anim, weights, loop, part);

class KTCSpaExerciseBike : public TrainingMachine {
    COMPONENT(KTCSpaExerciseBike, TrainingMachine)
    Ref<Animator> animThreads, animPedals;

  private:
    void Run(bool on) override {
        for (auto& wheel : {animThreads, animPedals})
            if (wheel) wheel->Play(on ? "Start" : "Default");
    }
};
DESCRIBE(KTCSpaExerciseBike, animThreads, animPedals, loop, part);

// An aquarium. Its fish swim from end to end, each at its own speed.
class KTCSpaFishtank : public KTBehaviour {
    COMPONENT(KTCSpaFishtank, KTBehaviour)
    std::vector<Ref<Transform>> fishes;  // mirrored ones look to the left
    Vector3 leftLimit, rightLimit;       // two corners of the water, local to the tank

    void RoomShown(bool shown) override {
        StopAllRoutines();
        for (auto& fish : fishes) {
            if (!fish) continue;
            Tween::Stop(fish);
            if (shown) StartRoutine(YPatrol(fish));
        }
    }

  private:
    Routine YPatrol(Ref<Transform> fish) {
        for (auto picture = fish->Get<SpriteRenderer>();;) {
            bool goingLeft = picture->FlipX();
            float height = Random::Range(rightLimit.y, leftLimit.y), seconds = float(2 + Random::Below(4));
            co_await Tween::MoveTo(fish, {(goingLeft ? leftLimit : rightLimit).x, height}, seconds)
                .Local()
                .Ease(Ease::Linear);
            picture->SetFlip(!goingLeft, false);
        }
    }
};
DESCRIBE(KTCSpaFishtank, fishes, leftLimit, rightLimit)
.NotSaved();

// A flower bed. Only flowers can stand on it. Everything else falls through.
class KTCSpaFlowersColliders : public KTBehaviour {
    COMPONENT(KTCSpaFlowersColliders, KTBehaviour)
    Ref<KTDraggableObject> drag;  // the last one that fell through

    void Start() override { Listen(Get<KTPlacementCollider>()->OnCollision, &Self::OnCollision); }

  private:
    void OnCollision(Object*, const Collision2D& collision) {
        auto thing = collision.gameObject->Get<KTDraggableObject>();
        if (!thing || NameContains(thing, "flowerpieceprefab", Letters::AnyCase)) return;
        drag = thing;
        if (thing->Physics()->Kinematic()) {  // it was set down, so it first has to be lifted above the bed
            float lift = Get<Collider2D>()->GetBounds().Max().y + 0.05f - thing->Physics()->SupportBottom();
            thing->SetWorldPositionY(thing->WorldPosition().y + std::max(lift, 0.f));
            thing->BeginDrop();
            return;
        }
        falling.emplace_back().Close(thing->Physics()->SupportCollider());
        After(0.2f, &Self::ReenableCollider);
    }

    void ReenableCollider() { falling.pop_front(); }
    std::list<TouchLock> falling;
};
DESCRIBE(KTCSpaFlowersColliders, drag);

}  // namespace
