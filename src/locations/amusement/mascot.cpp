#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/physics/joints.h"

namespace {

struct Arm {
    RECORD(Arm)
    Ref<HingeJoint2D> upper, lower, glove;
};
struct Leg {
    RECORD(Leg)
    Ref<HingeJoint2D> upper, lower, shoes;
};
struct Components {
    RECORD(Components)
    Arm arm_left, arm_right;
    Leg leg_left, leg_right;
};
struct Wave {
    RECORD(Wave)
    Ref<KTSocket> socket;          // the mascot waves when a finger holds somebody there
    float armUpSpeed = 1;          // degrees per frame
    float waveDuration = 1;        // seconds
    float handRotateDuration = 0;  // of one swing
    Vector2 gloveLimits, lowerArmRotations;
};
struct Interactions {
    RECORD(Interactions)
    Wave wave_left, wave_right;
};
struct Animations {
    RECORD(Animations)
    Ref<Animator> animator;
    std::string stopStateName = "Stop", idleStateName = "Idle";

    void StopAnimator() const { Play(stopStateName); }
    void PlayAnimation_Idle() const { Play(idleStateName); }

  private:
    void Play(const std::string& state) const {
        if (animator) animator->Play(state);
    }
};

// A large and soft mascot with arms that dangle. When a finger brings somebody near one of its hands, this hand waves.
// Both hands can wave at the same time.
class KTCVimble1Mascot : public KTInteractive {
    COMPONENT(KTCVimble1Mascot, KTInteractive)
    Components components;
    Interactions interactions;
    Animations animations;

    void WhenLoaded() override {
        if (auto& left = interactions.wave_left.socket) Listen(left->OnDraggableEnterOverMe, &Self::WaveLeft);
        if (auto& right = interactions.wave_right.socket) Listen(right->OnDraggableEnterOverMe, &Self::WaveRight);
    }

    void OnPointerDown(Vector2) override {
        animations.StopAnimator();
        SetDangling(false);
    }

    void OnPointerUp(Vector2) override { SetDangling(true); }  // or the stiff limbs would hold it in the air
    void OnGroundDroped(const Collision2D&) override { SetIdle(); }
    void OnGroundPlaced(Collider2D*) override { SetIdle(); }
    void BeforeSave() override {
        for (auto* wave : {&leftWave, &rightWave}) StopWave(*wave);
        SetDangling(true);
    }

  private:
    // While a finger moves the mascot, its limbs are stiff, because a finger is too fast for its joints.
    void SetDangling(bool on) {
        for (auto* arm : {&components.arm_left, &components.arm_right}) {
            for (auto& joint : {arm->upper, arm->lower, arm->glove}) {
                if (!joint) continue;
                auto limb = joint->Get<Rigidbody2D>();
                limb->SetKinematic(!on);
                if (on) continue;
                limb->SetVelocity({});  // or an arm that was just waving would drift away
                limb->SetAngularVelocity(0);
            }
        }
    }

    struct Limits {
        float lower, upper;
        static Limits Of(const HingeJoint2D& joint) { return {joint.LowerAngle(), joint.UpperAngle()}; }
        void Apply(HingeJoint2D& joint) const { joint.SetLimits(lower, upper); }
    };

    struct Waving {
        RoutineHandle routine;
        Arm arm;
        Limits upper{}, lower{}, glove{};  // of the arm at rest
    };
    void WaveLeft() { StartWave(leftWave, components.arm_left, interactions.wave_left, 1); }
    void WaveRight() { StartWave(rightWave, components.arm_right, interactions.wave_right, -1); }
    void StartWave(Waving& wave, const Arm& arm, const Wave& how, float side) {  // side: 1 for left, -1 for right
        if (wave.routine || !arm.upper || !arm.lower || !arm.glove) return;
        animations.StopAnimator();
        wave.arm = arm;
        wave.upper = Limits::Of(*arm.upper);
        wave.lower = Limits::Of(*arm.lower);
        wave.glove = Limits::Of(*arm.glove);
        wave.routine = StartRoutine(PlayWave(wave, how, side));
    }

    static void StopWave(Waving& wave) {
        if (!wave.routine) return;
        wave.routine.Stop();
        LetArmHang(wave);
    }

