/*
 * Plays scenes of the town with simulated fingers and compares what the scene then holds with what
 * a player should find. Fixtures for single rooms open them in SetUp, while the street tests open
 * their own. Things are named by their path, and the path changes with the parent: a rider who has
 * sat down is found below the seat, so a new path proves that a move succeeded. Time passes
 * through Wait, Frame::Advance and the finger moves, so checks depend on the order of these calls.
 * After OpenAgain, paths and positions are looked up anew.
 */
#include "../visit.h"
#include "behaviours/characters/character.h"
#include "engine/device/device.h"
#include "locations/street/dentist_game.h"
#include "locations/street/pipe_game.h"

namespace {

// --------------------------------------------------------------------------------------------------------- two games

struct PipeGame : Visit {
    void SetUp() override { Open("Market street", {"Flat"}); }
    using Tile = KTCStreetPipeGameTile;
    // The tiles come row by row, nine to a row, which TileAt relies on. The list is gathered anew
    // at each call, so it follows a board that was begun again.
    static std::vector<Tile*> Tiles() { return At("Pipe Game/Game/Board")->AllBelow<Tile>(); }
    // The board has columns 0 to 8 and rows 0 to 5, and y grows downwards: tile (2, 1) is number
    // 11. Outside it the result is null, which lets the search in Connect step over an edge
    // without a check of its own.
    static Tile* TileAt(int x, int y) {
        return x < 0 || x > 8 || y < 0 || y > 5 ? nullptr : Tiles()[size_t(y * 9 + x)];
    }

