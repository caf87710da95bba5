/*
 * Tests colliders, queries, bodies and contact events through the same calls that a game makes.
 * Listener components write what they hear into one shared string, and the tests read it with
 * Heard, which also empties it, so each expectation covers just what happened since the last
 * reading. A frame is 1/30 s and holds two physics steps, which explains many of the expected
 * numbers. Some checks deliberately follow a change with no frame between, because the result must
 * be there at once.
 */
#include <gtest/gtest.h>

#include "engine/draw/sprite_renderer.h"
#include "engine/physics/colliders.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"

namespace {

std::string heard;  // by the components below: "cup+floor" began, "cup.floor" lasts, "cup-floor" ended

// Puts each event it gets into the shared string. Stay events are left out unless asked for, as
// they come in every step and would drown the rest. With fails set, each event that is written
// ends in an exception.
class Listener : public Component, public IContacts {
    COMPONENT(Listener, Component)
    bool stays = false, fails = false;
    Collision2D last{};

    // The name of its own object comes first, so a floor that meets a ball writes "floor+ball ".
    // Trigger events have a bracket before the sign. The text is added before the exception, so a
    // failing listener is still heard.
    void Hear(const char* what, const Collider2D* other) {
        heard += gameObject->name + what + other->gameObject->name + " ";
        if (fails) throw std::runtime_error("poor listener");
    }

    void OnCollisionEnter2D(const Collision2D& c) override {
        // Stored first, because Hear may throw.
        last = c;
        Hear("+", c.other);
    }

    void OnCollisionExit2D(const Collision2D& c) override { Hear("-", c.other); }
    void OnCollisionStay2D(const Collision2D& c) override {
        if (stays) {
            last = c;
            Hear(".", c.other);
        }
    }

