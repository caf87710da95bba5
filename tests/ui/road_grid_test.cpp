/*
 * Checks the road map from its parts up to whole scenes: the node grid, the road lines, a car
 * driven by taps or flung by a finger, and a car that seats its passengers. The first tests call
 * the grid and line classes directly and compare numbers. The scene tests press, move and release
 * a finger with frames in between, because input takes effect as frames pass, and then look at
 * where car and camera have got to. The last ones use the Visit fixture to open small scenes from
 * JSON and to open them again as after a restart.
 */
#include "behaviours/characters/character.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/draw/mesh.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/ui/selectable.h"
#include "map/prototype/map_data_exporter.h"
#include "map/prototype/map_grid.h"
#include "map/prototype/path_line.h"
#include "visit.h"

namespace {

TEST(RoadGridTest, RoadsLieAroundTheBlocks) {
    auto* grid = GameObject::Create("Grid")->Add<vMapGrid>();
    grid->CreateGrid(68, 35, {}, 12, 7);
    struct {
        int x, y;
        bool walkable;
        // The outer nodes can be walked on at a penalty of 1000, the road node (14, 20) costs
        // nothing extra, and (5, 5) lies inside a block and is closed.
        int penalty;
    } cases[] = {{5, 0, true, 1000}, {0, 20, true, 1000}, {67, 9, true, 1000}, {14, 20, true, 0}, {5, 5, false, 1000}};
    for (auto& c : cases) {
        EXPECT_EQ(grid->GetNode(c.x, c.y)->walkable, c.walkable) << c.x << ", " << c.y;
        EXPECT_EQ(grid->GetNode(c.x, c.y)->penalty, c.penalty) << c.x << ", " << c.y;
    }
    // From (1, 1) to (4, 2) is 3 across and 1 up: one diagonal step at 14 and two straight ones at
    // 10 make 34.
    EXPECT_EQ(vMapPathfinding::GetDistance(*grid->GetNode(1, 1), *grid->GetNode(4, 2)), 34);
    // A point outside the grid is clamped to the nearest edge node: far left and above gives
    // column 0 and row 34, the last of 35.
    EXPECT_EQ(grid->NodeFromWorldPoint({-50, 99}), grid->GetNode(0, 34));
}

TEST(RoadGridTest, LinesMeetAtTheCrossings) {
    RoadLines roads;
    roads.ProcessLines({0, 10, 20}, {0, 10, 20}, 4);
    // Of the nine places where the lines cross, only the inner one counts as an intersection;
    // corners and sides still get connectors.
    EXPECT_EQ(roads.intersectionPoints, std::vector<Vector2>{Vector2(10, 10)});
    // 12 roads; 1 connector at each of 4 corners, 3 on each of 4 sides, 6 in the middle.
    EXPECT_EQ(roads.processedLines.size(), 12u + 4 + 12 + 6);
    for (auto& line : roads.processedLines)
        EXPECT_FALSE(line->startConnections.empty() || line->endConnections.empty());
    // (9, 3) projects to (9, 0), beyond the end of the line, so the result is held at the end
    // point (4, 0).
    EXPECT_EQ(PathLine({0, 0}, {4, 0}).NearestTo({9, 3}), Vector2(4, 0));
}

// A tap on a block sends the car to the road in front of it. The buttons write files.
TEST(RoadGridTest, TheCarFindsItsWay) {
    LogCapture log;
    Device::SetScreenSize({1280, 720});
    Scene::Load("Road grid");
    Frame::Advance(5);
    auto* car = GameObject::Find("Car")->transform;
    // The tap goes to the middle of a house, where the car can't drive. It should stop on the road
    // 4 units below, give or take 1.1.
    Vector2 house = GameObject::Find("Roads/Buildings")->transform->Child(13)->Position();
    Input::Press(0, Camera::Main()->WorldToScreen(house));
    Frame::Advance(2);
    Input::Release(0);
    Frame::Advance(150);
    EXPECT_LT(Distance(Vector2(car->Position()), house - Vector2(0, 4)), 1.1f) << DescribePlace(car->Position());
    EXPECT_GT(GameObject::Find("Target")->transform->Position().x, 1000) << "the pin is put away";
    auto* view = Camera::Main()->transform;
    auto away = [&] { return Distance(Vector2(view->Position()), Vector2(car->Position())); };
    EXPECT_LT(away(), 1) << "the view has gone along";
    // The finger drags 700 pixels to the right, which must pull the view off the car it has
    // followed until now.
    Input::Press(0, {200, 300});
    Frame::Advance(2);
    Input::Move(0, {900, 300});
    Frame::Advance(5);
    Input::Release(0);
    Frame::Advance(60);
    EXPECT_GT(away(), 5) << "a finger looks elsewhere";

    auto exporter = GameObject::Find("Canvas")->Get<MapDataExporter>();
    exporter->gpsMapData.waypoints = {{{1.5f, 2}, 0, {{1}}}, {{3, 2}, 0, {{0}}}};
    exporter->ExportWaypoints();
    // Each waypoint is written as its position, a slash and the index of its neighbour, with bars
    // between waypoints. The middle value, 0 here, doesn't appear.
    EXPECT_EQ(ReadFile(Folders::Data() / "waypoints.txt"), "1.5,2/1|3,2/0\n");
    // Save keeps the two waypoints made above. ReadWaypoints then replaces them with twenty, so
    // that finding two again proves that Load brought them back.
    exporter->Save();
    exporter->ReadWaypoints();
    EXPECT_EQ(exporter->gpsMapData.waypoints.size(), 20u);
    exporter->Load();
    EXPECT_EQ(exporter->gpsMapData.waypoints.size(), 2u);
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

// The finger may hold the car at its end: only the way that the finger has gone counts.
TEST(RoadGridTest, AFingerFlingsTheCar) {
    Device::SetScreenSize({1280, 720});
    Scene::Load("Road grid");
    Frame::Advance(5);
    // With taps switched off, the press below takes hold of the car instead of setting a goal for
    // it.
    GameObject::Find("Canvas/By taps")->Get<Toggle>()->SetIsOn(false);
    auto* car = GameObject::Find("Car")->transform;
    car->SendMessage("NavigateByClick");
    for (float pull : {0.f, 0.5f}) {
        Vector2 start = car->Position();
        // The finger goes down one unit in front of the car. A car that jumped to the finger would
        // move even with a pull of 0, where the tolerance is 0 too.
        Input::Press(0, Camera::Main()->WorldToScreen(start + Vector2(1, 0)));
        Frame::Advance(2);
        Input::Move(0, Camera::Main()->WorldToScreen(start + Vector2(1 + pull, 0)));
        Frame::Advance(2);
        Input::Release(0);
        Frame::Advance(30);
        // The car covers about half of the pull: for 0.5 it must end between 0.125 and 0.375 to
        // the right of its start.
        EXPECT_NEAR(car->Position().x, start.x + pull / 2, pull / 4) << pull;
    }
}

// Content may give the map its own grid, and put the navigator and the houses anywhere.
TEST(RoadGridTest, AnyContentMakesARoadMap) {
    LogCapture log;
    auto content = Folders::Data() / "content";
    // The scene file must be on disk and its folder added as a content root before Scene::Load can
    // find it by name.
    std::filesystem::create_directories(content / "scenes");
    ReplaceFile(content / "scenes/Town map.json", R"({"objects": [
        {"name": "Navigator", "MapNavigator": {"car": "/Car"}},
        {"name": "Camera", "at": [3, 2, -10], "tag": "MainCamera", "Camera": {"orthographicSize": 14}},
        {"name": "Roads", "vMapGrid": {"nodeRadius": 0.5}, "vMapPathfinding": {"seeker": "/Car", "target": "/Pin"},
         "GenerateMap": {"columns": 5, "rows": 4, "islandWidth": 10, "islandHeight": 5, "roadWidth": 3}},
        {"name": "Houses", "at": [26, 14], "MapBuildings": {}, "children": [{"picture": "map/town"}]},
        {"name": "Pin"},
        {"name": "Car", "children": [{"name": "Front"}], "MapCar": {
            "map": "/Roads", "target": "/Pin", "navigateByClick": true, "frontRenderer": "Front",
            "backRenderer": "Front", "forwardRenderer": "Front", "backwardRenderer": "Front"}}]})");
    Content::AddRoot(content);
    Device::SetScreenSize({1280, 720});
    Scene::Load("Town map");
    Frame::Advance(5);
    EXPECT_EQ(Vector2(Camera::Main()->transform->Position()), Vector2(3, 2)) << "the view begins where it stands";
    // The houses stand at (26, 14), yet the picture must lie on the first block. Five blocks of 10
    // and four roads of 3 are 62 wide, so around zero the first centre is -31 + 5 = -26. In height
    // it is 4 * 5 + 3 * 3 = 29, and -14.5 + 2.5 = -12.
    EXPECT_EQ(Vector2(GameObject::Find("Houses")->transform->Child(0)->Position()), Vector2(-26, -12));
    Vector2 start = GameObject::Find("Car")->transform->Position();
    Input::Press(0, {900, 300});
    Frame::Advance(2);
    Input::Release(0);
    Frame::Advance(60);
    EXPECT_GT(Distance(start, Vector2(GameObject::Find("Car")->transform->Position())), 2);

