#include "behaviours/containers/toy_ball.h"
#include "behaviours/machines/claw_machine.h"
#include "behaviours/toolkit/lists.h"
#include "core/basics/touch_lock.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "locations/mall/machine_sounds.h"

// The claw machine.
namespace {

// A claw machine. Every press wins the highest ball. In each ball is a toy that isn't in the town already. The balls
// never run out, because the ball that was won first comes back.
class KTCMallClawMachine : public ClawMachine {
    COMPONENT(KTCMallClawMachine, ClawMachine)
    KTCMallClawMachine() { gripsTop = false; }

    struct Sounds {
        RECORD(Sounds)
        Ref<Transform> parent;  // they come from there; null: from the machine
        float volume = 1, maxDistance = 5;
        bool is3D = true;
        Ref<AudioClip> button, drop, movehorizontal, movevertical, pickup;
    };
    Ref<KTConstantSpawner> spawner;
    Ref<KTClickableObject> clickable;
    Ref<Transform> output;               // the tray
    List<Ref<KTDraggableObject>> items;  // that can be won
    List<Ref<Sprite>> gifts;             // the toys for the next balls
    Sounds sounds;
    Ref<KTDraggableObject> currentItem;  // the ball that the claw fetches

    void WhenLoaded() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::Clickable_OnPointerDown);
        if (spawner) {
            Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
            Listen(spawner->OnDraggableAdded, &Self::Spawner_OnDraggableAdded);
            for (auto* won : WonBalls()) spawner->RememberHandedOut(won);
        }
        LockItems();
    }

    void BeforeSave() override {
        DropWonBalls();
        Super::BeforeSave();
    }

  protected:
    void Deliver(KTBehaviour* prize) override {
        auto* ball = As<KTDraggableObject>(prize);
        DropWonBalls();
        std::erase(items, ball);
        LockItems();
        ball->transform->SetParent(output.get());
        ball->SetSortingOrder(0);
        ball->SetColliders(true);  // content may have switched them off inside
        if (output) {
            ball->LockFor(kFall);
            Tween::MoveTo(ball, Vector2(output->Position()), kFall).Ease(Ease::InQuad);
        } else {
            ball->BeginDrop();
        }
        if (auto toy = GetToy(ball); toy && !gifts.empty()) {
            auto chosen = gifts.begin() + Random::Index(int(gifts.size()));
            toy->SetSprite(*chosen);
            gifts.erase(chosen);
        }
    }

    void HandleStep(Step step) override {
        if (step == Step::Down) DrawWithHead();
        if (step == Step::Bite)
            PlayAs(sounds, *this, sounds.pickup);
        else if (step == Step::Open)
            PlayAs(sounds, *this, sounds.drop);
        else
            PlayAs(sounds, *this, step == Step::Up || step == Step::Down ? sounds.movevertical : sounds.movehorizontal);
    }

    void HandleReady() override { currentItem = nullptr; }

  private:
    static constexpr float kFall = 0.5f;  // seconds

    List<KTDraggableObject*> WonBalls() const {  // that still lie in the tray
        return output ? output->gameObject->AllWithin<KTDraggableObject>() : List<KTDraggableObject*>();
    }

    void DropWonBalls() const {
        for (auto* ball : WonBalls()) ball->BeginDrop();
    }

    // A head that is drawn as a whole is drawn like the heap from now on, and its ball behind the hooks.
    void DrawWithHead() {
        auto head = claw.head->Get<SortingGroup>();
        if (!head || !currentItem) return;
        if (auto heap = GetFrom<SortingGroup>(currentItem->transform->Parent()))
            head->SetSortingOrder(heap->SortingOrder());
        currentItem->SetSortingOrder(0);
    }

    bool IsInside(const KTDraggableObject* ball) const { return IsListed(items, ball); }
    void LockItems() {
        insideLock.Open();
        std::erase(items, nullptr);
        for (auto& ball : items) insideLock.CloseAll(ball);
    }

    static constexpr auto kToy = "toy";  // in the name of the picture inside a ball
    static Ref<SpriteRenderer> GetToy(const KTDraggableObject* ball) {
        for (auto* part : ball->gameObject->AllWithin<SpriteRenderer>(Inactive::Include))
            if (NameContains(part->gameObject, kToy, Letters::AnyCase)) return part;
        return nullptr;
    }

    Ref<KTDraggableObject> ClosestBall() const {
        auto highest = std::ranges::max_element(
            items, [](auto& a, auto& b) { return a->WorldPosition().y < b->WorldPosition().y; });
        return highest == items.end() ? nullptr : *highest;
    }

    void Clickable_OnPointerDown() {
        if (IsBusy()) return;
        PlayAs(sounds, *this, sounds.button);
        currentItem = ClosestBall();
        if (currentItem) Fetch(currentItem);
    }

    void Spawner_OnDraggableSpawned(KTDraggableObject* ball) {
        if (auto shell = ball->Get<KTEBallWithToy>()) shell->SetToBall();
        items.push_back(ball);
        LockItems();
    }

    void Spawner_OnDraggableAdded(KTBehaviour* ball) {
        auto thing = ball->Get<KTDraggableObject>();
        auto toy = thing ? GetToy(thing) : nullptr;
        if (toy && toy->GetSprite()) gifts.push_back(toy->GetSprite());
    }

    TouchLock insideLock;
};
DESCRIBE(KTCMallClawMachine::Sounds, parent, volume, maxDistance, is3D, button, drop, movehorizontal, movevertical,
         pickup);
DESCRIBE_WITH_UNUSED(KTCMallClawMachine, spawner, clickable, claw, output, items, gifts, delays, sounds,
                     UNUSED_FIELD(bool, isPlaying), currentItem, gripsTop)
    .ContentOnly({"gripsTop"});

}  // namespace
