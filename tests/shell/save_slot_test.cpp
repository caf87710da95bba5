/*
 * Writes a save slot and a list of services to disk and reads them back, and checks how lists of
 * numbers become text. Each test removes the file it has made.
 */
#include "shell/save_slot.h"

#include <gtest/gtest.h>

#include "engine/device/device.h"
#include "engine/scene/game_object.h"

namespace {

TEST(SaveSlotTest, WhatIsKeptComesBack) {
    auto file = Folders::Data() / "slot.json";
    Save slot;
    Utils::Set(slot, "rooms", 172);
    Utils::Set(slot, "name", "Toy town");
    EXPECT_TRUE(Utils::Serialize_New(file, slot));
    auto read = Utils::Deserialize_New(file);
    EXPECT_EQ(Utils::GetInt(read, "rooms", 0), 172);
    EXPECT_EQ(Utils::GetString(read, "name", ""), "Toy town");
    EXPECT_EQ(Utils::GetBool(read, "rooms", true), true) << "of another kind";
    std::filesystem::remove(file);

    EXPECT_EQ(Utils::ConvertIntListToString({3, 14, 15}), "3|14|15|");
    // A number counts only when a bar follows it, so the 2 is dropped. That is why the bar behind
    // the last number matters above.
    EXPECT_EQ(Utils::ConvertStringToIntList("1|2"), std::vector{1});
}

TEST(SaveSlotTest, TheListOfServicesLiesWhereTheProgramWasStarted) {
    // The current folder belongs to the whole process, so it is put back at the end.
    auto here = std::filesystem::current_path();
    std::filesystem::current_path(Folders::Data());
    auto* list = GameObject::Create("Services")->Add<LoadServicesData>();
    list->servicesDatas.AddItem({"toy.farm", "Toys", "7", "Toy farm"});
    EXPECT_TRUE(list->SaveJson());
    EXPECT_EQ(LoadServicesData::LoadJson().datas.at(0).gameName, "Toy farm");
    std::filesystem::remove("servicesInformations.json");
    std::filesystem::current_path(here);
}

}  // namespace
