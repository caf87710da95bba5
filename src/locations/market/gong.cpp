#include "core/objects/response.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// A gong. A mallet that is held to it strikes twice by itself, unless a finger takes it away.
class KTCStreetGong : public KTResponse {
    COMPONENT(KTCStreetGong, KTResponse)
    Vector2 malletPosition;     // within the gong
    float initialRotation = 0;  // degrees, of the mallet while it strikes
    float hitScale = 0.7f;      // the mallet's vertical scale at a hit
    Ref<AudioClip> gongSound;

    void OnDraggableEnterOverMe(KTDraggableObject* held, Vector2) override {
        if (draggable || !IsMallet(held)) return;
        draggable = held;
        StartRoutine(PlayAnimation());
    }

    void OnDraggableOverMe(KTDraggableObject* held, Vector2 position) override {
        constexpr float kFar = 1.5f;
        Vector2 middle = Get<Collider2D>()->GetBounds().center;
        if (held == draggable && Distance(position, middle) > kFar) StopStuff();
    }

    void OnDraggableExitOverMe(KTDraggableObject* held, Vector2) override {
        if (held == draggable) StopStuff();
    }

    void OnDraggableDropOverMe(KTDraggableObject* held, Vector2) override {
        if (held == draggable) StopStuff();
    }

    void BeforeSave() override { StopStuff(); }

  private:
    static bool IsMallet(const Object* thing) { return NameContains(thing, "mallet", Letters::AnyCase); }
    Routine PlayAnimation() {
        constexpr float kApproach = 0.3f, kWindUp = 0.25f;
        draggable->lockPosition = true;
        heldRotation = draggable->LocalRotation();
        Vector2 from = draggable->WorldPosition(), to = transform->TransformPoint(malletPosition);
        co_await Over(kApproach, [=, this](float part) {
            draggable->SetWorldPosition(Lerp(from, to, part));
            draggable->SetLocalRotation(LerpAngle(heldRotation, initialRotation, part));
        });
        for (int hits = 0; hits < 2; ++hits) {
            co_await Seconds(0.2f);
            co_await Over(kWindUp, [this](float part) { draggable->SetScale({1, Lerp(1, hitScale, part)}); });
            PlaySoundHere(gongSound);
            Tween::ShakeScale(this, {0.2f, 0.1f, 0}, 0.8f);
            co_await Over(kWindUp, [this](float part) { draggable->SetScale({1, Lerp(hitScale, 1, part)}); });
        }
        After(0, &Self::StopStuff);
    }

    void StopStuff() {
        StopAllRoutines();
        if (!draggable) return;
        draggable->SetLocalRotation(heldRotation);
        draggable->SetScale({1, 1});
        draggable->lockPosition = false;
        draggable = nullptr;
    }

    float heldRotation = 0;
    Ref<KTDraggableObject> draggable;  // the mallet while it strikes, otherwise null
};
DESCRIBE(KTCStreetGong, malletPosition, initialRotation, hitScale, gongSound).NotSaved();

}  // namespace
