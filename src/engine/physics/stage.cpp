/*
 * Decides which actors have a body in the Box2D world, steps that world and carries the results
 * back to the objects. Step is the main path: Sync applies noted changes, FillStage brings in the
 * waiting actors and their neighbours, forces are added, the library steps, MoveObjects copies the
 * new places back, then joints break and listeners hear of touches. PutAt and WakeUp queue an
 * actor in enteringActors and request a step; without a request, Step ends after Sync. Library
 * bodies point back to their Actor and fixtures to their Piece, so neither may change its address
 * meanwhile.
 */
#include "engine/physics/effectors.h"
#include "engine/physics/world.h"
#include "engine/scene/frame.h"

namespace {

std::unique_ptr<b2World> stage;
b2Body* ground = nullptr;
// An actor that is destroyed while it waits leaves a null here.
std::vector<Actor*> enteringActors;  // to enter with the next step
bool nextStepHasWork = false;
bool hasNewActorsOnStage = false;
bool hasSleepersOnStage = false;  // they may leave
int steps = 0;
// Starts above an actor's lastRollCall of 0, so a new actor never seems to have answered already.
int rollCall = 1;  // actors that don't answer the latest one leave

Actor* ActorOf(b2Body* body) { return reinterpret_cast<Actor*>(body->GetUserData().pointer); }

// The next body is read before the visit, so visit may take its own actor off stage. The library
// puts new bodies at the head of its list, so those created during a pass aren't visited in it.
// Bodies without an actor, like the ground, are skipped.
template <class F>
void EachOnStage(F visit) {
    for (b2Body *body = PhysicsWorld::Stage().GetBodyList(), *next; body; body = next) {
        next = body->GetNext();
        if (Actor* actor = ActorOf(body)) visit(*actor);
    }
}

b2AABB BoxOf(const Hull& hull, const b2Transform& place) {
    // Begins inside out, so that the first point sets both bounds. A hull of one point with radius
    // 0.5 that lands at (2, 3) gives the box from (1.5, 2.5) to (2.5, 3.5).
    b2AABB box{{b2_maxFloat, b2_maxFloat}, {-b2_maxFloat, -b2_maxFloat}};
    for (int i = 0; i < hull.count; ++i) {
        b2Vec2 p = b2Mul(place, ToLibrary(hull.points[i]));
        box.lowerBound = b2Min(box.lowerBound, p);
        box.upperBound = b2Max(box.upperBound, p);
    }
    b2Vec2 border(hull.radius, hull.radius);
    return {box.lowerBound - border, box.upperBound + border};
}

// Its lower bound lies above its upper one, so it contains no proper box, and the next
// CallNeighbours has to search.
const b2AABB kNowhere{{1, 1}, {-1, -1}};
b2AABB Grown(b2AABB box, float margin) {
    b2Vec2 border(margin, margin);
    return {box.lowerBound - border, box.upperBound + border};
}

}  // namespace

// ---- actors

Actor::~Actor() {
    ReleaseAll();
    if (isWaiting) *std::find(enteringActors.rbegin(), enteringActors.rend(), this) = nullptr;
}

void Actor::ReleaseAll() {
    while (!joints.empty()) joints.back()->ReleaseBodies();
    // LeaveWorld must take the collider off this list, as ReleaseBodies does with joints above, or
    // the loop wouldn't end.
    while (!colliders.empty()) {
        auto* collider = colliders.back();
        collider->state->LeaveWorld(*collider);
    }
    LeaveStage();
}

void Actor::PutAt(Vector2 position, float newAngle) {
    place.Set(ToLibrary(position), newAngle);
    // Kept beside place, which holds only sine and cosine and so forgets full turns.
    angle = newAngle;
    if (body && body->FreezesPosition()) LeaveStage();  // it enters again, to be held at its new place
    if (onStage) onStage->SetTransform(place.p, angle);
    UpdateBoxes();
    // Uses the touches from before the move: what rested on this actor may have lost its support.
    WakeTouching();
    WakeUp();
}

void Actor::UpdateBoxes() {
    // Starts as a point, so an actor without pieces still has a valid area.
    coveredArea = {place.p, place.p};
    for (auto* collider : colliders) {
        for (auto& piece : collider->state->pieces) {
            b2AABB box = BoxOf(piece.hull, place);
            if (piece.numberInTree < 0)
                piece.numberInTree = PhysicsWorld::Tree().CreateProxy(box, &piece);
            else
                PhysicsWorld::Tree().MoveProxy(piece.numberInTree, box, {0, 0});
            coveredArea.Combine(box);
        }
    }
}

