/*
 * Plays two market games by simulated touches and checks what a player would see. The pipe tests
 * start at a machine in the street and steer mostly by waiting, since the water flows only after a
 * countdown; for a win, Connect searches a way over the board and Turn taps the tiles into place.
 * The dentist tests rub one tool after another over the teeth until a condition for each tooth is
 * met. Objects are found by path, so the game has to be started before anything below it is
 * touched.
 */
#include "core/game/utilities.h"
#include "engine/device/device.h"
#include "locations/market/dentist_game.h"
#include "locations/market/pipe_game.h"
#include "visit.h"

namespace {

struct PipeGame : Visit {
    void SetUp() override { Open("Market street", {"Flat"}); }
    using Tile = KTCStreetPipeGameTile;
    static std::vector<Tile*> Tiles() { return At("Pipe Game/Game/Board")->AllWithin<Tile>(); }
    // The list runs row by row, nine tiles to a row, so (2, 1) is index 1 * 9 + 2 = 11. Outside
    // the 9 by 6 board it returns null, which lets the search step over the edge.
    static Tile* TileAt(int x, int y) {
        return x < 0 || x > 8 || y < 0 || y > 5 ? nullptr : Tiles()[size_t(y * 9 + x)];
    }

    // Turns the pipes with a finger until they lead from the valve to the bathtub. The valve must look down. False when
    // there is no such way.
    static bool Connect() {
        // One visit to a tile. before is the index of the visit it came from, -1 for the first,
        // and turns belongs to that earlier tile: the quarter turns it needs to send the water
        // here.
        struct Step {
            int x, y, from, before, turns;  // from: the side where the water comes in
        };
        // The row is the tile type, the column the side where water enters an unturned tile: 0 up,
        // 1 right, 2 down, 3 left. The value is the side where it leaves; -1 is closed. Row 2 is a
        // bend between right and down.
        static const int kExits[][4] = {{},           {2, -1, 0, -1}, {-1, 2, 1, -1},
                                        {3, 2, 1, 0}, {2, 3, 0, 1},   {-1, -1, -1, -1}};
        static const int kX[] = {0, 1, 0, -1}, kY[] = {-1, 0, 1, 0};
        std::vector<Step> steps{{0, 1, 0, -1, 0}};
        std::set<std::array<int, 3>> tried;
        for (int i = 0; i < int(steps.size()); ++i) {
            // A copy, because push_back below may move the elements and leave a reference
            // dangling.
            Step step = steps[i];
            auto* tile = TileAt(step.x, step.y);
            // A tile may be entered again from another side, as a crossing allows, but once from
            // each. That ends the search.
            if (!tile || !tried.insert({step.x, step.y, step.from}).second) continue;
            if (tile->tileType == Tile::TileType::End) return Turn(steps, step);
            for (int turns = 0; turns < 4; ++turns) {
                // The entry side is turned back to the unturned tile, the exit forward again. A
                // bend entered from above with 3 turns: (0 + 4 - 3) % 4 = 1 leaves by 2, and (2 +
                // 3) % 4 = 1 is the right side.
                int to = kExits[int(tile->tileType)][(step.from + 4 - turns) % 4];
                int side = (to + turns) % 4;
                if (to >= 0) steps.push_back({step.x + kX[side], step.y + kY[side], (side + 2) % 4, i, turns});
            }
        }
        return false;
    }

    // A template, since Step is local to Connect and can't be named here. It follows before from
    // the end tile back to the first, so the tiles are turned in reverse order.
    template <class Step>
    static bool Turn(const std::vector<Step>& steps, Step step) {
        std::set<Tile*> used;
        for (; step.before >= 0; step = steps[step.before]) {
            auto& previous = steps[step.before];
            auto* tile = TileAt(previous.x, previous.y);
            if (!used.insert(tile).second) return false;  // the way would need the tile twice
            while (tile->rotation != step.turns) {
                Tap(tile->WorldPosition());
                Wait(0.55f);
            }
        }
        return true;
    }

