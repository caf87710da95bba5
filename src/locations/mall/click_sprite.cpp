/*
 * Start shows the starting picture and listens for presses, which step through the list and wrap
 * around by way of SetSprite.
 */
#include "locations/mall/click_sprite.h"

DESCRIBE(KTCMallOnClickSprite, clickable, sprites, currentSprite, spriteRenderer).NotSaved();

void KTCMallOnClickSprite::Start() {
    if (!clickable) clickable = Get<KTClickableObject>();
    // With no sprites it must not listen, because HandlePointerDown takes a remainder by their
    // number.
    if (!clickable || !spriteRenderer || sprites.empty()) return;
    Listen(clickable->OnPointerDown, &Self::HandlePointerDown);
    SetSprite(currentSprite);
}

void KTCMallOnClickSprite::SetSprite(int index) {
    if (index < 0 || index >= int(sprites.size())) return;
    currentSprite = index;
    if (spriteRenderer) spriteRenderer->SetSprite(sprites[index]);
}
