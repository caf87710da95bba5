#pragma once
#include "core/game/singletons.h"

// Asks the store, at a happy moment, to ask for a review.
class KTNativeInAppRating : public MonoSingleton<KTNativeInAppRating> {
    COMPONENT(KTNativeInAppRating, MonoSingleton<KTNativeInAppRating>)
    bool CanShowWindow = false;  // at the next opportunity
    void Request();

  private:
    Routine RequestWindow();
};
