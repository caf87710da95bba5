#include "engine/physics/effectors.h"
#include "engine/physics/world.h"
#include "engine/scene/frame.h"

namespace {

std::unique_ptr<b2World> stage;
b2Body* ground = nullptr;
std::vector<Actor*> waiting;                               // to enter with the next step
bool disturbed = false, changed = false, crowded = false;  // work to do; new actors on stage; sleeping ones on it
int steps = 0, rollCall = 1;                               // actors that don't answer the latest roll call leave

Actor* On(b2Body* body) { return reinterpret_cast<Actor*>(body->GetUserData().pointer); }

template <class F>
void EachOnStage(F visit) {
    for (b2Body *body = PhysicsWorld::Stage().GetBodyList(), *next; body; body = next) {
        next = body->GetNext();
        if (Actor* actor = On(body)) visit(*actor);
    }
}

b2AABB BoxOf(const Hull& hull, const b2Transform& place) {
    b2AABB box{{b2_maxFloat, b2_maxFloat}, {-b2_maxFloat, -b2_maxFloat}};
    for (int i = 0; i < hull.count; ++i) {
        b2Vec2 p = b2Mul(place, ToLibrary(hull.points[i]));
        box.lowerBound = b2Min(box.lowerBound, p);
        box.upperBound = b2Max(box.upperBound, p);
    }
    b2Vec2 border(hull.radius, hull.radius);
    return {box.lowerBound - border, box.upperBound + border};
}

const b2AABB kNowhere{{1, 1}, {-1, -1}};
b2AABB Grown(b2AABB box, float by) { return {box.lowerBound - b2Vec2(by, by), box.upperBound + b2Vec2(by, by)}; }

}  // namespace

// ---------------------------------------------------------------------------------------------------------- actors

Actor::~Actor() {
    Disband();
    if (isWaiting) *std::find(waiting.rbegin(), waiting.rend(), this) = nullptr;
}

void Actor::Disband() {
    while (!joints.empty()) joints.back()->LetGo();
    while (!colliders.empty()) {
        auto* collider = colliders.back();
        collider->form->Drop(*collider);
    }
    Leave();
}

void Actor::PutAt(Vector2 position, float to) {
    place.Set(ToLibrary(position), to);
    angle = to;
    if (body && body->FreezesPosition()) Leave();  // it enters again, to be held at its new place
    if (onStage) onStage->SetTransform(place.p, angle);
    Spread();
    Release();
    Rouse();
}

void Actor::Spread() {
    area = {place.p, place.p};
    for (auto* collider : colliders) {
        for (auto& piece : collider->form->pieces) {
            b2AABB box = BoxOf(piece.hull, place);
            if (piece.proxy < 0)
                piece.proxy = PhysicsWorld::Tree().CreateProxy(box, &piece);
            else
                PhysicsWorld::Tree().MoveProxy(piece.proxy, box, {0, 0});
            area.Combine(box);
        }
    }
}

void Actor::Rouse() {
    awake = !isFixed;
    still = 0;
    if (onStage) {
        onStage->SetAwake(true);
        changed |= isFixed;
    }
    if (!std::exchange(isWaiting, true)) waiting.push_back(this);
    PhysicsWorld::Disturb();
}

void Actor::Release() {
    for (auto* collider : colliders) {
        for (auto& touch : collider->form->touches) {
            Actor* partner = touch->Other(collider)->form->actor;
            if (touch->told && !touch->asTrigger && partner && !partner->isFixed) partner->Rouse();
        }
    }
}

void Actor::Refilter() {
    if (!onStage) return;
    for (auto* fixture = onStage->GetFixtureList(); fixture; fixture = fixture->GetNext()) fixture->Refilter();
    PhysicsWorld::Disturb();
}

void Actor::Enter() {
    std::vector<Actor*> coming{this};
    std::vector<Joint2D*> ties;
    while (!coming.empty()) {
        Actor* actor = coming.back();
        coming.pop_back();
        if ((actor->onStage && actor->answered == rollCall) || !actor->IsThere()) continue;
        actor->answered = rollCall;
        bool isNew = !actor->onStage;
        if (isNew) actor->Embody();
        for (auto* collider : actor->colliders) {
            for (auto& touch : collider->form->touches) {
                Actor* partner = touch->Other(collider)->form->actor;
                if (!touch->told || !partner) continue;
                if (!actor->isFixed && !touch->asTrigger) coming.push_back(partner);  // it may rest on that one
                if (isNew && partner->onStage) Contacts::Get().Review(touch);
            }
        }
        for (auto* joint : actor->joints) {
            if (Actor* partner = joint->Other(actor)) coming.push_back(partner);
            ties.push_back(joint);
        }
    }
    for (auto* joint : ties) joint->Tie();
}

