/*
 * Builds small scenes whose JSON changes single settings of a tool, toy or container, and checks
 * that the scripts still behave with those values, including null, zero and left out ones. A test
 * opens its scene, acts by touching, carrying or calling a script directly, lets game time pass
 * with Wait and then reads fields, pictures or paths. Things that move into a socket are
 * afterwards found below that socket's path. Many waits are chosen to fall just before or well
 * after a delay set in the JSON, so the two have to be changed together.
 */
#include "behaviours/containers/bag.h"
#include "behaviours/fire/fire.h"
#include "behaviours/fire/fire_box.h"
#include "behaviours/food/food_item.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/garden/sprout.h"
#include "behaviours/play/blackboard.h"
#include "behaviours/things/breakable.h"
#include "behaviours/toolkit/effect.h"
#include "visit.h"

// Tools and toys whose content sets them up in another way than the rooms of our town.
namespace {

struct ToolSettings : Visit {
    // Keeps the tool in the hand for the given time before it lets go, so work that a tool does
    // while it is held has time to finish. The tool must be reachable by its path when this is
    // called.
    static void HoldAt(const std::string& tool, Vector2 place, float seconds) {
        Take(tool);
        CarryTo(place);
        Wait(seconds);
        Drop();
    }
};

TEST_F(ToolSettings, AShovelForOneKindOfBedLeavesOthersAlone) {
    Open(R"({"use": "tools/SeedHole", "name": "Bed", "at": [-3, 2.2]},
            {"use": "tools/SeedHole", "name": "Field", "at": [0, 2.2], "takes": "Farm\\Field"},
            {"use": "tools/Shovel", "at": [4, 1], "KTEShovel": {"sockTag": "Farm\\Field", "digsAll": false}})");
    // Both beds get the same long treatment, so the only difference left is the kind that the
    // shovel's sockTag names.
    for (std::string bed : {"Bed", "Field"}) HoldAt("Shovel", Place(bed), 5);
    EXPECT_FALSE(At<KTESeedHole>("Bed")->isPlowed);
    EXPECT_TRUE(At<KTESeedHole>("Field")->isPlowed);
}

TEST_F(ToolSettings, AShovelDigsWithTheAreaThatItHas) {
    Open(R"({"use": "tools/SeedHole", "name": "Bed", "at": [0, 2.2]},
            {"use": "tools/Shovel", "at": [4, 1], "fits": [{"socketTag": "Garden\\Hole", "onlyDetectHover": true}],
             "KTPhysics": {"sweepType": "UseCustom", "boxSize": [0.3, 0.3], "boxOffset": [0, -2.5]}})");
    // The shovel is held 3.4 above the bed and its area hangs 2.5 lower, which leaves the area
    // about 0.9 above the bed's place. The small box of 0.3 would miss the bed without that
    // offset.
    HoldAt("Shovel", Place("Bed") + Vector2(0, 3.4f), 5);
    EXPECT_TRUE(At<KTESeedHole>("Bed")->isPlowed);
}

// The nulls cover both the bed and the bag, because planting takes its pictures from one or the
// other. Plowing, planting, growing and clearing are all run, so that each step meets the missing
// pictures.
TEST_F(ToolSettings, SeedsGrowInABedThatLacksPictures) {
    Open(R"({"use": "tools/SeedHole", "name": "Bed", "at": [0, 2.2], "KTESeedHole": {
                "plantPreview": null, "plant": null, "dirt": null, "deadPlant": null, "flowers": [null]}},
            {"use": "tools/SeedBag", "at": [4, 1], "KTESeedBag": {
                "plantSetup": null, "flowersSetup": [null], "flowersSpawner": null}})");
    auto bed = At<KTESeedHole>("Bed");
    bed->Plow();
    Put("Seed bag", "Bed");
    Wait(2);
    EXPECT_TRUE(bed->hasPlant);
    // The number of steps follows the bed's own limit, so the plant passes several changes of
    // picture even if that limit is altered.
    for (int step = 0; step < 3 * bed->spriteSwitchLimit; ++step) bed->Grow();
    bed->UnPlow();
    EXPECT_FALSE(bed->hasPlant);
}

