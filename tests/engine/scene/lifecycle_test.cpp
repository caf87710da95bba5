/*
 * Throws random changes at the object system from within its own hooks, and checks that the hooks
 * still come in their order and that a reset leaves nothing behind. Rascal's hooks check and set
 * flags through Expect, then call Play, which now and then runs a Prank on some object of the
 * town. The seed fixes the pranks, and the static isWild switches them on and off for all rascals
 * at once. Phoenix and Echo stand for two special cases: objects that make new ones while they
 * die, and copies that make copies.
 */
#include <gtest/gtest.h>

#include "engine/math/random.h"
#include "engine/physics/colliders.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/frame.h"

namespace {

// Changes the whole town in every hook, and notes how the town treats it.
class Rascal : public Component, public IContacts {
    COMPONENT(Rascal, Component)
    static inline bool isWild = false;
    // Shared by all rascals, since a prank on one runs the hooks of others within the same call.
    static inline int depth = 0;

    bool isMade = false, isOn = false, isStarted = false, isGone = false;
    int updated = 0;  // the frame of its last update

    void Awake() override {
        // The exchange sets the flag and hands back its old value, so one line both checks that
        // this is the first call and notes it. The other hooks work likewise.
        Expect(!std::exchange(isMade, true), "made once");
        Play();
    }

    void OnEnable() override {
        Expect(isMade && !std::exchange(isOn, true), "switched on when it was off");
        Play();
    }

    void Start() override {
        Expect(isOn && !std::exchange(isStarted, true), "started once, while it is on");
        Play();
    }

    void Update() override {
        Expect(isOn && isStarted, "updated while it is on");
        // ExpectOrder compares this with the current frame to tell who was updated in it.
        updated = Time::FrameCount();
        Play();
    }

    void LateUpdate() override {
        Expect(isOn, "updated while it is on");
        Play();
    }

    void PhysicsUpdate() override {
        Expect(isOn, "updated while it is on");
        Play();
    }

    void OnDisable() override {
        Expect(std::exchange(isOn, false), "switched off when it was on");
        Play();
    }

    void OnDestroy() override {
        Expect(isMade && !isOn && !std::exchange(isGone, true), "destroyed once, last");
        Play();
    }

    void OnLayerChanged() override { Play(); }
    void OnCollisionEnter2D(const Collision2D&) override { Later(); }
    void OnCollisionExit2D(const Collision2D&) override { Later(); }
    void AfterDestroy() override {
        Expect(isGone, "retired when it is gone");
        Play();
    }

    void Later() {
        Expect(true, "called while it is there");
        Play();
    }

    // Plays in five steps with a frame between them, so pranks also come from inside a routine,
    // and the routine may end its own host.
    Routine YPlay() {
        for (int i = 0; i < 5; ++i) {
            Later();
            co_await NextFrame();
        }
    }

    void Expect(bool right, const char* what) {
        EXPECT_TRUE(right && IsAlive()) << "every hook runs on the living: " << what;
    }

    void Play() {
        // One call in three goes on. Pranks nest at most six deep, at depths 0 to 5, because a
        // prank can set off hooks that play again.
        if (!isWild || depth > 5 || Random::Index(3)) return;
        ++depth;
        RunGuarded(this, "a prank", [&] { Prank(); });
        --depth;
    }

    // Half of the newcomers get a body, so that physics has contacts to report. The rascal is
    // added last, because its hooks may already change or destroy the object during Add.
    static void Appear(const char* name, Transform* place = nullptr) {
        auto* object = GameObject::Create(name, place);
        object->transform->SetPosition({Random::Range(-5, 5), Random::Range(-5, 5)});
        object->Add<BoxCollider2D>();
        if (Random::Index(2)) object->Add<Rigidbody2D>();
        object->Add<Rascal>();
    }

