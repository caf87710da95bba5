#include "behaviours/containers/toy_ball.h"
#include "behaviours/containers/spawner_display.h"
#include "behaviours/toolkit/free_place.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/spawners.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

namespace {

// A machine with surprise balls. A tap lets a ball roll out of the hole. The toy in it is one that nobody has yet.
class KTCPetstoreSurpriseMachine : public KTBehaviour {
    COMPONENT(KTCPetstoreSurpriseMachine, KTBehaviour)
    Ref<Transform> spwnPlace;  // the hole
    std::vector<Ref<Sprite>> availableToySprites;
    Ref<AudioClip> onSpawnSound;
    Ref<Transform> target;              // where a ball comes out
    float distance = -0.45f, time = 1;  // the local y to which a ball slides, and the seconds for it
    int sortOrderInHole = 11;
    std::vector<Ref<Sprite>> usedToySprites;  // of toys that are out in the town

    void Start() override { rolling = KeepSound(onSpawnSound); }
    void WhenLoaded() override {
        auto spawner = Get<KTClickSpawner>();
        Listen(spawner->OnDraggableSpawned, &Self::HandleDraggableSpawned);
        Listen(spawner->OnDraggableAdded, &Self::HandleDraggableAdded);
    }

    void BeforeSave() override {
        if (!sliding) return;
        Tween::Stop(sliding);
        sliding->SetLocalPositionY(distance);
        reenableBoxcollider();
    }

  private:
    static Ref<SpriteRenderer> Part(const KTBehaviour* ball, int number) {  // 0: the ball's shell, 1: its toy
        auto pictures = ball->Below<KTSprites>(Inactive::Include);
        return pictures && pictures->NumOfChilds() > number ? pictures->transform->Child(number)->Get<SpriteRenderer>()
                                                            : nullptr;
    }

    void HandleDraggableSpawned(Object*, KTDraggableObject* ball) {
        auto spawner = Get<KTClickSpawner>();
        if (int(availableToySprites.size()) < spawner->AvailItemsCount()) SetupLists();
        if (auto closed = ball->Get<KTEBallWithToy>()) closed->SetToBall();
        CleanOutput(ball);
        rolling.Stop();
        rolling.Play();
        lock.Close(this);
        lock.Close(ball->Physics()->DraggableCollider());
        SetToySprite(ball, spawner->AvailItemsCount());
        sliding = ball;
        if (target)
            ball->SetWorldPosition(target->Position());
        else
            ball->SetLocalPosition({0.03f, 0.5f});
        Tween::MoveTo(ball, OnlyY(distance), time).Local().Ease(Ease::Linear).Then(this, &Self::reenableBoxcollider);
    }

    void reenableBoxcollider() {
        lock.Open();
        if (sliding) sliding->SetSortingOrder(sortOrderInHole);
        sliding = nullptr;
    }

    // If an older ball still lies in the hole, it jumps out, to a place where no other ball lies.
    void CleanOutput(const KTDraggableObject* ball) {
        constexpr float kApart = 0.8f, kHop = 2.5f, kFlight = 0.35f;
        for (auto* inside : std::vector(spwnPlace->Children())) {
            auto old = inside->gameObject->Get<KTDraggableObject>();
            if (!old || old == ball) continue;
            old->UpdateSorting(15, SpriteLayer::S_INTERACTIVE);
            float way = FreePlace(old.get(), old->WorldPosition(), kApart).x - old->WorldPosition().x;
            if (way == 0) way = 1.5f * kApart;  // no place is free: it lands among the others
            old->BeginDrop();
            old->Physics()->SetVelocity({way / kFlight, kHop});
        }
    }

    void SetToySprite(KTDraggableObject* ball, int left) {
        auto shell = Part(ball, 0);
        auto toy = Part(ball, 1);
        auto display = Get<KTESpawnerContentDisplay>();
        auto* heap = display ? display->stateObjectsParent.get() : nullptr;
        // The shell has the colour of the ball that left the heap. After a refill it has any colour of the heap.
        int gone = heap && left <= 1 ? 1 + Random::Below(heap->ChildCount() - 1) : left;
        if (shell && heap && gone < heap->ChildCount())
            if (auto colour = heap->Child(gone)->Get<SpriteRenderer>()) shell->SetColor(colour->GetColor());
        if (!toy || availableToySprites.empty()) return;
        auto chosen = availableToySprites.begin() + Random::Below(int(availableToySprites.size()));
        toy->SetSprite(*chosen);
        usedToySprites.push_back(*chosen);
        availableToySprites.erase(chosen);
    }

    void SetupLists() {
        for (auto* ball : gameObject->AllBelow<KTEBallWithToy>(Inactive::Include)) TakeBack(ball);
    }

    void HandleDraggableAdded(Object*, KTBehaviour* ball) { TakeBack(ball); }
    void TakeBack(const KTBehaviour* ball) {
        auto renderer = Part(ball, 1);
        auto toy = renderer ? renderer->GetSprite() : nullptr;
        if (!toy) return;
        std::erase(usedToySprites, toy);
        if (!IsListed(availableToySprites, toy)) availableToySprites.push_back(toy);
    }

    Ref<KTDraggableObject> sliding;
    TouchLock lock;
    OwnSound rolling;
};
DESCRIBE(KTCPetstoreSurpriseMachine, spwnPlace, availableToySprites, onSpawnSound, target, distance, time,
         sortOrderInHole, usedToySprites);

}  // namespace
