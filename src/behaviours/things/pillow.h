#pragma once
#include "core/script.h"

// A pillow, with a dent after a finger has taken it, and while somebody lies on it.
class KTEPillow : public KTInteractive {
    COMPONENT(KTEPillow, KTInteractive)
    Ref<Sprite> sprite0, sprite1;  // with the dent, without it
    bool puffsUp = false;          // has no dent any more when the finger lets it go

    void SetState(int state);  // the number of people on it
    void OnPointerDown(Vector2) override { SetState(1); }
    void OnPointerUp(Vector2) override {
        if (puffsUp && !Draggable()->CurrentSocketParent()) SetState(0);
    }

    void OnOverSocketRecieve(KTSocket*) override {
        if (puffsUp) SetState(0);  // a bed sets the right state after this
    }
};