    void OnTriggerEnter2D(Collider2D* other) override { Hear("(+", other); }
    void OnTriggerExit2D(Collider2D* other) override { Hear("(-", other); }
    void OnTriggerStay2D(Collider2D* other) override {
        if (stays) Hear("(.", other);
    }
};
DESCRIBE(Listener, stays, fails);

// Events that don't matter to a test are dropped by calling this and ignoring the result.
std::string Heard() { return std::exchange(heard, ""); }

struct PhysicsTest : testing::Test {
    // The string outlives a test, so what the one before left is cleared.
    PhysicsTest() { heard.clear(); }
};

template <class T>
T* Make(const char* name, Vector2 at, Transform* parent = nullptr) {
    auto* object = GameObject::Create(name, parent);
    object->transform->SetPosition(at);
    return object->Add<T>();
}

BoxCollider2D* MakeBox(const char* name, Vector2 at, Vector2 size = {1, 1}) {
    auto* box = Make<BoxCollider2D>(name, at);
    box->SetSize(size);
    return box;
}

std::string Names(const std::vector<Collider2D*>& colliders) {
    std::string names;
    for (auto* collider : colliders) names += collider->gameObject->name + " ";
    return names;
}

TEST_F(PhysicsTest, CastsFindEveryShape) {
    // The shapes stand 10 apart, so that a ray or a line reaching 3 to each side meets one of
    // them.
    auto* shapes = Content::Build(R"({"name": "shapes", "children": [
        {"name": "box", "at": [0, 0], "BoxCollider2D": {"size": [2, 1], "offset": [0, 0.5]}},
        {"name": "round box", "at": [10, 0], "BoxCollider2D": {"size": [2, 1], "edgeRadius": 0.25}},
        {"name": "circle", "at": [20, 0], "scale": [2, 1], "CircleCollider2D": {"radius": 0.5}},
        {"name": "capsule", "at": [30, 0], "turn": 90, "CapsuleCollider2D": {"size": [1, 3]}},
        {"name": "line", "at": [40, 0], "EdgeCollider2D": {"points": [[-1, 0], [1, 1]]}},
        {"name": "thick line", "at": [50, 0], "EdgeCollider2D": {"edgeRadius": 0.1}},
        {"name": "cup", "at": [60, 0], "scale": -1, "PolygonCollider2D": {"points":
            [[-1, 1], [-1, -1], [1, -1], [1, 1], [0.8, 1], [0.8, -0.8], [-0.8, -0.8], [-0.8, 1]]}}
    ]})");
    ASSERT_TRUE(shapes);
    // The circle has a radius of 0.5 and a scale of (2, 1). It stays round and takes the larger
    // scale, so its radius is 1, and at a height of 0.3 its side is at -sqrt(1 - 0.09) = -0.9539.
    // The capsule lies on its side with round ends about x = -1 and 1, so there the side is at -1
    // - sqrt(0.25 - 0.09) = -1.4.
    struct Case {
        const char* name;
        float x, top, side;  // where a ray from above hits; distance from the left side to the shape at y = 0.3
        Vector2 normal;      // at the top
    } cases[] = {
        {"box", 0, 1, -1, {0, 1}},
        {"round box", 10, 0.75f, -1.25f, {0, 1}},
        {"circle", 20, 1, -0.9539f, {0, 1}},
        {"capsule", 30, 0.5f, -1.4f, {0, 1}},
        {"line", 40, 0.5f, -0.4f, {-0.4472f, 0.8944f}},
        {"thick line", 50, 0.1f, 1, {0, 1}},
        {"cup", 60, 1, -1, {0, 1}},
    };
    for (auto& [name, x, top, side, normal] : cases) {
        auto hit = Physics2D::Raycast({x, 5}, {0, -1});
        ASSERT_TRUE(hit) << name;
        EXPECT_EQ(hit.GetGameObject()->name, name);
        EXPECT_NEAR(hit.point.y, top, 1e-4f) << name;
        EXPECT_NEAR(hit.distance, 5 - top, 1e-4f) << name;
        EXPECT_NEAR(Distance(hit.normal, normal), 0, 1e-3f) << name;
        hit = Physics2D::Linecast({x - 3, 0.3f}, {x + 3, 0.3f});
        // A positive side stands for a miss: the thick line reaches up to 0.1 and the line passes
        // at 0.3. The next check then compares the value with itself.
        ASSERT_EQ(bool(hit), side < 0) << name;
        EXPECT_NEAR(hit ? hit.point.x - x : side, side, 1e-3f) << name;
    }
    // A box that falls flat touches with its whole width. A circle touches below its middle.
    auto flat = Physics2D::BoxCast({0.5f, 5}, {2, 1}, 0, {0, -1});
    // From a centre at 5, half the height and the top of the box at 1 leave 3.5. The two overlap
    // from x = -0.5 to 1, and the reported point is the middle, 0.25.
    EXPECT_NEAR(flat.distance, 3.5f, 1e-4f);
    EXPECT_NEAR(Distance(flat.point, {0.25f, 1}), 0, 1e-4f);
    // The length of the direction doesn't count: the distance is 9 - 1 - 1 = 7 in units, not in
    // multiples of 3.
    auto ball = Physics2D::CircleCast({20, 9}, 1, {0, -3});
    EXPECT_NEAR(ball.distance, 7, 1e-4f);
    EXPECT_NEAR(Distance(ball.point, {20, 1}), 0, 1e-4f);
    EXPECT_FALSE(Physics2D::OverlapPoint({60, 0.5f})) << "the hollow of the cup";
    EXPECT_TRUE(Physics2D::OverlapPoint({60, 0.9f})) << "its floor, as it is upside down";
}

