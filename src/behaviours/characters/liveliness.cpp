/*
 * Makes people react to the player. One behaviour moves the eyes with the pointer events of the
 * camera manager, the other changes the face for a while when its person is held or falls. Feel
 * remembers the mood from before, and CalmDown brings it back on release, on landing, after a
 * delay or before saving.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "core/objects/camera_manager.h"
#include "core/persistence/sharing.h"

namespace {

// Eyes that look at the finger on the screen.
class WatchingEyes : public KTBehaviour {
    COMPONENT(WatchingEyes, KTBehaviour)

    void Start() override {
        auto& cameras = KTCameraManager::Instance();
        if (!cameras) return;
        Listen(cameras->onPointerStay, &Self::LookAt);
        Listen(cameras->onPointerUp, &Self::LookAhead);
    }

  private:
    void LookAt(Vector2 finger) {
        if (!gameObject->ActiveInHierarchy()) return;
        Vector2 position = KTCameraManager::Instance()->GameCamera()->ScreenToWorld(finger);
        // Measured in the parent's space, because the eyes' own position is set there.
        Vector2 direction = transform->Parent()->InverseTransformPoint(position);
        // The eyes move a twentieth of the distance, at most 0.05: a finger 0.4 away moves them
        // 0.02, and from 1 on they stay at 0.05.
        SetLocalPosition(direction.Normalized() * std::min(direction.Length() * 0.05f, 0.05f));
    }

    void LookAhead() { SetLocalPosition({}); }
};
DESCRIBE(WatchingEyes);

// Shows a person's feelings: they laugh while a finger holds them, and look surprised while they fall.
class Liveliness : public KTInteractive {
    COMPONENT(Liveliness, KTInteractive)

    void Awake() override { Listen(KTSharing::Instance()->onBeforeSave, &Self::CalmDown); }
    void OnPointerDown(Vector2) override {
        // A fall may have left a delayed CalmDown, which would end the laugh while the finger
        // still holds the person.
        CancelAfter(&Self::CalmDown);
        Feel(KTEEmotions::Laugh);
    }
    void OnPointerUp(Vector2) override { CalmDown(); }
    void OnAir() override {
        // Falling gives a negative y, so -2 is too slow to surprise anyone and -4 is enough.
        if (Draggable()->Physics()->Velocity().y >= -3) return;
        Feel(KTEEmotions::Surprise);
        Postpone(0.5f, &Self::CalmDown);  // water and seats end a fall, too, without a landing
    }

    void OnGroundDroped(const Collision2D&) override { CalmDown(); }
    void OnGroundPlaced(Collider2D*) override { CalmDown(); }

  private:
    void Feel(KTEEmotions::Mood mood) {
        auto face = Get<KTECharacterController>()->Face();
        if (!face || face->CurrentMood() == mood) return;
        // Only the first feeling stores the mood. When a laugh turns into surprise, the face still
        // goes back to the mood from before the laugh.
        if (!isShowingFeeling) usualMood = face->CurrentMood();
        isShowingFeeling = true;
        felt = mood;
        face->UpdateFace(mood);
    }

    void CalmDown() {
        if (!isShowingFeeling) return;
        isShowingFeeling = false;
        auto face = Get<KTECharacterController>()->Face();
        if (face && face->CurrentMood() == felt) face->UpdateFace(usualMood);  // unless the player chose another
    }

    bool isShowingFeeling = false;
    int felt = KTEEmotions::Normal, usualMood = KTEEmotions::Normal;
};
DESCRIBE(Liveliness);

}  // namespace
