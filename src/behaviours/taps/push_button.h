#pragma once
#include "core/script.h"

// A button with a picture for each step of a press. It may also swing. It can't be pressed again until the pictures or
// the swing are over.
class KTCMallButton : public KTInteractive {
    COMPONENT(KTCMallButton, KTInteractive)
    List<Ref<Sprite>> sprites;  // the first one is shown at rest
    Ref<SpriteRenderer> spriteRenderer;
    float delay = 0;     // seconds for each picture
    float angle = 0;     // degrees of the swing
    float duration = 1;  // seconds of the swing out, and again of the way back

    void PlayAnimation();  // shows a press without a tap

    void OnPointerDown(Vector2 position) override;
    void BeforeSave() override;  // a button is saved at rest

  private:
    bool HasPictures() const { return spriteRenderer && !sprites.empty() && sprites[0]; }
    Routine Anim();
    Routine Rotation();
};