TEST_F(ToolSettings, FlowersGrowRipeInAPotThatFingersCarry) {
    Open(R"({"use": "Thing", "name": "Pot", "at": [0, 1], "picture": "tools/log", "children": [
                {"use": "tools/Bells", "KTESprout": {
                    "growSpeed": [0.1, 0.1, 0], "draggable": "template:tools/Bellflower"}}]})");
    // The flower's path runs through the pot, so it has to ripen while the bells are a child of
    // something that can be carried.
    WaitUntilThere("Pot/Bells/Flowers/1/Bellflower", 20);
}

TEST_F(ToolSettings, ACupSpillsEachTimeThatItBreaks) {
    Open(R"({"use": "Cup", "name": "Cup", "at": [0, 1], "KTEBreaker": {"destroyTime": 0.5}})");
    for (int fall = 0; fall < 2; ++fall) {
        // The state is set anew in each round, so the second fall starts from the same contents as
        // the first.
        At<KTEFoodItem>("Cup")->currentState = 1;
        At<KTEBreaker>("Cup")->Break();
        auto puddle = At<SpriteRenderer>("Cup/Pieces/Puddle");
        EXPECT_TRUE(puddle->Enabled());
        EXPECT_EQ(puddle->GetColor().a, 1);
        // This is twice the destroyTime, which lets the first break run its course before the cup
        // breaks again. A puddle that stayed faded from the first fall would fail the alpha check
        // in the second.
        Wait(1);
    }
}

TEST_F(ToolSettings, AGlassThatBreaksInAFingerIsSeenAgain) {
    Open(R"({"use": "kitchen/Glass", "at": [0, 1]})");
    auto glass = Take("Glass");
    At<KTEBreaker>("Glass")->Break();  // as when a finger catches it and touches the floor with it
    // The finger still holds the glass after the break, so carrying and releasing act on a thing
    // that is already in pieces.
    CarryTo(Vector2(0, 8));
    Release();
    glass->DestroyMe();  // the pieces fade while they fall
    Wait(40);
    // The glass is looked up by its path again after the long wait, and its picture must have been
    // switched back on.
    EXPECT_TRUE(At<SpriteRenderer>("Glass/Pictures/Back")->Enabled());
}

TEST_F(ToolSettings, ChalkMayBeTouchedAtOneOfItsParts) {
    Open(R"({"use": "studio/Blackboard", "at": [0, 2.2], "children": [
                {"name": "Stick", "at": [2, 0.26], "turn": 15, "picture": "studio/chalk_pink",
                 "KTEChalk": {"board": "../Drawing", "chalk": {"scale": 0.5}}, "children": [
                    {"name": "End", "layer": "L_INTERACTIVE", "SortingGroup": {"sortingOrder": 4},
                     "BoxCollider2D": {"isTrigger": true, "size": [0.5, 0.8], "offset": [0, 0.4]},
                     "KTClickableObject": {"actAsBackground": false}}]}]})");
    // The tap hits the child with its own collider, yet the chalk script sits on the parent. The
    // board's scale of 0.5 shows that the right chalk was chosen.
    Touch("Blackboard/Stick/End");
    EXPECT_EQ(At<KTEBlackboard>("Blackboard/Drawing")->mainChalk.scale, 0.5f);
    // There is no wait before this, so the place is saved in the middle of the movement. The chalk
    // must come back at its resting height of 0.26 and turn of 15, not where the hop had brought
    // it.
    OpenAgain();  // while the chalk hops
    EXPECT_NEAR(At("Blackboard/Stick")->transform->LocalPosition().y, 0.26f, 0.01f);
    EXPECT_NEAR(At("Blackboard/Stick")->transform->LocalEuler().z, 15, 0.1f);
}

TEST_F(ToolSettings, ABushThatNeverGrewNeverWithers) {
    Open(R"({"use": "tools/Bush", "at": [0, 2.2], "StateMachineFSM": {"enabled": false},
             "KTESprout": {"allGrown": true, "dyingTime": 1}})");
    // Three times the dyingTime, so a bush that counted its age from the start would be dead by
    // now.
    Wait(3);
    EXPECT_TRUE(At<KTESprout>("Bush")->CanBeCut());
    EXPECT_FALSE(At<KTESprout>("Bush")->isDead);
}