    // Turns the pipes, by a finger, until they lead from the valve, which looks down, to the bathtub. False when there
    // is no such way.
    static bool Connect() {
        // One entry of a breadth-first search. The field before is the index of the entry the
        // water came from, or -1 at the start, and turns belongs to the tile of that earlier
        // entry, not to the tile at x, y.
        struct Step {
            int x, y, from, before, turns;  // from: the side where the water comes in
        };
        // Indexed by tile type, then by the side where water enters an unturned tile; the value is
        // the side where it leaves, or -1 for a closed side. Sides count clockwise: 0 up, 1 right,
        // 2 down, 3 left. The row {3, 2, 1, 0} holds two separate bends, up with left and right
        // with down.
        static const int kExits[][4] = {{},           {2, -1, 0, -1}, {-1, 2, 1, -1},
                                        {3, 2, 1, 0}, {2, 3, 0, 1},   {-1, -1, -1, -1}};
        static const int kX[] = {0, 1, 0, -1}, kY[] = {-1, 0, 1, 0};
        // The valve lies at (0, 0) and looks down, so the water enters the tile below it from side
        // 0.
        std::vector<Step> steps{{0, 1, 0, -1, 0}};
        // The side of entry is part of the key, because a tile with two separate ways may be
        // reached again from another side. It also ends the search when pipes could lead in a
        // circle.
        std::set<std::array<int, 3>> known;
        for (int i = 0; i < int(steps.size()); ++i) {
            // A copy, not a reference: push_back below may move the vector's contents.
            Step step = steps[size_t(i)];
            auto* tile = TileAt(step.x, step.y);
            if (!tile || !known.insert({step.x, step.y, step.from}).second) continue;
            // The queue grows in order of distance, so the first end reached has a shortest way.
            // If Turn refuses that way, no longer one is tried.
            if (tile->tileType == Tile::TileType::End) return Turn(steps, step);
            for (int turns = 0; turns < 4; ++turns) {
                // Turns the side of entry back into the unturned tile, looks up the exit and turns
                // that forward again. Type 2, entered from above with 3 turns, reads index (0 + 4
                // - 3) % 4 = 1 and finds 2. The real exit is (2 + 3) % 4 = 1, to the right, so the
                // next tile is entered from its left, (1 + 2) % 4 = 3.
                int to = kExits[int(tile->tileType)][(step.from + 4 - turns) % 4];
                int side = (to + turns) % 4;
                if (to >= 0) steps.push_back({step.x + kX[side], step.y + kY[side], (side + 2) % 4, i, turns});
            }
        }
        return false;
    }
    // Walks back from the end to the start and taps each tile on the way into place; the end tile
    // itself is not turned. It is a template because Step is local to Connect and cannot be named
    // here. When it returns false, tiles nearer the end may have been turned already.
    template <class Step>
    static bool Turn(const std::vector<Step>& steps, Step step) {
        std::set<Tile*> used;
        for (; step.before >= 0; step = steps[size_t(step.before)]) {
            auto& last = steps[size_t(step.before)];
            auto* tile = TileAt(last.x, last.y);
            if (!used.insert(tile).second) return false;  // it would have to lie in two ways
            // The rotation is read again after each tap, and the wait gives the tile time to
            // finish its turn before the next one.
            while (tile->rotation != step.turns) {
                Tap(tile->WorldPosition());
                Wait(0.55f);
            }
        }
        return true;
    }
    const std::string game = "Pipe Game/Game", machine = "Pipe Game/Machine";
};

TEST_F(PipeGame, IsWonByWhoeverTurnsThePipesInTime) {
    // Set before the game is opened. A tap in Turn costs at least 0.55 seconds, so a long way
    // needs a generous wait.
    At<KTCStreetPipeGameManager>("Pipe Game")->waitTime = 40;
    bool won = false;
    for (int i = 0; i < 8 && !won; ++i) {  // from some boards the valve must look to the right
        // Leaving and entering again is how another board is asked for; on the first round there
        // is no open game to leave.
        if (i) Tap(Middle(game + "/Leave"));
        Tap(Middle(machine));
        Wait(0.6f);
        won = Connect();
    }
    ASSERT_TRUE(won);
    // Waits the whole 40 seconds, however many of them the taps have used, and then 25 more for
    // the water to run to the end.
    Wait(40 + 25);
    EXPECT_TRUE(IsThere(game + "/Prize"));
    EXPECT_TRUE(IsThere(game + "/End/Again"));
    EXPECT_GE(Preferences::GetInt("HighScore"), 7);
    Tap(Middle(game + "/End/Again"));
    Wait(1);
    EXPECT_FALSE(IsThere(game + "/Prize"));
    EXPECT_EQ(At(game + "/Score/Text")->Get<TextMesh>()->Text(), "0");
}

TEST_F(PipeGame, IsLostOnceAndBegunAgain) {
    Tap(Middle(machine));
    Wait(1);
    for (int i = 0; i < 2; ++i) {  // the valve looks up: the water runs off the board at once
        Tap(TileAt(0, 0)->WorldPosition());
        Wait(0.6f);
    }
    Wait(14);
    EXPECT_TRUE(IsThere(game + "/Flood")) << "it rises";
    // Remembered before the touch, so that the later comparison shows the flood still rising after
    // the board was tapped.
    float height = Place(game + "/Flood").y;
    Tap(Place(game + "/Board"));  // what is touched meanwhile changes nothing
    Wait(0.3f);
    EXPECT_GT(Place(game + "/Flood").y, height);
    Wait(2);
    EXPECT_TRUE(IsThere(game + "/End/Again"));
    EXPECT_FALSE(IsThere(game + "/Prize"));
    Tap(Middle(game + "/End/Again"));
    // Checked without a wait: the flood must vanish with the tap itself, and the first pipe must
    // be empty again.
    EXPECT_FALSE(IsThere(game + "/Flood"));
    EXPECT_FALSE(TileAt(0, 1)->full);
}

TEST_F(PipeGame, GivesTheRoomBackWhereverItIsLeft) {
    // The same room object is asked throughout, since the game locks its slider on entry and has
    // to unlock it on each way out.
    auto* room = KTCameraManager::Instance()->CurrentRoom();
    for (float seconds : {3.f, 17.5f}) {  // while it counts, and in the flood
        Tap(Middle(machine));
        EXPECT_TRUE(room->DisableSliderInThisRoom);
        Wait(seconds);
        Tap(Middle(game + "/Leave"));
        Wait(3);
        EXPECT_FALSE(room->DisableSliderInThisRoom);
        EXPECT_FALSE(IsThere(game));
    }
    Tap(Middle(machine));
    Tap(Middle(game + "/Pause"));
    EXPECT_TRUE(Time::IsStopped());
    // The pause of the device comes while the game's own pause has stopped time. Both must be
    // undone, or the town would stand still with no game to resume it.
    Device::ReportPause(true);  // the town is saved
    EXPECT_FALSE(Time::IsStopped());
    EXPECT_FALSE(IsThere(game));
    Tap(Middle(machine));
    EXPECT_TRUE(IsThere(game));
}

// Works through the mouth one tool at a time. Use holds the tool for all teeth in turn, and the
// caller's condition decides when a tooth is done.
struct DentistGame : Visit {
    void SetUp() override { Open("Dentist"); }
    const std::string game = "Dentist game/Game";
    using Tooth = KTCStreetDentistMiniGameTooth;

