#pragma once
#include "core/script.h"

// A thing with several looks, like a towel: one look while a finger holds it, one on the ground, and one in some
// sockets.
class KTESpriteManager : public KTInteractive {
    COMPONENT(KTESpriteManager, KTInteractive)
    bool setDragStateOnDestroy = false;
    Ref<Sprite> onDrag;
    float onDragRotation = 0;
    bool setGroundStateOnDestroy = false;
    Ref<Sprite> onGround;
    float onGroundRotation = 0;
    Ref<Sprite> inSocket;
    float inSocketRotation = 0;
    List<SensitiveType> sockets;
    bool noStackInGivenSockets = false;

    void SetMainSprite(const Ref<Sprite>& look, float rotation);  // until the thing changes its look by itself

    void Start() override;
    void OnPointerDown(Vector2) override { ShowHeld(); }
    void OnPointerUp(Vector2 position) override;
    void OnBeforeSocketReceive(KTSocket* socket) override;
    void OnOverHoverUp(KTHovering* hover) override;
    void OnRemovedFromSocket(KTSocket* socket) override;
    void OnDestroy() override;

  private:
    void ShowHeld() { SetMainSprite(onDrag, onDragRotation); }
    void ShowOnGround() { SetMainSprite(onGround, onGroundRotation); }
    void ShowInSocket();
    void SetCanStack(bool can);
    void DestroyHandler();
};
