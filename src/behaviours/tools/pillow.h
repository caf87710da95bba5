#pragma once
#include "core/script.h"

// A pillow, with a dent while somebody lies on it or a finger holds it.
class KTEPillow : public KTInteractive {
    COMPONENT(KTEPillow, KTInteractive)
    Ref<Sprite> sprite0, sprite1;  // with the dent, and without

    void SetState(int state);  // how many lie there
    void OnPointerDown(Object*, Vector2) override { SetState(1); }
};
