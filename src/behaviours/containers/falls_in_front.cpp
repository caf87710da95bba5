#include "core/objects/spawners.h"
#include "core/script.h"

namespace {

// On a spawner at the back of the floor. Things that a short tap takes out would all fall behind it, in one spot. With
// this script they fall in front of it, side by side.
class FallsInFront : public KTBehaviour {
    COMPONENT(FallsInFront, KTBehaviour)

    void WhenLoaded() override { Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::HandleSpawned); }

  private:
    void HandleSpawned(KTDraggableObject* piece) {
        lastThing = piece;
        tapped = Time::Now();
        ListenOnce(piece->OnPointerUp, &Self::HandleLetGo);
    }

    void HandleLetGo(Object* sender) {
        constexpr float kForward = 0.9f, kLeastApart = 0.7f, kHighestOnFloor = 2.7f;  // units
        bool isTap = lastThing && sender == lastThing.get() && Time::Now() <= tapped + KTClickSpawner::kTappedOut;
        if (!isTap || lastThing->HaveASocketParent() || WorldPosition().y > kHighestOnFloor) return;
        sideOfLastThing = (sideOfLastThing + 2) % 3 - 1;  // the next of -1, 0 and 1
        float apart = std::max(kLeastApart, 0.75f * lastThing->Physics()->DraggableCollider()->GetBounds().Size().x);
        lastThing->StopFalling();
        lastThing->SetWorldPosition(WorldPosition() + Vector2(float(sideOfLastThing) * apart, -kForward));
        lastThing->BeginDrop();
    }

    Ref<KTDraggableObject> lastThing;  // that came out
    double tapped = 0;
    int sideOfLastThing = 0;  // -1 left, 0 middle, 1 right
};
DESCRIBE(FallsInFront).NotSaved();

}  // namespace
