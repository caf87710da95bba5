#pragma once
#include "behaviours/toolkit/effect.h"
#include "core/script.h"

// A ball from a machine, with a toy inside. A tap opens the ball, and the toy stays for `duration`.
class KTEBallWithToy : public KTBehaviour {
    COMPONENT(KTEBallWithToy, KTBehaviour)
    Ref<PhysicsMaterial2D> ballMat;  // for toys that are balls themselves
    Ref<AudioClip> sound;
    float duration = 90;       // seconds
    bool ballLifeTime = true;  // false: a tap doesn't open it
    Effect ips;
    bool isToy = false;
    Ref<Sprite> ballSprite;  // the picture of toys that are balls
    Ref<SpriteRenderer> mainSprite, toySprite;

    void SetToBall() { SetOpen(false); }
    void SetToToy() { SetOpen(true); }  // for partners

    void Start() override;

  private:
    void SetOpen(bool isOpen);
    void HandleTap();
    void HandleReturned();
    void DestroyGO();

    Ref<PhysicsMaterial2D> closedBallMaterial;
};