void Actor::WakeUp() {
    // A fixed actor never counts as awake, but it is queued below all the same, so that what is
    // near its new place gets checked.
    isAwake = !isFixed;
    stillSteps = 0;
    if (onStage) {
        onStage->SetAwake(true);
        // It may have been moved under sleeping things. The step without time finds what it
        // touches now.
        if (isFixed) hasNewActorsOnStage = true;
    }
    if (!isWaiting) enteringActors.push_back(this);
    isWaiting = true;
    PhysicsWorld::RequestStep();
}

void Actor::WakeTouching() {
    for (auto* collider : colliders) {
        for (auto& touch : collider->state->touches) {
            Actor* partner = touch->OtherThan(collider)->state->actor;
            // Triggers hold nothing up, so what touches one can sleep on.
            if (touch->isAnnounced && !touch->isAnnouncedAsTrigger && partner && !partner->isFixed) partner->WakeUp();
        }
    }
}

void Actor::Refilter() {
    if (!onStage) return;
    // The library only marks the contacts here and asks the filter again in its next step, hence
    // the request below.
    for (auto* fixture = onStage->GetFixtureList(); fixture; fixture = fixture->GetNext()) fixture->Refilter();
    PhysicsWorld::RequestStep();
}

void Actor::EnterStage() {
    if (onStage && lastRollCall == rollCall) return;  // like most neighbours, which are asked in each step
    // A list of work instead of recursion. For a box on a second box on the floor, the first adds
    // the second, which adds the floor. The floor is fixed and adds nothing that rests on it, so
    // one box doesn't bring in all that stands on the same floor.
    std::vector<Actor*> coming{this};
    std::vector<Joint2D*> ties;
    while (!coming.empty()) {
        Actor* actor = coming.back();
        coming.pop_back();
        if ((actor->onStage && actor->lastRollCall == rollCall) || !actor->IsInPhysicsWorld()) continue;
        // Marked before its partners are looked at, so two actors that touch each other don't call
        // one another forever.
        actor->lastRollCall = rollCall;
        bool isNew = !actor->onStage;
        if (isNew) actor->CreateOnStage();
        for (auto* collider : actor->colliders) {
            for (auto& touch : collider->state->touches) {
                Actor* partner = touch->OtherThan(collider)->state->actor;
                if (!touch->isAnnounced || !partner) continue;
                if (!actor->isFixed && !touch->isAnnouncedAsTrigger)
                    coming.push_back(partner);  // it may rest on that one
                // The touch stayed announced while this actor was away, so whether it still holds
                // must be checked.
                if (isNew && partner->onStage) Contacts::Get().ReviewLater(touch);
            }
        }
        for (auto* joint : actor->joints) {
            if (Actor* partner = joint->OtherEnd(actor)) coming.push_back(partner);
            ties.push_back(joint);
        }
    }
    // Joints come last, because the library needs both bodies to make one. A joint may be listed
    // twice or be on stage already, so its EnterStage must bear repeated calls.
    for (auto* joint : ties) joint->EnterStage();
}

void Actor::LeaveStage() {
    if (!onStage) return;
    // DestroyBody would delete the library's joints along with the body, so they are taken off
    // first.
    for (auto* joint : joints) joint->LeaveStage();
    // CreateOnStage gives both speeds back when the actor returns.
    velocityOffStage = onStage->GetLinearVelocity();
    spinOffStage = onStage->GetAngularVelocity();
    // DestroyBody reports the end of the contacts before it returns, so the flag must be up during
    // the call.
    Contacts::Get().isActorLeaving = true;
    stage->DestroyBody(onStage);
    onStage = nullptr;
    Contacts::Get().isActorLeaving = false;
    calledArea = kNowhere;
}

