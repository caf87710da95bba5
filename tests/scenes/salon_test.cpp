/*
 * Plays through the hairdresser's salon by touch: clips, towels, dye, a cape and other things are
 * put on people, and the tests check how these look and what they can still hold or wear. Body
 * places such as Hat or Left hand are addressed by path below the person, so after somebody is
 * seated the same place has a longer path that begins with the seat. Some tests open the whole
 * salon, others build a tiny scene with just the things they need. Restarts in the middle check
 * that a look or a limit is neither lost nor saved by mistake.
 */
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/effect.h"
#include "visit.h"

namespace {

// The paths are built from one another in the order they are declared, so floor has to come first.
// Those ending in a slash take a thing's name directly, while girl, mother, chair and bench need a
// slash in what follows.
struct SalonTest : Visit {
    static inline const std::string floor = "Things/Floor/", girl = floor + "Girl", mother = floor + "Mother",
                                    chair = "Things/Hairdresser's chair/Seat",
                                    bench = "Things/Dachshund bench/First seat",
                                    shelf = "Things/Styling shelf/Surface/", clips = "Things/Clip shelf/Surface/",
                                    counter = "Things/Colour machine/Counter/";
    static Color HairOf(const std::string& person) {
        return At<KTECharacterController>(person)->visualData.hairRenderer->GetColor();
    }

    // Goes by the end of the name, in lower case: "Star clip" counts, "Cape" doesn't. It takes a
    // component so that people whose path isn't known, such as those in bed, can be counted too.
    static int ClipsOn(const Component& person) {
        int count = 0;
        for (auto* thing : person.gameObject->AllWithin<KTDraggableObject>())
            count += thing->GetName().ends_with("clip");
        return count;
    }