void Actor::Leave() {
    if (!onStage) return;
    for (auto* joint : joints) joint->Untie();
    velocity = onStage->GetLinearVelocity();
    spin = onStage->GetAngularVelocity();
    Contacts::Get().isQuiet = true;
    stage->DestroyBody(std::exchange(onStage, nullptr));
    Contacts::Get().isQuiet = false;
    called = kNowhere;
}

void Actor::CallNeighbours() {
    constexpr float kNear = 0.25f, kFarther = 0.75f;
    b2Vec2 way = onStage ? Time::kStep * onStage->GetLinearVelocity() : b2Vec2(0, 0);
    b2AABB now = area;
    now.Combine({area.lowerBound + way, area.upperBound + way});
    if (called.Contains(Grown(now, kNear))) return;
    called = Grown(now, kFarther);

    struct {
        bool QueryCallback(int proxy) {
            auto& other = *static_cast<Piece*>(PhysicsWorld::Tree().GetUserData(proxy))->actor;
            if (!other.isFixed || !self.isFixed) found.push_back(&other);
            return true;
        }

        Actor& self;
        std::vector<Actor*> found;
    } query{*this, {}};
    PhysicsWorld::Tree().Query(&query, called);
    for (auto* other : query.found) other->Enter();
    if (isFixed && !query.found.empty()) Enter();
}

void Actor::Embody() {
    // Keeps resting shapes with corners 0.01 units apart. If they were nearer, the library would expect them to pass
    // through each other, and never let them sleep.
    constexpr float kSkin = 1.5f * b2_linearSlop;
    b2BodyDef def;
    def.position = place.p;
    def.angle = angle;
    def.linearVelocity = velocity;
    def.angularVelocity = spin;
    def.userData.pointer = reinterpret_cast<uintptr_t>(this);
    if (body)
        body->Define(def);
    else
        def.type = colliders[0]->IsTrigger() ? b2_dynamicBody : b2_staticBody;
    onStage = PhysicsWorld::Stage().CreateBody(&def);
    for (auto* collider : colliders) {
        for (auto& piece : collider->form->pieces) {
            auto& hull = piece.hull;
            b2CircleShape circle;
            b2PolygonShape polygon;
            circle.m_p = ToLibrary(hull.points[0]);
            circle.m_radius = hull.radius;
            polygon.m_radius = hull.radius + kSkin;
            polygon.m_count = hull.count;
            for (int i = 0; i < hull.count; ++i) {  // the library's own function refuses lines and small shapes
                Vector2 edge = hull.points[i + 1 < hull.count ? i + 1 : 0] - hull.points[i];
                polygon.m_vertices[i] = ToLibrary(hull.points[i]);
                polygon.m_normals[i] = ToLibrary(Vector2(edge.y, -edge.x) / edge.Length());
                polygon.m_centroid += (1.f / hull.count) * polygon.m_vertices[i];
            }
            PhysicsMaterial2D* material = collider->Material();
            if (!material && collider->form->body) material = collider->form->body->Material();
            b2FixtureDef fixture;
            fixture.shape = hull.count == 1 ? static_cast<b2Shape*>(&circle) : &polygon;
            fixture.friction = material ? material->friction : 0.4f;
            fixture.restitution = material ? material->bounciness : 0;
            fixture.isSensor = collider->IsTrigger();
            fixture.userData.pointer = reinterpret_cast<uintptr_t>(&piece);
            onStage->CreateFixture(&fixture);
        }
    }
    if (body && body->BodyType() == RigidbodyType2D::Dynamic) {
        b2MassData weight = body->Weight();
        onStage->SetMassData(&weight);
        body->HoldFrozen();
    }
    changed = true;
}

// ----------------------------------------------------------------------------------------------------------- steps

