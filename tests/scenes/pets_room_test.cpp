/*
 * Plays with pets and the things made for them: dye, bath, food, shampoo and beds. The first
 * fixture opens the whole pets' room and has its own helpers, which find things below that room;
 * the other tests build small scenes from a list of pieces. Colour, pattern, posture and dirt are
 * read straight from the pet's controller, before and after a restart. Pets are found below the
 * thing they sit in, so the order of the moves decides which path is valid next.
 */
#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "engine/device/device.h"
#include "visit.h"

namespace {

// Plays with the things in the pets' room.
struct PetsRoom : Visit {
    void SetUp() override { Open("Pets"); }
    // Hides the At() of Visit inside this fixture and adds the room's path in front. It throws
    // when nothing is found, so a wrong path ends the test with its name instead of a null
    // pointer.
    static GameObject* At(const std::string& path) {
        auto object = GameObject::Find("Pets/Things/" + path);
        if (!object) throw std::runtime_error("there is no " + path);
        return object;
    }

    static void Put(const std::string& thing, const std::string& place) {
        auto* draggable = At(thing)->Get<KTDraggableObject>().get();
        Show(draggable);
        Vector2 from = *TouchPlaceOf(draggable);
        Press(from);
        Vector2 to = At(place)->Get<Collider2D>()->GetBounds().center;
        // Brings the middle of the thing's box, not the finger, to the middle of the target. A
        // thing at (2, 1) with box offset (0, 0.5), held at (2.2, 1.8) and meant for (5, 3), needs
        // the finger at (5.2, 3.3).
        Move(to + from - draggable->Physics()->boxOffset - draggable->WorldPosition(), 12);
        Frame::Advance(2);
        Release();
        WaitUntilStill(draggable);
    }

    // The first body renderer carries the colour of the fur, the second one its pattern. Without a
    // pattern the second has no sprite, and Pattern() returns an empty text.
    static Color Fur(const std::string& pet) {
        return At(pet)->Get<KTEPetController>()->visualData.bodyRenderers[0]->GetColor();
    }

