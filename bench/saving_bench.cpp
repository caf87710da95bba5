/*
 * Writes a small town as JSON content into a temporary folder, opens it through the usual scene
 * loading, and times KTSharing's Save and Load on it. PrepareTown does the setup once per process,
 * and both benchmarks call it first, so either can run alone. The saved files and the open scene
 * are shared between them. Loading needs a freshly opened town each time, so OpenTown runs again
 * before each Load, outside the measured time.
 */
#include <benchmark/benchmark.h>

#include <fstream>
#include <sstream>

#include "core/game/game_manager.h"
#include "core/persistence/sharing.h"
#include "engine/device/device.h"
#include "engine/draw/camera.h"
#include "engine/scene/content.h"

// A town of three rooms with 300 things each, saved as at a pause, and loaded as at the next start. The files, the lock
// and the flushing are included.

namespace {

namespace fs = std::filesystem;
// PrepareTown deletes this folder with all that is in it, so nothing else may be kept here.
const fs::path folder = fs::temp_directory_path() / "saving_bench";

constexpr int kRooms = 3, kThings = 300;

void WriteTown() {
    // A stream doesn't create folders, so they are made first. The temporary stream closes at the
    // end of its statement, so the file is complete before anything reads it.
    auto write = [](const char* file, const std::string& text) {
        auto path = folder / "content" / file;
        fs::create_directories(path.parent_path());
        std::ofstream(path) << text;
    };
    // The names of the four manager files must match the "managers" list of the scene below.
    write("data/BenchCameras.json", R"({"type": "KTCameraManager", "interactiveLayer": "L_INTERACTIVE"})");
    write("data/BenchPool.json", R"({"type": "KTPoolManager"})");
    write("data/BenchProgress.json", R"({"type": "KTSaveManager"})");
    write("templates/BenchThing.json", R"({"name": "Thing", "layer": "L_INTERACTIVE",
        "Rigidbody2D": {"bodyType": "Kinematic"},
        "BoxCollider2D": [{"isTrigger": true, "size": [0.5, 0.5]}, {"size": [0.5, 0.5]}],
        "KTPhysics": {"placementLayers": ["L_FLOOR", "L_SHELF"]},
        "KTIdentifier": {}, "KTDraggableObject": {"socketTags": [{"socketTag": {"name": "Default\\CharHat"}}]},
        "children": [{"name": "Pictures", "KTSprites": {}, "children": [
            {"name": "Picture", "SpriteRenderer": {"sprite": "toys/ball"}},
            {"name": "Shine", "SpriteRenderer": {"sprite": "toys/duck"}}]}]})");
    std::ostringstream rooms, table;
    // Counts on through all rooms, so the IDs 1 to 900 are unique in the town.
    int id = 0;
    for (int room = 0; room < kRooms; ++room) {
        // Rooms lie side by side, 20 wide: Room1 reaches from 20 to 40.
        table << (room ? "," : "") << R"({"RoomName": "Room)" << room << R"(", "leftLimit": )" << room * 20
              << R"(, "rightLimit": )" << room * 20 + 20 << "}";
        // The leading comma is always right, because the camera comes before the rooms in the
        // scene. Each floor reaches to x = 60, which is kRooms times 20 and has to grow with it.
        rooms << R"(, {"name": "Room)" << room << R"(", "KTRoom": {"RoomTag": {"RoomName": "Room)" << room
              << R"("}, "SaveHierarchy": "Saved"}, "children": [{"name": "Saved", "children": [{"name": "Floor",
                 "layer": "L_FLOOR", "SortingGroup": {}, "KTPlacementCollider": {}, "PolygonCollider2D": {"isTrigger": true,
                 "points": [[0, 0.2], [60, 0.2], [60, 2], [0, 2]]}, "children": [)";
        // Spreads the things evenly over their room: thing 150 of Room1 is at 20 + 150 * 20 / 300
        // = 30.
        for (int thing = 0; thing < kThings; ++thing)
            rooms << (thing ? "," : "") << R"({"use": "BenchThing", "at": [)" << room * 20 + thing * 20.f / kThings
                  << R"(, 1], "KTIdentifier": {"ID": )" << ++id << "}}";
        rooms << "]}]}]}";
    }
    write("data/BenchRooms.json",
          R"({"type": "KTGeneralGameManager", "startRoom": {"RoomName": "Room0"}, "rooms": [)" + table.str() + "]}");
    write("scenes/BenchTown.json", R"({"objects": [
        {"name": "Game", "KTGameManager": {"gameCamera": "/Camera",
            "managers": ["BenchCameras", "BenchRooms", "BenchPool", "BenchProgress"]}},
        {"name": "Camera", "tag": "MainCamera", "Camera": {}, "KTCameraBounds": {}})" +
                                       rooms.str() + "]}");
}

// Starts the town, and stops just before it restores the saved rooms.
void OpenTown() {
    Frame::Reset();
    Scene::Load("BenchTown");
    while (!KTGameManager::Instance()) Frame::Advance();
    Frame::Advance();
}

void PrepareTown() {
    // A static local is initialized once, so later calls return at once. The order matters: the
    // old folder goes first, and the content and the base folder are in place before the scene
    // opens.
    static const bool prepared = [] {
        fs::remove_all(folder);
        WriteTown();
        Content::AddRoot(folder / "content");
        Folders::SetBase(folder / "files");
        OpenTown();
        KTSharing::Instance()->Load();
        return true;
    }();
    (void)prepared;
}

void SavingTheTown(benchmark::State& state) {
    PrepareTown();
    for (auto _ : state) KTSharing::Instance()->Save();
    // Reports the size of each saved file under its bare name; of two files with the same name,
    // the later one would win.
    for (auto& file : fs::recursive_directory_iterator(KTGameManager::SharedFolder()))
        if (file.is_regular_file()) state.counters[file.path().filename()] = double(file.file_size());
}
BENCHMARK(SavingTheTown)->Unit(benchmark::kMillisecond);

void LoadingTheTown(benchmark::State& state) {
    PrepareTown();
    // Gives Load something to read even if SavingTheTown didn't run.
    KTSharing::Instance()->Save();
    for (auto _ : state) {
        state.PauseTiming();
        Frame::Advance(20);  // until the last start counts as a good one
        OpenTown();
        state.ResumeTiming();
        KTSharing::Instance()->Load();
    }
}
BENCHMARK(LoadingTheTown)->Unit(benchmark::kMillisecond);

}  // namespace
