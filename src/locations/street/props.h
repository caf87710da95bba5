#pragma once
#include "core/script.h"
#include "engine/draw/renderer.h"

// A picture that plays a row of others when it is tapped, or asked to.
class KTCStreetSpriteAnimation : public KTInteractive {
    COMPONENT(KTCStreetSpriteAnimation, KTInteractive)
    Ref<SpriteRenderer> sprRenderer;
    std::vector<Ref<Sprite>> frames;
    float frameTime = 0.1f;  // seconds
    bool loop = false;
    int loopCount = 0;  // -1: for ever; without loop it is once
    bool pingPong = false;

    void Play();
    void Stop();

    void OnPointerDown(Object* sender, Vector2 position) override;

  private:
    Routine PlayAnim();
    RoutineHandle playing;
};
