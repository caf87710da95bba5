#pragma once
#include "core/script.h"

// A pillow, with a dent while somebody lies on it.
class KTEPillow : public KTInteractive {
    COMPONENT(KTEPillow, KTInteractive)
    Ref<Sprite> sprite0, sprite1;  // with somebody, with nobody

    void SetState(int state);  // how many lie there
    void OnPointerDown(Object*, Vector2) override { SetState(1); }
};
