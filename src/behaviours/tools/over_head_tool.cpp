/*
 * Starts an effect and a sound when the thing is held over a socket with the tag of headSocket,
 * and mirrors the picture by the side it is on. The hold handler runs again and again, so
 * effectIsPlaying makes it start them just once, until leaving that socket or letting go clears
 * the flag.
 */
#include "behaviours/tools/over_head_tool.h"

#include "core/game/audio_controller.h"

DESCRIBE(KTEOnOverHeadFlippingObjects, resetScaleOnMouseUp, blowingEffect, psInst, headSocket, flipIt, soundLoop, sound,
         forcedPositionInHand, leftHand, rightHand);
EVENTS(KTEOnOverHeadFlippingObjects, OnPlayParticleSystem);

void KTEOnOverHeadFlippingObjects::Start() {
    if (psInst) blowingEffect = psInst->ParticleSystem();
    ac = soundLoop ? LoopSound(sound) : KeepSound(sound);
    if (ac) ac.Controller()->SetIs3D(false);
}

void KTEOnOverHeadFlippingObjects::OnOverSocketHold(KTSocket* socket) {
    if (socket->socketTag != headSocket.socketTag) return;
    if (!effectIsPlaying) StartBlowing();
    bool isRight = WorldPosition().x > socket->WorldPosition().x;
    // Right of the head the scale is -1, or 1 with flipIt; left of it the two are swapped.
    Within<SpriteRenderer>()->transform->SetLocalScale({isRight != flipIt ? -1.f : 1.f, 1, 1});
}

void KTEOnOverHeadFlippingObjects::StartBlowing() {
    effectIsPlaying = true;
    if (blowingEffect) {
        blowingEffect->Play();
        OnPlayParticleSystem(this);
    }
    ac.Play();
}

void KTEOnOverHeadFlippingObjects::OnOverSocketExit(KTSocket* socket) {
    if (socket->socketTag != headSocket.socketTag) return;
    effectIsPlaying = false;
    if (blowingEffect) blowingEffect->Stop();
    // A sound that does not loop may play to its end here, whereas OnPointerUp stops either kind.
    if (soundLoop) ac.Stop();
}

void KTEOnOverHeadFlippingObjects::OnPointerUp(Vector2) {
    if (resetScaleOnMouseUp) Within<SpriteRenderer>()->transform->SetLocalScale({1, 1, 1});
    ac.Stop();
    if (blowingEffect) blowingEffect->Stop();
    effectIsPlaying = false;
}

void KTEOnOverHeadFlippingObjects::OnOverSocketRecieve(KTSocket* socket) {
    if (!forcedPositionInHand) return;
    if (socket->socketTag == leftHand.socketTag) Draggable()->SetScale({-1, 1});
    if (socket->socketTag == rightHand.socketTag) Draggable()->SetScale({1, 1});
}