    void Prank() {
        auto all = GameObject::FindAll<Rascal>(Inactive::Include);
        auto any = [&] { return all[Random::Index(int(all.size()))]; };
        // The list can be empty when a prank runs in the hook of the last rascal. The test for
        // that comes first, so any() never picks from an empty list.
        Rascal* victim = all.empty() || Random::Index(3) == 0 ? this : any();
        GameObject* object = victim->gameObject;
        Transform* place = all.empty() || Random::Index(3) == 0 ? nullptr : any()->transform;
        // Above 60 rascals only the cases 0 to 11 are drawn, which make no new objects or
        // components. Below that, 5 of 17 draws make something, and three of those, 14 to 16, fall
        // to the default.
        switch (Random::Index(all.size() > 60 ? 12 : 17)) {
            case 0: return Destroy(object);
            case 1: return DestroyNow(object);
            case 2: return Destroy(victim);
            case 3: return DestroyNow(victim);
            case 4: return object->SetActive(false);
            case 5: return object->SetActive(true);
            case 6: return victim->SetEnabled(!victim->Enabled());
            case 7: return object->transform->SetParent(place);
            case 8: return object->transform->SetSiblingIndex(Random::Index(3));
            case 9: return object->SetLayer(Random::Index(5));
            case 10: return victim->After(0.1f, &Rascal::Later);
            case 11: return (void)victim->StartRoutine(victim->YPlay());
            case 12: return (void)Instantiate(object, place);
            case 13: return (void)object->Add<Rascal>();
            default: return Appear("new", place);
        }
    }
};
DESCRIBE(Rascal);

class Phoenix : public Component {
    COMPONENT(Phoenix, Component)
    static inline int risen = 0;
    void OnDestroy() override {
        // The limit ends the chain, so a reset that kept destroying newcomers would fail the count
        // instead of running forever.
        if (++risen < 100) GameObject::Create("phoenix")->Add<Phoenix>();
    }
};
DESCRIBE(Phoenix);

class Echo : public Component {
    COMPONENT(Echo, Component)
    Ref<GameObject> inAwake, inStart;
    void Awake() override {
        if (inAwake) Instantiate(inAwake);
    }
    void Start() override {
        if (inStart) Instantiate(inStart);
    }
};
DESCRIBE(Echo, inAwake, inStart);

struct LifecycleTest : testing::Test {
    ~LifecycleTest() override { Rascal::isWild = false; }
};

// Every active component is updated, and no other one.
void ExpectOrder() {
    Rascal::isWild = false;
    // The pranks are off by now, so these frames run undisturbed and the last one shows who is
    // really updated.
    Frame::Advance(2);
    for (auto* rascal : GameObject::FindAll<Rascal>(Inactive::Include)) {
        auto* object = rascal->gameObject;
        auto* parent = object->transform->Parent() ? object->transform->Parent()->gameObject : nullptr;
        // An object is active when it and its parent are. Checked for each one, this covers the
        // whole chain up to the root.
        EXPECT_EQ(object->ActiveInHierarchy(), object->ActiveSelf() && (!parent || parent->ActiveInHierarchy()));
        EXPECT_EQ(rascal->isOn, rascal->ActiveAndEnabled());
        EXPECT_EQ(rascal->updated == Time::FrameCount(), rascal->isOn);
    }
}

TEST_F(LifecycleTest, PranksInEveryHookLeaveTheTownRunning) {
    LogCapture log;
    // Stops at the first seed that fails, so the log isn't buried under failures that follow from
    // it.
    for (int seed = 0; seed < 100 && !HasFailure(); ++seed) {
        Random::Seed(seed);
        Rascal::isWild = true;
        for (int i = 0; i < 10; ++i) Rascal::Appear("first");
        Frame::Advance(30);
        ExpectOrder();
        // The pranks go on during the reset, so objects are also made and changed while the town
        // is cleared. Even so no rascal and no routine may be left.
        Rascal::isWild = true;
        Frame::Reset();
        EXPECT_EQ(GameObject::FindAll<Rascal>(Inactive::Include).size(), 0u) << seed;
        EXPECT_EQ(Routines::Count(), 0);
    }
}

TEST_F(LifecycleTest, ASceneIsLeftWhateverRisesAgain) {
    GameObject::Create("phoenix")->Add<Phoenix>();
    Frame::Reset();
    // The first phoenix was destroyed and made another, but the reset didn't run that one's
    // OnDestroy, or the count would be 2.
    EXPECT_EQ(Phoenix::risen, 1);
}

TEST_F(LifecycleTest, ThingsThatCopyEachOtherStopAtSomeTime) {
    for (auto hook : {&Echo::inAwake, &Echo::inStart}) {
        LogCapture log;
        // Both are made asleep, so their fields can be set before Awake or Start reads them.
        auto* one = GameObject::CreateAsleep("one")->Add<Echo>();
        auto* other = GameObject::CreateAsleep("other")->Add<Echo>();
        one->*hook = other->gameObject;
        other->*hook = one->gameObject;
        // The copy of one makes a copy of other, which makes a copy of one, and so on. Through
        // Awake this happens inside the call, through Start in the frame that follows.
        Instantiate(one);
        Frame::Advance();
        EXPECT_TRUE(log.Has("copies make each other without an end")) << log.All();
    }
}

}  // namespace
