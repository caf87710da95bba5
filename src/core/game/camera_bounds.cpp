/*
 * Works out the part of the world in view and shakes the camera, by changing its position and
 * orthographic size for a moment and then putting both back.
 */
#include "core/game/camera_bounds.h"

#include "core/game/room_camera.h"
#include "engine/math/random.h"

DESCRIBE(KTCameraBounds).NotSaved();
METHODS(KTCameraBounds, Shake);

Ref<Camera> KTCameraBounds::GameCamera() {
    if (!gameCamera) gameCamera = Get<Camera>();
    return gameCamera;
}

const Rectangle& KTCameraBounds::Rect() {
    // The first call in a frame fixes the answer; a later move or zoom shows in the next frame.
    if (frameIndex == Time::FrameCount()) return rect;
    frameIndex = Time::FrameCount();
    // The orthographic size is half the height: 5 gives a height of 10, and with an aspect of 1.5
    // a width of 15.
    float height = 2 * GameCamera()->orthographicSize;
    rect = {WorldPosition().x, WorldPosition().y, height * GameCamera()->Aspect(), height};
    return rect;
}

void KTCameraBounds::Shake() {
    if (!shake) shake = StartRoutine(YShake());
}

static RoomInformations* ShownRoom() {
    return RoomCamera::Instance() ? RoomCamera::Instance()->CurrentRoom() : nullptr;
}

// Zooms in a little and trembles, at full strength for the first three quarters. Ends when another room is shown.
Routine KTCameraBounds::YShake() {
    constexpr float kSeconds = 0.25f, kStrength = 0.3f;
    auto position = transform->Position();
    float size = GameCamera()->orthographicSize;
    auto* room = ShownRoom();
    Vector2 offset;
    for (float elapsed = 0; elapsed < kSeconds && ShownRoom() == room;) {
        elapsed += Time::Delta();
        // After 0.125 s the clamped part is 0 and the strength 0.3; after 0.21875 s it is 0.5 and
        // 0.15.
        float strength = kStrength * (1 - Clamp01(4 * elapsed / kSeconds - 3));
        GameCamera()->orthographicSize = size - strength;
        // Goes only part of the way to a random point, a fifth in a frame of 0.02 s, which smooths
        // the trembling.
        offset = Lerp(offset, Vector2(2 * Random::Value() - 1, 2 * Random::Value() - 1) * strength, Time::Delta() * 10);
        transform->SetPosition(position + offset);
        co_await NextFrame();
    }
    transform->SetPosition(position);
    GameCamera()->orthographicSize = size;
    // The position just restored belongs to the old room, so the camera has to be placed in the
    // new one.
    if (ShownRoom() && ShownRoom() != room) RoomCamera::Instance()->SetToDefaultPosition(*ShownRoom());
}