// No frame passes in this whole test. Each query has to see the changes of the lines before it,
// whether they were made to the collider, its object, a parent or the body.
TEST_F(PhysicsTest, WhatChangedCountsInTheNextLine) {
    auto* parent = GameObject::Create("parent")->transform;
    auto* box = Make<BoxCollider2D>("box", {}, parent);
    auto* body = Make<Rigidbody2D>("body", {});
    auto isAt = [&](Vector2 p, LayerMask mask = LayerMask::All()) { return Physics2D::OverlapPoint(p, mask) == box; };
    ASSERT_TRUE(isAt({0.4f, 0.4f}));

    box->transform->SetPosition({5, 0, 0});
    EXPECT_TRUE(isAt({5.4f, 0.4f}));
    EXPECT_FALSE(isAt({0.4f, 0.4f}));
    // Turned by 45 degrees, the corner of the unit box points along x and reaches 0.7071 from the
    // centre. So (5.6, 0) is now inside, while (5.4, 0.4) is beyond the slanted side.
    box->transform->SetEuler({0, 0, 45});
    EXPECT_FALSE(isAt({5.4f, 0.4f}));
    EXPECT_TRUE(isAt({5.6f, 0}));
    EXPECT_NEAR(box->GetBounds().Max().x, 5.7071f, 1e-3f);
    box->transform->SetEuler({});
    // The local position 5 becomes -10, and the mirrored box is 2 wide, from -11 to -9.
    parent->SetLocalScale({-2, 1, 1});
    EXPECT_TRUE(isAt({-10.9f, 0.4f})) << box->GetBounds().center.x;
    // The offset is scaled and mirrored too: the centre moves by -1 to -11, and the box covers -12
    // to -10.
    box->SetOffset({0.5f, 0});
    EXPECT_TRUE(isAt({-11.9f, 0}));
    EXPECT_FALSE(isAt({-9.5f, 0}));
    // A box without width can't be hit. It must come back when the scale does, as the checks after
    // this show.
    parent->SetLocalScale({0, 1, 1});
    EXPECT_FALSE(isAt({0, 0}));
    parent->SetLocalScale({1, 1, 1});
    box->SetOffset({});
    box->SetSize({3, 1});
    EXPECT_TRUE(isAt({6.4f, 0}));

    box->gameObject->SetLayer(7);
    EXPECT_FALSE(isAt({5, 0}, {1}));
    // A mask has one bit per layer, so layer 7 is 1 << 7, and the 1 in the line before is layer 0.
    EXPECT_TRUE(isAt({5, 0}, {1 << 7}));

    // The box keeps its place in the world and now belongs to the body above it. Moving the body
    // by 20 therefore takes the box to (5, 20).
    box->transform->SetParent(body->transform);
    body->transform->SetPosition({0, 20, 0});
    EXPECT_EQ(Physics2D::Raycast({5, 30}, {0, -1}).rigidbody, body);
    EXPECT_TRUE(isAt({5, 20.4f}));

    // Four ways to take the same box out of the queries, on itself or on what is above it. Each
    // must work both ways.
    struct {
        const char* name;
        std::function<void(bool)> turn;
    } switches[] = {{"collider", [&](bool on) { box->SetEnabled(on); }},
                    {"object", [&](bool on) { box->gameObject->SetActive(on); }},
                    {"parent", [&](bool on) { body->gameObject->SetActive(on); }},
                    {"simulation", [&](bool on) { body->SetSimulated(on); }}};
    for (auto& [name, turn] : switches) {
        turn(false);
        EXPECT_FALSE(isAt({5, 20})) << name;
        EXPECT_FALSE(box->Contains({5, 20})) << name;
        // The box is moved while it is off. Its bounds must follow all the same, although no query
        // finds it.
        body->transform->SetPosition({0, 22, 0});
        EXPECT_NEAR(box->GetBounds().center.y, 22, 1e-5f) << name;
        body->transform->SetPosition({0, 20, 0});
        turn(true);
        EXPECT_TRUE(isAt({5, 20})) << name;
    }
    DestroyNow(body);
    EXPECT_TRUE(isAt({5, 20})) << "without its body it stands still";
    DestroyNow(box->gameObject);
    EXPECT_FALSE(Physics2D::OverlapPoint({5, 20}));
}