    Ref<GameObject> blocks = GameObject::Create("Blocks");
    for (auto* name : {"Left", "Right"}) {
        auto* block = GameObject::Create(name, blocks->transform);
        block->Add<MeshRenderer>();
        block->Add<MeshFilter>()->SetMesh(GameObject::Find("Roads")->Get<MeshFilter>()->GetMesh());
    }
    // Combine runs on the roads object but works on the one passed to it: the children's meshes
    // are merged into a mesh on the parent, and the children are removed.
    GameObject::Find("Roads")->SendMessage("Combine", Ref<Object>(blocks));
    EXPECT_EQ(blocks->transform->ChildCount(), 0);
    auto single = blocks->Get<MeshFilter>()->GetMesh(), roads = GameObject::Find("Roads")->Get<MeshFilter>()->GetMesh();
    EXPECT_EQ(single->vertices.size(), 2 * roads->vertices.size());
    EXPECT_EQ(single->parts.size(), 1u) << "both have the same material";
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

struct CarContainerTest : Visit {};

// Passengers get out and in again, each to their own seat, also after a restart.
TEST_F(CarContainerTest, PassengersFindTheirSeats) {
    Open(R"({"name": "Car", "at": [0, 1], "CarContainer": {}, "children": [
            {"use": "Seat", "name": "Front", "at": [-1.5, 0]}, {"use": "Seat", "name": "Back", "at": [1.5, 0]}]},
        {"use": "people/Girl", "name": "Girl", "at": [-5, 1]}, {"use": "people/Man", "name": "Man", "at": [5, 1]})");
    Put("Girl", "Car/Front");
    Put("Man", "Car/Back");
    // The second round runs on the reopened scene, so the seats must be known from the save and
    // not just from the first round.
    for (bool isAgain : {false, true}) {
        if (isAgain) OpenAgain();
        ASSERT_TRUE(IsThere("Car/Front/Girl") && IsThere("Car/Back/Man")) << isAgain;
        At("Car")->transform->SendMessage("MoveCharactersOut");
        Wait(1);
        // People who are out of this car are switched off, not set down beside it, so the check is
        // on Active.
        for (auto* person : KTECharacterController::characters) EXPECT_FALSE(person->Active()) << person->GetName();
        At("Car")->transform->SendMessage("MoveCharactersIn");
        Wait(1);
        EXPECT_TRUE(IsThere("Car/Front/Girl") && IsThere("Car/Back/Man")) << isAgain;
    }
    At("Car")->transform->SendMessage("MoveCharactersOut");
    // Nobody is called back in before the scene is opened again, so the reopened car has to fill
    // its seats without a message.
    OpenAgain();
    EXPECT_TRUE(IsThere("Car/Front/Girl") && IsThere("Car/Back/Man")) << "they were out when the game was closed";
}

TEST_F(CarContainerTest, TakesInWhomContentNames) {
    Open(R"({"name": "Car", "at": [0, 1], "CarContainer": {"charactersIDs": [7], "socketNames": ["Seat"]},
             "children": [{"use": "Seat"}]},
        {"use": "people/Girl", "name": "Girl", "at": [-5, 1],
         "KTShareItem": {"shareInformations": {"staticObjectID": 7}}})");
    // ID 7 leads to the girl and "Seat" to her place. The second call finds her already seated and
    // must leave her there.
    for (int call = 0; call < 2; ++call) {
        At("Car")->transform->SendMessage("MoveCharactersIn");
        Wait(1);
        EXPECT_TRUE(IsThere("Car/Seat/Girl")) << call;
    }
}

}  // namespace
