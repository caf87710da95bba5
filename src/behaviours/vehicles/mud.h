#pragma once
#include "core/script.h"

// The mud on a car.
class KTCGarageCarMud : public KTBehaviour {
    COMPONENT(KTCGarageCarMud, KTBehaviour)
    List<Ref<SpriteRenderer>> mudSprites;
    float mudy = 0;  // how much mud there shall be, 0 to 1

    void Start() override {
        std::erase(mudSprites, nullptr);
        UpdateMud();
    }

    void UpdateMud();      // shows this at once
    void SlowUpdateMud();  // shows this step by step, as the mud is washed off

  private:
    Routine Slow();
};

// A vehicle that names its mud, which may stand anywhere.
struct IMuddy {
    virtual ~IMuddy() = default;
    virtual Ref<KTCGarageCarMud> Mud() const = 0;
};