    static void LetArmHang(const Waving& wave) {
        wave.upper.Apply(*wave.arm.upper);
        wave.lower.Apply(*wave.arm.lower);
        wave.glove.Apply(*wave.arm.glove);
        wave.arm.glove->SetUseMotor(true);
    }

    void SetIdle() {
        SetDangling(!Draggable()->IsMoving());  // a finger may have taken it while it waved
        if (!leftWave.routine && !rightWave.routine) animations.PlayAnimation_Idle();
    }

    // The angle limits of the shoulder and the elbow push the arm up: the lower limits on the left side, and the upper
    // limits on the right side.
    Routine PlayWave(Waving wave, Wave how, float side) {
        Arm arm = wave.arm;
        auto bound = [side](const Limits& limits) { return side > 0 ? limits.lower : limits.upper; };
        arm.glove->SetUseMotor(false);
        float bent = 50 * side;
        co_await MoveLimits(arm, how, {0, bent}, side, side);
        arm.glove->SetLimits(how.gloveLimits.x, how.gloveLimits.y);
        float straight = arm.lower->transform->LocalEuler().z + arm.lower->JointAngle() - bent;
        for (double end = Time::Now() + how.waveDuration; !Time::IsPast(end);) {
            co_await SwingArm(arm, straight + how.lowerArmRotations.y, how.gloveLimits.y, how.handRotateDuration);
            co_await SwingArm(arm, straight + how.lowerArmRotations.x, how.gloveLimits.x, how.handRotateDuration);
        }
        wave.glove.Apply(*arm.glove);
        co_await MoveLimits(arm, how, {bound(wave.upper), bound(wave.lower)}, side, -side);
        LetArmHang(wave);
        After(0, &Self::SetIdle);
    }

    // Turns the lower arm and the hand to these angles.
    static Routine SwingArm(Arm arm, float elbow, float hand, float seconds) {
        float fromElbow = arm.lower->transform->LocalEuler().z;
        float fromHand = arm.glove->transform->Euler().z - arm.lower->transform->Euler().z;
        co_await Over(seconds, [=](float part) {
            arm.lower->transform->SetLocalEuler({0, 0, LerpAngle(fromElbow, elbow, part)});
            float wrist = arm.lower->transform->Euler().z;
            arm.glove->transform->SetEuler({0, 0, wrist + LerpAngle(fromHand, hand, part)});
        });
    }

    // Moves the limits of the shoulder and the elbow in one direction, 1 or -1. A limit that is already beyond its goal
    // stays where it is.
    Routine MoveLimits(Arm arm, Wave how, Vector2 to, float side, float direction) {
        float step = std::max(how.armUpSpeed, 0.1f);
        for (bool isThere = false; !isThere; co_await NextFrame()) {
            isThere = true;
            for (auto& [joint, goal] : {std::pair(arm.upper, to.x), std::pair(arm.lower, to.y)}) {
                Limits limits = Limits::Of(*joint);
                float& moved = side > 0 ? limits.lower : limits.upper;
                if ((goal - moved) * direction <= 0) continue;
                moved = MoveTowards(moved, goal, step);
                limits.Apply(*joint);
                isThere = isThere && moved == goal;
            }
        }
    }

    Waving leftWave, rightWave;
};

// Writes the names of the objects that touch it into the log.
class KTCVimble1MaskotWave : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1MaskotWave, KTBehaviour)
    void OnCollisionEnter2D(const Collision2D& collision) override { LogName(collision.other); }
    void OnTriggerEnter2D(Collider2D* collider) override { LogName(collider); }

  private:
    void LogName(const Collider2D* collider) { LogInfo(collider->gameObject->name, this); }
};

DESCRIBE(Arm, upper, lower, glove);
DESCRIBE(Leg, upper, lower, shoes);
DESCRIBE(Components, arm_left, arm_right, leg_left, leg_right);
DESCRIBE(Wave, socket, armUpSpeed, waveDuration, handRotateDuration, gloveLimits, lowerArmRotations);
DESCRIBE(Interactions, wave_left, wave_right);
DESCRIBE(Animations, animator, stopStateName, idleStateName);
DESCRIBE(KTCVimble1Mascot, components, interactions, animations);
DESCRIBE(KTCVimble1MaskotWave).NotSaved().NotInContent("it only writes to the log");

}  // namespace
