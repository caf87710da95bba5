#pragma once
#include "core/script.h"

// A picture that plays a row of frames after a tap.
class KTCStreetSpriteAnimation : public KTInteractive {
    COMPONENT(KTCStreetSpriteAnimation, KTInteractive)
    Ref<SpriteRenderer> sprRenderer;
    List<Ref<Sprite>> frames;
    float frameTime = 0.1f;  // seconds
    bool loop = false;
    int loopCount = 0;  // rounds, if loop is set; -1: until the next tap
    bool pingPong = false;

    void Play();  // does nothing while it plays
    void Stop() { playing.Stop(); }

    void OnPointerDown(Vector2 position) override;
    void BeforeSave() override;

  private:
    Routine PlayAnim();
    RoutineHandle playing;
};