void Actor::CallNeighbours() {
    constexpr float kNear = 0.25f, kFarther = 0.75f;
    // Stretches the searched area to where the next step will take it, so fast things call ahead.
    b2Vec2 nextMove = onStage ? Time::kStep * onStage->GetLinearVelocity() : b2Vec2(0, 0);
    b2AABB reach = coveredArea;
    reach.Combine({coveredArea.lowerBound + nextMove, coveredArea.upperBound + nextMove});
    // The two margins save searches. A resting box from x = 0 to 1 calls everything from -0.75 to
    // 1.75. Moved to 0.6, it needs 0.35 to 1.85, which sticks out, so it searches again; up to a
    // shift of 0.5 it needn't.
    if (calledArea.Contains(Grown(reach, kNear))) return;
    calledArea = Grown(reach, kFarther);

    struct {
        bool QueryCallback(int proxy) {
            Actor* neighbour = static_cast<Piece*>(PhysicsWorld::Tree().GetUserData(proxy))->actor;
            // Two fixed actors have nothing to do with each other, so a pair needs one that isn't.
            if (!neighbour->isFixed || !self.isFixed) neighbours.push_back(neighbour);
            return true;
        }

        Actor& self;
        std::vector<Actor*> neighbours;
    } query{*this, {}};
    PhysicsWorld::Tree().Query(&query, calledArea);
    for (auto* neighbour : query.neighbours) neighbour->EnterStage();
    // A fixed actor comes on stage only when something that isn't fixed is near.
    if (isFixed && !query.neighbours.empty()) EnterStage();
}

// Adds a piece to the library's body.
static void AddFixture(b2Body& body, Piece& piece) {
    // Keeps resting shapes with corners 0.01 units apart. If they were nearer, the library would expect them to pass
    // through each other, and never let them sleep.
    constexpr float kSkin = 1.5f * b2_linearSlop;
    auto& hull = piece.hull;
    b2CircleShape circle;
    b2PolygonShape polygon;
    circle.m_p = ToLibrary(hull.points[0]);
    circle.m_radius = hull.radius;
    polygon.m_radius = hull.radius + kSkin;
    polygon.m_count = hull.count;
    for (int i = 0; i < hull.count; ++i) {  // the library's own function refuses lines and small shapes
        // The last corner joins up with the first. The corners run counterclockwise, so (edge.y,
        // -edge.x) points outwards: the bottom edge (2, 0) gives (0, -1). A line of two points
        // gets one normal to each side.
        Vector2 edge = hull.points[i + 1 < hull.count ? i + 1 : 0] - hull.points[i];
        polygon.m_vertices[i] = ToLibrary(hull.points[i]);
        polygon.m_normals[i] = ToLibrary(Vector2(edge.y, -edge.x) / edge.Length());
        polygon.m_centroid += (1.f / hull.count) * polygon.m_vertices[i];
    }
    Collider2D& collider = *piece.collider;
    PhysicsMaterial2D* material = collider.GetMaterial();
    // The collider's own material wins, then the body's, then the defaults below.
    if (!material && collider.state->body) material = collider.state->body->GetMaterial();
    b2FixtureDef fixture;
    fixture.shape = hull.count == 1 ? static_cast<b2Shape*>(&circle) : &polygon;
    fixture.friction = material ? material->friction : 0.4f;
    fixture.restitution = material ? material->bounciness : 0;
    fixture.isSensor = collider.IsTrigger();
    fixture.userData.pointer = reinterpret_cast<uintptr_t>(&piece);
    // The library copies the shape, so the local ones may go.
    body.CreateFixture(&fixture);
}

void Actor::CreateOnStage() {
    b2BodyDef def;
    def.position = place.p;
    def.angle = angle;
    def.linearVelocity = velocityOffStage;
    def.angularVelocity = spinOffStage;
    def.userData.pointer = reinterpret_cast<uintptr_t>(this);
    // Without a body the actor is a single collider. EnterStage has checked through
    // IsInPhysicsWorld that there is one, so colliders[0] exists.
    if (body)
        body->FillBodyDef(def);
    else
        def.type = colliders[0]->IsTrigger() ? b2_dynamicBody : b2_staticBody;
    onStage = PhysicsWorld::Stage().CreateBody(&def);
    for (auto* collider : colliders) {
        for (auto& piece : collider->state->pieces) AddFixture(*onStage, piece);
    }
    // The fixtures have no density, so a dynamic body gets its weight here, once they are all
    // added.
    if (body && body->BodyType() == RigidbodyType2D::Dynamic) {
        b2MassData weight = body->ComputeMassData();
        onStage->SetMassData(&weight);
        body->HoldFrozen();
    }
    hasNewActorsOnStage = true;
}

