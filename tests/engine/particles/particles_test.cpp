/*
 * Runs particle systems built from JSON for a set number of frames, then checks the number, place,
 * size and colour of their particles. The expected values follow from simple motion at 30 frames
 * per second: 30 frames are one second of a particle's life. Most tests look at the list of
 * particles itself, and one also draws them. Later tests join systems so that a particle of one
 * starts particles of another, and check that such chains stay within their limits.
 */
#include "engine/draw/drawing.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/content.h"

namespace {

struct ParticlesTest : DrawTest {
    static Ref<ParticleSystem> Build(const char* fields) {
        return Content::Build(R"({"name": "effect", "ParticleSystem": )" + std::string(fields) + "}")
            ->Get<ParticleSystem>();
    }
};

TEST_F(ParticlesTest, FlowAndBursts) {
    auto flow = Build(R"({"rate": 12, "startLifetime": 1})");
    Frame::Advance(30);
    // 12 per second for one second, and the oldest hasn't ended yet. From then on, births and
    // deaths balance.
    EXPECT_EQ(flow->Particles().size(), 12u);
    Frame::Advance(60);
    EXPECT_NEAR(flow->Particles().size(), 12, 1) << "as many end as begin";
    // Without emission the system still plays, as its particles live on. One frame more than their
    // lifetime of 30 frames empties it.
    flow->emission = false;
    EXPECT_FALSE(flow->IsEmitting());
    EXPECT_TRUE(flow->IsPlaying());
    Frame::Advance(31);
    EXPECT_EQ(flow->Particles().size(), 0u);

    auto rounds = Build(R"({"duration": 0.5, "bursts": [3, [0.25, 1]], "startLifetime": 60, "maxParticles": 10})");
    // The frames add up to 1, 9, 16, 24 and 54. Each round of 0.5 seconds gives 3 at its start and
    // 1 after 0.25, so the counts are 3, 4, 7 and 8. The third round would make 11, but the limit
    // is 10.
    for (auto [frames, count] : {std::pair{1, 3}, {8, 4}, {7, 7}, {8, 8}, {30, 10}}) {
        Frame::Advance(frames);
        EXPECT_EQ(rounds->Particles().size(), size_t(count));
    }
}

TEST_F(ParticlesTest, TellsTrulyWhetherItPlays) {
    auto burst = Build(R"({"playOnAwake": false, "loop": false, "bursts": [5], "startLifetime": 0.5})");
    EXPECT_FALSE(burst->IsPlaying());
    burst->Play();
    EXPECT_TRUE(burst->IsPlaying());
    Frame::Advance(2);
    EXPECT_TRUE(burst->IsPlaying());
    // The only burst is spent, but its particles still fly, so the system plays without emitting.
    EXPECT_FALSE(burst->IsEmitting());
    burst->Play();
    Frame::Advance();
    EXPECT_EQ(burst->Particles().size(), 10u) << "a second tap isn't lost";
    // The particles live for 15 frames, so by now the second burst has ended too.
    Frame::Advance(16);
    EXPECT_FALSE(burst->IsPlaying()) << "all have ended";
    // Particles sent out by hand count as playing, too, until Stop is called.
    burst->Emit(3);
    EXPECT_TRUE(burst->IsPlaying());
    burst->Stop();
    EXPECT_FALSE(burst->IsPlaying()) << "though they fly on";
    EXPECT_EQ(burst->Particles().size(), 3u);

    // A root without particles of its own starts and stops the systems below it.
    auto* family = Content::Build(R"({"name": "fire", "ParticleSystem": {"playOnAwake": false}, "children": [
        {"name": "smoke", "ParticleSystem": {"playOnAwake": false, "rate": 30, "startSpeed": 3}}]})");
    auto root = family->Get<ParticleSystem>();
    auto smoke = family->transform->Child(0)->gameObject->Get<ParticleSystem>();
    root->Play();
    Frame::Advance(10);
    EXPECT_EQ(smoke->Particles().size(), 10u);
    root->Pause();
    EXPECT_FALSE(root->IsPlaying());
    // Smoke has a speed, so a place that stays the same shows that the pause of the root has
    // reached it.
    auto place = smoke->Particles()[0].position;
    Frame::Advance(10);
    EXPECT_EQ(smoke->Particles()[0].position, place);
    root->Play();
    EXPECT_TRUE(root->IsPlaying());
    Frame::Advance();
    EXPECT_NE(smoke->Particles()[0].position, place);
    root->Clear();
    EXPECT_TRUE(smoke->Particles().empty());
    family->SetActive(false);
    EXPECT_FALSE(root->IsPlaying());
}

