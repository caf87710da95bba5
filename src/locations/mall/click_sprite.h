#pragma once
#include "core/script.h"

// A picture that every tap exchanges for the next.
class KTCMallOnClickSprite : public KTBehaviour {
    COMPONENT(KTCMallOnClickSprite, KTBehaviour)
    Ref<KTClickableObject> clickable;  // its own, unless set
    std::vector<Ref<Sprite>> sprites;
    int currentSprite = 0;
    Ref<SpriteRenderer> spriteRenderer;

    void Start() override;
    void SetSprite(int index);  // ignored when there is none

  private:
    void HandlePointerDown() { SetSprite((currentSprite + 1) % int(sprites.size())); }
};
