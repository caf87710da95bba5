#include "behaviours/animation/run_animation.h"
#include "core/objects/spawners.h"

// Small things of the office.
namespace {

// The light of a machine for bags. It shines and rings as long as a bag is out.
class KTCPoliceBagMachineRing : public KTBehaviour {
    COMPONENT(KTCPoliceBagMachineRing, KTBehaviour)
    RGameObject spawner;  // of the bags
    Ref<AudioClip> sound;

    void Start() override { ringing = LoopSound(sound); }
    void WhenLoaded() override {
        auto bags = GetFrom<KTClickSpawner>(spawner.Target());
        if (!bags) {
            LogWarning("Spawner is not assigned");
            return;
        }
        Listen(bags->OnDraggableSpawned, &Self::Ring);
        Listen(bags->OnDraggableAdded, &Self::Ring);
        Ring();
    }

    void Silence() { SetRinging(false); }

  private:
    void Ring() {
        auto bags = spawner.Target()->Get<KTClickSpawner>();
        SetRinging(bags->AvailItemsCount() < int(bags->prefabsToSpawn.size()));
    }

    void SetRinging(bool isOut) {
        for (auto* picture : gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) picture->SetEnabled(isOut);
        if (isOut == ringing.IsPlaying()) return;
        ringing.PlayOrStop(isOut);
        RunAnimation(Get<KTEObjectAnimation>(), isOut);  // the light
    }

    OwnSound ringing;
};
DESCRIBE(KTCPoliceBagMachineRing, spawner, sound).NotSaved();
METHODS(KTCPoliceBagMachineRing, Silence);

// A blind that a finger pulls down and up.
class KTCPoliceCurtainSliding : public KTInteractive {
    COMPONENT(KTCPoliceCurtainSliding, KTInteractive)
    bool isLeft = true;                                  // true: the blind grows when the finger moves down
    float speed = 0.05f, minFloat = 0.2f, maxFloat = 1;  // of its height, for every movement of the finger

    void OnPointerDown(Vector2 position) override { lastMousePosition = position; }
    void OnPointerDrag(Vector2 position) override {
        float movement = position.y - lastMousePosition.y;
        bool grows = isLeft ? movement < 0 : movement > 0;
        SetScale({1, Clamp(Scale().y + (grows ? speed : -speed), minFloat, maxFloat)});
        lastMousePosition = position;
    }

  private:
    Vector2 lastMousePosition;
};
DESCRIBE(KTCPoliceCurtainSliding, isLeft, speed, minFloat, maxFloat).NotSaved();

}  // namespace
