/*
 * Plays the garden scene through simulated touches and drags and checks what then shows, moves or
 * comes back. The fixture opens the scene before each test, so no test depends on what another
 * left behind. Objects are found by path, and a path follows the parent: whatever is put into a
 * new place must be looked up there. OpenAgain acts as a restart, and the tests look their objects
 * up afresh after it. Simulated time passes in Wait, WaitUntil and the frame loops, so their
 * lengths are part of what is tested.
 */
#include "behaviours/doors/door.h"
#include "behaviours/play/ping_pong.h"
#include "behaviours/toolkit/effect.h"
#include "visit.h"

namespace {

struct Garden : Visit {
    void SetUp() override { Open("Garden"); }
};

TEST_F(Garden, AFlaskOverAFlameSmokesAndBursts) {
    std::string bench = "Things/Workbench/", stand = bench + "Stand/";
    Effect smoke = At<KTEInstantiateParticleSystem>(stand + "Over/Smoke");
    // This pointer is still used after the flask has burst, so the test relies on the same object
    // being kept and put back, not on a new one taking its place.
    auto* flask = At(bench + "Surface/Purple flask");
    Vector2 home = flask->transform->Position();
    Put(bench + "Surface/Burner", stand + "Under");
    Put(bench + "Surface/Purple flask", stand + "Over");
    // Burner and flask are both in place here, but without a flame two seconds pass and no smoke
    // may rise.
    Wait(2);
    EXPECT_FALSE(smoke.IsPlaying());
    Touch(stand + "Under/Burner/Knob");
    EXPECT_TRUE(At<SpriteRenderer>(stand + "Under/Burner/Knob/Flame")->Enabled());
    Wait(1.5f);
    EXPECT_TRUE(smoke.IsPlaying());
    // Colour parts run from 0 to 1, hence the division: 0x9b is 155, and 155 / 255 is about 0.61.
    EXPECT_EQ(smoke.System()->startColor.min, Color(0x9b / 255.f, 0x78 / 255.f, 0xd4 / 255.f, 1));

    Touch(stand + "Under/Burner/Knob");  // just in time: the flask stays
    Wait(6);
    EXPECT_TRUE(IsThere(stand + "Over/Purple flask"));
    EXPECT_FALSE(smoke.IsPlaying());

    Touch(stand + "Under/Burner/Knob");
    WaitUntilGone(stand + "Over/Purple flask", 3.2f);
    // The flask returns to the workbench, where home was measured before the first Put, not to the
    // stand on which it burst.
    Wait(40);
    EXPECT_LT(Distance(home, Vector2(flask->transform->Position())), 0.1f) << "it has grown back";
}

TEST_F(Garden, ThePaperEndsAndItsCoreDropsOutAlsoAcrossARestart) {
    std::string rod = "Things/Paper holder/Rod";
    Put("Things/Floor/Leaf blower", rod);
    // The rod refuses a thing that isn't paper, so its count stays 0 and there is room for the
    // roll.
    EXPECT_EQ(At<KTSocket>(rod)->Count(), 0);
    Put("Things/Floor/Paper roll", rod);
    EXPECT_TRUE(At<SpriteRenderer>(rod + "/Roll")->Enabled());
    for (int i = 0; i < 4; ++i) {
        // The roll must still be there before each of the four pulls and gone after the last.
        // Restarts before the second and third pull show that the paper already used is
        // remembered: a count that began again would leave the roll on the rod.
        ASSERT_TRUE(IsThere(rod + "/Paper roll")) << i;
        if (i == 1 || i == 2) OpenAgain();
        Press(Middle(rod) + Vector2(0, -0.4f));
        Release();
        Wait(1);
    }
    EXPECT_FALSE(At<SpriteRenderer>(rod + "/Roll")->Enabled());
    EXPECT_FALSE(IsThere(rod + "/Paper roll"));
    EXPECT_EQ(At<KTSocket>(rod)->Count(), 0);
}

TEST_F(Garden, PuzzlePiecesKnowTheirPlaces) {
    std::string board = "Things/Caterpillar";
    auto drop = [&](const std::string& piece, Vector2 place) {
        Put(piece, place);
        Wait(1);
    };
    Vector2 home = Place(board + "/1");
    // This drop is about 1.8 away from the right place and the piece ends up in the crate. The
    // next one is about 0.7 away and snaps exactly onto the place, which is why the positions are
    // compared without a tolerance.
    drop("Things/Floor/Head", home + Vector2(1.7f, 0.5f));
    EXPECT_TRUE(IsThere("Things/Crate/Inside/Head")) << "that was the place of another";
    drop("Things/Crate/Inside/Head", home + Vector2(0.3f, 0.6f));
    EXPECT_EQ(Place(board + "/Head"), home);
    OpenAgain();
    EXPECT_EQ(Place(board + "/Head"), home);
}

TEST_F(Garden, TheBlowerBlowsLeavesAwayAndTheyComeBack) {
    // Children of the pile are named by number, and hidden ones count as 0, so with one picture
    // showing the sum is its number. The name is converted even for a hidden child, so each name
    // has to begin with a number or stoi throws.
    auto stage = [] {
        int seen = 0;
        for (auto* leaves : At("Leafpile")->transform->Children())
            seen += leaves->gameObject->ActiveSelf() * std::stoi(leaves->GetName());
        return seen;
    };
    auto* lamp = At("Things/Floor/Leaf blower")->transform->FindChild("Lamp")->gameObject;
    Take("Things/Floor/Leaf blower");
    EXPECT_TRUE(lamp->ActiveSelf());
    CarryTo(Middle("Leafpile") + Vector2(1, 0.3f));
    WaitUntil([&] { return stage() == 2; }, 2.2f);
    Release();
    EXPECT_FALSE(lamp->ActiveSelf());
    WaitUntil([&] { return stage() == 4; }, 6.5f);
}

TEST_F(Garden, TheShedOpensWingByWing) {
    auto left = At<KTEDoor>("Things/Shed/Left");
    auto right = At<KTEDoor>("Things/Shed/Right");
    auto hook = At<Collider2D>("Things/Hook/End");
    Touch("Things/Shed/Left");
    // The hook can't be touched while the right wing is shut, even if the left one is open.
    EXPECT_TRUE(left->isOpen() && !right->isOpen() && !hook->Enabled());
    Touch("Things/Shed/Right");
    EXPECT_TRUE(right->isOpen() && hook->Enabled());
    Touch("Things/Shed/Right");
    EXPECT_TRUE(right->isOpen()) << "it was still moving";
    Wait(0.5f);
    Touch("Things/Shed/Right");
    EXPECT_FALSE(right->isOpen() || hook->Enabled());
    EXPECT_TRUE(left->isOpen());
    WaitUntil([&] { return !left->isOpen(); }, 0.5f);  // it follows the other

    Touch("Things/Shed/Right");
    OpenAgain();
    EXPECT_FALSE(At<Collider2D>("Things/Hook/End")->Enabled()) << "every door is closed again";
}

TEST_F(Garden, ATapLightsCandleAndGrill) {
    auto flame = At<SpriteRenderer>("Things/Workbench/Candle/Flame");
    Touch("Things/Workbench/Candle");
    Wait(1);
    EXPECT_TRUE(flame->Enabled());
    EXPECT_NEAR(flame->transform->LocalScale().y, 1, 0.12f);
    Touch("Things/Workbench/Candle");
    EXPECT_FALSE(flame->Enabled());

    auto glow = [](const char* coal) { return At<SpriteRenderer>(std::string("Things/Grill/") + coal)->GetColor().a; };
    Touch("Things/Grill");
    Wait(5.5f);
    // The coals light one after another: after 5.5 seconds the second glows fully while the third
    // hasn't begun.
    EXPECT_EQ(glow("2"), 1);
    EXPECT_EQ(glow("3"), 0);
    OpenAgain();
    Wait(2);
    EXPECT_EQ(glow("1"), 1) << "it was left on";
}

TEST_F(Garden, AScaleStaysAtWhatItShows) {
    auto shown = [] { return At("Things/Workbench/Scale/Pointer")->transform->LocalEuler().z; };
    Put("Things/Floor/Red", "Things/Workbench/Scale/Pan");
    float before = shown();
    EXPECT_NE(before, 0);
    OpenAgain();
    EXPECT_NEAR(shown(), before, 0.01f);
    // With its weight gone the pointer must return to exactly 0, so nothing of the restored angle
    // may be left over.
    Put("Things/Workbench/Scale/Pan/Red", OnFloor(4));
    EXPECT_EQ(shown(), 0);
}

struct PingPongTest : Garden {
    static GameObject* Ball() { return GameObject::Find("PINGPONGBALL"); }

