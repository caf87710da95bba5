#pragma once
#include "core/script.h"

// A pillow, with a dent while a finger holds it, or somebody lies on it.
class KTEPillow : public KTInteractive {
    COMPONENT(KTEPillow, KTInteractive)
    Ref<Sprite> sprite0, sprite1;  // with the dent, without it

    void SetState(int state);  // the number of people on it
    void OnPointerDown(Vector2) override { SetState(1); }
    void OnPointerUp(Vector2) override {
        if (!Draggable()->CurrentSocketParent()) SetState(0);
    }

    void OnOverSocketRecieve(KTSocket*) override { SetState(0); }  // a bed sets the right state after this
};
