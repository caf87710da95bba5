/*
 * Follows objects, components, routines, events and content through their lives, mostly by
 * comparing words. A Teller adds its object's name and the hook's name to the global story, and
 * Tell returns the story and clears it, so each check sees just what happened since the last one.
 * Other tests count steps or calls, or look for messages in a LogCapture. Time passes only through
 * Frame::Advance, which makes the expected order exact.
 */
#include <gtest/gtest.h>

#include "engine/physics/joints.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"

namespace {

std::string story;  // what the components below went through, one word a call

enum class Mood { Calm, Cross };

class Teller : public Component {
    COMPONENT(Teller, Component)
    Mood mood{};
    Ref<Teller> friendly;
    std::vector<Ref<GameObject>> things;
    int number = 0;
    Ref<Transform> goal;
    Event<int> onTold;

    void Say(std::string_view what) { story += gameObject->name + "." + std::string(what) + " "; }
    void Awake() override { Say("awake"); }
    void OnEnable() override { Say("enable"); }
    void Start() override { Say("start"); }
    void Update() override { Say("update"); }
    void OnDisable() override { Say("disable"); }
    void OnDestroy() override { Say("destroy"); }
    void Tell(int to) {
        number = to;
        Say("tell");
    }

    // Fails while friendly is empty, which some tests use on purpose.
    void Poke() { friendly->Say("poked"); }
    void Ring() { transform->FindChild("bell")->SetLocalPosition({}); }
};
DESCRIBE(Teller, mood, friendly, things, number, goal);
// Makes these methods known by name, so SendMessage can call them.
METHODS(Teller, Tell, Poke, Ring);

// Its Update counts and says nothing, so its objects leave no update in the story.
class Counting : public Teller {
    COMPONENT(Counting, Teller)
    int steps = 0;
    void Update() override { ++steps; }
    // Counts before it waits, so the first step is done when StartRoutine returns.
    Routine YCount(int to) {
        for (int i = 0; i < to; ++i) {
            ++steps;
            co_await NextFrame();
        }
    }

    // Adds 2 through the inner routine, then 100 and 1000. The stop takes effect at the next wait,
    // so the 10000 never comes and the sum is 1102.
    Routine YNested() {
        co_await YCount(2);
        steps += 100;
        StopAllRoutines();  // the routine's current step still ends
        steps += 1000;
        co_await NextFrame();
        steps += 10000;
    }

    Routine YFail() {
        co_await NextFrame();
        throw std::runtime_error("no luck");
    }

