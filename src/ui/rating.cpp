/*
 * Asks the store for its review window in two steps, after a second's delay, and gives up with a
 * warning when a step reports an error.
 */
#include "ui/rating.h"

#include "engine/device/services.h"

DESCRIBE(KTNativeInAppRating, CanShowWindow).NotSaved();
METHODS(KTNativeInAppRating, Request);

constexpr float WaitForRatingAPI = 5;

void KTNativeInAppRating::Request() {
    // Cleared before the store answers, so a failed attempt leaves it off too.
    CanShowWindow = false;
    StartRoutine(RequestWindow());
}

Routine KTNativeInAppRating::RequestWindow() {
    co_await Seconds(1);
    LogInfo("[NativeAppRating] Started flow!");
    // The order matters: ShowReview is reached only after PrepareReview has finished without error
    // and the wait has passed.
    for (auto* ask : {&Store::PrepareReview, &Store::ShowReview}) {
        auto answer = ask();
        co_await UntilDone(answer);
        bool isPrepared = ask == &Store::PrepareReview;
        if (!answer->error.empty()) {
            auto* end = isPrepared ? ")." : ")";
            LogWarning("[NativeAppRating] Could not show rating window. ($" + answer->error + end);
            co_return;
        }
        if (isPrepared) co_await Seconds(WaitForRatingAPI);
    }
}
