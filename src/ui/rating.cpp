#include "ui/rating.h"

#include "engine/device/services.h"

DESCRIBE(KTNativeInAppRating).NotSaved();
METHODS(KTNativeInAppRating, Request);

constexpr float WaitForRatingAPI = 5;

void KTNativeInAppRating::Request() {
    CanShowWindow = false;
    StartRoutine(RequestWindow());
}

Routine KTNativeInAppRating::RequestWindow() {
    co_await Seconds(1);
    LogInfo("[NativeAppRating] Started flow!");
    for (auto* ask : {&Store::PrepareReview, &Store::ShowReview}) {
        auto answer = ask();
        co_await UntilDone(answer);
        if (!answer->error.empty()) {
            LogWarning("[NativeAppRating] Could not show rating window. ($" + answer->error + ").");
            co_return;
        }
        if (ask == &Store::PrepareReview) co_await Seconds(WaitForRatingAPI);
    }
}
