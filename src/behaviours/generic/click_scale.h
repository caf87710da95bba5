#pragma once
#include "core/script.h"

// Grows and shrinks something with every tap. One that comes on the way turns it back; what ends tiny hides.
class KTCHomeOnClickScale : public KTInteractive {
    COMPONENT(KTCHomeOnClickScale, KTInteractive)
    enum class purpose { Increase, Decrease, Both };  // what taps may do

    Ref<Transform> scalable;
    Vector2 intervall;   // its small and its large size
    float delay = 0;     // seconds before it moves
    float duration = 0;  // from one size to the other
    purpose myPurpose{};

    void Start() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void BeforeSave() override;  // it is large or small, and nothing between
    virtual void Scale();

  protected:
    bool increase = false;  // what the next movement does

  private:
    Routine StartScale();
    void End();
    bool isMoving = false;  // or was stopped on the way
};
ENUM(KTCHomeOnClickScale::purpose, Increase, Decrease, Both)
