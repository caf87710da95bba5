#pragma once
#include "core/script.h"

// The mud on a car.
class KTCGarageCarMud : public KTBehaviour {
    COMPONENT(KTCGarageCarMud, KTBehaviour)
    std::vector<Ref<SpriteRenderer>> mudSprites;
    float mudy = 0;  // how much there shall be, 0 to 1

    void Start() override { UpdateMud(); }
    void UpdateMud();      // at once
    void SlowUpdateMud();  // washed off, a little at a time

  private:
    Routine Slow();
};
