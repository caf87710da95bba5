#include "behaviours/fire/fire.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/garden/sprout.h"
#include "visit.h"

// Tools and toys whose content sets them up in another way than the rooms of our town.
namespace {

struct ToolSettings : Visit {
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
    for (std::string bed : {"Bed", "Field"}) HoldAt("Shovel", Place(bed), 5);
    EXPECT_FALSE(At<KTESeedHole>("Bed")->isPlowed);
    EXPECT_TRUE(At<KTESeedHole>("Field")->isPlowed);
}

TEST_F(ToolSettings, ABushThatNeverGrewNeverWithers) {
    Open(R"({"use": "tools/Bush", "at": [0, 2.2], "StateMachineFSM": {"enabled": false},
             "KTESprout": {"allGrown": true, "dyingTime": 1}})");
    Wait(3);
    EXPECT_TRUE(At<KTESprout>("Bush")->CanBeCut());
    EXPECT_FALSE(At<KTESprout>("Bush")->isDead);
}

TEST_F(ToolSettings, AFireUsesUpOnlyWood) {
    Open(R"({"use": "tools/Campfire", "at": [0, 2.2], "below": {"Wood": {
                "KTEFirePlaceSocket": {"burnsEverything": false}}}},
            {"use": "Place", "name": "Rack", "at": [5, 2.2], "takes": "Cave\\Fire place"},
            {"use": "Thing", "name": "Kettle", "at": [-4, 1], "picture": "tools/log", "fits": ["Garden\\Fire"]},
            {"use": "farm/Log", "at": [3, 1], "KTEChoppingWood": {"burnsAnyway": false}})");
    Put("Kettle", "Campfire/Wood");
    Put("Log", "Rack");
    Wait(1);
    EXPECT_TRUE(At<KTEFire>("Campfire/Fire")->IsBurning());
    EXPECT_TRUE(IsThere("Campfire/Wood/Kettle"));
    EXPECT_TRUE(IsThere("Rack/Log")) << "this is no place for a fire";
}

TEST_F(ToolSettings, AStandHearsOfAnyBurnerInIt) {
    Open(R"({"use": "garden/ChemistryStand", "at": [0, 2.2]},
            {"use": "garden/Burner", "at": [-4, 1], "KTEBurner": {"underSocket": "Home\\Plate"}},
            {"use": "garden/Flask", "name": "Flask", "at": [4, 1]})");
    Put("Burner", "Stand/Under");
    OpenAgain();
    Put("Flask", "Stand/Over");
    Touch("Stand/Under/Burner/Knob");
    Wait(4);
    EXPECT_TRUE(IsThere("Stand/Over/Flask")) << "only a burner in its own place is so quick";
    WaitUntilGone("Stand/Over/Flask", 1.5f);
}

TEST_F(ToolSettings, ACameraHandsOutItsReadyPhotosInTurn) {
    Open(R"({"use": "studio/Camera", "name": "Camera", "at": [0, 1], "KTEPhotoCamera": {"picturesPool": "Ready"},
             "children": [{"name": "Ready", "children": [
                {"use": "studio/Photo", "name": "Ready 1", "active": false},
                {"use": "studio/Photo", "name": "Ready 2", "active": false}
             ]}]})");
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

}  // namespace