TEST_F(ToolSettings, ThreeBlowsAlsoBreakGlassWithOnePictureMore) {
    Open(R"({"use": "tools/FireBox", "name": "Box", "at": [0, 2.5],
             "below": {"Glass": {"children": [{"name": "4", "active": false, "picture": "tools/glass_3"}]}}},
            {"use": "tools/Hammer", "at": [4, 1], "KTEEmergencyHammer": {"strikesWhenDropped": false}})");
    // Makes sure that the extra picture was added to the glass and did not replace one. With only
    // three pictures the rest would pass without testing anything new.
    ASSERT_EQ(At("Box/Glass")->transform->ChildCount(), 4);
    // The hammer does not strike when dropped, so all the blows have to fall during these 3.5
    // seconds.
    HoldAt("Hammer", Place("Box") + Vector2(0.4f, 3.2f), 3.5f);
    EXPECT_FALSE(At<KTCMuseumFirebox>("Box")->canBreak);
}

// The two survivors have different reasons: the kettle lies in the fire but the socket doesn't
// burn everything, and the log lies in a socket that takes fire wood but has no fire.
TEST_F(ToolSettings, AFireUsesUpOnlyWood) {
    Open(R"({"use": "tools/Campfire", "at": [0, 2.2], "below": {"Wood": {
                "KTEFirePlaceSocket": {"burnsEverything": false}}}},
            {"use": "Place", "name": "Rack", "at": [5, 2.2], "takes": "Cave\\Fire place"},
            {"use": "Thing", "name": "Kettle", "at": [-4, 1], "picture": "tools/log", "fits": ["Garden\\Fire"]},
            {"use": "farm/Log", "at": [3, 1], "KTEChoppingWood": {"burnsAnyway": false}})");
    Put("Kettle", "Campfire/Wood");
    Put("Log", "Rack");
    Wait(1);
    // The fire has to be alight, or the kettle's survival would prove nothing.
    EXPECT_TRUE(At<KTEFire>("Campfire/Fire")->IsBurning());
    EXPECT_TRUE(IsThere("Campfire/Wood/Kettle"));
    EXPECT_TRUE(IsThere("Rack/Log")) << "this is no place for a fire";
}

// Each script gets an empty object, so none of its pictures are set. Entering the rack is the
// moment at which a script might swap the picture for one that it doesn't have.
TEST_F(ToolSettings, ThingsStayVisibleWhenContentLeavesOutTheirLooks) {
    for (std::string script : {"KTEPhone", "KTEChangeStateInSocket", "KTECarpentryLog"}) {
        Open(R"({"use": "Place", "name": "Rack", "at": [4, 2.2], "takes": "Home\\Plate"},
                {"use": "Thing", "name": "Thing", "at": [0, 1], "picture": "tools/log", ")" +
             script + R"(": {}})");
        Put("Thing", "Rack");
        EXPECT_TRUE(At("Rack/Thing")->Within<SpriteRenderer>()->GetSprite()) << script;
    }
}

// The burner names another socket than the stand's as its own, so it heats more slowly there. The
// flask is still present after 4 seconds and must go within the next 1.5, which puts the reaction
// between 4 and 5.5.
TEST_F(ToolSettings, AStandHearsOfAnyBurnerInIt) {
    Open(R"({"use": "garden/ChemistryStand", "at": [0, 2.2]},
            {"use": "garden/Burner", "at": [-4, 1], "KTEBurner": {"underSocket": "Home\\Plate"}},
            {"use": "garden/Flask", "name": "Flask", "at": [4, 1]})");
    Put("Burner", "Stand/Under");
    // The restart comes between placing the burner and using it, so the stand has to know of a
    // burner that was loaded in place and not just dropped.
    OpenAgain();
    Put("Flask", "Stand/Over");
    Touch("Stand/Under/Burner/Knob");
    Wait(4);
    EXPECT_TRUE(IsThere("Stand/Over/Flask")) << "only a burner in its own place is so quick";
    WaitUntilGone("Stand/Over/Flask", 1.5f);
}