namespace {

// Brings the actor on stage with all that it touched, to find out whether they still touch.
void EnterWithTouched(Actor& actor) {
    bool isNeeded = !actor.isFixed;
    for (auto* collider : actor.colliders) {
        for (auto& touch : collider->form->touches) {
            if (Actor* partner = touch->Other(collider)->form->actor; partner && touch->told) {
                partner->Enter();
                isNeeded = true;
            }
        }
    }
    if (isNeeded) actor.Enter();
    actor.called = kNowhere;
    actor.CallNeighbours();
}

// Calls all actors again that are still needed on stage. The others leave.
void TidyUp() {
    ++rollCall;
    EachOnStage([](Actor& actor) {
        if (actor.awake) EnterWithTouched(actor);
    });
    EachOnStage([](Actor& actor) {
        if (actor.answered != rollCall) actor.Leave();
    });
}

// New actors don't know yet what they touch and rest on. The library finds it out in a step in which no time passes.
// Then the actors that slept before sleep again.
void Rehearse() {
    EachOnStage([](Actor& actor) {
        if (!actor.onStage->IsAwake()) actor.onStage->SetAwake(true);
    });
    stage->Step(0, 0, 0);
    EachOnStage([](Actor& actor) {
        if (!actor.awake) actor.onStage->SetAwake(false);
    });
}

void FillStage() {
    if (std::exchange(crowded, false) || ++steps % 64 == 0) TidyUp();
    for (auto* actor : std::exchange(waiting, {})) {
        if (!actor) continue;
        actor->isWaiting = false;
        if (actor->body && actor->body->StartsAsleep()) actor->awake = false;
        EnterWithTouched(*actor);
    }
    EachOnStage([](Actor& actor) {
        if (actor.awake) actor.CallNeighbours();
    });
    if (std::exchange(changed, false)) Rehearse();
}

void Push(Actor& actor) {
    if (actor.force != b2Vec2_zero) actor.onStage->ApplyForceToCenter(std::exchange(actor.force, {0, 0}), true);
    if (actor.torque != 0) actor.onStage->ApplyTorque(std::exchange(actor.torque, 0), true);
    if (!Effector2D::active || !actor.awake || actor.body->BodyType() != RigidbodyType2D::Dynamic) return;
    for (auto* collider : actor.colliders) {
        for (auto& touch : collider->form->touches) {
            if (auto* own = touch->Other(collider); touch->told)
                if (auto* effector = Effector2D::Of(own, collider)) effector->Push(own, collider);
        }
    }
}

int Depth(const Transform* transform) {
    int depth = 0;
    while ((transform = transform->Parent())) ++depth;
    return depth;
}

// A kinematic body only moves when code moves it. So it may sleep sooner than a dynamic one, which may be about to roll
// on. When the town begins, nearly all bodies are kinematic.
void RestSoon(Actor& actor) {
    constexpr int kSoon = 4;  // steps: what is moved in every frame stays awake
    b2Body& body = *actor.onStage;
    bool isStill = body.GetLinearVelocity() == b2Vec2_zero && body.GetAngularVelocity() == 0;
    if (actor.isFixed || !isStill || actor.body->BodyType() == RigidbodyType2D::Dynamic) return;
    if (++actor.still >= kSoon) body.SetAwake(false);
}

// Moves the objects to their bodies' new places, and answers the actors that are awake.
std::vector<Actor*> Follow() {
    std::vector<std::pair<int, Actor*>> moved;
    EachOnStage([&](Actor& actor) {
        RestSoon(actor);
        bool wasAwake = std::exchange(actor.awake, actor.onStage->IsAwake() && !actor.isFixed);
        crowded |= wasAwake && !actor.awake;
        if (actor.awake && !wasAwake) actor.Rouse();  // something pushed it: with the next step it calls its neighbours
        if (actor.awake || wasAwake) moved.push_back({Depth(actor.body->transform), &actor});
    });
    // A body below another body's object moves on its own. So it must be placed after that one.
    auto isHigher = [](auto& a, auto& b) { return a.first < b.first; };
    if (!std::is_sorted(moved.begin(), moved.end(), isHigher)) std::stable_sort(moved.begin(), moved.end(), isHigher);
    std::vector<Actor*> awake;
    for (auto& [_, actor] : moved) {
        actor->body->Follow();
        if (actor->awake) awake.push_back(actor);
    }
    return awake;
}

void BreakJoints(const std::vector<Actor*>& awake) {
    for (auto* actor : awake) {
        auto joints = actor->joints;
        for (auto* joint : joints) {
            if (joint->Breaks()) {
                joint->LetGo();
                Destroy(joint);
            }
        }
    }
}

void Step() {
    PhysicsWorld::Sync();
    if (!std::exchange(disturbed, false)) return;
    FillStage();
    EachOnStage(Push);
    PhysicsWorld::Stage().SetGravity(ToLibrary(Physics2D::gravity));
    stage->Step(Time::kStep, 8, 3);
    auto awake = Follow();
    disturbed |= !awake.empty() || crowded;
    BreakJoints(awake);
    Contacts::Get().Tell(awake);
}
const AtFrame physics(Frame::Physics, 0, Step);

void Reset() {
    Contacts::Get().Clear();
    stage = nullptr;
    ground = nullptr;
    disturbed = changed = crowded = false;
    steps = 0;
    Physics2D::queriesHitTriggers = Physics2D::queriesStartInColliders = true;
    Physics2D::gravity = Physics2D::kGravity;
}
const bool resets = (Frame::OnReset(Reset), true);

}  // namespace

b2World& PhysicsWorld::Stage() {
    if (!stage) {
        stage = std::make_unique<b2World>(b2Vec2(0, 0));
        stage->SetContactListener(&Contacts::Get());
        stage->SetContactFilter(&Contacts::Get());
    }
    return *stage;
}

b2Body* PhysicsWorld::Ground() {
    if (!ground) {
        b2BodyDef still;
        ground = Stage().CreateBody(&still);
    }
    return ground;
}

void PhysicsWorld::Disturb() { disturbed = true; }
