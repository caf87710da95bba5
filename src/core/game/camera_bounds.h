#pragma once
#include "core/basics/rectangle.h"
#include "core/game/singletons.h"
#include "engine/draw/camera.h"

// Part of the game camera. It knows which rectangle of the world the camera sees.
class KTCameraBounds : public MonoSingleton<KTCameraBounds> {
    COMPONENT(KTCameraBounds, MonoSingleton<KTCameraBounds>)

    // The same answer all through a frame.
    const Rectangle& Rect();
    Ref<Camera> GameCamera();
    void Shake();  // for a quarter of a second; does nothing while the camera shakes already

  private:
    Routine YShake();

    RoutineHandle shake;
    Ref<Camera> gameCamera;
    Rectangle rect;
    int frameIndex = -1;
};
