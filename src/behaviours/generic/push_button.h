#pragma once
#include "core/script.h"

// A button that shows its press picture by picture, and may swing. It can't be pressed meanwhile.
class KTCMallButton : public KTInteractive {
    COMPONENT(KTCMallButton, KTInteractive)
    std::vector<Ref<Sprite>> sprites;  // the first one at rest
    Ref<SpriteRenderer> spriteRenderer;
    float delay = 0;     // seconds for each picture
    float angle = 0;     // degrees of the swing
    float duration = 1;  // seconds there, and as many back

    void PlayAnimation();  // without a finger

    void OnPointerDown(Object* sender, Vector2 position) override;
    void BeforeSave() override { Rest(); }

  private:
    void Rest();
    Routine Anim();
    Routine Rotation();
};