    std::string game = "Pipe Game/Game", machine = "Pipe Game/Machine";
};

TEST_F(PipeGame, IsWonByWhoeverTurnsThePipesInTime) {
    bool won = false;
    for (int i = 0; i < 8 && !won; ++i) {  // on some boards the valve must look to the right
        if (i) Tap(Middle(game + "/Leave"));
        Tap(Middle(machine));
        Wait(0.6f);
        won = Connect();
    }
    ASSERT_TRUE(won);
    Wait(40 + 25);
    auto cup = At<SpriteRenderer>(game + "/Prize");
    EXPECT_TRUE(KTUtilities::IsAInFront(cup.get(), At<SortingGroup>(game + "/Flood").get())) << "it is seen";
    EXPECT_TRUE(IsThere(game + "/End/Again"));
    EXPECT_GE(Preferences::GetInt("HighScore"), 7);
    Tap(Middle(game + "/End/Again"));
    Wait(1);
    EXPECT_FALSE(IsThere(game + "/Prize"));
    EXPECT_EQ(At(game + "/Score/Text")->Get<TextMesh>()->GetText(), "0");
}

TEST_F(PipeGame, IsLostOnceAndBegunAgain) {
    // The waits below outlast this countdown: 1 + 2 * 0.6 + 14 = 16.2 seconds.
    At<KTCStreetPipeGameManager>("Pipe Game")->waitTime = 14;
    Tap(Middle(machine));
    Wait(1);
    for (int i = 0; i < 2; ++i) {  // the valve looks up: the water runs off the board at once
        Tap(TileAt(0, 0)->WorldPosition());
        Wait(0.6f);
    }
    Wait(14);
    EXPECT_TRUE(IsThere(game + "/Flood")) << "it rises";
    EXPECT_TRUE(At(game + "/Flood/Bubbles")->Get<ParticleSystem>()->IsPlaying());
    float height = Place(game + "/Flood").y;
    Tap(Place(game + "/Board"));  // touches during the flood change nothing
    Wait(0.3f);
    EXPECT_GT(Place(game + "/Flood").y, height);
    Wait(2);
    EXPECT_TRUE(IsThere(game + "/End/Again"));
    EXPECT_FALSE(IsThere(game + "/Prize"));
    Tap(Middle(game + "/End/Again"));
    EXPECT_FALSE(IsThere(game + "/Flood"));
    EXPECT_FALSE(TileAt(0, 1)->full);
}

TEST_F(PipeGame, GivesTheRoomBackWhereverItIsLeft) {
    At<KTCStreetPipeGameManager>("Pipe Game")->waitTime = 15;
    auto room = KTCameraManager::Instance()->CurrentRoom();
    for (float seconds : {3.f, 17.5f}) {  // during the countdown, and during the flood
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
    Device::ReportPause(true);  // this saves the town
    EXPECT_FALSE(Time::IsStopped());
    EXPECT_FALSE(IsThere(game));
    Device::ReportPause(false);
    Wait(1);
    Tap(Middle(machine));
    EXPECT_TRUE(IsThere(game));
}

TEST_F(PipeGame, EndsWithoutScorePrizeButtonsAndBathOfItsOwn) {
    Open(R"({"use": "street/PipeGame", "layer": "L_INTERACTIVE", "BoxCollider2D": {"isTrigger": true, "size": [1, 1]},
             "KTClickableObject": {},
             "KTCStreetPipeGameManager": {
                "waitTime": 1, "machine": null, "again": null, "leave": null, "pause": null, "prize": null,
                "camPos": [0, 9, -10]},
             "KTCStreetPipeGameScoreManager": {
                "scoreText": null, "highScoreText": null, "flyingText": null, "plusFiveFlyingText": null,
                "timesTwoText": null},
             "below": {"Game/Tub": {"KTCStreetEndTileHandler": {"water": null}}}})");
    // camPos asks for a height of 9, which the camera must take at the start and give back on
    // leaving.
    auto height = [] { return KTCameraManager::Instance()->CameraTransform()->Position().y; };
    float usual = height();
    auto tiles = At("Pipe Game")->AllWithin<Tile>(Inactive::Include);
    for (auto* tile : tiles) tile->SetActive(false);  // content may show them only during a game
    Touch("Pipe Game");
    ASSERT_TRUE(IsThere(game));
    EXPECT_TRUE(tiles.back()->Active());
    EXPECT_EQ(height(), 9);
    WaitUntilThere(game + "/End", 90);
    At<KTCStreetPipeGameManager>("Pipe Game")->ExitGame();
    EXPECT_EQ(height(), usual);
}

struct DentistGame : Visit {
    void SetUp() override { Open("Dentist"); }
    std::string game = "Dentist game/Game";
    using Tooth = KTCStreetDentistMiniGameTooth;