TEST_F(PhysicsTest, CastsWithoutLengthMeanWhatIsHere) {
    // The lower z is nearer to the viewer, so the box at -1 comes first in the results, though it
    // was made last of the three.
    for (float z : {0.f, 0.f, -1.f}) MakeBox(z ? "front" : "back", {})->transform->SetPosition({0, 0, z});
    auto* trigger = MakeBox("trigger", {0, 1}, {1, 3});
    trigger->SetTrigger(true);
    EXPECT_EQ(Names(Physics2D::OverlapPointAll({})), "front back back trigger ");
    EXPECT_EQ(Physics2D::RaycastAll({}, {}).size(), 4u);
    EXPECT_EQ(Physics2D::RaycastAll({}, {1, 0}, 0).size(), 4u);
    // With no direction the length of 1000 means nothing, and the cast tests the place where it
    // starts. The circle reaches from 0.9 back to 0.4, into the boxes that end at 0.5.
    EXPECT_EQ(Physics2D::CircleCastAll({0.9f, 0}, 0.5f, {}, 1000).size(), 4u);
    // The trigger ends at y = 2.5. A height of 0.9 around 3 reaches down to 2.55 and misses it;
    // the 1.1 in the next line reaches 2.45.
    EXPECT_EQ(Physics2D::BoxCastAll({0, 3}, {9, 0.9f}, 0, {}, 1000).size(), 0u);
    EXPECT_EQ(Names(Physics2D::OverlapBoxAll({0, 3}, {9, 1.1f}, 0)), "trigger ");
    EXPECT_EQ(Names(Physics2D::OverlapCircleAll({0.9f, 2}, 0.5f)), "trigger ");
    EXPECT_EQ(Physics2D::Raycast({0.1f, 0.2f}, {}).point, Vector2(0.1f, 0.2f));
    EXPECT_FALSE(Physics2D::Raycast({9, 9}, {}));
    EXPECT_EQ(Physics2D::RaycastAll({}, {}, 0, LayerMask::All(), CastHits::SolidOnly).size(), 3u);
    // The same call without the option finds the trigger again, so the option holds for one cast.
    EXPECT_EQ(Physics2D::RaycastAll({}, {}).size(), 4u);
}

TEST_F(PhysicsTest, CastsMayIgnoreWhereTheyStart) {
    auto* gate = Make<PolygonCollider2D>("gate", {});  // two posts and a beam
    gate->SetPoints({{-2, 0}, {-1, 0}, {-1, 2}, {1, 2}, {1, 0}, {2, 0}, {2, 3}, {-2, 3}});
    MakeBox("wall", {5, 1});
    // By default a cast that starts inside a collider hits it at once, at distance 0.
    EXPECT_EQ(Physics2D::Raycast({-1.5f, 1}, {1, 0}).distance, 0);
    auto cast = [](Vector2 from) {
        return Physics2D::RaycastAll(from, {1, 0}, Physics2D::kFar, LayerMask::All(), CastHits::FromOutside);
    };
    // The ray leaves the left post at -1, enters the right one at 1, and then meets the wall,
    // whose near side is at 5 - 0.5.
    auto hits = cast({-1.5f, 1});
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_NEAR(hits[0].point.x, 1, 1e-4f) << "the gate is entered again at its other post";
    EXPECT_NEAR(hits[1].point.x, 4.5f, 1e-4f);
    // From within the beam the ray leaves the gate at x = 2 and doesn't enter it again. It passes
    // above the wall, which ends at 1.5.
    EXPECT_TRUE(cast({-1.5f, 2.5f}).empty());
    EXPECT_EQ(Physics2D::OverlapPoint({-1.5f, 1}), gate) << "tests for a point always count";
}

