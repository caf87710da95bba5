#pragma once
#include "core/script.h"

// Each tap makes a thing grow or shrink. A tap during the movement turns it back. A thing that ends tiny is hidden.
class KTCHomeOnClickScale : public KTInteractive {
    COMPONENT(KTCHomeOnClickScale, KTInteractive)
    enum class purpose { Increase, Decrease, Both };  // what taps may do

    Ref<Transform> scalable;
    Vector2 intervall;   // x: the small scale, y: the large one
    float delay = 0;     // seconds before it moves
    float duration = 0;  // from one size to the other
    purpose myPurpose{};

    void Start() override;
    void OnPointerDown(Vector2 position) override;
    void BeforeSave() override;  // jumps to the end of the movement
    virtual void Scale();

  protected:
    bool increase = false;  // the last tap makes the thing grow

  private:
    Routine StartScale();
    void End();
    bool isMoving = false;  // also after a tap has stopped the movement on its way
};
