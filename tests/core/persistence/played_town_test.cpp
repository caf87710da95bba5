#include <cstdlib>

#include "engine/device/device.h"
#include "setting.h"
#include "visit.h"

// A kitchen and a bedroom as the first build saved them: packed is what the folder "shared" held then, with the numbers
// of the pictures and sounds in assetsData, but without themselves. Somebody had played there: the fridge stands open, the lamp is on, the baker sits on
// a chair, banana, glass, pinwheel and car lie elsewhere, the car even in the other room, and spoon and crown are gone for
// good.
struct PlayedTown : Visit {
    void SetUp() override {
        auto packed = SourceFolder() / "tests/core/persistence/played_town.tgz";
        auto command = "tar -xzf '" + packed.string() + "' -C '" + Folders::Shared().string() + "'";
        ASSERT_EQ(std::system(command.c_str()), 0) << command;
    }
    static bool IsAt(const std::string& path, Vector2 place) {
        return IsThere(path) && Distance(Vector2(At(path)->transform->LocalPosition()), place) < 0.05f;
    }
};

TEST_F(PlayedTown, OpensWithEveryLaterBuild) {
    Open("Kitchen", {"Bedroom"});
    for (int start = 0; start < 2; ++start) {
        SCOPED_TRACE(start);
        EXPECT_TRUE(IsAt("Things/Floor/banana", {-6, 0.6f}));
        EXPECT_TRUE(IsAt("Things/Floor/Glass", {0.5f, 0.6f}));
        EXPECT_TRUE(IsAt("Things/Floor/car", {-1, 0.5f}));
        EXPECT_TRUE(IsAt("Bedroom/Things/Floor/pinwheel", {-1, 0.5f}));
        EXPECT_TRUE(IsThere("Things/Chair/Seat/Baker"));
        EXPECT_TRUE(IsThere("Things/Fridge/On"));
        EXPECT_TRUE(IsThere("Bedroom/Things/Lamp/On"));
        for (auto* gone : {"Things/Table/Surface/Spoon", "Bedroom/Things/Bookcase/Lower/crown",
                           "Bedroom/Things/Bookcase/Middle/car", "Things/Window sill/Glass"})
            EXPECT_FALSE(IsThere(gone)) << gone;
        for (auto& file : std::filesystem::recursive_directory_iterator(Folders::Shared()))
            EXPECT_NE(file.path().extension(), ".damaged") << file.path();
        OpenAgain();
    }
}
