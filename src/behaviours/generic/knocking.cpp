#include "core/game/camera_manager.h"
#include "core/game/rooms.h"
#include "core/objects/placement.h"
#include "core/script.h"
#include "engine/draw/renderer.h"

namespace {

// Furniture, machines and what hangs on the wall also answer a tap where nothing on them takes it: they knock, and
// wobble for the eye. A finger that rests or pulls the room along means none of them.
class Knocking : public KTBehaviour {
    COMPONENT(Knocking, KTBehaviour)
    Ref<AudioClip> sound;
    float volume = 1;

    void Start() override {
        auto& cameras = KTCameraManager::Instance();
        Listen(cameras->onPointerDownUnderMenu, &Self::HandleDown);
        Listen(cameras->onPointerUp, &Self::HandleUp);
        Listen(cameras->onCameraMoved, &Self::Forget);
    }

  private:
    void HandleDown(Vector2) { pressed = Time::Now(); }
    void Forget() { pressed.reset(); }
    void HandleUp(Vector2 finger) {
        constexpr float kTap = 0.4f;  // seconds
        auto since = std::exchange(pressed, {});
        auto* thing = since && Time::Now() - *since < kTap ? FindAt(finger) : nullptr;
        if (!thing) return;
        PlaySound(sound, volume);
        Tween::PunchScale(thing, {0.04f, 0.06f}, 0.6f);
    }
    // What hangs on the wall comes last. A small game, for which the camera stands still, covers them all.
    static Transform* FindAt(Vector2 finger) {
        auto* shown = KTCameraManager::Instance()->CurrentRoom();
        if (!shown || shown->DisableSliderInThisRoom || !shown->room) return nullptr;
        auto* thing = InFrontAt(finger, *shown->room->SaveHierarchy->transform);
        return thing ? thing : InFrontAt(finger, *shown->room->transform);
    }
    // It stands lowest.
    static Transform* InFrontAt(Vector2 finger, const Transform& all) {
        constexpr float kWide = 12;  // walls and grounds
        Transform* nearest = nullptr;
        for (auto* thing : all.Children()) {
            auto picture = thing->Get<SpriteRenderer>();
            if (!picture || thing->Get<KTPlacementCollider>() || picture->GetBounds().Size().x > kWide) continue;
            if (IsSeenAt(*thing, finger) && (!nearest || thing->Position().y < nearest->Position().y)) nearest = thing;
        }
        return nearest;
    }
    static bool IsSeenAt(const Transform& thing, Vector2 finger) {
        auto pictures = thing.gameObject->AllBelow<SpriteRenderer>();
        return std::ranges::any_of(pictures, [&](auto* picture) {
            auto low = picture->GetBounds().Min(), high = picture->GetBounds().Max();
            bool isThere = finger.x > low.x && finger.x < high.x && finger.y > low.y && finger.y < high.y;
            return isThere && picture->GetSprite() && picture->GetColor().a > 0.5f;
        });
    }
    std::optional<float> pressed;
};
DESCRIBE(Knocking, sound, volume);

}  // namespace