    // Holds the tool during the whole round. At most 60 rubs are spent on a tooth, so one that
    // never gets well fails an expectation of the caller and doesn't loop for ever.
    void Use(const std::string& tool, const std::function<bool(Tooth*)>& isBad) {
        auto* object = At(game + "/" + tool);
        auto hold = object->Get<KTCStreetDentistMiniGameTool>();
        Vector2 grip = object->transform->Position();
        Press(grip);
        Frame::Advance(5);
        for (auto* tooth : At(game + "/Teeth")->AllWithin<Tooth>()) {
            for (int rubs = 0; rubs < 60 && isBad(tooth); ++rubs) {
                Vector2 aside(rubs % 2 ? 0.2f : -0.2f, rubs / 2 % 2 ? 0.2f : -0.2f);
                MoveTip(hold, tooth->WorldPosition() + aside, 2);
                if (!hold->HasTooth()) continue;
                EXPECT_EQ(hold->jaw->LocalEuler().z, 0) << "the pliers are shut";
                MoveTip(hold, Place(game + "/Tray here"), 5);
                Frame::Advance(20);
                EXPECT_NE(hold->jaw->LocalEuler().z, 0);
            }
        }
        Release();
        Wait(0.6f);
    }

    // Moves the tip of a tool as far as a finger gets on the screen. The finger stays off the very edge.
    static void MoveTip(const Ref<KTCStreetDentistMiniGameTool>& tool, Vector2 to, int frames) {
        constexpr float kLowest = 0.7f;
        // The finger holds the tool, not its tip, so the distance between them is taken off. If
        // the tip is 1.5 above the tool, a target at 2 asks for a finger at 0.5; it stops at 0.7,
        // and the tip at 2.2.
        Vector2 finger = to - (tool->tip->Position() - tool->transform->Position());
        Move({finger.x, std::max(finger.y, kLowest)}, frames);
    }

    static bool HasSpot(Tooth* tooth, const std::string& name) {
        for (auto* spot : tooth->gameObject->AllWithin<DentistSpot>())
            if (spot->GetName().find(name) != std::string::npos) return true;
        return false;
    }
};

TEST_F(DentistGame, IsAlsoPlayedBesideItsManager) {
    At("Dentist game")->transform->FindChild("Game")->SetParent(At("Things")->transform);
    game = "Things/Game";
    Touch("Dentist game/Patient");
    Wait(0.5f);
    Vector2 place = Place(game + "/Hook");
    Press(place);
    Move({0, 5}, 5);
    EXPECT_NEAR(Place(game + "/Hook").x, 0, 0.5f);
    Release();
    Wait(1);
    EXPECT_EQ(Place(game + "/Hook"), place);
}

TEST_F(DentistGame, EndsWhenTheWholeMouthShines) {
    Touch("Dentist game/Patient");
    Wait(0.5f);
    auto manager = At<KTCStreetDentistMiniGameManager>("Dentist game");
    EXPECT_GT(manager->badTeeth, 0) << "there is always something to do";
    Use("Hook", [](Tooth* tooth) { return HasSpot(tooth, "Germ"); });
    EXPECT_LT(manager->fixedTeeth, manager->badTeeth);
    Use("Drill", [](Tooth* tooth) { return HasSpot(tooth, "Hole"); });
    // The type alone doesn't tell whether a dead tooth is out, so its sprite is asked as well:
    // once that is switched off, the rubbing stops.
    Use("Pliers", [](Tooth* tooth) { return tooth->type == Tooth::Dead && tooth->Get<SpriteRenderer>()->Enabled(); });
    Use("Toothbrush", [](Tooth* tooth) { return tooth->type == Tooth::Yellow; });
    EXPECT_EQ(manager->fixedTeeth, manager->badTeeth);
    EXPECT_EQ(manager->toothMeterState, 4);
    WaitUntilGone(game, 5);  // it is over by itself
    Touch("Dentist game/Patient");
    EXPECT_EQ(manager->fixedTeeth, 0);
    Tap(Middle(game + "/Leave"));
    EXPECT_FALSE(IsThere(game));
}

}  // namespace