TEST_F(PhysicsTest, AReleasedCupFallsBrisklyAndRests) {
    // The floor has a corner point at 500.1, under the first cup, so the cup lands across the seam
    // of two edges and must not stumble over it.
    Make<EdgeCollider2D>("floor", {500, 0})->SetPoints({{-50, 0}, {0.1f, 0}, {50, 0}});
    std::vector<Rigidbody2D*> cups;
    for (int i = 0; i < 6; ++i) {  // two side by side, and a tower of four
        // The tower starts with its cups 0.52 apart, and they are 0.5 high, so small gaps have to
        // close before it stands.
        auto* cup = Make<Rigidbody2D>("cup", {i < 2 ? 500.f + i * 2 : 510, i < 2 ? 1.25f : (i - 2) * 0.52f + 0.3f});
        cup->Get<Component>();
        cup->gameObject->Add<BoxCollider2D>()->SetSize({0.5f, 0.5f});
        cup->SetGravityScale(3.5f);
        cup->SetDrag(0.1f);
        // The second cup alone may turn, so it must come to rest flat without that help.
        cup->SetFreezeRotation(i != 1);
        cup->SetContinuous(true);
        cups.push_back(cup);
    }
    int frames = 0;
    // A cup rests with its centre at 0.25. The limit of 60 frames ends the loop if it never gets
    // there.
    while (cups[0]->transform->Position().y > 0.26f && frames < 60) {
        Frame::Advance();
        ++frames;
    }
    EXPECT_LE(frames, 9) << "one unit in 0.3 s";
    Frame::Advance(3);
    std::vector<Vector3> places;
    for (auto* cup : cups) places.push_back(cup->transform->Position());
    Frame::Advance(30);
    for (size_t i = 0; i < cups.size(); ++i) {
        EXPECT_FALSE(cups[i]->IsAwake()) << i;
        EXPECT_LT(Distance(cups[i]->transform->Position(), places[i]), 0.003f) << i << " moved after it landed";
        // Each cup in the tower stands 0.5 above the one below: the last has i = 5 and belongs at
        // 0.25 + 0.5 * 3 = 1.75. The tolerance grows with i, as small errors add up in a pile.
        EXPECT_NEAR(cups[i]->transform->Position().y, 0.25f + 0.5f * (i < 2 ? 0 : i - 2), 0.01f * i + 0.01f) << i;
    }
    // When a cup is pulled away, the cups above it come down.
    cups[2]->transform->SetPosition({505, 0.3f, 0});
    Frame::Advance(30);
    // The cups above were asleep, and have to wake when their support goes. The top one sinks by
    // one cup, from 1.75 to 1.25.
    EXPECT_NEAR(cups[5]->transform->Position().y, 1.25f, 0.05f);
    for (bool on : {false, true}) {
        // A body that is switched on again where it lay gets 3 frames, which is 6 steps, to be
        // asleep once more.
        cups[0]->SetEnabled(on);
        Frame::Advance(3);
    }
    EXPECT_FALSE(cups[0]->IsAwake()) << "a town that was played begins with thousands of things that lie still";
}

// A body that lies still sleeps at once, and must not keep awake what lands beside or on it.
TEST_F(PhysicsTest, BodiesThatTouchSleepTogether) {
    MakeBox("floor", {0, -0.5f}, {20, 1});
    for (bool isShelf : {false, true}) {
        std::vector<Rigidbody2D*> bodies;
        // In the first round the second box falls just beside the one on the floor, with a gap of
        // 0.01. In the second round it falls on top of one that is kinematic, like a shelf.
        for (Vector2 place : {Vector2(0, 0.51f), Vector2(isShelf ? 0 : 1.01f, 2)}) {
            // The bodies of the first round are still there, so the second takes place 5 units
            // away.
            bodies.push_back(Make<Rigidbody2D>("box", place + Vector2(isShelf ? 5 : 0, 0)));
            bodies.back()->gameObject->Add<BoxCollider2D>()->SetSize({1, 1});
            bodies.back()->SetFreezeRotation(true);
        }
        bodies[0]->SetKinematic(isShelf);
        Frame::Advance(60);
        for (auto* body : bodies) EXPECT_FALSE(body->IsAwake()) << isShelf;
    }
}

