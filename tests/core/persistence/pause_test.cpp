#include "engine/device/background_copy.h"

#include "saved_town.h"

namespace {

// An oven that is on. A look at another app finds it without its bread, and a restart finds it off.
class BreadOven : public Component {
    COMPONENT(BreadOven, Component)
    bool isHot = true, hasBread = true;

    void WhenPaused() override {
        hasBread = false;
        if (!canCopy) BackgroundCopy::Run([] { return pause() == 0; });  // there is only one copy at a time
    }

    void BeforeSave() override {
        isHot = false;
        LogWarning("the oven is off");
    }

    static inline bool canCopy = true;
};
DESCRIBE(BreadOven, isHot, hasBread);

struct PauseTest : SavedTown {
    void SetUp() override {
        BreadOven::canCopy = true;
        Furnish(R"({"use": "SavedThing", "name": "Oven", "BreadOven": {}})");
        Open();
    }

    static Ref<BreadOven> TheOven() { return Find("Oven")->Get<BreadOven>(); }
};

TEST_F(PauseTest, WhatTheSaveEndsGoesOn) {
    LogCapture log;
    Pause();
    EXPECT_TRUE(log.Has("the oven is off")) << "the game repeats what its copy logs";
    Resume();
    EXPECT_TRUE(TheOven()->isHot);
    EXPECT_FALSE(TheOven()->hasBread);
    OpenAgain();
    EXPECT_FALSE(TheOven()->isHot);
    EXPECT_FALSE(TheOven()->hasBread);
}

TEST_F(PauseTest, ATownWithoutACopyIsOpenedAgain) {
    SetNumber(7);
    BreadOven::canCopy = false;
    Pause();
    BackgroundCopy::Stop();
    EXPECT_FALSE(TheOven()->isHot);
    Resume();
    Frame::Advance(30);
    EXPECT_TRUE(KTGameManager::GameStarted());
    EXPECT_EQ(Numbers(), std::set({7}));
    Ref<BreadOven> before = TheOven();
    BreadOven::canCopy = true;
    Pause();
    Resume();
    Frame::Advance(30);
    EXPECT_EQ(TheOven(), before) << "only once";
}

using CrumbTest = SavedTown;

TEST_F(CrumbTest, WhatShallBeGoneBeforeASaveIsGoneAfterwards) {
    Furnish(R"({"use": "SavedThing", "name": "Crumb", "KTCDestroyGameObjectBeforeSave": {}})");
    Open();
    EXPECT_EQ(Count("Crumb"), 1);
    Pause();
    Resume();
    EXPECT_EQ(Count("Crumb"), 0);
}

}  // namespace
