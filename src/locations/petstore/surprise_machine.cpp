#include "behaviours/containers/spawner_display.h"
#include "behaviours/containers/toy_ball.h"
#include "behaviours/toolkit/free_place.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

namespace {

// A machine with surprise balls. A tap lets a ball roll out of the hole. The toy in it is one that nobody has yet.
class KTCPetstoreSurpriseMachine : public KTBehaviour {
    COMPONENT(KTCPetstoreSurpriseMachine, KTBehaviour)
    Ref<Transform> spwnPlace;  // the hole
    List<Ref<Sprite>> availableToySprites;
    Ref<AudioClip> onSpawnSound;
    Ref<Transform> target;              // where a ball comes out
    float distance = -0.45f, time = 1;  // the local y to which a ball slides, and the seconds for it
    int sortOrderInHole = 11;
    List<Ref<Sprite>> usedToySprites;  // of toys that are out in the town

    void Start() override { rolling = KeepSound(onSpawnSound); }
    void WhenLoaded() override {
        auto spawner = Get<KTClickSpawner>();
        Listen(spawner->OnDraggableSpawned, &Self::HandleDraggableSpawned);
        Listen(spawner->OnDraggableAdded, &Self::HandleDraggableAdded);
    }

  private:
    enum BallPicture { Shell, Toy };
    static Ref<SpriteRenderer> PictureOf(const KTBehaviour* ball, BallPicture number) {
        auto pictures = ball->Within<KTSprites>(Inactive::Include);
        if (!pictures || pictures->NumOfChilds() <= number) return nullptr;
        return pictures->transform->Child(number)->Get<SpriteRenderer>();
    }

    void HandleDraggableSpawned(KTDraggableObject* ball) {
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
        if (!sliding) return;
        sliding->SetSortingOrder(sortOrderInHole);
        MakeTouchable(sliding);
        sliding = nullptr;
    }

    void CleanOutput(const KTDraggableObject* newBall) {
        for (auto& place : {spwnPlace, target}) {
            if (!place) continue;
            for (auto* inside : std::vector(place->Children()))
                if (auto oldBall = inside->Get<KTDraggableObject>(); oldBall && oldBall != newBall) KickOut(*oldBall);
        }
    }

    // A ball that still lies in the hole jumps out, to a place where no other ball lies.
    static void KickOut(KTDraggableObject& ball) {
        constexpr float kApart = 0.8f, kHop = 2.5f, kFlight = 0.35f;
        constexpr int kBeforeMachine = 15;  // sorting order
        ball.UpdateSorting(kBeforeMachine, SpriteLayer::S_INTERACTIVE);
        float distance = FreePlace(&ball, ball.WorldPosition(), kApart).x - ball.WorldPosition().x;
        if (distance == 0) distance = 1.5f * kApart;  // no place is free: it lands among the others
        ball.BeginDrop();
        ball.Physics()->SetVelocity({distance / kFlight, kHop});
    }

    void SetToySprite(KTDraggableObject* ball, int ballsLeft) {
        auto shell = PictureOf(ball, Shell);
        auto toy = PictureOf(ball, Toy);
        auto display = Get<KTESpawnerContentDisplay>();
        auto* heap = display ? display->stateObjectsParent.get() : nullptr;
        // The shell has the colour of the ball that left the heap. After a refill it has any colour of the heap.
        int missingBall = heap && ballsLeft <= 1 && !Get<KTClickSpawner>()->runsOut
                              ? 1 + Random::Index(heap->ChildCount() - 1)
                              : ballsLeft;
        if (shell && heap && missingBall < heap->ChildCount())
            if (auto colour = heap->Child(missingBall)->Get<SpriteRenderer>()) shell->SetColor(colour->GetColor());
        if (!toy || availableToySprites.empty()) return;
        auto chosen = availableToySprites.begin() + Random::Index(int(availableToySprites.size()));
        toy->SetSprite(*chosen);
        usedToySprites.push_back(*chosen);
        availableToySprites.erase(chosen);
    }

    void SetupLists() {
        for (auto* ball : gameObject->AllWithin<KTEBallWithToy>(Inactive::Include)) ReturnToy(ball);
    }

    void HandleDraggableAdded(KTBehaviour* ball) { ReturnToy(ball); }
    void ReturnToy(const KTBehaviour* ball) {
        auto renderer = PictureOf(ball, Toy);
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
