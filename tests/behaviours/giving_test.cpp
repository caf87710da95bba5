/*
 * Checks what becomes of things that are let go on people, on pets, in the air or on top of each
 * other. Most checks come down to two questions: which socket holds the thing now, and can a
 * finger still reach it. The first tests hand food and toys to characters, and the later ones set
 * things at a height, call BeginDrop and wait for them to land, once with a restart during the
 * fall.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/food/liquid_item.h"
#include "visit.h"

namespace {

struct GivingTest : Visit {
    // Everything that a player sees of a thing: its pictures, their size, and how high a drink stands.
    static std::string Looks(const Ref<KTDraggableObject>& thing) {
        // Collects one line for each visible picture, so two of these texts differ as soon as a
        // sprite changes, shrinks in height or its drink sinks.
        std::ostringstream seen;
        for (auto* picture : thing->gameObject->AllWithin<SpriteRenderer>()) {
            auto water = picture->Get<KTEWaterSpriteController>();
            auto sprite = picture->GetSprite();
            if (!picture->Enabled() || !sprite) continue;
            seen << sprite->GetName() << ' ' << picture->transform->LocalScale().y << ' ' << (water ? water->fill : 0)
                 << '\n';
        }
        return seen.str();
    }
};

// Small children let go at once, so a mouth takes a bite also then.
TEST_F(GivingTest, AMouthHasABiteOfWhatIsLetGoThere) {
    std::string things =
        R"({"use": "people/Woman", "name": "Guest", "at": [0, 0.8]}, {"use": "pets/Dog", "name": "Dog", "at": [3, 0.8]},
            {"use": "Food", "name": "Apple", "at": [-3, 1],
             "KTEFoodItem": {"foodSprites": ["food/apple", "food/apple_bitten"]}},
            {"use": "Food", "name": "Morsel", "picture": "food/apple", "at": [-4, 1]},
            {"use": "Cup", "name": "Cup", "at": [-5, 1]},
            {"use": "kitchen/Glass", "name": "Glass", "at": [-6, 1], "KTECup": {"scale": 0.8}},
            {"use": "kitchen/Bottle", "name": "Bottle", "at": [-7, 1]},
            {"use": "picnic/Cone", "name": "Cone", "at": [-8, 1]},
            {"use": "picnic/Lolly", "name": "Lolly", "at": [-9, 1]},
            {"use": "picnic/TrayDrink", "name": "Iced tea", "at": [5, 1]},
            {"use": "pets/FoodBowl", "name": "Kibble", "at": [6, 1]})";
    for (std::string mouth : {"Guest/Pictures/Mouth", "Dog/Pictures/Mouth region"}) {
        bool hasHands = mouth.starts_with("Guest");
        // The room is opened afresh for each mouth, so the dog doesn't get what the woman has
        // already bitten.
        Open(things);
        for (std::string name : {"Apple", "Cup", "Glass", "Bottle", "Cone", "Lolly", "Iced tea", "Kibble", "Morsel"}) {
            auto thing = Take(name);
            std::string whole = Looks(thing);
            CarryTo(mouth);
            // The thing rests at the mouth for only a moment before it is let go.
            Wait(0.2f);
            Drop();
            Wait(1);
            // Compares with the look in the hand, taken after lifting, so that only the visit to
            // the mouth can have changed it.
            EXPECT_NE(Looks(thing), whole) << name << " at " << mouth;
            auto hand = thing->CurrentSocketParent();
            bool isOneBite = name == "Morsel" || name == "Iced tea";
            // What is eaten in one bite hides its pictures, while the others stay visible with the
            // rest.
            EXPECT_EQ(thing->Sprites()->Active(), !isOneBite) << name;
            // The woman keeps the rest in her hand. The dog has none, so the expected answer is
            // false for it.
            EXPECT_EQ(hand && hand->socketTag.name.ends_with("Hand"), hasHands && !isOneBite) << name;
            // Frees the hand again. Without this, the third thing would find both hands full.
            thing->DestroyMe();
        }
    }
}

// A toy is let go roughly on the body, or around the head. A third toy finds no free hand, and mustn't be lost behind
// the bench.
TEST_F(GivingTest, PeopleTakeWhatIsLetGoOnThem) {
    // The three differ in build, so the same rough aim has to work for each of them.
    for (std::string who : {"Woman", "Teenager", "Girl"}) {
        Open(R"({"use": "Bench", "at": [0, 2], "below": {"Left": {"children": [{"use": "people/)" + who +
             R"(", "name": "Guest"}]}}},
                {"use": "Ball", "name": "Ball", "at": [4, 1]}, {"use": "Ball", "name": "Second ball", "at": [5, 1]},
                {"use": "Ball", "name": "Third ball", "at": [6, 1]},
                {"use": "Hat", "name": "Cap", "picture": "wear/cap_red", "at": [7, 1]})");
        std::string body = "Bench/Left/Guest/Pictures/";
        auto letGo = [](const std::string& thing, Vector2 place) {
            auto held = Take(thing);
            // The toy comes from the upper left and then slides to its goal, so it passes over
            // other parts of the body on the way.
            Move(place + Vector2(-0.5f, 0.6f), 3);
            Move(place, 4);
            Frame::Advance(3);
            Drop();
            return held;
        };
        // Both goals are measured before anything is handed over, so that taking a ball can't
        // shift them.
        Vector2 tummy = Place(body + "Accessory");
        Vector2 head = Place(body + "Hat");
        for (auto* ball : {"Ball", "Second ball"}) {
            auto hand = letGo(ball, tummy)->CurrentSocketParent();
            EXPECT_TRUE(hand && hand->socketTag.name.ends_with("Hand")) << who << " doesn't take the " << ball;
        }
        auto third = letGo("Third ball", tummy);
        // With both hands full, the third ball must come to rest where a finger can touch it.
        EXPECT_TRUE(TouchPlaceOf(third)) << "it lies out of reach of " << who << ", at "
                                         << DescribePlace(third->WorldPosition());
        // The cap is let go 0.45 to the right of the hat's place and 0.3 above it, and must still
        // land on the head.
        auto on = letGo("Cap", head + Vector2(0.45f, 0.3f))->CurrentSocketParent();
        EXPECT_TRUE(on && on->socketTag.name.ends_with("Hat")) << who;
    }
}

// The town is closed while a girl falls, and keys fall behind a man.
TEST_F(GivingTest, WhatFellBeforeARestartLands) {
    Open(R"({"use": "people/Man", "name": "Man", "at": [0, 0.5]}, {"use": "people/Girl", "name": "Girl", "at": [6, 1]},
            {"use": "Thing", "name": "Keys", "picture": "museum/keys", "at": [4, 1]})");
    Put("Man", OnFloor(0));
    // The keys start right above the man, who stands at 0, and the girl falls beside him at 5.
    for (auto& [name, x] : {std::pair("Keys", 0.f), std::pair("Girl", 5.f)}) {
        FindThing(name)->SetWorldPosition(OnFloor(x, 8));
        FindThing(name)->BeginDrop();
    }
    // After 0.3 seconds both are still on their way down from a height of 8, so the restart meets
    // them in the air.
    Wait(0.3f);
    OpenAgain();
    Wait(3);
    auto* keys = FindThing("Keys");
    // Asks the camera what lies in front at the middle of the keys. If the man covered them, he
    // would be the answer.
    EXPECT_EQ(KTCameraManager::Instance()->GetObjectAtPosition(Tour::Middle(keys)), keys) << "they are hidden";
    auto girl = FindThing("Girl")->Get<KTECharacterController>();
    EXPECT_NE(girl->Face()->CurrentMood(), KTEEmotions::Surprise) << "she hasn't noticed that she has landed";
}

// Things fall like this out of a box. Each makes way for the others, but not for ever.
TEST_F(GivingTest, WhatFallsOnOneSpotAtOnceLiesSideBySide) {
    Open(R"({"use": "Counter", "name": "Counter", "at": [-5, 1]}, {"use": "Ball", "name": "1", "at": [3, 1]},
            {"use": "Ball", "name": "2", "at": [4, 1]}, {"use": "Ball", "name": "3", "at": [5, 1]})");
    Vector2 board = Place("Counter/Top");
    // Ball 1 lies at rest here, so its place gives the right height for a point on the floor, four
    // to the left of it. It is read before the balls are moved.
    Vector2 floor = Place("1") - Vector2(4, 0);
    std::vector balls{At<KTDraggableObject>("1"), At<KTDraggableObject>("2"), At<KTDraggableObject>("3")};
    // The three spots are just above the counter, three above the floor, and on the floor itself,
    // where there is nothing left to fall.
    for (Vector2 spot : {board + Vector2(0, 0.5f), floor + Vector2(0, 3), floor}) {
        for (auto& ball : balls) {
            // The balls are set on the same point without a frame in between, so none has a head
            // start.
            ball->SetWorldPosition(spot);
            ball->BeginDrop();
        }
        Wait(3);
        for (auto& ball : balls) {
            Vector2 place = ball->WorldPosition();
            // A ball may give way by less than 1.5, and must remain touchable, so it can't hide
            // behind another.
            EXPECT_LT(std::abs(place.x - spot.x), 1.5f) << "from " << DescribePlace(spot);
            EXPECT_TRUE(TouchPlaceOf(ball)) << "at " << DescribePlace(place);
            Wait(0.2f);
            // An exact comparison after 0.2 seconds: balls that kept pushing each other would
            // differ at least slightly.
            EXPECT_EQ(Vector2(ball->WorldPosition()), place) << "it trembles";
        }
    }
}

}  // namespace
