#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>
#include <set>

#include "core/basics/saved_files.h"
#include "core/game/game_manager.h"
#include "core/game/identifier.h"
#include "core/game/rooms.h"
#include "core/game/save_manager.h"
#include "core/objects/camera_manager.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/share_item.h"
#include "core/objects/sprites.h"
#include "core/persistence/sharing.h"
#include "engine/device/device.h"
#include "engine/scene/content.h"

// Somebody, without a face and hands.
class Traveller : public KTBehaviour, public ICharacter {
    COMPONENT(Traveller, KTBehaviour)
    std::string mood;
};

// The town of an app. The rooms "Kitchen" and "Cellar" are side by side, each 20 wide with a floor. "Ball" lies in the
// kitchen, "Duck" in the cellar, and "Clock" outside of both. "Anna" stands in the kitchen of the app "home". "Zoe"
// comes with every app, and yet there is only one of her.
struct SavedTown : testing::Test {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "saved_town";

    SavedTown() { UseContent(folder / "home"); }
    ~SavedTown() override { std::filesystem::remove_all(folder); }

    // Writes the content of the app after which the folder is named, and uses only this content. At its first start, an
    // app needs time to share all that it has.
    static void UseContent(const std::filesystem::path& content);
    static void Write(const std::string& file, const std::string& text);  // writes into that content
    static void Replace(const std::string& file, const std::string& from, const std::string& to);  // everywhere in it
    // Both take objects as JSON. Add puts them into the scene, outside of the rooms. Furnish puts them into the saved
    // part of the kitchen, and beside it.
    static void Add(const std::string& objects);
    static void Furnish(const std::string& saved, const std::string& beside = "");

    // Starts the app, and waits until its rooms are restored.
    static void Open();
    static void Pause() { Device::ReportPause(true); }
    static void Resume() {
        Device::ReportPause(false);
        Frame::Advance(3);
    }

    // Like an app that ended and is opened again.
    static void OpenAgain();

    static GameObject* Find(const std::string& name);  // fails unless there is exactly one
    static int Count(const std::string& name);
    // Writes a number onto things in each of the files, to tell one save from another.
    static void SetNumber(int number);
    static std::set<int> Numbers();
    static Transform* Floor(const std::string& room);
    // Makes a thing that travels, as if the app `origin` had made it.
    static KTShareItem* AddShared(Transform* parent, const std::string& origin, int id, float memory = 0);
    static std::filesystem::path Shared() { return KTGameManager::SharedFolder(); }
};