TEST_F(PhysicsTest, BodiesGoWhereTheirObjectIsPut) {
    auto* truck = GameObject::Create("truck")->transform;
    auto* link = Make<Rigidbody2D>("link", {1, 0}, truck);
    link->SetGravityScale(0);
    auto* hook = Make<Rigidbody2D>("hook", {2, 0}, link->transform);
    hook->SetKinematic(true);
    Frame::Advance();
    link->SetVelocity({0, 3});
    Frame::Advance(10);
    // 3 units per second for 10 frames of 1/30 s make 1 unit.
    EXPECT_NEAR(link->transform->Position().y, 1, 0.01f);
    EXPECT_NEAR(hook->transform->Position().y, 1, 0.01f) << "a still body hangs on its parent";
    truck->SetPosition({1000, 0, 0});
    truck->SetEuler({0, 0, 90});
    // In the truck's own space the link is at (1, 1). Turned by 90 degrees that is (-1, 1), which
    // gives (999, 1) in the world, before any frame has passed.
    EXPECT_NEAR(Distance(link->transform->Position(), {999, 1, 0}), 0, 0.02f);
    Frame::Advance();
    // The speed belongs to the world and isn't turned with the truck: the link goes on upwards, by
    // 3 / 30 = 0.1.
    EXPECT_NEAR(Distance(link->transform->Position(), {999, 1.1f, 0}), 0, 0.02f) << "it keeps its speed";
    EXPECT_EQ(link->Velocity(), Vector2(0, 3));

    link->SetKinematic(true);
    link->SetVelocity({});
    link->SetKinematic(false);
    link->SetMass(2);
    link->AddForce({4, 0}, ForceMode2D::Impulse);
    // An impulse of 4 on a mass of 2 adds a speed of 2, without waiting for a frame.
    EXPECT_NEAR(link->Velocity().x, 2, 1e-5f) << "at once";
    link->SetVelocity({});
    link->AddForce({120, 0});
    Frame::Advance();
    // 120 / 2 for a step of 1/60 s gives 1. The frame has two steps, so a force that stayed on
    // would give 2.
    EXPECT_NEAR(link->Velocity().x, 1, 1e-5f) << "a force lasts one step";
    link->transform->SetPosition({50, 50, 0});
    // SetPosition takes effect in its own line, while MovePosition and MoveRotation set goals that
    // the body reaches in the next frame.
    link->MovePosition({51, 50});
    link->MoveRotation(30);
    Frame::Advance();
    EXPECT_NEAR(Distance(link->transform->Position(), {51, 50, 0}), 0, 0.02f);
    EXPECT_NEAR(link->transform->Euler().z, 30, 0.1f);
}

TEST_F(PhysicsTest, TriggersAreReportedWhereNothingCollides) {
    auto* zone = MakeBox("zone", {5, 0});
    zone->SetTrigger(true);
    zone->gameObject->Add<Listener>();
    auto* wall = MakeBox("wall", {5, 0});
    auto* hand = Make<Rigidbody2D>("hand", {});
    hand->SetKinematic(true);
    hand->gameObject->Add<Listener>();
    // The hand has no collider of its own. Its body owns that of the finger, so both objects are
    // told of each contact.
    auto* finger = Make<BoxCollider2D>("finger", {0, 0}, hand->transform);
    finger->gameObject->Add<Listener>();
    Frame::Advance();
    EXPECT_EQ(Heard(), "");
    hand->transform->SetPosition({4.5f, 0, 0});
    Frame::Advance();
    EXPECT_EQ(Heard(), "zone(+finger finger(+zone hand(+zone ") << "the wall is solid, and neither is pushed";
    zone->SetEnabled(false);
    // Switching off reports the exits at once, with no frame between.
    EXPECT_EQ(Heard(), "zone(-finger finger(-zone hand(-zone ");
    zone->SetEnabled(true);
    Frame::Advance();
    EXPECT_EQ(Heard(), "zone(+finger finger(+zone hand(+zone ") << "switching it renews its contacts";
    // In these frames nothing may be heard, as the next check reads all events since the last one.
    Frame::Advance(60);
    // The wall changes although nothing moves, and the contact has to be found all the same. It
    // has no listener, so only the finger and the hand write.
    wall->SetTrigger(true);
    Frame::Advance();
    EXPECT_EQ(Heard(), "finger(+wall hand(+wall ");
    hand->SetSimulated(false);
    Frame::Advance();
    EXPECT_EQ(Heard(), "zone(-finger finger(-zone hand(-zone finger(-wall hand(-wall ");
    hand->SetSimulated(true);
    Frame::Advance();
    // The contacts that come back are dropped, so that the next check sees just the exits.
    Heard();
    DestroyNow(zone->gameObject);
    // The zone hears of its own exits while it is being destroyed.
    EXPECT_EQ(Heard(), "zone(-finger finger(-zone hand(-zone ");
}

