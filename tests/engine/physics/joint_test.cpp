/*
 * Builds small scenes of bodies with joints, frozen axes or effectors, lets frames pass and
 * compares where things are and how fast they move. The expected values rest on frames of 1/30 s,
 * and have tolerances because the solver only comes near the exact answer. Later steps of a test
 * go on from the state that earlier ones left, so their order matters.
 */
#include <gtest/gtest.h>

#include "engine/physics/effectors.h"
#include "engine/physics/joints.h"
#include "engine/scene/frame.h"

namespace {

Rigidbody2D* MakeBody(Vector2 at, Vector2 size = {0.5f, 0.5f}, Transform* parent = nullptr) {
    auto* object = GameObject::Create("body", parent);
    object->transform->SetPosition(at);
    object->Add<BoxCollider2D>()->SetSize(size);
    return object->Add<Rigidbody2D>();
}

Vector2 At(const Component* component) { return component->transform->Position(); }

TEST(JointTest, HingesTurnWithinTheirLimitsAndByTheirMotor) {
    auto* claw = MakeBody({0, -1}, {0.2f, 2});  // hangs from (0, 0)
    auto* hinge = claw->gameObject->Add<HingeJoint2D>();
    hinge->SetAnchor({0, 1});
    hinge->SetMotor(-90, 1000);
    hinge->SetUseMotor(true);
    Frame::Advance(10);
    // 90 degrees per second for 10 frames of 1/30 s make 30 degrees. The angle of the joint has
    // the opposite sign to that of the transform.
    EXPECT_NEAR(claw->transform->Euler().z, 30, 2) << "a negative speed turns it counter-clockwise";
    EXPECT_NEAR(claw->transform->TransformPoint({0, 1}).SqrLength(), 0, 1e-4f);
    // The limits count in joint angles, so -45 here stops the transform at +45. The motor could
    // turn 180 degrees in the next 60 frames, so it is the limit that holds it.
    hinge->SetLimits(-45, 0);
    hinge->SetUseLimits(true);
    Frame::Advance(60);
    EXPECT_NEAR(claw->transform->Euler().z, 45, 2);
    EXPECT_NEAR(hinge->JointAngle(), -45, 2);
    hinge->SetUseMotor(false);
    Frame::Advance(300);
    // Near zero the Euler angle may also read as 359, which DeltaAngle turns into -1.
    EXPECT_NEAR(DeltaAngle(0, claw->transform->Euler().z), 0, 2) << "it hangs down again";
    EXPECT_FALSE(claw->IsAwake());
    // The claw was just found asleep, so switching the motor on has to wake it.
    hinge->SetUseMotor(true);  // after a rest the hinge still knows where it began
    Frame::Advance(60);
    EXPECT_NEAR(claw->transform->Euler().z, 45, 2);
}

TEST(JointTest, AHoseHangsTogetherWhereverItIsCarried) {
    auto* truck = GameObject::Create("truck")->transform;
    auto* nozzle = MakeBody({0, 0}, {0.1f, 0.1f}, truck);
    // Gravity doesn't move a kinematic body, so the hose has a fixed upper end that still follows
    // the truck.
    nozzle->SetKinematic(true);
    // The nozzle comes first, so links.back() is the body that the next link has to hang on.
    std::vector<Rigidbody2D*> links{nozzle};
    for (int i = 0; i < 8; ++i) {
        auto* link = GameObject::Create("link", truck)->Add<Rigidbody2D>();
        link->SetDrag(1);
        auto* joint = link->gameObject->Add<DistanceJoint2D>();
        // Like a rope, the joint may go slack, and pulls once the bodies are more than 0.3 apart.
        joint->SetMaxDistanceOnly(true);
        joint->SetDistance(0.3f);
        joint->SetConnectedAnchor({0, 0});
        joint->SetConnectedBody(links.back());
        links.push_back(link);
    }
    auto longest = [&] {
        float most = 0;
        for (size_t i = 1; i < links.size(); ++i) most = std::max(most, Distance(At(links[i - 1]), At(links[i])));
        return most;
    };
    Frame::Advance(150);
    EXPECT_LT(longest(), 0.32f);
    // Eight links of 0.3 hang 2.4 below the nozzle.
    EXPECT_NEAR(At(links.back()).y, -2.4f, 0.1f);
    Vector2 end = At(links.back());
    // Moving the parent carries the whole hose along, so no joint is stretched. If the bodies
    // stayed behind, the joints would have to drag them 700 units.
    truck->SetPosition({700, 20, 0});
    Frame::Advance(5);
    EXPECT_LT(Distance(At(links.back()), end + Vector2(700, 20)), 0.1f) << "it doesn't whip";
    // Now the nozzle moves alone, and the joints must bring the links after it.
    nozzle->transform->SetPosition({701, 20, 0});
    Frame::Advance(200);
    EXPECT_LT(longest(), 0.32f);
    EXPECT_NEAR(At(links.back()).x, 701, 0.3f);
}

TEST(JointTest, ATargetPullsUntilItIsLetGo) {
    auto* boat = MakeBody({0, 0}, {2, 1});
    boat->SetGravityScale(0);
    boat->SetDrag(6);
    Frame::Advance(3);  // a joint pulls at once, also a body that was there before
    auto* joint = boat->gameObject->Add<TargetJoint2D>();
    joint->SetAnchor({0.5f, 0});
    joint->SetTarget({5.5f, 2});
    Frame::Advance(3);
    EXPECT_GT(boat->Velocity().x, 5);
    Frame::Advance(90);
    EXPECT_LT(Distance(boat->transform->TransformPoint({0.5f, 0}), Vector3(5.5f, 2)), 0.05f);
    // A new target sets the boat moving again, so that there is a speed to keep when the joint
    // goes.
    joint->SetTarget({9, 2});
    Frame::Advance(3);
    Vector2 speed = boat->Velocity();
    DestroyNow(joint);
    // No frame passes in between: removing the joint must leave the speed exactly as it was.
    EXPECT_EQ(boat->Velocity(), speed);

    auto* heavy = MakeBody({20, 0});
    heavy->SetMass(100);
    auto* thread = heavy->gameObject->Add<DistanceJoint2D>();
    thread->SetConnectedAnchor({20, 3});
    thread->SetBreakLimits(500, 500);
    // The joint is destroyed when it breaks. The Ref then turns empty, while the plain pointer
    // could no longer be used.
    Ref<DistanceJoint2D> seen = thread;
    Frame::Advance(2);
    EXPECT_FALSE(seen) << "it breaks";
}

TEST(JointTest, FrozenBodiesStayWhereTheyArePut) {
    auto* ball = MakeBody({0, 5});
    ball->SetFreezePosition(true, true);
    auto* lift = MakeBody({3, 5});
    lift->SetFreezePosition(true, false);
    auto* bullet = MakeBody({-2, 5});
    bullet->SetGravityScale(0);
    // The bullet has a gap of 1.5 to cross at 20 units per second, so it hits the ball well within
    // the 10 frames.
    bullet->SetVelocity({20, 0});
    Frame::Advance(10);
    EXPECT_LT(Distance(At(ball), {0, 5}), 0.01f);
    EXPECT_NEAR(At(lift).x, 3, 0.01f);
    EXPECT_LT(At(lift).y, 4.6f);
    // Freezing holds a body against forces and pushes, but its transform may still be set, and the
    // new place is then the one it keeps.
    ball->transform->SetPosition({0, 8, 0});
    Frame::Advance(10);
    EXPECT_LT(Distance(At(ball), {0, 8}), 0.01f);
    ball->SetFreezePosition(false, false);
    Frame::Advance(10);
    EXPECT_LT(At(ball).y, 7.6f);
}

TEST(JointTest, EffectorsPushCarryAndLetThrough) {
    auto* floor = GameObject::Create("belt")->Add<BoxCollider2D>();
    floor->SetSize({40, 1});
    floor->SetUsedByEffector(true);
    auto* belt = floor->gameObject->Add<SurfaceEffector2D>();
    belt->speed = 2;
    auto* parcel = MakeBody({-5, 0.76f});
    Frame::Advance(60);
    EXPECT_NEAR(parcel->Velocity().x, 2, 0.1f);

    auto* wind = GameObject::Create("wind")->Add<BoxCollider2D>();
    wind->transform->SetPosition({30, 0, 0});
    wind->SetSize({4, 20});
    wind->SetTrigger(true);
    wind->SetUsedByEffector(true);
    auto* area = wind->gameObject->Add<AreaEffector2D>();
    area->forceAngle = 90;
    area->forceMagnitude = 20;
    area->drag = 2;
    auto* leaf = MakeBody({30, -5});
    auto* stone = MakeBody({30, 5});
    stone->gameObject->SetLayer(3);
    // The mask has one bit for each layer, so 1 means layer 0. The stone on layer 3 falls through
    // the wind as if it weren't there.
    area->colliderMask = {1};
    Frame::Advance(15);
    EXPECT_GT(At(leaf).y, -5);
    EXPECT_LT(At(stone).y, 4);

    auto* shelf = GameObject::Create("shelf")->Add<BoxCollider2D>();
    shelf->transform->SetPosition({60, 0, 0});
    shelf->SetSize({6, 0.2f});
    shelf->SetUsedByEffector(true);
    shelf->gameObject->Add<PlatformEffector2D>();
    auto* below = MakeBody({59, -1});
    auto* above = MakeBody({61, 1});
    below->SetVelocity({0, 9});
    Frame::Advance(8);
    EXPECT_GT(At(below).y, 0.4f) << "it comes through from below";
    Frame::Advance(90);
    // The top of the shelf is at 0.1 and half a box is 0.25, so a box rests at about 0.35.
    EXPECT_NEAR(At(below).y, 0.36f, 0.02f) << "and rests on top, like what fell there";
    EXPECT_NEAR(At(above).y, 0.36f, 0.02f);
}

}  // namespace
