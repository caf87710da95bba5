/*
 * Times Box2D scenes through the engine and reports ratios rather than bare times. AwakeSprites
 * and PointQuery do the same work twice in each iteration, once through the engine and once on a
 * plain b2World, and sum both halves with Seconds. RestingTown instead compares a scene with
 * another that is ten times as large. The time that the benchmark library prints covers both
 * halves, or even the building of the scenes, so the counters are the results to read. The
 * engine's world is shared, so each scene begins with Frame::Reset.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <random>

#include "engine/physics/world.h"
#include "engine/scene/frame.h"

// Compares the cost of the town's physics with that of the library alone, for the very same bodies. Also measures what
// resting things cost.

namespace {

double Seconds(auto&& run) {
    auto start = std::chrono::steady_clock::now();
    run();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

template <class T>
T* Make(Vector2 place) {
    auto* object = GameObject::Create("thing");
    object->transform->SetPosition(place);
    return object->Add<T>();
}

// Hears every touch of its object, as draggable things do.
class Listener : public Component, public IContacts {
    COMPONENT(Listener, Component)
    size_t points = 0;
    void OnCollisionStay2D(const Collision2D& collision) override { points += collision.points.size(); }
};
DESCRIBE(Listener);

// Copies the town's bodies into a world that belongs to the library alone.
std::unique_ptr<b2World> CopyOfWorld() {
    auto world = std::make_unique<b2World>(ToLibrary(Physics2D::gravity));
    for (b2Body* body = PhysicsWorld::Stage().GetBodyList(); body; body = body->GetNext()) {
        b2BodyDef def;
        def.type = body->GetType();
        def.position = body->GetPosition();
        def.angle = body->GetAngle();
        def.linearVelocity = body->GetLinearVelocity();
        def.angularVelocity = body->GetAngularVelocity();
        // New bodies may sleep by default. Without this line the copies would doze off while the
        // engine's bodies stay awake, and the library would look too cheap.
        def.allowSleep = body->IsSleepingAllowed();
        def.gravityScale = body->GetGravityScale();
        b2Body* copy = world->CreateBody(&def);
        for (b2Fixture* fixture = body->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
            b2FixtureDef shape;
            // CreateFixture clones the shape, so the pointer into the other world is needed only
            // during the call. What isn't set here, such as density and restitution, keeps the
            // library's default.
            shape.shape = fixture->GetShape();
            shape.friction = fixture->GetFriction();
            copy->CreateFixture(&shape);
        }
        // The copied fixtures have density 0 and add no mass, so mass, centre and inertia come
        // from the original. For bodies that aren't dynamic, SetMassData does nothing.
        b2MassData mass;
        body->GetMassData(&mass);
        copy->SetMassData(&mass);
    }
    return world;
}

void AwakeSprites(benchmark::State& state) {
    Frame::Reset();
    // The inner faces of the walls are at x = -15.5 and 15.5, and the top of the floor is at y =
    // 0, so nothing can roll away.
    for (float x : {-16.f, 16.f}) Make<BoxCollider2D>({x, 50})->SetSize({1, 100});
    Make<BoxCollider2D>({0, -0.5f})->SetSize({40, 1});
    for (int i = 0; i < 1000; ++i) {
        // 40 columns and 25 rows, 0.75 apart, so things of size 0.5 start without touching: number
        // 41 is in column 1 of row 1, at (-13.85, 1.25). Even columns hold boxes, odd ones
        // circles.
        auto* body = Make<Rigidbody2D>({i % 40 * 0.75f - 14.6f, i / 40 * 0.75f + 0.5f});
        if (i % 2)
            body->gameObject->Add<CircleCollider2D>()->SetRadius(0.25f);
        else
            body->gameObject->Add<BoxCollider2D>()->SetSize({0.5f, 0.5f});
        body->SetSleepAllowed(false);
        if (state.range(0)) body->gameObject->Add<Listener>();
    }
    // The pile falls first; the copy then starts from the same places and speeds.
    Frame::Advance(60);
    auto library = CopyOfWorld();
    double ours = 0, theirs = 0;
    for (auto _ : state) {
        ours += Seconds([] { Frame::Advance(); });
        // Two steps stand against one frame. The ratio is fair only while a frame makes two steps
        // of this length with as many iterations.
        theirs += Seconds([&] {
            for (int step = 0; step < 2; ++step) library->Step(Time::kStep, 8, 3);
        });
    }
    state.counters["ms"] = ours * 1000 / state.iterations();
    state.counters["times the library"] = ours / theirs;
    Frame::Reset();
}
BENCHMARK(AwakeSprites)->ArgName("listening")->Arg(0)->Arg(1)->Iterations(300)->Unit(benchmark::kMillisecond);

void PointQuery(benchmark::State& state) {
    Frame::Reset();
    b2World library({0, 0});
    b2PolygonShape box;
    // SetAsBox takes half the sides, so this box is 1 by 1 and has to match a new BoxCollider2D.
    // At 0.8 apart the boxes overlap, and a point can be in up to four.
    box.SetAsBox(0.5f, 0.5f);
    for (int i = 0; i < 10000; ++i) {
        Vector2 place(i % 100 * 0.8f, i / 100 * 0.8f);
        Make<BoxCollider2D>(place);
        b2BodyDef def;
        def.position = ToLibrary(place);
        library.CreateBody(&def)->CreateFixture(&box, 0);
    }
    Frame::Advance();
    // The default seed gives the same points in each run.
    std::minstd_rand random;
    std::uniform_real_distribution<float> place(0, 80);
    double ours = 0, theirs = 0;
    size_t ourHits = 0, theirHits = 0;
    for (auto _ : state) {
        std::array<Vector2, 1000> points;
        for (auto& p : points) p = {place(random), place(random)};
        ours += Seconds([&] {
            for (Vector2 p : points) ourHits += Physics2D::OverlapPointAll(p).size();
        });
        theirs += Seconds([&] {
            for (Vector2 p : points) {
                struct : b2QueryCallback {
                    bool ReportFixture(b2Fixture* fixture) override {
                        // The query goes by bounding boxes with a margin, so the exact test is
                        // needed. Returning true continues the search; false would end it at the
                        // first fixture.
                        if (fixture->TestPoint(point)) found.push_back(fixture);
                        return true;
                    }

                    b2Vec2 point;
                    std::vector<b2Fixture*> found;
                } query;
                query.point = ToLibrary(p);
                library.QueryAABB(&query, {query.point, query.point});
                theirHits += query.found.size();
            }
        });
    }
    if (ourHits != theirHits) state.SkipWithError("the two don't find the same");
    // An iteration asks for 1,000 points, hence 1e6 and not 1e9: 0.3 s in 300 iterations are 1,000
    // ns a point.
    state.counters["ns"] = ours * 1e6 / state.iterations();
    state.counters["times the library"] = ours / theirs;
    Frame::Reset();
}
BENCHMARK(PointQuery)->Iterations(300)->Unit(benchmark::kMillisecond);

// Seconds that a frame takes with many resting things, and perhaps one more that moves.
double RestingScene(int count, bool hasMover) {
    Frame::Reset();
    Make<BoxCollider2D>({0, -0.5f})->SetSize({100000, 1});
    for (int i = 0; i < count; ++i) {
        // Each box starts 0.01 above the floor and 0.3 from its neighbour, so it settles at once
        // and touches only the floor.
        auto* body = Make<Rigidbody2D>({i * 0.8f, 0.26f});
        body->gameObject->Add<BoxCollider2D>()->SetSize({0.5f, 0.5f});
    }
    // The mover exists in both cases, so the scenes differ only in whether it turns. It is
    // kinematic and hangs far from the boxes, so it wakes none of them by touch.
    auto* mover = Make<Rigidbody2D>({-10, 5});
    mover->SetKinematic(true);
    mover->gameObject->Add<BoxCollider2D>();
    Frame::Advance(60);
    if (hasMover) mover->SetAngularVelocity(90);
    return Seconds([] { Frame::Advance(1000); }) / 1000;
}

void RestingTown(benchmark::State& state) {
    double few = 0, many = 0;
    for (auto _ : state) {
        few += RestingScene(1000, state.range(0));
        many += RestingScene(10000, state.range(0));
    }
    state.counters["us"] = many * 1e6 / state.iterations();
    // 1 means that resting things cost nothing more when there are ten times as many; 10 means
    // that the cost grows with their number.
    state.counters["times a tenth of it"] = many / few;
    Frame::Reset();
}
BENCHMARK(RestingTown)->ArgName("moving")->Arg(0)->Arg(1)->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
