/*
 * A press locks the button, then runs the pictures and the swing as two independent routines.
 * Saving puts both back to rest.
 */
#include "behaviours/taps/push_button.h"

DESCRIBE(KTCMallButton, sprites, spriteRenderer, delay, angle, duration);
METHODS(KTCMallButton, PlayAnimation);

void KTCMallButton::PlayAnimation() {
    if (HasPictures()) StartRoutine(Anim());
}

void KTCMallButton::OnPointerDown(Vector2) {
    float swing = angle != 0 ? 2 * duration : 0;
    float press = HasPictures() ? delay * float(sprites.size() - 1) : swing;
    // The shorter of the two sets the lock: 4 pictures at 0.1 seconds give 0.3, even beside a
    // swing of 2 seconds. The longer one may still run at the next press, so it is stopped below.
    float busy = angle != 0 ? std::min(swing, press) : press;
    if (busy > 0) LockFor(busy);
    StopAllRoutines();
    if (angle != 0) StartRoutine(Rotation());
    PlayAnimation();
}

Routine KTCMallButton::Anim() {
    for (size_t picture = 1; picture < sprites.size(); ++picture) {
        spriteRenderer->SetSprite(sprites[picture]);
        co_await Seconds(delay);
    }
    spriteRenderer->SetSprite(sprites[0]);
    SetColliders(true);  // a button that was shown pressed can be pressed from now on
}

Routine KTCMallButton::Rotation() {
    co_await Over(2 * duration, [this](float part) {
        // The angle rises to its full value at half time and falls back to 0. The remainder takes
        // the short way round: 270 swings to -90.
        SetWorldRotation(std::remainder(angle, 360.f) * (1 - std::abs(2 * part - 1)));
    });
}

void KTCMallButton::BeforeSave() {
    SetColliders(true);
    if (angle != 0) SetWorldRotation(0);
    if (HasPictures()) spriteRenderer->SetSprite(sprites[0]);
}
