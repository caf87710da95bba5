#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "core/game/camera_manager.h"

namespace {

// Lets a person answer: it looks at whatever finger is down, laughs while it is held, and is startled when it falls.
class Liveliness : public KTInteractive {
    COMPONENT(Liveliness, KTInteractive)

    void Start() override {
        auto& cameras = KTCameraManager::Instance();
        if (!cameras) return;
        Listen(cameras->onPointerStay, &Liveliness::LookAt);
        Listen(cameras->onPointerUp, &Liveliness::LookAhead);
    }
    void OnPointerDown(Object*, Vector2) override { Feel(KTEEmotions::Laugh); }
    void OnPointerUp(Object*, Vector2) override { CalmDown(); }
    void OnAir(Object*) override {
        if (Draggable()->Physics()->Velocity().y < -3) Feel(KTEEmotions::Surprise);
    }
    void OnGroundDroped(Object*, const Collision2D&) override { CalmDown(); }
    void OnGroundPlaced(Object*, Collider2D*) override { CalmDown(); }

  private:
    Ref<KTECharacterController> Person() { return Get<KTECharacterController>(); }

    void Feel(KTEEmotions::Mood mood) {
        auto face = Person()->Face();
        if (!face || face->LastEmotion() == mood) return;
        if (!isMoved) usualMood = face->LastEmotion();
        isMoved = true;
        face->UpdateFace(mood);
    }
    void CalmDown() {
        if (std::exchange(isMoved, false))
            if (auto face = Person()->Face()) face->UpdateFace(usualMood);
    }

    void LookAt(Vector2 finger) {
        auto& eyes = Person()->visualData.eyesOpenRenderer;
        if (!eyes || !eyes->gameObject->ActiveInHierarchy()) return;
        Vector2 way =
            KTCameraManager::Instance()->GameCamera()->ScreenToWorld(finger) - eyes->transform->Parent()->Position();
        MoveEyes(way.Normalized() * std::min(way.Length() * 0.05f, 0.05f));
    }
    void LookAhead(Vector2) { MoveEyes({}); }
    void MoveEyes(Vector2 to) {
        auto* eyes = Person()->visualData.eyesOpenRenderer->transform;
        eyes->SetLocalPosition({to, eyes->LocalPosition().z});
    }

    bool isMoved = false;
    int usualMood = KTEEmotions::Normal;
};
DESCRIBE(Liveliness);

}  // namespace
