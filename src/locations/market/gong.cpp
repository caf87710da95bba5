#include "core/objects/response.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// A gong. A mallet that is held to it strikes twice by itself, unless a finger takes it away.
class KTCStreetGong : public KTResponse {
    COMPONENT(KTCStreetGong, KTResponse)
    Vector2 malletPosition;     // within the gong
    float initialRotation = 0;  // degrees, of the mallet while it strikes
    float hitScale = 0.7f;      // how high the mallet looks at a hit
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

    // It may also strike from beside the gong, so only the finger's place counts.
    void OnDraggableExitOverMe(KTDraggableObject* held, Vector2 position) override {
        OnDraggableOverMe(held, position);
    }

    void OnDraggableDropOverMe(KTDraggableObject* held, Vector2) override {
        if (held == draggable) StopStuff();
    }

    void BeforeSave() override { StopStuff(); }

  private:
    static bool IsMallet(const Object* thing) { return NameContains(thing, "mallet", Letters::AnyCase); }
    Routine PlayAnimation() {
        constexpr float kApproach = 0.5f, kPause = 0.5f, kWindUp = 0.25f;
        draggable->lockPosition = true;
        heldRotation = draggable->LocalRotation();
        heldScale = draggable->Scale();
        Vector2 from = draggable->WorldPosition(), to = transform->TransformPoint(malletPosition);
        co_await Over(kApproach, [=, this](float part) {
            draggable->SetWorldPosition(Lerp(from, to, part));
            draggable->SetLocalRotation(LerpAngle(heldRotation, initialRotation, part));
        });
        for (int hits = 0; hits < 2; ++hits) {
            co_await Seconds(kPause);
            co_await Over(kWindUp, [this](float part) { SetMalletHeight(Lerp(1, hitScale, part)); });
            PlaySoundHere(gongSound);
            Tween::ShakeScale(this, {0.2f, 0, 0}, 0.5f);
            co_await Over(kWindUp, [this](float part) { SetMalletHeight(Lerp(hitScale, 1, part)); });
        }
        After(0, &Self::StopStuff);
    }

    void SetMalletHeight(float part) { draggable->SetScale({heldScale.x, heldScale.y * part}); }
    void StopStuff() {
        StopAllRoutines();
        if (!draggable) return;
        draggable->SetLocalRotation(heldRotation);
        draggable->SetScale(heldScale);
        draggable->lockPosition = false;
        draggable = nullptr;
    }

    float heldRotation = 0;
    Vector2 heldScale;
    Ref<KTDraggableObject> draggable;  // the mallet while it strikes, otherwise null
};
DESCRIBE(KTCStreetGong, malletPosition, initialRotation, hitScale, gongSound).NotSaved();

}  // namespace
