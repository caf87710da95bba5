#include <list>

#include "behaviours/animation/frame_animation.h"
#include "behaviours/doors/door_follower.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/while_shown.h"
#include "core/basics/touch_lock.h"
#include "core/objects/placement.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// The fan, the radio, the aquarium and the flower bed of the spa.
namespace {

// A fan on the wall.
class KTCSpaFan : public SwitchedProp {
    COMPONENT(KTCSpaFan, SwitchedProp)
    Ref<AudioClip> loop;

    void Start() override {
        whileOn.sound = LoopSound(loop);
        whileOn.effect = Within<KTEInstantiateParticleSystem>();
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        Tween::Stop(this);
        SetLocalRotation(0);
        if (on) Tween::RotateBy(this, -1).Local().Ease(Ease::Linear).Loop();
    }
};
DESCRIBE(KTCSpaFan, loop, isOn).NotSaved();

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
        blowing.effect = Within<KTEInstantiateParticleSystem>();
        Super::WhenLoaded();
    }

  private:
    void Follow(bool isOpen) override { blowing.Switch(isOpen); }
    Signs blowing;
};
DESCRIBE(KTCSpaAirConditioner, onLoop).NotSaved();

// An aquarium. Its fish swim from end to end, each at its own speed.
class KTCSpaFishtank : public WhileShown {
    COMPONENT(KTCSpaFishtank, WhileShown)
    List<Ref<Transform>> fishes;    // mirrored ones look to the left
    Vector3 leftLimit, rightLimit;  // two corners of the water, local to the tank

  private:
    Routine Play() override {
        for (auto& fish : fishes) {
            if (!fish) continue;
            Tween::Stop(fish);
            StartRoutine(YPatrol(fish));
        }
        co_return;
    }

    Routine YPatrol(Ref<Transform> fish) {
        for (auto picture = fish->Get<SpriteRenderer>();;) {
            bool goingLeft = picture->FlipX();
            float height = Random::Range(rightLimit.y, leftLimit.y);
            float seconds = float(2 + Random::Index(4));
            co_await Tween::MoveTo(fish, {(goingLeft ? leftLimit : rightLimit).x, height}, seconds)
                .Local()
                .Ease(Ease::Linear);
            picture->SetFlip(!goingLeft, picture->FlipY());
        }
    }
};
DESCRIBE(KTCSpaFishtank, fishes, leftLimit, rightLimit).NotSaved();

// A flower bed. Only flowers can stand on it. Everything else falls through.
class KTCSpaFlowersColliders : public KTBehaviour {
    COMPONENT(KTCSpaFlowersColliders, KTBehaviour)
    void Start() override {
        if (auto bed = Get<KTPlacementCollider>()) Listen(bed->OnCollision, &Self::OnCollision);
    }

  private:
    void OnCollision(const Collision2D& collision) {
        auto thing = collision.otherObject->Get<KTDraggableObject>();
        if (!thing || IsFlower(thing)) return;
        if (thing->Physics()->Kinematic()) {  // it was set down, so it first has to be lifted above the bed
            float lift = Get<Collider2D>()->GetBounds().Max().y + 0.05f - thing->Physics()->SupportBottom();
            thing->SetWorldPositionY(thing->WorldPosition().y + std::max(lift, 0.f));
            thing->BeginDrop();
            return;
        }
        falling.emplace_back().Close(thing->Physics()->SupportCollider());
        After(0.2f, &Self::ReenableCollider);
    }

    static bool IsFlower(const Object* thing) { return NameContains(thing, "flowerpieceprefab", Letters::AnyCase); }
    void ReenableCollider() { falling.pop_front(); }  // of the thing that fell first
    std::list<TouchLock> falling;                     // one for each thing that falls through now
};
DESCRIBE_WITH_UNUSED(KTCSpaFlowersColliders, UNUSED_FIELD(Ref<KTDraggableObject>, drag));

}  // namespace