TEST_F(ToolSettings, AFireWhoseFlamesOthersShowFlaresUpAgain) {
    Open(R"({"name": "Fire", "KTEFire": {"fireHealth": 0.5, "resetFire": true, "fireresetDelay": 1}})");
    auto fire = At<KTEFire>("Fire");
    fire->Extinguish();
    // The two checks stand on either side of the delay of 1: at 0.9 nothing has changed, at 1.9
    // the fire is back. It returns with a health of 1, not with the 0.5 that it started from.
    Wait(0.9f);
    EXPECT_EQ(fire->fireHealth, 0.5f);
    Wait(1);
    EXPECT_EQ(fire->fireHealth, 1);
}

TEST_F(ToolSettings, ADrawingBoardMayIgnoreTaps) {
    Open(
        R"({"use": "studio/Blackboard", "at": [0, 2.2], "below": {"Drawing": {"KTEBlackboard": {"drawsDots": false}}}})");
    // Reads the colour from the board's picture each time it is called, so the same question can
    // be asked before and after the stroke.
    auto colour = [] { return At<KTEBlackboard>("Blackboard/Drawing")->Picture()->PixelAt(150, 100); };
    Vector2 middle = Middle("Blackboard/Drawing");
    Touch(middle);
    EXPECT_EQ(colour(), Color32(kBlack));
    // The stroke crosses the point that was tapped before. It shows that the board can be drawn
    // on, so the black pixel after the tap comes from the setting.
    Press(middle - Vector2(1, 0));
    Move(middle + Vector2(1, 0), 10);
    Release();
    EXPECT_NE(colour(), Color32(kBlack));
}

TEST_F(ToolSettings, ASewingMachineMayUseUpItsCloth) {
    Open(R"({"use": "crafts/SewingMachine", "at": [0, 2.2], "KTESewingMachine": {"clothGrowsBack": false}},
            {"use": "crafts/Cloth", "name": "Cloth", "at": [-4, 1], "picture": "crafts/cloth_cat"},
            {"use": "dance/Thread", "name": "Thread", "at": [4, 1], "picture": "crafts/thread"},
            {"use": "Thing", "name": "Stuffing", "at": [6, 1], "picture": "crafts/stuffing", "fits": ["Crafts\\Stuffing"]})");
    // A Ref turns false once its object is destroyed, which a plain pointer could not show.
    Ref<GameObject> cloth = At("Cloth");
    Put("Cloth", "Sewing machine/Plate");
    Put("Thread", "Sewing machine/Pin");
    Put("Stuffing", "Sewing machine/Funnel");
    WaitUntilThere("Sewing machine/Plate/Doll", 2);
    EXPECT_FALSE(cloth);
}

// The pool holds two photos and four are asked for, so the third and fourth requests must use the
// pool again. In each round exactly one ready photo may be out, and it must not be the one from
// the round before.
TEST_F(ToolSettings, ACameraHandsOutItsReadyPhotosInTurn) {
    Open(R"({"use": "studio/Camera", "name": "Camera", "at": [0, 1], "KTEPhotoCamera": {"picturesPool": "Ready"},
             "children": [{"name": "Ready", "children": [
                {"use": "studio/Photo", "name": "Ready 1", "active": false},
                {"use": "studio/Photo", "name": "Ready 2", "active": false}
             ]}]})");
    // Empty at first, so the comparison can't fail in the first round.
    std::string last;
    for (int photo = 0; photo < 4; ++photo) {
        At("Camera")->SendMessage("generateDraggablePicture");
        Wait(1);
        std::vector<std::string> seen;
        for (auto* thing : GameObject::FindAll<KTDraggableObject>())
            if (thing->GetName().starts_with("Ready")) seen.push_back(thing->GetName());
        ASSERT_EQ(seen.size(), 1u);
        EXPECT_NE(seen[0], last);
        last = seen[0];
    }
}

