/*
 * Plays through craft scenes as a user would, by carrying, holding and dropping things, and then
 * checks pictures, socket counts and object paths. The vice and the sewing machine run on time, so
 * the waits between steps are part of each check, and a shorter or longer one can change the
 * result. Several tests reopen the scene halfway to check that progress outlives a reload. The
 * sticker test builds its own small scene from JSON instead of opening the crafts one.
 */
#include "behaviours/characters/character.h"
#include "behaviours/play/sticker.h"
#include "core/objects/spawners.h"
#include "visit.h"

namespace {

struct CraftsTest : Visit {
    void SetUp() override { Open("Crafts"); }

    // Holds a tool over the vice, where the tool moves by itself.
    static void HoldOverVice(const std::string& tool, float seconds) {
        Take(PathOf(tool));
        Move(Middle(vice), 10);
        Wait(seconds);
    }

    // Pulls the tool away from the vice, down or up to y 0.8 at the same x, before dropping it, so
    // the drop itself happens clear of the timber.
    static void Work(const std::string& tool, float seconds) {
        HoldOverVice(tool, seconds);
        Move(Vector2(Middle(vice).x, 0.8f), 10);
        Drop();
    }

    static void WorkAndLetGoThere(const std::string& tool, float seconds) {
        HoldOverVice(tool, seconds);
        Drop();
    }

    // The path is read from the spawner after the wait, since the cloth's name isn't known
    // beforehand.
    static std::string TakeCloth() {  // the basket decides which one
        Touch("Things/Cloth basket", 0.3f);
        Wait(1);
        return At<KTClickSpawner>("Things/Cloth basket")->SpawnedDraggable()->gameObject->Path();
    }

    // Order matters here: timber is built from vice and girl from floor, so those two must be
    // initialised first.
    static inline const std::string floor = "Things/Floor/", vice = "Things/Bench/Vice", timber = vice + "/Timber 1",
                                    machine = "Things/Sewing machine/", girl = floor + "Painter";
};

TEST_F(CraftsTest, TwoToolsMakeAToyOfATimber) {
    Work("Saw", 1.5f);
    EXPECT_EQ(PictureOf(timber), "crafts/timber_clamped") << "it left too early";
    // Another short turn, this time ending with the saw dropped on the vice itself; the full 3.2
    // seconds come after it.
    WorkAndLetGoThere("Saw", 1.5f);
    Work("Saw", 3.2f);
    EXPECT_EQ(PictureOf(timber), "crafts/timber_worked");
    OpenAgain();
    Work("Planer", 3.2f);
    EXPECT_EQ(PictureOf(timber), "crafts/boat");
    // A finished toy must ignore a further tool.
    Work("Hammer", 3.2f);
    EXPECT_EQ(PictureOf(timber), "crafts/boat");

    At<KTDraggableObject>(timber)->DestroyMe();
    Wait(35);
    EXPECT_EQ(PictureOf(timber), "crafts/timber_clamped") << "there is always something to make";
    Work("Axe", 3.2f);
    Work("Screwdriver", 3.2f);
    EXPECT_EQ(PictureOf(timber), "crafts/truck");
}

TEST_F(CraftsTest, TheMachineSewsADollOfWhatItNeeds) {
    Put(TakeCloth(), machine + "Plate");
    Put("Things/Threads/Surface/Blue thread", machine + "Pin");
    EXPECT_FALSE(IsThere(machine + "Plate/Doll"));
    Put("Things/Stuffings/Surface/Stuffing 1", machine + "Funnel");
    Wait(1);
    EXPECT_TRUE(IsThere(machine + "Plate/Doll"));
    Put(machine + "Plate/Doll", girl + "/Pictures/Left hand");
    EXPECT_EQ(At<KTSocket>(machine + "Plate")->Count(), 0);

    Put(TakeCloth(), machine + "Plate");
    Put("Things/Threads/Surface/Red thread", machine + "Pin");
    // Put is split into its steps here so that the scene is reopened only 0.4 seconds after the
    // stuffing is let go.
    Take("Things/Stuffings/Surface/Stuffing 2");
    CarryTo(machine + "Funnel");
    Release();
    Wait(0.4f);
    OpenAgain();
    EXPECT_TRUE(IsThere(machine + "Plate/Doll")) << "it was at work when the town was saved";
    EXPECT_EQ(At<KTSocket>(machine + "Pin")->Count(), 0);
    Wait(32);
    Put("Things/Threads/Surface/Red thread", machine + "Pin");
    EXPECT_EQ(At<KTSocket>(machine + "Pin")->Count(), 1) << "it has grown back, and can be taken";
}

TEST_F(CraftsTest, TheGlobeTurns) {
    std::set<std::string> seen;
    // Eight samples, 0.1 seconds apart, go into a set, so at most one may repeat an earlier
    // picture.
    for (int step = 0; step < 8; ++step) {
        Wait(0.1f);
        seen.insert(PictureOf("Things/Table/Globe"));
    }
    EXPECT_GE(seen.size(), 7u);
}

struct StickerTest : Visit {};

TEST_F(StickerTest, AFaceHasRoomForOneOnEachCheek) {
    auto sticker = [](const std::string& name, int x) {
        return R"({"use": "crafts/Sticker", "picture": "crafts/sticker_star", "name": ")" + name + R"(", "at": [)" +
               std::to_string(x) + R"(, 1], "KTESticker": {"reserveBothSide": )" +
               (name == "Whiskers" ? "true}}," : "false}},");
    };
    // Each sticker entry ends with its own comma, so the girl, who has none, must come last.
    Open(sticker("Star", -6) + sticker("Heart", -4) + sticker("Flower", 4) + sticker("Whiskers", 6) +
         R"({"use": "people/Girl", "at": [0, 1]})");
    std::string face = "Girl/Pictures/Head/Make-up";
    auto put = [&](const std::string& sticker, float side) { Put(sticker, Place(face) + Vector2(side, -0.3f)); };
    auto stickers = [&] {
        std::string names;
        for (auto* sticker : At(face)->AllWithin<KTESticker>()) names += sticker->GetName() + " ";
        return names;
    };
    put("Star", 0.4f);
    put("Heart", -0.4f);
    EXPECT_EQ(stickers(), "Star Heart ");
    EXPECT_LT(Place(face + "/Heart").x, Place(face).x);
    // Flower lands on Star's side (+0.4) and replaces it, while Heart at -0.4 stays.
    put("Flower", 0.4f);
    EXPECT_EQ(stickers(), "Heart Flower ");
    OpenAgain();
    Wait(0.1f);
    EXPECT_EQ(stickers(), "Heart Flower ");
    EXPECT_FALSE(TouchPlaceOf(At<KTDraggableObject>(face + "/Heart").get())) << "it sticks";
    // Whiskers alone has reserveBothSide true, so even when put at the middle it displaces both
    // Heart and Flower.
    put("Whiskers", 0);
    EXPECT_EQ(stickers(), "Whiskers ");
}

}  // namespace
