#include "core/game/camera_bounds.h"

#include "engine/math/random.h"

DESCRIBE(KTCameraBounds).NotSaved();
METHODS(KTCameraBounds, Shake);

Ref<Camera> KTCameraBounds::GameCamera() {
    if (!gameCamera) gameCamera = Get<Camera>();
    return gameCamera;
}

const Rectangle& KTCameraBounds::Rect() {
    if (frameIndex == Time::FrameCount()) return rect;
    frameIndex = Time::FrameCount();
    float height = 2 * GameCamera()->orthographicSize;
    rect = {WorldPosition().x, WorldPosition().y, height * GameCamera()->Aspect(), height};
    return rect;
}

void KTCameraBounds::Shake() {
    if (!shake) shake = StartRoutine(YShake());
}

// Zooms in a little and trembles, at full strength for the first three quarters.
Routine KTCameraBounds::YShake() {
    constexpr float kSeconds = 0.25f, kStrength = 0.3f;
    auto position = transform->Position();
    float size = GameCamera()->orthographicSize;
    Vector2 offset;
    for (float elapsed = 0; elapsed < kSeconds;) {
        elapsed += Time::Delta();
        float strength = kStrength * (1 - Clamp01(4 * elapsed / kSeconds - 3));
        GameCamera()->orthographicSize = size - strength;
        offset = Lerp(offset, Vector2(2 * Random::Value() - 1, 2 * Random::Value() - 1) * strength, Time::Delta() * 10);
        transform->SetPosition(position + offset);
        co_await NextFrame();
    }
    transform->SetPosition(position);
}
