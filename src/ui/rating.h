#pragma once
#include "core/game/singletons.h"

// Asks the app store to ask for a review. Others request this at a happy moment, like after a present.
class KTNativeInAppRating : public MonoSingleton<KTNativeInAppRating> {
    COMPONENT(KTNativeInAppRating, MonoSingleton<KTNativeInAppRating>)
    bool CanShowWindow = false;  // whether to ask at the next opportunity
    void Request();

  private:
    Routine RequestWindow();
};
