#include "engine/device/background_copy.h"

#include <atomic>
#include <thread>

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

TEST(BackgroundCopyTest, LogsAlthoughAnotherThreadWasLogging) {
    std::atomic<bool> isLogging = false, mayEnd = false;
    LogListener slow(
        [&](LogLevel, auto&) {
            isLogging = true;
            isLogging.notify_all();
            mayEnd.wait(false);
        },
        false);
    std::jthread other([] { LogInfo("a slow line"); });
    isLogging.wait(false);
    bool isCopied = BackgroundCopy::Run([] {
        alarm(5);  // instead of hanging for long
        LogInfo("a line of the copy");
        return true;
    });
    mayEnd = true;
    mayEnd.notify_all();
    EXPECT_TRUE(isCopied && BackgroundCopy::Await());
}

}  // namespace