    static std::string Pattern(const std::string& pet) {
        auto pattern = At(pet)->Get<KTEPetController>()->visualData.bodyRenderers[1]->GetSprite();
        return pattern ? pattern->GetName() : "";
    }
};

TEST_F(PetsRoom, KeepsItsPetsAsTheyAre) {
    Color naturalColor = Fur("Floor/Bunny");
    Put("Floor/Bunny", "Dye table/Cushion");
    Show(At("Dye table/Cushion")->transform);
    for (std::string tool : {"Pots/Blue", "Stars"}) {
        Tap(At("Dye table/" + tool)->Get<Collider2D>()->GetBounds().center);
        Frame::Advance(5);
    }
    Color blue = Fur("Dye table/Cushion/Bunny");
    EXPECT_NE(blue, naturalColor);
    Put("Shelf/Surface/PartyHat", "Dye table/Cushion/Bunny/Pictures/Hat");
    Put("Floor/Cat", "Bath/Tub");
    Put("Floor/Dog", "Basket/Cushion");
    Check("playing with pets");

    OpenAgain();
    EXPECT_EQ(Fur("Dye table/Cushion/Bunny"), blue);
    EXPECT_EQ(Pattern("Dye table/Cushion/Bunny"), "pets/stars");
    EXPECT_EQ(At("Dye table/Cushion/Bunny")->Get<KTEPetController>()->charState(), CharState::Sitting);
    EXPECT_TRUE(At("Dye table/Cushion/Bunny/Pictures/Hat/PartyHat")->Within<SpriteRenderer>());
    EXPECT_EQ(At("Basket/Cushion/Dog")->Get<KTEPetController>()->charState(), CharState::Sleeping);

    Put("Dye table/Cushion/Bunny", "Floor");
    // The cat still sits in the tub, so the bunny has to end up on the floor again. Only after the
    // cat has left does the same move succeed.
    Put("Floor/Bunny", "Bath/Tub");
    EXPECT_TRUE(GameObject::Find("Pets/Things/Floor/Bunny")) << "the tub is taken";
    Put("Bath/Tub/Cat", "Floor");
    Put("Floor/Bunny", "Bath/Tub");
    auto* shower = At("Bath/Tap/Hook/Shower")->Get<KTDraggableObject>().get();
    Press(*TouchPlaceOf(shower));
    // Holds the shower for 180 frames without moving it. That has to take off both the dye and the
    // stars.
    Frame::Advance(30 * 6);
    Release();
    EXPECT_NEAR(Fur("Bath/Tub/Bunny").r, naturalColor.r, 0.01f) << "the dye is washed off";
    EXPECT_EQ(Pattern("Bath/Tub/Bunny"), "");
}

struct WithPets : Visit {};

TEST_F(WithPets, AFullBagStandsWhereTheEmptyOneCameFrom) {
    // All three ways run in one test, each with a freshly opened scene, and Frame::Reset() ends
    // each round.
    for (std::string way : {"in the finger", "in a hand", "when the app is left"}) {
        Open(R"({"use": "pets/FoodBag", "at": [-3, 1]}, {"use": "pets/FoodBowl", "name": "Bowl", "at": [-1, 1]},
                {"use": "pets/FoodBowl", "name": "Other bowl", "at": [1, 1]}, {"use": "people/Boy", "at": [4, 1]})");
        Take("Food bag");
        // The bag is emptied over two bowls, 4 seconds at the first and 1.7 at the second. One way
        // ends with the bag still in the finger, so nothing more is done for it below.
        for (auto [bowl, seconds] : {std::pair("Bowl", 4.f), {"Other bowl", 1.7f}}) {
            CarryTo(Place(bowl) + Vector2(0.2f, 0.1f));
            Wait(seconds);
        }
        EXPECT_FALSE(IsThere("Food bag/Pictures/Low")) << "it is empty";
        if (way == "in a hand") {
            CarryTo("Boy/Pictures/Left hand");
            Drop();
        }
        if (way == "when the app is left") OpenAgain();
        Wait(4);
        EXPECT_TRUE(IsThere("Food bag/Pictures/Full")) << way;
        EXPECT_NEAR(Place("Food bag").x, -3, 0.1f) << way;
        EXPECT_EQ(At<KTSocket>("Boy/Pictures/Left hand")->Count(), 0) << way;
        Frame::Reset();
    }
}

TEST_F(WithPets, ShampooWashesThePetInAHandNotTheHolder) {
    Open(R"({"use": "people/Boy", "at": [0, 1]}, {"use": "pets/Hamster", "at": [2, 1]},
            {"use": "wardrobe/Shampoo", "at": [-3, 1]})");
    Put("Hamster", "Boy/Pictures/Left hand");
    // Finds the hamster anew each time, because it is asked again after the restart.
    auto hamster = [] { return At<KTEPetController>("Boy/Pictures/Left hand/Hamster"); };
    hamster()->SetDirtPatterns();
    Take("Shampoo");
    CarryTo("Boy/Pictures/Left hand/Hamster/Pictures/Hat");
    Wait(0.3f);
    EXPECT_TRUE(hamster()->hasShampooPS());
    EXPECT_FALSE(At<KTECharacterController>("Boy")->hasShampooPS());
    // Only 0.3 seconds of foam have passed, so the dirt is still there. The restart has to finish
    // the wash instead of bringing the dirt back.
    EXPECT_TRUE(hamster()->_dirtPatterns);
    OpenAgain();
    EXPECT_FALSE(hamster()->_dirtPatterns) << "the foam would soon have washed it";
}

// The pet's head must lie on the pillow.
TEST_F(Visit, APetSleepsTheSameWayAfterARestart) {
    Open(R"({"use": "family/Bed", "name": "Bed", "at": [0, 2.4]},
            {"use": "pets/Dog", "name": "Dog", "at": [-5, 0.8]})");
    Put("Dog", "Bed/Mattress");
    for (std::string day : {"first", "second"}) {
        auto dog = At<KTEPetController>("Bed/Mattress/Dog");
        // A negative scale means that the dog is mirrored. A restart that mirrored it once more
        // would make this positive on the second day.
        EXPECT_LT(dog->transform->LocalScale().x, 0) << day;
        EXPECT_FALSE(dog->visualData.AreEyesOpen()) << day;
        OpenAgain();
    }
}

}  // namespace
