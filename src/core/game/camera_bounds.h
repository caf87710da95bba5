#pragma once
#include "core/game/singletons.h"
#include "core/objects/rectangle.h"
#include "engine/draw/camera.h"

// On the game camera: what it sees of the world.
class KTCameraBounds : public MonoSingleton<KTCameraBounds> {
    COMPONENT(KTCameraBounds, MonoSingleton<KTCameraBounds>)

    // The same answer all through a frame.
    const Rectangle& Rect();
    Ref<Camera> GameCamera();
    void Shake();  // a quarter of a second; nothing while one runs
    bool Shaking = false;

    void Start() override;

  private:
    Routine YShake();

    Ref<Camera> gameCamera;
    Rectangle rect;
    int frameIndex = -1;
};