    // Rubs each tooth while isBad holds, asking again before each rub. The limit of 60 rubs keeps
    // a tooth that never improves from hanging the test; the counts checked afterwards then fail
    // instead.
    void Use(const std::string& tool, const std::function<bool(Tooth*)>& isBad) {
        auto* object = At(game + "/" + tool);
        auto hold = object->Get<KTCStreetDentistMiniGameTool>();
        Vector2 grip = object->transform->Position();
        Press(grip);
        Frame::Advance(5);
        for (auto* tooth : At(game + "/Teeth")->AllBelow<Tooth>())
            for (int rubs = 0; rubs < 60 && isBad(tooth); ++rubs) {
                // The finger holds the tool at its origin while the tip does the work, so the
                // offset between them is subtracted from each target. It is measured anew for
                // every rub.
                Vector2 tip = hold->tip->Position() - object->transform->Position();
                // Four rubs visit the corners of a small square: (-0.2, -0.2), (0.2, -0.2), (-0.2,
                // 0.2), (0.2, 0.2). The tool therefore keeps moving across the tooth instead of
                // resting on one point.
                Vector2 aside(rubs % 2 ? 0.2f : -0.2f, rubs / 2 % 2 ? 0.2f : -0.2f);
                Move(tooth->WorldPosition() + aside - tip, 2);
                // A tool that has pulled a tooth first carries it to the tray, with the tip above
                // it, and stays there for 20 frames before going on.
                if (!hold->HasTooth()) continue;
                Move(Place(game + "/Tray here") - tip, 5);
                Frame::Advance(20);
            }
        Release();
        Wait(0.6f);
    }
    // Looks for a part of the name, so spots whose names merely contain the word count too.
    static bool HasSpot(Tooth* tooth, const std::string& name) {
        for (auto* spot : tooth->gameObject->AllBelow<DentistSpot>())
            if (spot->GetName().find(name) != std::string::npos) return true;
        return false;
    }
};

TEST_F(DentistGame, EndsWhenTheWholeMouthShines) {
    Touch("Dentist game/Patient");
    Wait(0.5f);
    auto manager = At<KTCStreetDentistMiniGameManager>("Dentist game");
    EXPECT_GT(manager->badTeeth, 0) << "there is always something to do";
    Use("Hook", [](Tooth* tooth) { return HasSpot(tooth, "Germ"); });
    EXPECT_LT(manager->fixedTeeth, manager->badTeeth);
    Use("Drill", [](Tooth* tooth) { return HasSpot(tooth, "Hole"); });
    // The type alone does not end the work here: a dead tooth also has to be visible for the
    // pliers to go on.
    Use("Pliers", [](Tooth* tooth) { return tooth->type == Tooth::Dead && tooth->Get<SpriteRenderer>()->Enabled(); });
    Use("Toothbrush", [](Tooth* tooth) { return tooth->type == Tooth::Yellow; });
    EXPECT_EQ(manager->fixedTeeth, manager->badTeeth);
    EXPECT_EQ(manager->toothMeterState, 4);
    Wait(5);
    EXPECT_FALSE(IsThere(game)) << "it is over by itself";
    Touch("Dentist game/Patient");
    // The manager found before the first game is asked again, so entering a second time must have
    // reset its counter.
    EXPECT_EQ(manager->fixedTeeth, 0);
    Tap(Middle(game + "/Leave"));
    EXPECT_FALSE(IsThere(game));
}

// -------------------------------------------------------------------------------------------------------- skate park

struct SkatePark : Visit {
    void SetUp() override { Open("Skate park"); }
};

TEST_F(SkatePark, WhatWasSprayedIsThereAfterARestart) {
    // Finds the picture afresh at each call, because OpenAgain builds the scene again and an older
    // texture would no longer tell anything about it.
    auto alpha = [] {
        auto picture = At<SpriteRenderer>("Graffiti wall/Paint/Picture")->GetSprite()->texture;
        return int(picture->PixelAt(230, 185).a);
    };
    Vector2 middle = Place("Graffiti wall/Paint");
    EXPECT_EQ(alpha(), 0);
    Take("Things/Floor/Graffitispray green");
    Move(middle - Vector2(1, 0), 8);
    Move(middle + Vector2(1, 0), 8);
    Move(middle - Vector2(1, 0), 8);
    EXPECT_GT(alpha(), 200);
    // The can is carried down from the wall before it is let go.
    Move(Vector2(middle.x, 0.8f), 10);
    Release();
    Wait(1);
    OpenAgain();
    EXPECT_GT(alpha(), 200);
    middle = Place("Graffiti wall/Paint");
    Press(middle - Vector2(1, 0));
    for (int i = 0; i < 3; ++i) Move(middle + Vector2(i % 2 ? -1 : 1, 0), 10);
    Release();
    // The limit is not 0, so a faint rest of paint may remain after three strokes.
    EXPECT_LT(alpha(), 60) << "a finger rubs it off";
}

TEST_F(SkatePark, TwoCansSprayTwoSpots) {
    Vector2 middle = Place("Graffiti wall/Paint");
    Take("Things/Floor/Graffitispray green");
    Move(middle - Vector2(1.5f, 0), 8);
    Press(Tour::Middle(At<KTDraggableObject>("Things/Floor/Graffitispray purple")), 1);
    Frame::Advance(9);
    Move(middle + Vector2(1.5f, 0), 8, 1);
    auto picture = At<SpriteRenderer>("Graffiti wall/Paint/Picture")->GetSprite()->texture;
    auto alpha = [&](int x) { return int(picture->PixelAt(x, 185).a); };
    // Taken after both cans have arrived, so only paint added by the alternating moves below can
    // change it.
    int before = alpha(230);
    // The fingers move in turn, each staying near its own spot, 3 units apart. If both cans shared
    // one last position, each move would draw a line across the pixel between them.
    for (int i = 0; i < 6; ++i) {
        Vector2 aside(i % 2 ? 0.1f : -0.1f, 0);
        Move(middle - Vector2(1.5f, 0) + aside, 2);
        Move(middle + Vector2(1.5f, 0) + aside, 2, 1);
    }
    EXPECT_EQ(alpha(230), before) << "no line leads from one to the other";
    Release(1);
    Drop();
}

TEST_F(SkatePark, WhoeverRidesABoardSkatesTheWholeRamp) {
    Put("Things/Floor/Ramp rider", Middle("Things/Floor/Skateboard/Seat") - Vector2(0, 0.5f));
    ASSERT_TRUE(IsThere("Things/Floor/Skateboard/Seat/Ramp rider"));
    Vector2 ramp = Place("Things/Ramp");
    Take("Things/Floor/Skateboard", Vector2(0.5f, 0.1f));
    Move(ramp + Vector2(-1, 0.6f), 10);
    Release();
    Wait(0.2f);
    const std::string board = "Things/Ramp/Run/Skateboard";
    ASSERT_TRUE(IsThere(board + "/Seat/Ramp rider"));
    float left = 0, right = 0, turned = 0;
    // Looks at each single frame, since the outermost points and the steepest tilt last only for a
    // moment.
    for (int i = 0; i < 150; ++i) {
        Frame::Advance();
        float x = Place(board).x - ramp.x;
        left = std::min(left, x), right = std::max(right, x);
        turned = std::max(turned, std::abs(At("Things/Ramp/Run")->transform->Rotation().z));
    }
    EXPECT_LT(left, -3);
    EXPECT_GT(right, 2);
    EXPECT_GT(turned, 0.3f);
    OpenAgain();
    EXPECT_TRUE(IsThere(board + "/Seat/Ramp rider"));
    Touch(Place("Things/Ramp") + Vector2(0, 0.5f));
    Wait(0.6f);
    auto rider = At<KTECharacterController>(board + "/Seat/Ramp rider");
    EXPECT_EQ(rider->charState(), CharState::Sitting);
    // The board may be moving and tilted by now, so the grip is given in its own coordinates and
    // converted at the moment of the press.
    Press(At(board)->transform->TransformPoint({0.5f, 0.1f, 0}));
    Move(Place("Things/Ramp") + Vector2(6, -1.3f), 10);
    Release();
    Wait(1);
    EXPECT_EQ(rider->charState(), CharState::Standing) << "taken away in the middle of a trick";
}

// --------------------------------------------------------------------------------------------------------- the street

struct MarketStreet : Visit {};

TEST_F(MarketStreet, AScooterComesBackWithItsRider) {
    Open("Market street");
    const std::string scooter = "Things/Scooter";
    Vector2 home = Place(scooter);
    Touch(scooter);
    Wait(2);
    EXPECT_EQ(Place(scooter), home) << "nobody drives it";
    Put("Things/Floor/Street musician", Middle(scooter + "/Seat") - Vector2(0, 0.5f));
    ASSERT_TRUE(IsThere(scooter + "/Seat/Street musician"));
    Touch(home + Vector2(-0.8f, 0.4f));
    Wait(2);
    EXPECT_GT(Distance(Place(scooter), home), 1);
    Wait(12);
    EXPECT_NEAR(Place(scooter).x, home.x, 0.01f);
    EXPECT_TRUE(IsThere(scooter + "/Seat/Street musician"));
    // First the scooter is left driving, then it is stopped by a second tap on the way. Both times
    // the scene is opened again in the middle of the ride, and the scooter must be at home with
    // its rider.
    for (bool stops : {false, true}) {
        Touch(home + Vector2(-0.8f, 0.4f));
        Wait(2);
        if (stops) Touch(Place(scooter) + Vector2(-0.8f, 0.4f));
        OpenAgain();
        EXPECT_NEAR(Place(scooter).x, home.x, 0.01f) << "closed on the way";
        EXPECT_TRUE(IsThere(scooter + "/Seat/Street musician"));
    }
}

TEST_F(MarketStreet, ADiscThatSlidesInCanBeTakenOutAgain) {
    Open("Flat");
    auto disc = Take("Things/Floor/CD of the cat");
    CarryTo("Things/Television/Tray");
    Release();
    // Four frames are enough for the tray to own the disc, yet the next press comes while it
    // slides in.
    Frame::Advance(4);
    ASSERT_TRUE(IsThere("Things/Television/Tray/CD of the cat"));
    Press(*Reach(disc));
    Move({1, 0.8f}, 4);
    Drop();
    EXPECT_NEAR(disc->WorldPosition().x, 1, 0.5f);
}

TEST_F(MarketStreet, ARobotClearsItsMatOfThingsAlone) {
    Open("Flat");
    // Kept as objects rather than paths, as both are moved about before they are examined.
    auto sticker = At<KTDraggableObject>("Things/Floor/Sticker"), woman = At<KTDraggableObject>("Things/Floor/Violinist");
    Vector2 home = sticker->WorldPosition(), mat = Place("Things/Clean corner/Mat");
    Put("Things/Floor/Violinist", mat);
    Put("Things/Floor/Sticker", mat - Vector2(1, 0));
    Wait(6);
    EXPECT_EQ(sticker->WorldPosition(), home) << "it is back where it belongs";
    EXPECT_NEAR(woman->WorldPosition().x, mat.x, 0.1f);
}

TEST_F(MarketStreet, AGongIsStruckWhereverTheMalletIsHeldToIt) {
    Open("Restaurant");
    for (float height : {0.6f, 2.2f}) {
        auto mallet = Take("Things/Floor/Mallet");
        Move(Place("Things/Gong") + Vector2(0.1f, height), 10);
        Wait(1);
        EXPECT_TRUE(mallet->lockPosition) << height;
        Move({-5, 1}, 10);
        EXPECT_FALSE(mallet->lockPosition) << "it is taken away";
        // Dropped at the left, the mallet must lie on the floor again, where the second round
        // looks for it.
        Drop();
    }
}

TEST_F(MarketStreet, TheSteamerMakesWhatTheDishIsFor) {
    Open("Restaurant");
    const std::string steamer = "Things/Steamer/", dish = steamer + "Counter/Dimsum basket";
    Put("Things/Floor/Dimsum basket", Middle(steamer + "Counter") - Vector2(0, 0.3f));
    ASSERT_TRUE(IsThere(dish));
    Touch(steamer + "Right");
    Touch(steamer + "Cook");
    Wait(1.5f);
    EXPECT_FALSE(IsThere(steamer + "Lamps/1"));
    Wait(3);
    EXPECT_TRUE(IsThere(dish + "/Pictures/Inside/dumpling"));
    EXPECT_TRUE(IsThere(steamer + "Lamps/1"));
    // A second start must be refused while the basket is full, so the lamp stays as it is.
    Touch(steamer + "Cook");
    Wait(1);
    EXPECT_TRUE(IsThere(steamer + "Lamps/1")) << "there is food in it already";
}

TEST_F(MarketStreet, AWindowBreaksAfterSixQuickTaps) {
    Open("Restaurant");
    auto pane = At<SpriteRenderer>("Things/Window/Pane");
    for (int i = 0; i < 5; ++i) Touch("Things/Window");
    // The pause makes the first five taps expire; otherwise the next one would be the sixth and
    // break the pane.
    Wait(1);
    Touch("Things/Window");
    EXPECT_TRUE(pane->Enabled());
    Wait(1);
    for (int i = 0; i < 6; ++i) Touch("Things/Window");
    EXPECT_FALSE(pane->Enabled());
    Put("Things/Window/Left/bun", Vector2(Place("Things/Steamer").x, 0.8f));
    EXPECT_FALSE(IsThere("Things/Window/Left/bun"));
    // The pane comes back by itself within about a minute.
    Wait(61);
    EXPECT_TRUE(pane->Enabled());
}

TEST_F(MarketStreet, AMagicBookTellsItsPicture) {
    Open("Library");
    Put("Things/Floor/Librarian", Middle("Things/Armchair/Seat") - Vector2(0, 0.4f));
    ASSERT_TRUE(IsThere("Things/Armchair/Seat/Librarian"));
    auto reader = At<KTECharacterController>("Things/Armchair/Seat/Librarian");
    Put("Things/Floor/Magicbook of the witch", Vector2(reader->socketData.leftHand->WorldPosition()));
    EXPECT_TRUE(IsThere("Witch"));
    EXPECT_FALSE(IsThere("Elephant"));
    OpenAgain();
    EXPECT_TRUE(IsThere("Witch"));
    // The picture lasts as long as the reader sits there with the book; leaving the armchair ends
    // it.
    Put("Things/Armchair/Seat/Librarian", Place("Things/Armchair") + Vector2(-3, -1.4f));
    EXPECT_FALSE(IsThere("Witch"));
}

TEST_F(MarketStreet, LaughingGasStaysBesideItsChair) {
    Open("Dentist");
    const std::string holder = "Things/Gas/Holder/", chair = "Things/Chair/Seat/Boy with a loose tooth";
    // Put far from the holder, the mask must be back on it when let go.
    Put(holder + "Gas mask", Place("Things/Cupboard"));
    EXPECT_TRUE(IsThere(holder + "Gas mask")) << "its hose is short";
    Put("Things/Floor/Boy with a loose tooth", Middle("Things/Chair/Seat") - Vector2(0, 0.4f));
    ASSERT_TRUE(IsThere(chair));
    auto boy = At<KTECharacterController>(chair);
    Put(holder + "Gas mask", Vector2(boy->socketData.mask->WorldPosition()) - Vector2(0, 0.3f));
    EXPECT_EQ(boy->socketData.mask->Count(), 1);
    OpenAgain();
    // The boy found before OpenAgain belongs to the earlier scene, so he is looked up again.
    boy = At<KTECharacterController>(chair);
    EXPECT_EQ(boy->socketData.mask->Count(), 1);
    // Only the boy is moved here; the mask has to leave his face and return to its holder without
    // help.
    Put(chair, Vector2(Place("Things/Chair").x, 0.7f));
    EXPECT_TRUE(IsThere(holder + "Gas mask"));
}

}  // namespace
