/*
 * Gives each test a fresh folder with the paths of the files that sibling apps share, and removes
 * it with all its contents afterwards.
 */
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/device/device.h"

// An empty folder, like the one that sibling apps share.
struct SharedFolder : testing::Test {
    SharedFolder() { std::filesystem::create_directories(folder); }
    ~SharedFolder() override { std::filesystem::remove_all(folder); }

    void WriteAssets(std::string_view bytes) { std::ofstream(assets, std::ios::binary) << bytes; }

    // Must stay above the other paths, because members are initialized in this order and those are
    // built from it.
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "shared";
    const std::filesystem::path assets = folder / "assetsData.assets", lock = folder / "assetsData.lock",
                                index = folder / "assetsData.index";
};
