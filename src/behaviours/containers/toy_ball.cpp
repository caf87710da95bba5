/*
 * Shows either a closed ball or its toy on one object by switching between two pictures. Start
 * keeps the closed ball's material before SetOpen can replace it. A tap opens the ball and starts
 * the timer that removes it, and its removal cancels the timer and closes it again.
 */
#include "behaviours/containers/toy_ball.h"

#include "behaviours/things/fade_object.h"

DESCRIBE(KTEBallWithToy, ballMat, sound, duration, ballLifeTime, ips, isToy, ballSprite, mainSprite, toySprite);
METHODS(KTEBallWithToy, SetToBall, SetToToy);

void KTEBallWithToy::Start() {
    closedBallMaterial = Get<KTDraggableObject>()->Physics()->SupportCollider()->GetMaterial();
    SetOpen(isToy);
    if (!ballLifeTime) return;
    auto ball = Get<KTDraggableObject>();
    Listen(ball->OnTapped, &Self::HandleTap);
    Listen(ball->OnDestroyEvent, &Self::HandleReturned);
    if (isToy) After(duration, &Self::DestroyGO);
}

void KTEBallWithToy::SetOpen(bool isOpen) {
    isToy = isOpen;
    mainSprite->gameObject->SetActive(!isOpen);
    toySprite->gameObject->SetActive(isOpen);
    auto ball = Get<KTDraggableObject>();
    ball->Sprites()->mainSprite = isOpen ? toySprite : mainSprite;
    auto physics = ball->Physics();
    if (!physics->DraggableCollider()->Enabled() || !physics->SupportCollider()->Enabled()) return;  // in a bag
    physics->UpdateColliders();
    // A toy whose picture is ballSprite gets ballMat; other toys get no material, not that of the
    // closed ball.
    auto toy = toySprite->GetSprite() == ballSprite ? ballMat : nullptr;
    physics->SupportCollider()->SetMaterial(isOpen ? toy : closedBallMaterial);
}

void KTEBallWithToy::HandleTap() {
    if (isToy || !toySprite->GetSprite()) return;
    ips.Play();
    PlaySound(sound);
    SetOpen(true);
    After(duration, &Self::DestroyGO);
}

void KTEBallWithToy::DestroyGO() {
    if (auto fade = Get<KTEFadeObject>())
        fade->StartFade();
    else
        Get<KTDraggableObject>()->DestroyMe();
}

// The ball is closed again when it comes back from the pool.
void KTEBallWithToy::HandleReturned() {
    // A timer left running would remove the ball in its next use.
    CancelAllAfter();
    SetToBall();
}
