/*
 * Hides a change of view behind a photograph of the old one. BeginTransition starts a routine on
 * the single instance, which waits for the end of the frame, hides the other interfaces,
 * photographs the view and fades the picture out in front of the camera. The routine's handle
 * marks a running transition and keeps a second one from starting.
 */
#include "core/game/camera_effects.h"

#include "core/basics/in_front.h"
#include "core/basics/named_events.h"
#include "core/game/room_camera.h"
#include "engine/device/device.h"

DESCRIBE(KTCameraEffects).NotSaved().Needs<Camera>();
METHOD_AS(KTCameraEffects, BeginTransition, [](KTCameraEffects&, std::optional<bool> useTransparency) {
    KTCameraEffects::BeginTransition(useTransparency.value_or(true));
});
EVENTS(KTCameraEffects, fadeComplete);

namespace {
Ref<KTCameraEffects> instance;
}

Ref<KTCameraEffects> KTCameraEffects::Instance() { return instance; }

void KTCameraEffects::Awake() {
    instance = this;
    Get<Camera>()->backgroundColor = kBlack;
}

// A transition that is cut short doesn't reach its own Show, so the interfaces it hid come back
// here.
void KTCameraEffects::OnDestroy() { KTUserInterface::Show(disabledInterfaces); }

bool KTCameraEffects::IsTransitioning() { return instance && instance->transition; }

void KTCameraEffects::BeginTransition(bool useTransparency) {
    if (!instance || instance->transition) return;
    if (KTGeneralGameManager::Instance()->IsStartRoom(RoomCamera::Instance()->CurrentRoom())) return;
    instance->transition = instance->StartRoutine(instance->Transition(useTransparency));
}

Routine KTCameraEffects::Transition(bool useTransparency) {
    co_await FrameEnd();
    KTUserInterface::HideOthers(disabledInterfaces);

    auto camera = Get<Camera>();
    auto view = camera->View();
    auto size = Device::ScreenSize();
    // Makes the picture as large as the view at scale 1: 1000 pixels for a height of 10 units give
    // 100 pixels per unit.
    float pixelsPerUnit = size.y / view.height;
    auto frozen = camera->Photograph(int(view.width * pixelsPerUnit), size.y);
    Rect wholePicture{0, 0, float(frozen->width), float(frozen->height)};
    // As a child of the camera, the picture stays in view when the camera moves to another room.
    Ref<SpriteRenderer> picture = GameObject::Create("Transition", transform)->Add<SpriteRenderer>();
    picture->SetSprite(Sprite::Create(frozen, wholePicture, {0.5f, 0.5f}, pixelsPerUnit));
    picture->SetSortingLayer("L_DRAGGABLE");
    picture->SetSortingOrder(kOnTop);
    picture->transform->SetLocalPosition({0, 0, 1});

    for (float opacity = 1; opacity > 0;) {
        opacity -= Time::Delta() / 5;
        opacity = opacity > 0 ? opacity / ((1 - opacity) / 10 + 1) : 0;  // ever faster
        // Grows from 1 to 1.4 as the opacity falls; at 0.5 it is 1.2.
        float scale = 1 + (1 - opacity) * 2 / 5;
        picture->transform->SetLocalScale({scale, scale, 1});
        picture->SetColor(useTransparency ? kWhite.WithAlpha(opacity) : Color{opacity, opacity, opacity, 1});
        co_await NextFrame();
    }
    Destroy(picture->gameObject);
    KTUserInterface::Show(disabledInterfaces);
    // Cleared before the event, so that a listener can begin the next transition at once.
    transition = {};
    fadeComplete();
}