TEST_F(ParticlesTest, FlyFallGrowAndFade) {
    auto system = Build(R"({"rate": 0, "startLifetime": 2, "startSpeed": 2, "spread": 0, "startSize": 0.5, "gravity": 1,
        "startColor": "#ff0000", "colorOverLifetime": ["#ffffff", "#000000"], "sizeOverLifetime": [[0, 1], [1, 3]],
        "velocityOverLifetime": [1, 0], "sprite": null})");
    system->sprite = Square(kWhite);
    system->Emit(1);
    // After 1 second, half the lifetime, x is 1 from the added velocity, and y is 2 from the speed
    // less 0.5 from gravity. The size factor is halfway between 1 and 3, so 0.5 * 2 = 1.
    Frame::Advance(30);
    auto& particle = system->Particles().at(0);
    EXPECT_NEAR(particle.position.x, 1, 0.01f);
    EXPECT_NEAR(particle.position.y, 2 - 0.5f, 0.05f);
    EXPECT_NEAR(system->CurrentSize(particle), 1, 0.01f);
    EXPECT_EQ(DrawnColor({0.6f, 1.5f}).substr(3), "0000") << "red, half faded to black";
    EXPECT_NE(DrawnColor({0.6f, 1.5f}), "#000000");
    // The particle is 1 wide around x = 1 and so begins at 0.5: 0.6 is inside and 0.3 isn't.
    EXPECT_EQ(DrawnColor({0.3f, 1.5f}), "#000000") << "beside it";

    // Others may take particles out of the list, for example when a bubble pops.
    system->Particles().clear();
    EXPECT_EQ(DrawnColor({0.6f, 1.5f}), "#000000");

    // A larger system has larger and faster particles. A turned system sends them in its own direction.
    system->transform->SetLocalScale({2, 2, 1});
    system->transform->SetLocalEuler({0, 0, 90});
    system->gravity = 0;
    system->velocityOverLifetime = {};
    system->Emit(1);
    Frame::Advance(15);
    // Upwards turned by 90 degrees is to the left. Speed 2 at scale 2 for half a second makes 2
    // units.
    EXPECT_NEAR(system->Particles()[0].position.x, -2, 0.01f);
    // This is the size at birth, 0.5 * 2. Growth over the lifetime isn't in it; CurrentSize adds
    // that.
    EXPECT_NEAR(system->Particles()[0].size, 1, 0.01f);

    // Particles stay where they are when their object moves, unless they follow it.
    for (bool follow : {false, true}) {
        system->follow = follow;
        auto before = system->Particles()[0].position;
        system->transform->SetPosition(system->transform->Position() + Vector3(0, 1));
        Frame::Advance();
        // The particle flies along x, so y changes only by the move of the object: 0 without
        // following, 1 with it.
        EXPECT_NEAR(system->Particles()[0].position.y - before.y, follow, 0.01f);
    }
}

