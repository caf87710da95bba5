#include "behaviours/food/food_item.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/toolkit/names.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/basics/touch_lock.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"

namespace {

// A rabbit that lives below the ground. It peeps out where its patch is tapped, and comes for carrots and turnips.
class KTCPreschoolSpawnRabbit : public KTResponse {
    COMPONENT(KTCPreschoolSpawnRabbit, KTResponse)
    Ref<KTClickableObject> clickable;  // the patch; null: the rabbit only comes for food
    List<Ref<Sprite>> frames;          // of the rabbit: see Frame
    Ref<Transform> rabbit;
    Ref<AudioClip> rabbitAppearAndEatSound;
    float animationSpeed = 0.1f;  // seconds for each frame
    bool isCarrot = false, isTurnip = false;
    List<std::string> turnips{"food_001"}, carrots{"food_002"};  // parts of the names of its food
    bool refusesOthers = false;                                  // the dish does; false: the rabbit leaves them there

    void Start() override {
        munching = KeepSound(rabbitAppearAndEatSound);
        Hide();
    }

    void WhenLoaded() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::HandlePointerDown);
        Animate(this, Socket()->FirstChild());
    }

    bool Refuses(KTDraggableObject* thing) override { return refusesOthers && !Eats(thing); }
    void OnReceivedObject(KTDraggableObject* thing) override { Animate(this, thing); }

  private:
    enum Frame : size_t { Ears = 0, Out = 2, CarrotBegins = 3, CarrotEaten = 5, TurnipBegins = 7 };
    size_t TurnipEaten() const { return frames.size() - 2; }
    size_t Full() const { return frames.size() - 1; }

    bool IsTurnip(const Object* food) const { return NameContainsAny(food, turnips); }
    bool Eats(const KTDraggableObject* thing) const {
        return thing->Get<KTEFoodItem>() && (IsTurnip(thing) || NameContainsAny(thing, carrots));
    }
    Ref<SpriteRenderer> Picture() const { return GetFrom<SpriteRenderer>(rabbit); }
    void Hide() {
        if (auto picture = Picture()) picture->SetEnabled(false);
    }

    void ComeOutAt(Vector2 place) {
        if (!rabbit) return;
        rabbit->SetPosition(Vector3(place, 0));
        auto surface = rabbit->Get<KTPlacementCollider>();
        if (surface && surface->SortingGroup()) surface->SetOrder(KTUtilities::GetOrderByY(place.y));
    }

    void HandlePointerDown(Vector2 place) {
        if (visit) return;
        ComeOutAt(place);
        visit = StartRoutine(PeakABoo());
    }

    void Animate(Object*, const Ref<KTDraggableObject>& food) {
        if (visit || !food || food->IsGrowingBack() || !Eats(food.get())) return;
        isTurnip = IsTurnip(food);
        isCarrot = !isTurnip;
        food->SetScale(food->Scale() / 2);
        visit = StartRoutine(PlayAnimation(food));
    }

    Routine ShowFrames(size_t from, size_t to) {  // also backwards
        for (size_t frame = from;; frame += from < to ? 1 : -1) {
            if (auto picture = Picture(); picture && frame < frames.size()) {
                picture->SetSprite(frames[frame]);
                SetPictureShown(picture, true);
            }
            co_await Seconds(animationSpeed);
            if (frame == to) break;
        }
    }

    Routine PeakABoo() {
        co_await ShowFrames(Ears, Out);
        co_await Seconds(0.5f);
        co_await ShowFrames(Out, Ears);
        EndVisit();
    }

    Routine PlayAnimation(Ref<KTDraggableObject> food) {
        ComeOutAt(food->WorldPosition() + Vector2(0.1f, 0.1f));
        munching.Play();
        co_await ShowFrames(Ears, Out);
        if (food && Socket()->Contains(food)) {  // nobody took it away meanwhile
            food->DestroyMe();
            if (isCarrot)
                co_await ShowFrames(CarrotBegins, CarrotEaten);
            else if (frames.size() > TurnipBegins + 1)
                co_await ShowFrames(TurnipBegins, TurnipEaten());
        }
        co_await ShowFrames(Full(), Full());
        EndVisit();
    }

    void EndVisit() {
        Hide();
        visit = {};
        Animate(this, Socket()->FirstChild());  // food that came meanwhile
    }

    RoutineHandle visit;  // runs while the rabbit is above the ground
    OwnSound munching;
};
DESCRIBE(KTCPreschoolSpawnRabbit, clickable, frames, rabbit, rabbitAppearAndEatSound, animationSpeed, isCarrot,
         isTurnip, turnips, carrots, refusesOthers)
    .ContentOnly({"turnips", "carrots", "refusesOthers"});

// The wheel of a water pipe. While it is open, the garden bed gets water and its plants grow.
class KTCPreschoolWaterSeeds : public KTInteractive {
    COMPONENT(KTCPreschoolWaterSeeds, KTInteractive)
    RGameObject seedAreaR;  // the seed holes are below it
    Ref<AudioClip> sound;
    Effect water;

    void Start() override {
        creaking = KeepSound(sound);
        SetOpen(LocalRotation() > kOpen / 2);  // the saved angle tells whether the wheel was open
        FinishTurn();
    }

    void BeforeSave() override { FinishTurn(); }

    void OnPointerDown(Vector2) override {
        creaking.Play();
        SetOpen(!watering);
        LockFor(kSticks + kTurns);
        StartRoutine(SpinWheel());
    }

  private:
    static constexpr float kOpen = 340;                 // degrees
    static constexpr float kSticks = 0.3f, kTurns = 1;  // seconds
    void FinishTurn() { SetLocalRotation(watering ? kOpen : 0); }
    Routine SpinWheel() {
        co_await Seconds(kSticks);
        float from = LocalRotation();
        float to = watering ? kOpen : 0;
        co_await Over(kTurns, [=, this](float part) { SetLocalRotation(Lerp(from, to, part)); });
    }

    void SetOpen(bool open) {
        watering = open;
        water.PlayOrStop(open);
        if (open && !growing) growing = StartRoutine(GrowRoutine());
    }

    Routine GrowRoutine() {
        for (; watering && seedAreaR.IsAssigned(); co_await NextFrame())
            for (auto* hole : seedAreaR.Target()->AllWithin<KTESeedHole>()) hole->Grow();
    }

    bool watering = false;
    RoutineHandle growing;
    OwnSound creaking;
};
DESCRIBE(KTCPreschoolWaterSeeds, seedAreaR, sound, water).NotSaved();

}  // namespace