TEST_F(ToolSettings, ABucketStandsBeforeItsCastleOnAShelf) {
    Open(
        R"({"use": "Shelf", "name": "Shelf", "at": [0, 3], "below": {"Surface": {"BoxCollider2D": {"size": [8, 0.3]}, "children": [
                {"use": "tools/Bucket", "at": [0, 0.2], "KTEFillAndSpawn": {"state": 2}}
            ]}}})");
    auto bucket = At<KTDraggableObject>("Shelf/Surface/Bucket");
    bucket->SendMessage("Spawn");
    Wait(2);
    // The castle is looked for beside the bucket on the same surface, as sorting orders are
    // compared between the two.
    auto castle = At("Shelf/Surface/SAND SHAPE");
    EXPECT_LT(castle->Within<SpriteRenderer>()->SortingOrder(), bucket->SortingOrder());
}

TEST_F(ToolSettings, AHeldThingShowsItsPlaceHoweverFarItIs) {
    Open(R"({"use": "Place", "name": "Board", "at": [5, 4], "takes": "Attic\\Board", "children": [
                {"name": "Gap", "at": [1, 0], "turn": 90, "KTSimpleSensitiveTarget": {"ID": {"ObjectID": 99}, "targets": "Socket"}}
            ]},
            {"use": "attic/Piece", "name": "Piece", "at": [-5, 1], "KTIdentifier": {"ID": 99}, "below": {"Pictures": {"children": [
                {"name": "Eye", "at": [0.5, 0], "scale": 0.5, "picture": "toys/ball"}
            ]}}})");
    Take("Piece");
    // The eye lies at (0.5, 0) in the piece. The gap turns by 90 degrees, which takes that to (0,
    // 0.5), so the preview must turn the offsets of its parts and not merely their pictures.
    Vector2 eye = Place("Board/Piece(Preview)/Pictures/Eye") - Place("Board/Gap");
    EXPECT_NEAR(eye.x, 0, 0.1f);
    EXPECT_NEAR(eye.y, 0.5f, 0.1f) << "it is turned with the whole piece";
    EXPECT_EQ(At("Board/Piece(Preview)/Pictures/Eye")->transform->LocalScale().x, 0.5f);
    Drop();
    // The preview belongs to the holding and has to be gone once the piece is let go.
    EXPECT_FALSE(IsThere("Board/Piece(Preview)"));
}

TEST_F(ToolSettings, ALiftedSpannerScattersAlsoWithAnEffectThatIsOff) {
    Open(R"({"use": "gadgets/Spanner", "at": [0, 1], "KTEOnDragRotate": {"playOnPointerDown": true}})");
    auto sparks = At("Spanner")->Within<ParticleSystem>();
    // Playing a system whose emission is off would show nothing, so taking the spanner has to
    // switch the emission on as well.
    sparks->emission = false;
    Take("Spanner");
    EXPECT_TRUE(sparks->IsEmitting());
    Drop();
}

TEST_F(ToolSettings, APaperRackFillsFromAStockThatNeverEnds) {
    Open(R"({"name": "Rack", "at": [0, 3], "KTClickSpawner": {},
             "KTCToiletPaperDisplay": {"itemNum": 4, "positions": ["1", "2"]},
             "children": [{"name": "Pool", "children": [{"use": "garden/PaperRoll", "name": "First"}, {"use": "garden/PaperRoll", "name": "Second"}]},
                          {"name": "1", "KTIdentifier": {}}, {"name": "2", "at": [2, 0], "KTIdentifier": {}}]})");
    Wait(2);
    for (auto* place : {"Rack/1", "Rack/2"}) EXPECT_TRUE(At(place)->Within<KTDraggableObject>()) << place;
    // The rack starts with three children, the pool and the two places. A roll left directly below
    // the rack would make it four.
    EXPECT_EQ(At("Rack")->transform->ChildCount(), 3) << "no other roll stands about";
}

TEST_F(ToolSettings, ABagHasItsOwnSizeAlsoWhenItHangsAskew) {
    Open(R"({"use": "attic/Backpack", "at": [0, 1], "turn": 45, "KTEBag": {"width": 0, "height": 0}})");
    // The zeros make the bag take its size from this box. It must be the box's own size: measured
    // along the axes of the world, a square of side 1 turned by 45 degrees would come out about
    // 1.41 wide.
    Vector2 inside = At<BoxCollider2D>("Backpack/Inside")->Size();
    EXPECT_FLOAT_EQ(At<KTEBag>("Backpack")->width, inside.x);
    EXPECT_FLOAT_EQ(At<KTEBag>("Backpack")->height, inside.y);
}

