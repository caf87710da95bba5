#pragma once
#include "core/script.h"

// A picture. Every tap replaces it by the next one.
class KTCMallOnClickSprite : public KTBehaviour {
    COMPONENT(KTCMallOnClickSprite, KTBehaviour)
    Ref<KTClickableObject> clickable;  // its own, unless set
    std::vector<Ref<Sprite>> sprites;
    int currentSprite = 0;
    Ref<SpriteRenderer> spriteRenderer;

    void Start() override;
    void SetSprite(int index);  // does nothing if there is no such sprite

  private:
    void HandlePointerDown() { SetSprite((currentSprite + 1) % int(sprites.size())); }
};
