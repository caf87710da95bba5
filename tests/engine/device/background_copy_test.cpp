#include "engine/device/background_copy.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "engine/object/log.h"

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