TEST_F(PhysicsTest, CollisionsTellWhatHappened) {
    auto* floor = MakeBox("floor", {0, -0.5f}, {10, 1});
    auto* hears = floor->gameObject->Add<Listener>();
    auto* ball = Make<Rigidbody2D>("ball", {0, 1});
    auto* shape = ball->gameObject->Add<CircleCollider2D>();
    auto* listener = ball->gameObject->Add<Listener>();
    listener->fails = true;
    ball->SetVelocity({0, -10});
    LogCapture log;
    Frame::Advance(5);
    // The ball throws on its enter event, yet both sides are told, and the event isn't sent again
    // in later frames.
    EXPECT_EQ(Heard(), "floor+ball ball+floor ");
    EXPECT_TRUE(log.Has("Listener on ball failed in OnCollisionEnter2D: poor listener"));
    listener->fails = false;
    auto& seen = listener->last;
    EXPECT_EQ(seen.other, floor);
    EXPECT_EQ(seen.ownCollider, shape);
    // The floor has no body, so there is none to report to the ball.
    EXPECT_EQ(seen.otherBody, nullptr);
    EXPECT_EQ(hears->last.otherBody, ball);
    // This is the speed of the other as seen from the listener: the floor at 0 minus the ball at
    // -10 gives 10 upwards.
    EXPECT_GT(seen.relativeVelocity.y, 9.9f);
    ASSERT_EQ(seen.points.size(), 1u);
    EXPECT_NEAR(seen.points[0].y, 0, 0.02f);
    // A normal points from the other collider to the listener, so the ball sees it going up and
    // the floor sees it going down.
    EXPECT_NEAR(seen.normals[0].y, 1, 1e-4f);
    EXPECT_NEAR(hears->last.normals[0].y, -1, 1e-4f);
    EXPECT_TRUE(shape->IsTouching(floor));
    EXPECT_TRUE(floor->IsTouchingLayers({1}));
    EXPECT_FALSE(floor->IsTouchingLayers({2}));
    // Upwards is 90 degrees, so the filter accepts contacts with what lies below: true for the
    // ball, false for the floor.
    ContactFilter2D fromAbove;
    fromAbove.useNormalAngle = true;
    fromAbove.minNormalAngle = 80;
    fromAbove.maxNormalAngle = 100;
    EXPECT_TRUE(shape->IsTouching(fromAbove));
    EXPECT_FALSE(floor->IsTouching(fromAbove));

    listener->stays = true;
    Frame::Advance();
    // One frame has two steps, so the stay event comes twice. The floor's listener doesn't ask for
    // stays.
    EXPECT_EQ(Heard(), "ball.floor ball.floor ") << "every step";
    Frame::Advance(60);
    Heard();
    Frame::Advance();
    EXPECT_EQ(Heard(), "") << "what sleeps is silent";

    // The ball is asleep by now, so ignoring the pair must also end a contact that is at rest.
    Physics2D::IgnoreCollision(floor, shape);
    EXPECT_EQ(Physics2D::Raycast({2, 3}, {0, -1}).collider, floor) << "casts still find it";
    Frame::Advance(2);
    EXPECT_EQ(Heard(), "floor-ball ball-floor ");
    // Contacts are made anew when a collider is switched on, but the ignored pair has to outlast
    // that.
    shape->SetEnabled(false);
    shape->SetEnabled(true);
    Frame::Advance(2);
    EXPECT_EQ(Heard(), "") << "ignored until undone";
    ball->transform->SetPosition({0, 0.5f, 0});
    // The colliders are named in the other order than before: a pair is the same either way round.
    Physics2D::IgnoreCollision(shape, floor, false);
    Frame::Advance();
    // The first step of the frame brings the enter, and the second brings the stay.
    EXPECT_EQ(Heard(), "floor+ball ball+floor ball.floor ");
}