TEST_F(ParticlesTest, BeginWithinTheirShape) {
    // A fixed seed keeps the places the same in every run, so the limits below can't fail by
    // chance.
    Random::Seed(1);
    auto system = Build(R"({"startSpeed": 0, "radius": 2, "boxSize": [4, 1]})");
    system->shapeSprite = Square(kWhite);
    // A triangle, so points in the upper right half of the sprite's square would be outside its
    // outline.
    system->shapeSprite->SetOutline({{0, 0}, {1, 0}, {0, 1}});
    struct Row {
        ParticleShape shape;
        Rect reach;
    };
    for (auto& [shape, reach] : {Row{ParticleShape::Point, {0, 0, 0, 0}}, Row{ParticleShape::Edge, {-2, 0, 4, 0}},
                                 Row{ParticleShape::Circle, {-2, -2, 4, 4}}, Row{ParticleShape::Box, {-2, -0.5f, 4, 1}},
                                 Row{ParticleShape::Sprite, {0, 0, 1, 1}}}) {
        system->Clear();
        system->shape = shape;
        // There is no speed, so each particle stays where it was born. 500 of them come close
        // enough to every side of the shape to measure how far it reaches.
        system->Emit(500);
        Bounds bounds{system->Particles()[0].position, {}};
        for (auto& particle : system->Particles()) {
            Vector2 position = particle.position;
            bounds.Encapsulate(position);
            // The bounds alone would let the corners of the square pass, so circle and triangle
            // are also checked point by point.
            EXPECT_TRUE(shape != ParticleShape::Circle || position.Length() < 2.001f);
            EXPECT_TRUE(shape != ParticleShape::Sprite || position.x + position.y < 1.001f);
        }
        EXPECT_NEAR(bounds.Min().x, reach.x, 0.15f) << NameOf(shape);
        EXPECT_NEAR(bounds.Min().y, reach.y, 0.15f) << NameOf(shape);
        EXPECT_NEAR(bounds.Max().x, reach.XMax(), 0.15f) << NameOf(shape);
        EXPECT_NEAR(bounds.Max().y, reach.YMax(), 0.15f) << NameOf(shape);
    }
}

TEST_F(ParticlesTest, OneEffectFollowsAnother) {
    auto* rocket = Content::Build(R"({"name": "rocket", "ParticleSystem": {
            "playOnAwake": false, "loop": false, "bursts": [1], "spread": 0, "startSpeed": 3, "startLifetime": 1,
            "startColor": "#00ff00", "subEmitters": [{"system": "stars"}]},
        "children": [{"name": "stars", "ParticleSystem": {"bursts": [20], "startLifetime": 1, "startSpeed": 0}}]})");
    auto stars = rocket->transform->Child(0)->gameObject->Get<ParticleSystem>();
    rocket->Get<ParticleSystem>()->Play();
    Frame::Advance(20);
    // The stars would otherwise play from the start; as another system's effect they wait until
    // its particle ends.
    EXPECT_EQ(stars->Particles().size(), 0u) << "they wait for their moment";
    Frame::Advance(12);
    ASSERT_EQ(stars->Particles().size(), 20u);
    // The rocket flies for 1 second at speed 3, and the stars begin where it ended, in its colour.
    EXPECT_NEAR(stars->Particles()[0].position.y, 3, 0.2f);
    EXPECT_EQ(stars->Particles()[0].color, (Color{0, 1, 0, 1}));
    // Its own particle is gone and it doesn't loop, but the stars it started still count.
    EXPECT_TRUE(rocket->Get<ParticleSystem>()->IsPlaying());

    // Each system starts particles of the other one. That ends when both are full.
    auto a = Build(R"({"bursts": [30], "startLifetime": 0.1, "maxParticles": 100})");
    // The copy is made before the two are linked, so it starts with no links of its own.
    auto* b = Instantiate(a.get());
    a->subEmitters = {{b, SubEmitterMoment::Death}};
    b->subEmitters = {{a, SubEmitterMoment::Birth}};
    size_t most = 0;
    for (int i = 0; i < 20; ++i) {
        Frame::Advance();
        most = std::max(most, a->Particles().size());
    }
    // Checks the peak, as the particles live for only 3 frames and the number goes up and down.
    EXPECT_EQ(most, 100u);
}

// Damaged rooms may hold any number.
TEST_F(ParticlesTest, GreedyOnesComeToAnEnd) {
    auto a = Build(R"({"rate": 1e30, "bursts": [2000000000], "maxParticles": 2000000000})");
    auto* b = Instantiate(a.get());
    a->subEmitters = {{b, SubEmitterMoment::Birth}};
    // Each birth starts a birth in the other system, so only the limit on their number can end the
    // chain.
    b->subEmitters = {{a, SubEmitterMoment::Birth}};
    Frame::Advance(2);
    // The system holds to 100,000 particles, whatever larger limit the data asks for.
    EXPECT_EQ(a->Particles().size(), 100'000u);
}

}  // namespace