void Actor::ApplyForces() {
    // The test for zero matters: even an empty force would wake a sleeping body, and this runs for
    // every actor on stage.
    if (forceForNextStep != b2Vec2_zero) onStage->ApplyForceToCenter(forceForNextStep, kWakesBody);
    if (torqueForNextStep != 0) onStage->ApplyTorque(torqueForNextStep, kWakesBody);
    forceForNextStep = {0, 0};
    torqueForNextStep = 0;
    // isAwake must be tested before the body is used, because the actor of a fixed collider has
    // none.
    if (!Effector2D::activeCount || !isAwake || body->BodyType() != RigidbodyType2D::Dynamic) return;
    for (auto* collider : colliders) {
        for (auto& touch : collider->state->touches) {
            if (!touch->isAnnounced) continue;
            auto* touched = touch->OtherThan(collider);
            if (auto* effector = Effector2D::Of(touched, collider)) effector->Push(touched, collider);
        }
    }
}

void Actor::EndWaiting() {
    isWaiting = false;
    // StepWithoutTime then puts the library's body to sleep too, since it follows isAwake.
    if (body && body->TakeStartAsleep()) isAwake = false;
}

void Actor::MoveObject() { body->MoveObject(); }

void Actor::BreakJoints() {
    // A copy, because ReleaseBodies changes the list.
    auto presentJoints = joints;
    for (auto* joint : presentJoints) {
        if (!joint->Breaks()) continue;
        joint->ReleaseBodies();
        Destroy(joint);
    }
}

// ---- steps