    // The first failure passes through the co_await into the catch. The second has no catch around
    // it, so it ends the routine before the 100 is added.
    Routine YTry() {
        try {
            co_await YFail();
        } catch (std::runtime_error&) { steps += 7; }
        co_await YFail();
        steps += 100;
    }
};
DESCRIBE(Counting, steps);

struct Parrot {
    virtual ~Parrot() = default;
};
// Parrot is a second base, so a pointer to it holds another address than one to the Repeater
// itself.
class Repeater : public Teller, public Parrot {
    COMPONENT(Repeater, Teller)
    Event<int>* event = nullptr;
    void Repeat(int what) {
        Say("repeat");
        (*event)(what + 1);
    }
};
DESCRIBE(Repeater);

struct SceneTest : testing::Test {
    // The story is global and may still hold words from the test before.
    SceneTest() { story.clear(); }
};

std::string Tell() { return std::exchange(story, ""); }

TEST_F(SceneTest, HooksRunInOrder) {
    auto* parent = GameObject::Create("a");
    auto* teller = parent->Add<Teller>();
    // Awake and OnEnable run inside Add, while Start waits for the next frame.
    EXPECT_EQ(Tell(), "a.awake a.enable ");
    Frame::Advance();
    EXPECT_EQ(Tell(), "a.start a.update ");
    auto* child = GameObject::Create("b", parent->transform);
    child->SetActive(false);
    child->Add<Teller>();
    EXPECT_EQ(Tell(), "") << "an inactive object isn't created yet";
    child->SetActive(true);
    parent->SetActive(false);
    // Switching the parent switches the child with it, the parent first. Neither is made again.
    EXPECT_EQ(Tell(), "b.awake b.enable a.disable b.disable ");
    parent->SetActive(true);
    teller->SetEnabled(false);
    Frame::Advance();
    // The child was switched off before it saw a frame, so its Start comes only now, after its
    // second OnEnable.
    EXPECT_EQ(Tell(), "a.enable b.enable a.disable b.start b.update ");
    Ref<Teller> seen = teller;
    // Takes effect at the end of the frame: the child is updated once more, then the child goes
    // before the parent. The parent's teller was already off, so it tells no second disable.
    Destroy(parent);
    EXPECT_TRUE(seen);
    Frame::Advance();
    EXPECT_FALSE(seen);
    EXPECT_EQ(Tell(), "b.update b.disable b.destroy a.destroy ");
}

TEST_F(SceneTest, AFailureEndsOnlyItself) {
    LogCapture log;
    auto* object = GameObject::Create("poor");
    auto* teller = object->Add<Teller>();
    // Poke uses the empty friendly and Ring a child that doesn't exist. Each failure is reported
    // with the component, object and method, and the component is still updated afterwards.
    for (std::string missing : {"Poke", "Ring"}) {
        teller->SendMessage(missing);
        EXPECT_TRUE(log.Has("Teller on poor failed in " + missing + ": a reference to")) << log.All();
    }
    Frame::Advance();
    EXPECT_NE(story.find("poor.update"), story.npos);
}

TEST_F(SceneTest, AReferenceToAnInterfaceEqualsItsObject) {
    auto* repeater = GameObject::Create("polly")->Add<Repeater>();
    // The comparison has to convert before it compares, as the two addresses differ.
    EXPECT_TRUE(Ref<Parrot>(repeater) == repeater);
}

TEST_F(SceneTest, RoutinesFollowTheirObject) {
    auto* counter = GameObject::Create("c")->Add<Counting>();
    // A routine runs on while only its component is off. Switching off the whole object, further
    // down, ends it.
    counter->SetEnabled(false);
    auto handle = counter->StartRoutine(counter->YCount(3));
    EXPECT_EQ(counter->steps, 1) << "the first step runs in the call";
    Frame::Advance();
    EXPECT_EQ(counter->steps, 2);
    EXPECT_TRUE(handle);
    counter->gameObject->SetActive(false);
    counter->gameObject->SetActive(true);
    Frame::Advance(3);
    EXPECT_EQ(counter->steps, 2) << "switching the object off ends it for good";
    EXPECT_FALSE(handle);

    counter->steps = 0;
    handle = counter->StartRoutine(counter->YNested());
    Frame::Advance(5);
    EXPECT_EQ(counter->steps, 1102);
    EXPECT_FALSE(handle);
    EXPECT_EQ(Routines::Count(), 0);

    LogCapture log;
    handle = counter->StartRoutine(counter->YTry());
    Frame::Advance();
    // YFail waits a frame before it throws, so one frame brings the sum from 1102 to 1109.
    EXPECT_EQ(counter->steps, 1109) << "a failure can be caught";
    Frame::Advance(2);
    EXPECT_FALSE(handle);
    EXPECT_EQ(counter->steps, 1109);
    EXPECT_TRUE(log.Has("no luck")) << log.All();
}

TEST_F(SceneTest, DelayedCallsComeOnceAndCanBeCancelled) {
    auto* teller = GameObject::Create("d")->Add<Teller>();
    int calls = 0;
    teller->After(0.1f, [&] { ++calls; });
    teller->After(0.1f, &Teller::Poke);
    // The call has to be gone entirely: friendly is empty, so a poke would leave an error in the
    // log.
    teller->CancelAfter(&Teller::Poke);
    LogCapture log;
    // Two frames are less than 0.1 seconds, five are more.
    Frame::Advance(2);
    EXPECT_EQ(calls, 0);
    Frame::Advance(3);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();

    teller->friendly = teller;
    // The second Every replaces the first. The first poke comes in the next frame and the one
    // after it a second later, so two frames show a single poke.
    for (int begun = 0; begun < 2; ++begun) teller->Every(0, 1, &Teller::Poke);
    Tell();
    Frame::Advance(2);
    EXPECT_EQ(Tell(), "d.update d.poked d.update ") << "what goes on begins anew, not twice";
    teller->Every(0, 0, &Teller::Poke);
    Frame::Advance(2);
    EXPECT_EQ(Tell(), "d.update d.poked d.update d.poked ") << "without a pause: in every frame";
}

TEST_F(SceneTest, EventsKeepTheirOrderAndForgetTheDead) {
    auto* a = GameObject::Create("a")->Add<Teller>();
    auto* b = GameObject::Create("b")->Add<Teller>();
    Event<int> event;
    a->Listen(event, &Teller::Tell);
    b->Listen(event, &Teller::Tell);
    Tell();
    event(6);
    EXPECT_EQ(Tell(), "a.tell b.tell ");
    // Listening again moves a to the end, so b is told first from now on.
    a->Listen(event, &Teller::Tell);
    event(7);
    EXPECT_EQ(Tell(), "b.tell a.tell ") << "a method listens once, since its last Listen";
    event.Add(b, &Teller::Tell);
    event(7);
    EXPECT_EQ(Tell(), "b.tell a.tell b.tell ") << "but whoever adds it to the event twice gets two calls";
    // Takes away the entry added last: b, a, b becomes b, a. Removing the first would leave a, b.
    event.Remove(b, &Teller::Tell);
    event(7);
    EXPECT_EQ(Tell(), "b.tell a.tell ") << "the last one goes first";
    DestroyNow(b->gameObject);
    Tell();
    event(8);
    EXPECT_EQ(Tell(), "a.tell ");
    EXPECT_EQ(a->number, 8);

    // A listener for one time is called once, also when the call itself raises the event again.
    a->Unlisten(event, &Teller::Tell);
    auto* c = GameObject::Create("c")->Add<Repeater>();
    c->event = &event;
    // Repeat raises the same event from inside its call. Its entry must be gone before the method
    // runs, or it would call itself without end.
    c->ListenOnce(event, &Repeater::Repeat);
    c->ListenOnce(event, &Teller::Tell);
    // Also takes back a listener for one time, so no tell appears in the story.
    c->Unlisten(event, &Teller::Tell);
    event(9);
    event(10);
    EXPECT_EQ(Tell(), "c.awake c.enable c.repeat ");
    // An event without listeners counts as false, and the dead b no longer counts as one.
    EXPECT_FALSE(event);
}

struct ILeft {
    int lefts = 0;
    virtual void TurnLeft() { ++lefts; }
};
struct IRight {
    int rights = 0;
    virtual void TurnRight() { ++rights; }
};
// TurnLeft and TurnRight are each the first virtual method of their interface, so the bare method
// pointers can look the same. Only the base they belong to tells them apart.
struct Wheel : Object, ILeft, IRight {};

TEST_F(SceneTest, AnEventTellsTheMethodsOfTwoInterfacesApart) {
    Wheel wheel;
    Event<> event;
    event.Add(&wheel, &ILeft::TurnLeft);
    event.Add(&wheel, &IRight::TurnRight);
    event();
    EXPECT_EQ(wheel.lefts, 1);
    EXPECT_EQ(wheel.rights, 1);
}

TEST_F(SceneTest, ACopyPointsIntoItself) {
    auto* outside = GameObject::Create("outside")->Add<Teller>();
    auto* root = GameObject::Create("root");
    auto* teller = root->Add<Teller>();
    auto* below = GameObject::Create("below", root->transform)->Add<Teller>();
    teller->friendly = below;
    below->friendly = outside;
    teller->things = {below->gameObject, outside->gameObject};
    below->transform->SetLocalPosition({1, 2, 3});
    // Copies the whole object with its children and returns the teller of the copy. References to
    // something inside the original now point to its counterpart in the copy, while those to the
    // outside stay.
    auto* copy = Instantiate(teller);
    EXPECT_EQ(copy->gameObject->name, "root(Clone)");
    EXPECT_EQ(copy->friendly->gameObject->Path(), "root(Clone)/below");
    EXPECT_EQ(copy->friendly->friendly, outside);
    EXPECT_EQ(copy->things[0], copy->friendly->gameObject);
    EXPECT_EQ(copy->things[1], outside->gameObject);
    EXPECT_EQ(copy->friendly->transform->Position(), Vector3(1, 2, 3));
}

TEST_F(SceneTest, TransformsKeepTheirPlaceInTheWorld) {
    auto* parent = GameObject::Create("p")->transform;
    parent->SetLocalPosition({5, 1, 0});
    // The negative scale mirrors, and together with the turn by 90 degrees this makes it hard to
    // keep the child's place and angle when it gets its parent.
    parent->SetLocalScale({-2, 2, 1});
    parent->SetLocalEuler({0, 0, 90});
    auto* child = GameObject::Create("c")->transform;
    child->SetPosition({1, 2, 0});
    child->SetEuler({0, 0, 30});
    child->SetParent(parent);
    EXPECT_LT(Distance(child->Position(), {1, 2, 0}), 1e-5f);
    EXPECT_LT(Angle(child->Rotation(), Quaternion::FromEuler({0, 0, 30})), 0.1f);
    // Checks the scale as well: a point one unit along the child's own axis must still be one unit
    // away in the world.
    EXPECT_LT(Distance(child->TransformPoint({1, 0, 0}),
                       Vector3(1, 2, 0) + Quaternion::FromEuler({0, 0, 30}) * Vector3(1, 0, 0)),
              1e-4f);
    parent->SetLocalPosition({6, 1, 0});
    // From now on the child follows its parent, by 1 to the right.
    EXPECT_LT(Distance(child->Position(), {2, 2, 0}), 1e-5f);
    LogCapture log;
    // Would close a circle, the parent below its own child, so it is refused with a message.
    parent->SetParent(child);
    EXPECT_TRUE(log.Has("can't be put below"));
}

TEST_F(SceneTest, ChildrenMayMoveAwayWhileALoopVisitsThem) {
    auto* from = GameObject::Create("from")->transform;
    auto* to = GameObject::Create("to")->transform;
    for (int i = 0; i < 4; ++i) GameObject::Create("child", from);
    // Each SetParent takes a child out of the list the loop walks through, and still none of the
    // four may be skipped.
    for (auto* child : from->Children()) child->SetParent(to);
    EXPECT_EQ(to->ChildCount(), 4);
}

TEST_F(SceneTest, CopiesHaveWhatAnotherComponentNeedsOnce) {
    auto* object = GameObject::Create("gate");
    object->Add<HingeJoint2D>();
    // The joint brought this body along when it was added.
    DestroyNow(object->Get<Rigidbody2D>());
    object->Add<Rigidbody2D>();  // now the body comes after the joint that needs it
    // If copying the joint first adds a body, the copied body must not come on top of it.
    EXPECT_EQ(Instantiate(object)->GetAll<Rigidbody2D>().size(), 1u);
}

TEST_F(SceneTest, AFieldForATransformTakesAPlaceInTheWorld) {
    auto* object = Content::Build(R"({"name": "Room", "at": [10, 0], "Teller": {"goal": 3}, "children": [
                                         {"name": "Car", "at": [1, 1], "Teller": {"goal": [12, 4]}}]})");
    // A single number stands for both x and y. The place is in the world, so it is 3 and not 13,
    // although the room stands at 10.
    EXPECT_EQ(object->Get<Teller>()->goal->Position(), Vector3(3, 3));
    auto* car = object->transform->FindChild("Car").get();
    EXPECT_EQ(car->Get<Teller>()->goal->Position(), Vector3(12, 4));
    EXPECT_EQ(car->ChildCount(), 0) << "the place doesn't move with the car";
}