    // Whether the ball flies between these places, measured from the middle of the table.
    static testing::AssertionResult FliesBetween(float left, float right) {
        // The limits start the wrong way round so that the first frame replaces both. Without a
        // ball they stay at 1000 and -1000, and the check fails instead of passing by accident.
        float farLeft = 1000, farRight = -1000;
        float middle = At<KTCPingPongTable>("Things/Ping-pong")->WorldPosition().x;
        for (int frame = 0; frame < 90 && Ball(); ++frame, Frame::Advance()) {
            float x = Ball()->transform->Position().x - middle;
            farLeft = std::min(farLeft, x);
            farRight = std::max(farRight, x);
        }
        // Both ends may be off by just under 0.9: a flight from -2.3 to 3.1 passes for -2.75 to
        // 2.75, being off by 0.45 and 0.35.
        bool isRight = std::abs(farLeft - left) < 0.9f && std::abs(farRight - right) < 0.9f;
        return (isRight ? testing::AssertionSuccess() : testing::AssertionFailure())
               << "it flies from " << farLeft << " to " << farRight;
    }
};

TEST_F(PingPongTest, PeopleWithRacketsPlay) {
    std::string table = "Things/Ping-pong/", left = table + "Left place/Farmhand",
                right = table + "Right place/Florist";

    Put("Things/Floor/Farmhand", Place(table + "Left place"));
    ASSERT_TRUE(IsThere(left));
    EXPECT_FALSE(Ball());
    Put("Things/Floor/Racket", left + "/Pictures/Right hand");
    ASSERT_TRUE(Ball()) << "it hops on the racket";
    // With one player the ball goes up and down on the spot, so its x must stay the same for 90
    // frames.
    float hops = Ball()->transform->Position().x;
    for (int frame = 0; frame < 90 && Ball(); ++frame, Frame::Advance())
        EXPECT_NEAR(Ball()->transform->Position().x, hops, 0.01f);

    Put("Things/Floor/Florist", Place(table + "Right place"));
    Put("Things/Floor/Blue racket", right + "/Pictures/Left hand");
    EXPECT_TRUE(FliesBetween(-2.75f, 2.75f));

    OpenAgain();
    Wait(1);
    EXPECT_TRUE(FliesBetween(-2.75f, 2.75f)) << "they go on";

    Touch(table + "Right/Fold");
    OpenAgain();
    Wait(1);
    // With the right half folded up the ball turns back at the middle of the table, so the right
    // end is 0.
    EXPECT_TRUE(FliesBetween(-2.75f, 0)) << "against the wall";
    Take(left);
    EXPECT_FALSE(Ball());
    CarryTo(Place("Things/Crate") + Vector2(-4, -1));
    Drop();
    Touch(table + "Right/Fold");
    WaitUntilThere(table + "Right/Fold/1", 1);  // one tap unfolds it, although a restart interrupted the folding
}

TEST_F(Garden, TheSnailCrawlsAwayAndBack) {
    float home = Place("Snail").x;
    Touch("Snail");
    EXPECT_TRUE(IsThere("Snail/Awake"));
    Wait(3);
    Touch("Snail");  // the snail turns round on its way
    float away = Place("Snail").x;
    EXPECT_NEAR(away, home + 0.8f, 0.1f);
    Wait(4);
    EXPECT_NEAR(Place("Snail").x, home, 0.01f);
    EXPECT_TRUE(IsThere("Snail/Asleep"));
    Touch("Snail");
    Wait(2);
    // The restart catches the snail away from home. Its starting point must not be taken from
    // where it happens to be, or it would creep further with each session.
    OpenAgain();
    EXPECT_NEAR(Place("Snail").x, home, 0.01f) << "it doesn't begin further off every day";
}

TEST_F(Garden, SunflowersWakeTogether) {
    auto awake = [](const char* flower) { return IsThere(std::string("Things/Sunflower ") + flower + "/Open"); };
    Take("Things/Floor/Red watering can");
    CarryTo(Middle("Things/Sunflower 2") + Vector2(0.9f, 0));
    Wait(1);
    // The can is held at the second flower, yet its neighbours wake too.
    EXPECT_TRUE(awake("1") && awake("2") && awake("3"));
    CarryTo(Vector2(-7, 0.8f));
    Drop();
    Touch("Things/Sprinkler");
    Wait(1);
    EXPECT_TRUE(awake("1")) << "water doesn't send them to sleep";
    Touch("Things/Sunflower 1");
    Wait(1);
    EXPECT_FALSE(awake("1") || awake("2"));
}

}  // namespace