TEST_F(PhysicsTest, OddNumbersDoNoHarm) {
    float nothing = std::numeric_limits<float>::quiet_NaN();
    LogCapture log;
    auto* body = Make<Rigidbody2D>("odd", {});
    auto* box = body->gameObject->Add<BoxCollider2D>();
    // The size shrinks by a third each time, over 42 rounds, first on both axes and then on y
    // alone, so the shape passes through ever thinner forms.
    for (float size = 1; size > 1e-20f; size /= 3) {  // as in a tween that makes a thing vanish
        body->transform->SetLocalScale({size, size, 1});
        Frame::Advance();
        body->transform->SetLocalScale({1, size, 1});
        Frame::Advance();
    }
    body->SetMass(-1);
    body->SetDrag(-1);
    box->SetEdgeRadius(-1);
    body->SetVelocity({nothing, 0});
    body->AddForce({0, nothing});
    body->transform->SetPosition({nothing, 0, 0});
    Frame::Advance();
    EXPECT_FALSE(Physics2D::OverlapPoint({0, 0}));
    body->transform->SetPosition({1, 1, 0});
    body->transform->SetLocalScale({1, 1, 1});
    // A valid place and scale bring the box back at once, so the NaN values must not have stuck in
    // the body.
    EXPECT_EQ(Physics2D::OverlapPoint({1, 1}), box);
    Frame::Advance();
    // Three calls were given a NaN: the speed, the force and the position. The total is also
    // three, so the tiny sizes and negative settings must not add errors.
    EXPECT_EQ(log.Count(LogLevel::Error), 3) << log.All();
}

TEST_F(PhysicsTest, CollidersFitThePictures) {
    std::vector<uint8_t> pixels(4 * 100 * 100, 255);  // 1 unit wide
    // The object is made asleep so that the picture is in place below it before the box wakes and
    // looks for its size.
    auto* thing = GameObject::CreateAsleep("thing");
    thing->transform->SetPosition({10, 0});
    auto* box = thing->Add<BoxCollider2D>();
    // A width of 0 asks to be filled in from the picture, while the height of 0.2 is given.
    box->SetSize({0, 0.2f});
    auto* object = GameObject::Create("picture", thing->transform);
    object->transform->SetLocalPosition({2, 1});
    object->Add<SpriteRenderer>()->SetSprite(
        Sprite::Create(Texture2D::FromPixels(100, 100, std::move(pixels)), {0, 0, 100, 100}));
    thing->WakeUp();
    // Added to an object that is awake and has a picture, the polygon takes its outline from
    // there: 1 unit wide around (12, 1).
    auto* polygon = object->Add<PolygonCollider2D>();
    EXPECT_NEAR(polygon->GetBounds().Size().x, 1, 0.05f);
    EXPECT_TRUE(polygon->Contains({12.45f, 1.45f}));
    EXPECT_NEAR(Distance(box->Size(), {1, 0.2f}), 0, 1e-4f);
    // The filled-in axis also takes its middle from the picture, x = 12. On the other axis the box
    // stays at y = 0, though the picture is at 1.
    EXPECT_NEAR(Distance(box->GetBounds().center, Vector3(12, 0)), 0, 1e-4f) << "a side that is given stays";
}

TEST_F(PhysicsTest, DistancesBetweenColliders) {
    auto* area = MakeBox("area", {300, 0}, {4, 4});
    auto* plane = Make<CircleCollider2D>("plane", {304, 0});
    auto apart = area->DistanceTo(plane);
    ASSERT_TRUE(apart.valid);
    // The area ends at 302 and the circle, with its radius of 0.5, begins at 303.5.
    EXPECT_NEAR(apart.distance, 1.5f, 1e-4f);
    EXPECT_NEAR(Distance(apart.pointA, {302, 0}), 0, 1e-4f);
    EXPECT_NEAR(Distance(apart.pointB, {303.5f, 0}), 0, 1e-4f);
    EXPECT_NEAR(Distance(apart.normal, {-1, 0}), 0, 1e-4f) << "from the second to the first";
    plane->transform->SetPosition({301.5f, 0, 0});
    // The circle now begins at 301, which is 1 inside the area, so the distance is negative.
    EXPECT_NEAR(area->DistanceTo(plane).distance, -1, 1e-4f);
    plane->SetEnabled(false);
    EXPECT_FALSE(area->DistanceTo(plane).valid);
}

}  // namespace