    static int ClipsOn(const std::string& person) { return ClipsOn(*At(person)->transform); }
};
// Opens the full salon before each test. Tests on SalonTest itself open their own small scene
// instead.
struct Salon : SalonTest {
    void SetUp() override { Open("Salon"); }
};

TEST_F(Salon, ThreeClipsFitIntoHairAndStayThere) {
    std::string hair = girl + "/Pictures/";
    for (auto& clip : {"Star clip", "Flower clip", "Heart clip"}) Put(clips + clip, hair + "Hat");
    EXPECT_EQ(ClipsOn(girl), 3);
    Put(clips + "Bow clip", hair + "Hat");
    EXPECT_EQ(ClipsOn(girl), 3) << "there is no place for a fourth one";
    std::set<float> places;
    // Positions are rounded to tenths, so clips that lie practically on top of each other fall
    // together in the set and make it smaller than three.
    for (auto& clip : {"Star clip", "Flower clip", "Heart clip"}) places.insert(std::round(Place(hair + clip).x * 10));
    EXPECT_EQ(places.size(), 3u);

    // Measured from the head, so it can be compared wherever she sits or stands, before and after
    // the restart.
    Vector2 inHair = Place(hair + "Star clip") - Place(hair + "Head");
    Put(girl, bench);
    std::string seated = bench + "/Girl/Pictures/";
    EXPECT_LT(Distance(Place(seated + "Star clip") - Place(seated + "Head"), inHair), 0.05f);
    OpenAgain();
    ASSERT_EQ(ClipsOn(bench + "/Girl"), 3);
    EXPECT_LT(Distance(Place(seated + "Star clip") - Place(seated + "Head"), inHair), 0.05f);
    Put(seated + "Star clip", Vector2(-4, 1));
    EXPECT_EQ(ClipsOn(bench + "/Girl"), 2);
    Put("Things/Back/Bow clip", seated + "Hat");
    EXPECT_EQ(ClipsOn(bench + "/Girl"), 3) << "one has become free";
}

TEST_F(SalonTest, AClipThatComesIntoHairLeavesTheHandBesideIt) {
    Open(R"({"use": "people/Woman", "name": "Mother", "at": [-3, 1]},
            {"use": "people/Girl", "name": "Girl", "at": [3, 0.6]},
            {"use": "salon/Clip", "name": "A clip", "at": [5, 1], "picture": "salon/clip_star"})");
    std::string hand = "Mother/Pictures/Left hand", clip = hand + "/A clip";
    Put("A clip", hand);
    ASSERT_TRUE(IsThere(clip));
    // Moves the girl so that her hat place lands 0.4 left of the clip. With both girl and hat at x
    // = 3 and the clip at -2, she goes to 3 - 2 - 3 - 0.4 = -2.4.
    Put("Girl", Place("Girl") + Place(clip) - Place("Girl/Pictures/Hat") - Vector2(0.4f, 0));
    // Picked up and let go without being carried, the clip has both the hand it came from and the
    // hair within reach, and the hair must win.
    Take(clip);
    Release();
    Wait(1);
    EXPECT_TRUE(IsThere("Girl/Pictures/A clip"));
}

TEST_F(SalonTest, ClipsAreHiddenInBedAndComeBackAlsoAfterARestart) {
    Open(R"({"use": "Bed", "at": [-4, 2.4]}, {"use": "people/Girl", "at": [2, 1]},
            {"use": "salon/Clip", "name": "A clip", "at": [5, 1], "picture": "salon/clip_star"})");
    Put("A clip", "Girl/Pictures/Hat");
    ASSERT_TRUE(IsThere("Girl/Pictures/A clip"));
    auto girl = At<KTECharacterController>("Girl");
    Put("Girl", Middle("Bed"));
    ASSERT_EQ(girl->charState(), CharState::Sleeping);
    EXPECT_EQ(ClipsOn(*girl), 0);
    OpenAgain();
    // After the restart people are found by their type, as their path in the bed isn't spelled out
    // here. They are then made to stand directly, which has to bring the clip back.
    for (auto* person : GameObject::FindAll<KTECharacterController>()) {
        ASSERT_EQ(person->charState(), CharState::Sleeping);
        EXPECT_EQ(ClipsOn(*person), 0);
        person->ChangeToStanding();
        EXPECT_EQ(ClipsOn(*person), 1);
    }
}

TEST_F(Salon, ClipsStandInARowWithoutGaps) {
    std::string board = "Things/Board/Clips/";
    for (auto& clip : {"Star clip", "Flower clip"}) Put(clips + clip, "Things/Board/Clips");
    float firstPlace = Place(board + "Star clip").x;
    float secondPlace = Place(board + "Flower clip").x;
    EXPECT_LT(firstPlace, secondPlace);
    // Taking out the first clip makes the second one move up, so the next clip to arrive gets the
    // second place and not a third one.
    Put(board + "Star clip", Vector2(-4, 1));
    Put(clips + "Heart clip", "Things/Board/Clips");
    EXPECT_FLOAT_EQ(Place(board + "Flower clip").x, firstPlace);
    EXPECT_FLOAT_EQ(Place(board + "Heart clip").x, secondPlace);
    OpenAgain();
    EXPECT_NEAR(Place(board + "Heart clip").x, secondPlace, 0.01f);
}

TEST_F(Salon, ATowelLooksAsItIsUsed) {
    // Checks all three pictures each time, so a look that stays visible beside the new one is
    // caught as well.
    auto expectLook = [](const std::string& towel, const std::string& look) {
        for (auto& picture : {"Folded", "Hanging", "Turban"})
            EXPECT_EQ(IsThere(towel + "/Pictures/" + picture), picture == look) << towel << " " << picture;
    };
    std::string hook = "Things/Board/Hook", head = mother + "/Pictures/Hat";
    // This is a copy, but its renderer still refers to the live one, so asking it for the sprite
    // gives the current hair. It is fetched anew after the restart.
    auto hair = At<KTECharacterController>(mother)->visualData;
    expectLook(hook + "/Towel", "Hanging");
    Put(hook + "/Towel", head);
    expectLook(head + "/Towel", "Turban");
    EXPECT_EQ(hair.hairRenderer->GetSprite(), hair.hairSafeSprite);
    OpenAgain();
    expectLook(head + "/Towel", "Turban");
    Put(head + "/Towel", Vector2(0, 1));
    expectLook(floor + "Towel", "Folded");
    // Folded again, the towel must not keep any shift of its pictures from the head or the hook.
    EXPECT_EQ(At(floor + "Towel/Pictures")->transform->LocalPosition(), Vector3());
    hair = At<KTECharacterController>(mother)->visualData;
    EXPECT_EQ(hair.hairRenderer->GetSprite(), hair.hairSprite);
}

TEST_F(Salon, DyeColoursHairAndWaterWashesItOut) {
    Color natural = HairOf(mother);
    Put(floor + "hair_rollers", mother + "/Pictures/Wig");
    // The rollers show hair with a renderer of their own, which has to take on the person's colour
    // and follow it when it is dyed.
    auto wound = [] { return At<SpriteRenderer>(mother + "/Pictures/Wig/hair_rollers/Pictures/Hair")->GetColor(); };
    EXPECT_EQ(wound(), natural);
    // The bottle only passes over the head and is let go elsewhere, so the colour must change in
    // passing and stay after the bottle has gone.
    auto moveOver = [](const std::string& bottle) {
        Take(bottle);
        CarryTo(mother + "/Pictures/Hat");
        CarryTo(Vector2(0, 1));
        Drop();
    };
    moveOver(counter + "Blue");
    Color dyed = HairOf(mother);
    EXPECT_GT(dyed.b, natural.b + 0.5f);
    EXPECT_EQ(wound(), dyed);
    OpenAgain();
    EXPECT_EQ(HairOf(mother), dyed);
    moveOver(counter + "Water");
    EXPECT_EQ(HairOf(mother), natural);
}

TEST_F(Salon, SomePlacesAreOnlyForSome) {
    Put(girl, bench);
    // Without this, the check below would also pass if she had never sat down, because the path
    // wouldn't exist then.
    ASSERT_TRUE(IsThere(bench + "/Girl"));
    Put(floor + "Dryer", bench + "/Girl/Pictures/Left hand");
    EXPECT_FALSE(IsThere(bench + "/Girl/Pictures/Left hand/Dryer")) << "it is too hot for her";
    Put(mother, "Things/Dachshund bench/Second seat");
    EXPECT_FALSE(IsThere("Things/Dachshund bench/Second seat/Mother")) << "it is too small for her";
}

TEST_F(Salon, ACapeKeepsTheHandsEmpty) {
    std::string hand = mother + "/Pictures/Left hand";
    Put(floor + "Dryer", hand);
    ASSERT_TRUE(IsThere(hand + "/Dryer"));
    Put(floor + "Cape", mother + "/Pictures/Neck");
    EXPECT_TRUE(IsThere(mother + "/Pictures/Neck/Cape/Pictures/Worn"));
    EXPECT_FALSE(IsThere(hand));
    // Sitting down and getting up both change what the body can hold, and neither may bring the
    // hands back while the cape is on.
    Put(mother, chair);
    EXPECT_FALSE(IsThere(chair + "/Mother/Pictures/Left hand"));
    Put(chair + "/Mother", Vector2(-4, 1));
    EXPECT_FALSE(IsThere(hand));
    Put(mother + "/Pictures/Neck/Cape", Vector2(0, 1));
    EXPECT_TRUE(IsThere(hand));
    EXPECT_FALSE(IsThere(hand + "/Dryer")) << "it fell";
}

TEST_F(SalonTest, ACapeLeavesABabyItsHands) {
    Open(R"({"use": "people/Woman", "name": "Mother", "at": [-4, 1]}, {"use": "people/Baby", "at": [2, 1]},
            {"use": "salon/Cape", "at": [6, 1]})");
    Put("Baby", "Mother/Pictures/Left hand");
    auto baby = At<KTECharacterController>("Mother/Pictures/Left hand/Baby");
    // Given to the socket directly instead of being carried there by a finger.
    At<KTSocket>("Mother/Pictures/Neck")->Receive(At<KTDraggableObject>("Cape"));
    EXPECT_FALSE(IsThere("Mother/Pictures/Left hand"));
    // This is true only if all parents are active too, so the baby must also have got out of the
    // mother's hidden hand.
    EXPECT_TRUE(baby->socketData.leftHand->gameObject->ActiveInHierarchy());
}

TEST_F(SalonTest, WhatIsHeldOverSomebodyInASaveChangesNothing) {
    Open(R"({"use": "people/Girl", "at": [-4, 1]},
            {"use": "salon/Clip", "name": "A clip", "at": [2, 1], "picture": "salon/clip_star"},
            {"use": "wear/LegCast", "at": [5, 1]})");
    // Looks the girl up on each call, so the values can be compared across restarts.
    auto sockets = [] {
        auto& body = GameObject::FindAll<KTECharacterController>()[0]->socketData;
        return std::tuple(body.hat->maxAcceptedItems, body.hat->DiscardLastItem, body.shoes->DiscardLastItem);
    };
    auto before = sockets();
    for (auto [thing, place] : {std::pair("A clip", "Hat"), {"LegCast", "Shoes"}}) {
        Take(thing);
        CarryTo(std::string("Girl/Pictures/") + place);
        // The finger still holds the thing over her at the restart, so anything changed on the
        // socket just for the hovering would end up in the save.
        OpenAgain();
        EXPECT_EQ(sockets(), before) << thing;
    }
}

TEST_F(SalonTest, ATissueWipesCucumberOffAndItComesBack) {
    Open(R"({"use": "people/Woman", "at": [2, 1]}, {"use": "salon/Cucumber", "at": [5, 1]},
            {"use": "wardrobe/Tissue", "at": [-2, 1]})");
    Put("Cucumber", "Woman/Pictures/Glasses");
    ASSERT_TRUE(IsThere("Woman/Pictures/Glasses/Cucumber"));
    Put("Tissue", "Woman/Pictures/Mask");
    Wait(1);
    EXPECT_FALSE(IsThere("Woman/Pictures/Glasses/Cucumber"));
    Wait(35);
    EXPECT_TRUE(IsThere("Cucumber"));
    EXPECT_EQ(At<SpriteRenderer>("Cucumber/Pictures")->GetColor().a, 1);

    Put("Cucumber", "Woman/Pictures/Glasses");
    auto tissue = Take("Tissue");
    // Moves the finger by the distance between tissue and mask, so that the tissue arrives there
    // and not the fingertip. With the finger at (-2, 1.2), the tissue at (-2, 1) and the mask at
    // (2, 2), it goes to (2, 2.2).
    Move(Finger() + Middle("Woman/Pictures/Mask") - tissue->WorldPosition(), 10);
    OpenAgain();  // while it fades
    EXPECT_EQ(At<SpriteRenderer>("Cucumber/Pictures")->GetColor().a, 1);
}

TEST_F(Salon, InTheChairGlassesComeOffAndHairIsDyed) {
    Put(floor + "Cucumber", mother + "/Pictures/Glasses");
    ASSERT_TRUE(IsThere(mother + "/Pictures/Glasses/Cucumber"));
    Put(mother, chair);
    // The place for glasses is switched off in the chair, so what was worn there has to come off.
    // The place returns when she gets up, but empty.
    EXPECT_FALSE(IsThere(chair + "/Mother/Pictures/Glasses"));
    Color natural = HairOf(chair + "/Mother");
    Take(counter + "Blue");
    CarryTo(chair + "/Mother/Pictures/Hat");
    Drop();
    EXPECT_NE(HairOf(chair + "/Mother"), natural);
    Put(chair + "/Mother", Vector2(0, 1));
    EXPECT_TRUE(IsThere(mother + "/Pictures/Glasses"));
    EXPECT_FALSE(IsThere(mother + "/Pictures/Glasses/Cucumber")) << "it fell";
}

TEST_F(Salon, TheBoothShowsAShadow) {
    auto material = [](const std::string& part) { return At<SpriteRenderer>(part)->SharedMaterial(); };
    auto usual = material(mother + "/Pictures/Body");
    // Notes for shoes and outfit whether a finger can take them. Both must be worn, as the first
    // child of each place is used unchecked.
    auto canBeTaken = [](const std::string& person) {
        auto& body = At<KTECharacterController>(person)->socketData;
        std::vector<bool> can;
        for (auto& place : {body.shoes, body.outfit})
            can.push_back(place->FirstChild()->Physics()->DraggableCollider()->Enabled());
        return can;
    };
    auto before = canBeTaken(mother);
    Put(mother, "Things/Booth/Seat");
    std::string inside = "Things/Booth/Seat/Mother";
    EXPECT_NE(material(inside + "/Pictures/Body"), usual);
    EXPECT_EQ(material(inside + "/Pictures/Head/Face/Mouth/Mouth"), usual);
    OpenAgain();
    // After the restart the girl outside the booth serves as the measure, since the material noted
    // earlier belongs to the scene before it.
    EXPECT_NE(material(inside + "/Pictures/Body"), material(girl + "/Pictures/Body"));
    Put(inside, Vector2(0, 1));
    EXPECT_EQ(material(mother + "/Pictures/Body"), material(girl + "/Pictures/Body"));
    EXPECT_EQ(canBeTaken(mother), before) << "shoes and dress";
}

// A sitting person keeps the things in their hands, unless another finger was about to take one.
TEST_F(Salon, WhatIsTakenInTheLastMomentCanBeTakenAgain) {
    Put(floor + "Sponge", mother + "/Pictures/Right hand");
    auto sponge = At<KTDraggableObject>(mother + "/Pictures/Right hand/Sponge");
    Take(mother);
    CarryTo("Things/Booth/Seat");
    // A second finger goes down on the sponge while the first still holds the mother, and only
    // then is she let go into the booth. The sponge is followed by pointer because its path
    // changes with hers.
    Press(TouchPlaceOf(sponge.get()).value(), 1);
    Release();
    Frame::Advance(10);
    Move(Vector2(4, 2), 10, 1);
    Release(1);
    WaitUntilStill(sponge);
    EXPECT_TRUE(TouchPlaceOf(sponge.get()));
}

TEST_F(Salon, ADollAndPeopleAreWashed) {
    Take(floor + "Sponge");
    // Rubs to and fro, 0.2 to either side of the middle, for up to twelve strokes and stops at the
    // first sparkle. The sponge has to be in hand already and stays there for the next call.
    auto washes = [](Vector2 middle, const std::string& sparkles) {
        for (int i = 0; i < 12; ++i) {
            CarryTo(middle + Vector2(i % 2 ? 0.2f : -0.2f, 0));
            if (Effect(At<KTEInstantiateParticleSystem>(sparkles)).IsPlaying()) return true;
        }
        return false;
    };
    EXPECT_TRUE(washes(Place(shelf + "Doll") + Vector2(0, 0.6f), shelf + "Doll/Head/Sparkles"));
    EXPECT_TRUE(washes(Place(mother + "/Pictures/Head"), mother + "/Pictures/Sparkles"));
    Drop();
}

TEST_F(Salon, AHandMirrorTurnsWithABentArm) {
    std::string hand = "/Pictures/Right hand/Hand mirror";
    Put(shelf + "Hand mirror", mother + "/Pictures/Right hand");
    float standing = At(mother + hand)->transform->LocalEuler().z;
    Put(mother, chair);
    // DeltaAngle takes the short way round with its sign: from 10 to 302.2 degrees it gives -67.8,
    // where plain subtraction would give 292.2.
    EXPECT_NEAR(DeltaAngle(standing, At(chair + "/Mother" + hand)->transform->LocalEuler().z), -67.8f, 0.1f);
}

}  // namespace