TEST_F(SceneTest, ContentBuildsObjectsAndReportsWhatIsWrong) {
    LogCapture log;
    // Mixes sound fields with eight mistakes. References are written in several ways here: a name,
    // an id after #, and two dots for the parent. Cup comes after the field that names it, so
    // references can't be settled while the text is first read.
    auto* object = Content::Build(R"({"name": "Table", "at": [1, 2], "id": "table",
                                      "Teller": {"number": 4, "mood": "Cross", "friendly": "Cup",
                                       "things": ["Cup", "#table", "template:Nothing", "[old] cup"], "nunber": 5},
                                      "Teler": {},
                                       "children": [{"name": "Cup", "Teller": {"number": "many", "friendly": "..", "mood": 7},
                                         "Counting": [{}, {"steps": 2}], "att": [1, 2]}],
                                       "below": {"Cup": "#dff1de"}})");
    ASSERT_TRUE(object);
    auto teller = object->Get<Teller>();
    EXPECT_EQ(teller->number, 4);
    EXPECT_EQ(teller->mood, Mood::Cross);
    // Table points to Cup and Cup points back to its parent.
    EXPECT_EQ(teller->friendly->friendly, teller);
    EXPECT_EQ(teller->things[1], object);
    // A list under a component's name adds one component for each entry.
    EXPECT_EQ(object->AllWithin<Counting>().size(), 2u);
    // Everything is awake before anything is enabled. Cup appears three times, for its Teller and
    // its two Countings.
    EXPECT_EQ(Tell(), "Table.awake Cup.awake Cup.awake Cup.awake Table.enable Cup.enable Cup.enable Cup.enable ");
    for (auto* line :
         {"(built), Table.Teller.nunber: Teller has no field nunber; did you mean number?",
          "there is no component Teler; did you mean Teller?",
          "Table/Cup.Teller.number: wants a value of type Int32, not \"many\"", "has no property att; did you mean at?",
          "there is no object template:Nothing", "there is no object [old] cup",
          "Table/Cup: its changes stand in braces", "Table/Cup.Teller.mood: knows no value 7"})
        EXPECT_TRUE(log.Has(line)) << line << "\n" << log.All();
    // One error for each line above and no more, so a mistake isn't reported twice and the sound
    // fields cause none.
    EXPECT_EQ(log.Count(LogLevel::Error), 8) << log.All();
}

}  // namespace
