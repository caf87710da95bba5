/*
 * Builds a small town from files in a temporary folder and plays it with simulated fingers. The
 * constructor writes the content and LoadTown loads it, so a test that wants other content calls
 * Write in between. The helpers that ask for the camera or the room go through the camera manager,
 * which the town's content names, so they are for use after LoadTown.
 */
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "core/game/game_manager.h"
#include "core/game/rooms.h"
#include "core/game/save_manager.h"
#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/device/device.h"
#include "engine/scene/content.h"

// Three rooms side by side. The view is 16 wide and 9 high. "Start" reaches from 0 to 40, "Kitchen" to 80, and "Cellar"
// to 100. Only the cellar doesn't slide. The town is read from content, so that it can be loaded again.
struct GameTown : testing::Test {
    std::filesystem::path folder = std::filesystem::temp_directory_path() / "game_town";

    GameTown() {
        Content::AddRoot(folder);
        // With an orthographicSize of 4.5, half the height of the view, one unit is 100 pixels.
        Device::SetScreenSize({1600, 900});
        Write("scenes.json", R"(["Loading", "Town", "Small town"])");
        Write("data/TestCameras.json",
              R"({"type": "KTCameraManager", "interactiveLayer": "L_INTERACTIVE", "scrollSpeed": 1})");
        Write("data/TestSounds.json", R"({"type": "KTSoundManager"})");
        Write("data/TestProgress.json", R"({"type": "KTSaveManager"})");
        Write("data/TestSettings.json",
              R"({"type": "KTGeneralGameManager", "startRoom": {"RoomName": "Start"}, "rooms": [
            {"RoomName": "Start", "leftLimit": 0, "rightLimit": 40},
            {"RoomName": "Kitchen", "leftLimit": 40, "rightLimit": 80},
            {"RoomName": "Cellar", "leftLimit": 80, "rightLimit": 100, "DisableSliderInThisRoom": true}]})");
        Write("scenes/Town.json", R"({"objects": [
            {"name": "Game", "KTGameManager": {"GameName": "test", "gameCamera": "/Camera", "loadObject": "/Cover",
                "managers": ["TestCameras", "TestSettings", "TestSounds", "TestProgress"]}},
            {"name": "Camera", "tag": "MainCamera", "at": [8, 4.5, -10],
                "Camera": {"orthographicSize": 4.5}, "KTCameraBounds": {}, "AudioListener": {}},
            {"name": "Cover", "SpriteRenderer": {}},
            {"name": "Canvas", "UICanvasMainScene": {}},
            {"name": "Start", "KTRoom": {"RoomTag": {"RoomName": "Start"}}},
            {"name": "Kitchen", "KTRoom": {"RoomTag": {"RoomName": "Kitchen"}, "PreviousRoom": {"RoomName": "Start"}}},
            {"name": "Cellar", "KTRoom": {"RoomTag": {"RoomName": "Cellar"}, "PreviousRoom": {"RoomName": "Kitchen"}}}]})");
    }

    // This also removes what a test wrote itself, so the next one begins with the constructor's
    // content.
    ~GameTown() override { std::filesystem::remove_all(folder); }

    void Write(const std::string& file, std::string_view text) {
        // A file stream doesn't make missing folders.
        std::filesystem::create_directories((folder / file).parent_path());
        // The stream is a temporary and closes at the end of this statement, so the text is
        // complete before anything reads it. An older file is replaced.
        std::ofstream(folder / file) << text;
    }

    // Loads the town; without saved rooms it starts at once.
    void LoadTown(bool sharing = false) {
        // This must be set before the scene loads, as it decides how the town starts.
        if (!sharing) Preferences::Set("DisableSave", 1);
        Scene::Load("Town");
        Frame::Advance(sharing ? 90 : 3);
        // A failure leaves this function, but the test that called it runs on.
        ASSERT_TRUE(KTGameManager::GameStarted());
    }

    static KTCameraManager& Cameras() { return *KTCameraManager::Instance(); }
    static std::string Room() { return Cameras().CurrentRoom()->RoomName; }
    static float CameraX() { return Cameras().CameraTransform()->Position().x; }
    // The result holds for the camera's present place. After scrolling, the same spot has another
    // pixel.
    static Vector2 Pixel(Vector2 world) { return Cameras().GameCamera()->WorldToScreen(world); }

    // Finger gestures in pixels, with one step in each frame.
    static void Press(Vector2 pixel, int finger = 0) {
        Input::Press(finger, pixel);
        Frame::Advance();
    }

    static void Move(Vector2 from, Vector2 to, int frames, int finger = 0) {
        for (int i = 1; i <= frames; ++i) {
            // Counting from 1 skips the starting point and ends exactly on the goal: 800 to 100 in
            // 4 frames gives 625, 450, 275 and 100.
            Input::Move(finger, Lerp(from, to, float(i) / frames));
            Frame::Advance();
        }
    }

    static void Release(int finger = 0) {
        Input::Release(finger);
        Frame::Advance();
    }
};