TEST_F(ToolSettings, AClosedSuitcaseHoldsItsThingsAlsoBelowTheLid) {
    Open(
        R"({"use": "Thing", "name": "Suitcase", "picture": "attic/suitcase", "at": [0, 1],
             "KTEScannedSuitcase": {"topOpen": "Pictures/Open", "maxSmallSurface": 5, "smallContent": ["Pictures/Open/1", "Pictures/Open/2"],
                                    "largeContent": ["Pictures/Open/Large", null]},
             "below": {"Pictures": {"children": [{"name": "Open", "active": false, "picture": "attic/suitcase_open", "children": [
                {"name": "1", "picture": "attic/packed_1"}, {"name": "2", "picture": "attic/packed_2"},
                {"name": "Large", "picture": "attic/packed_large_1"},
                {"use": "Place", "name": "Inside", "takes": "Home\\Plate", "children": [
                    {"use": "Thing", "name": "Ball", "picture": "toys/ball"}]}
             ]}]}}})");
    // The part that holds the socket is inactive while the suitcase is closed, so the search has
    // to include inactive objects to find the ball.
    EXPECT_EQ(At("Suitcase")->Within<KTSocket>(Inactive::Include)->Count(), 1) << "for the luggage check";
    Touch("Suitcase");
    // One small ball fills only the first step of the small content, so the second picture stays
    // hidden.
    EXPECT_TRUE(IsThere("Suitcase/Pictures/Open/1") && !IsThere("Suitcase/Pictures/Open/2"));
}

// The four strings are the name of the case, its scene, the path to touch and the path whose
// picture must then be seen.
struct SwitchedOff : Visit, testing::WithParamInterface<std::array<const char*, 4>> {};

// Content may have switched off what a tap shows, by its object or only by its picture.
TEST_P(SwitchedOff, IsSeenAfterATap) {
    auto [name, things, touched, seen] = GetParam();
    Open(things);
    Touch(touched);
    Wait(1);
    EXPECT_NE(PictureOf(seen), "");
}

// The bucket's second state is an active object with a disabled picture, while the winner is an
// inactive object. Both sides of the joust share one winner, so the test doesn't depend on who
// wins, and both saddles have a rider from the start.
INSTANTIATE_TEST_SUITE_P(
    All, SwitchedOff,
    testing::Values(
        std::array{
            "Bucket",
            R"({"use": "Thing", "name": "Bucket", "picture": "tools/log", "at": [0, 1], "KTEFillAndSpawn": {"states": ["Empty", "Full"]}, "children": [
                {"name": "Empty", "picture": "toys/ball"},
                {"name": "Full", "picture": "toys/ball", "SpriteRenderer": {"enabled": false}}]})",
            "Bucket", "Bucket/Full"},
        std::array{"Joust", R"({"name": "Joust", "at": [0, 1], "KTEJoust": {
                "leftHorse": "Left", "rightHorse": "Right", "leftImpactPlace": ".", "rightImpactPlace": ".",
                "leftHorseSocket": "Left/Saddle", "rightHorseSocket": "Right/Saddle", "joust": "Start",
                "leftWinner": "Winner", "rightWinner": "Winner"}, "children": [
                {"name": "Left", "at": [-5, 1], "children": [{"use": "Seat", "name": "Saddle", "children": [{"use": "people/Man"}]}]},
                {"name": "Right", "at": [5, 1], "children": [{"use": "Seat", "name": "Saddle", "children": [{"use": "people/Woman"}]}]},
                {"use": "Touch", "name": "Start", "at": [0, 5], "BoxCollider2D": {"size": [1, 1]}},
                {"name": "Winner", "active": false, "at": [0, 3], "picture": "toys/ball"}]})",
                   "Joust/Start", "Joust/Winner"}),
    [](auto& test) { return std::string(test.param[0]); });

}  // namespace