namespace {

// Brings the actor on stage with all that it touched, to find out whether they still touch.
void EnterWithTouched(Actor& actor) {
    // A fixed actor is needed only if something touched it. Otherwise CallNeighbours decides.
    bool isNeeded = !actor.isFixed;
    for (auto* collider : actor.colliders) {
        for (auto& touch : collider->state->touches) {
            if (Actor* partner = touch->OtherThan(collider)->state->actor; partner && touch->isAnnounced) {
                partner->EnterStage();
                isNeeded = true;
            }
        }
    }
    if (isNeeded) actor.EnterStage();
    // Forces a new search even if it hasn't moved, because its neighbours must answer the latest
    // roll call too.
    actor.calledArea = kNowhere;
    actor.CallNeighbours();
}

// Calls all actors again that are still needed on stage. The others leave.
void TidyUp() {
    // From here on everything on stage counts as absent until EnterStage reaches it again.
    ++rollCall;
    EachOnStage([](Actor& actor) {
        if (actor.isAwake) EnterWithTouched(actor);
    });
    // A separate pass, since an actor visited late may still need one visited early.
    EachOnStage([](Actor& actor) {
        if (actor.lastRollCall != rollCall) actor.LeaveStage();
    });
}

// New actors don't know yet what they touch and rest on. The library finds it out in a step in which no time passes.
// Then the actors that slept before sleep again.
void StepWithoutTime() {
    EachOnStage([](Actor& actor) {
        // The library skips contacts between bodies that are both asleep, so all must be awake for
        // this step.
        if (!actor.onStage->IsAwake()) actor.onStage->SetAwake(true);
    });
    stage->Step(0, 0, 0);
    EachOnStage([](Actor& actor) {
        if (!actor.isAwake) actor.onStage->SetAwake(false);
    });
}

void FillStage() {
    constexpr int kStepsBetweenTidyUps = 64;  // when no actor has fallen asleep
    // The count goes up only when there are no sleepers, because || stops at the first true.
    bool isTimeToTidy = hasSleepersOnStage || ++steps % kStepsBetweenTidyUps == 0;
    hasSleepersOnStage = false;
    if (isTimeToTidy) TidyUp();
    // The list is emptied first, so actors woken during the loop are queued for the next step and
    // don't disturb this one.
    for (auto* actor : std::exchange(enteringActors, {})) {
        if (!actor) continue;
        actor->EndWaiting();
        EnterWithTouched(*actor);
    }
    EachOnStage([](Actor& actor) {
        if (actor.isAwake) actor.CallNeighbours();
    });
    if (hasNewActorsOnStage) {
        hasNewActorsOnStage = false;
        StepWithoutTime();
    }
}

constexpr int kStillStepsBeforeSleep = 4;  // what is moved in every frame stays awake

// What lies still since code put it there may sleep soon: when the town begins, that is nearly everything. What has
// moved by itself may be about to roll on.
void SleepIfStill(Actor& actor) {
    if (actor.isFixed) return;
    b2Body& body = *actor.onStage;
    // place still holds the position from before the step, because MoveObject runs later.
    bool isStill = body.GetLinearVelocity() == b2Vec2_zero && body.GetAngularVelocity() == 0 &&
                   body.GetPosition() == actor.place.p;
    // Raised to 4 here, the count becomes 5 below and passes the only value that matches, so just
    // the library can let it sleep until WakeUp sets 0. One that stays still counts 1, 2, 3, 4 and
    // sleeps after its fourth step.
    if (!isStill) actor.stillSteps = kStillStepsBeforeSleep;
    if (++actor.stillSteps == kStillStepsBeforeSleep && body.IsSleepingAllowed()) body.SetAwake(false);
}

// Moves the objects to their bodies' new places, and returns the actors that are awake.
std::vector<Actor*> MoveObjects() {
    std::vector<std::pair<int, Actor*>> moved;
    EachOnStage([&](Actor& actor) {
        // Comes before IsAwake is read, so that falling asleep shows in this same step.
        SleepIfStill(actor);
        bool wasAwake = actor.isAwake;
        actor.isAwake = actor.onStage->IsAwake() && !actor.isFixed;
        if (wasAwake && !actor.isAwake) hasSleepersOnStage = true;
        if (actor.isAwake && !wasAwake) {
            actor.WakeUp();  // something touches it: with the next step it calls its neighbours
            actor.stillSteps = kStillStepsBeforeSleep;  // it sleeps together with that, or else neither could
        }
        // One that has just fallen asleep is moved once more, to its final place.
        if (actor.isAwake || wasAwake) moved.push_back({actor.body->transform->Depth(), &actor});
    });
    // A body below another body's object moves on its own. So it must be placed after that one.
    auto isHigher = [](auto& a, auto& b) { return a.first < b.first; };
    if (!std::is_sorted(moved.begin(), moved.end(), isHigher)) std::stable_sort(moved.begin(), moved.end(), isHigher);
    std::vector<Actor*> awakeActors;
    for (auto& [_, actor] : moved) {
        actor->MoveObject();
        if (actor->isAwake) awakeActors.push_back(actor);
    }
    return awakeActors;
}

void Step() {
    PhysicsWorld::Sync();
    if (!nextStepHasWork) return;
    // Cleared before the work, so that requests made during this step count for the next.
    nextStepHasWork = false;
    FillStage();
    EachOnStage([](Actor& actor) { actor.ApplyForces(); });
    PhysicsWorld::Stage().SetGravity(ToLibrary(Physics2D::gravity));
    // 8 rounds of solving for speeds and 3 for positions.
    stage->Step(Time::kStep, 8, 3);
    auto awakeActors = MoveObjects();
    // Sleepers get one more step, in which TidyUp can send them off.
    if (!awakeActors.empty() || hasSleepersOnStage) nextStepHasWork = true;
    for (auto* actor : awakeActors) actor->BreakJoints();
    Contacts::Get().TellListeners(awakeActors);
}
const AtFrame physics(Frame::MoveBodies, Step);

void Reset() {
    Contacts::Get().Clear();
    stage = nullptr;
    // The ground belonged to the stage and went with it.
    ground = nullptr;
    nextStepHasWork = hasNewActorsOnStage = hasSleepersOnStage = false;
    steps = 0;
    Physics2D::gravity = Physics2D::kGravity;
}
const AtReset resetting(Reset);

}  // namespace

b2World& PhysicsWorld::Stage() {
    if (!stage) {
        // Gravity is zero only at first; Step sets the current value each time.
        stage = std::make_unique<b2World>(b2Vec2(0, 0));
        stage->SetContactListener(&Contacts::Get());
        stage->SetContactFilter(&Contacts::Get());
    }
    return *stage;
}

b2Body* PhysicsWorld::Ground() {
    if (!ground) {
        b2BodyDef still;
        // A default definition is a static body with no user data, so EachOnStage passes over it.
        ground = Stage().CreateBody(&still);
    }
    return ground;
}

void PhysicsWorld::RequestStep() { nextStepHasWork = true; }
