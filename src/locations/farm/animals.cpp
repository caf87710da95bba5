#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/touch_lock.h"
#include "core/game/utilities.h"
#include "core/objects/hovering.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/farm/bucket.h"

// The animals of the farm. Each of them has one trick.
namespace {

// A cow. She moos after a tap. A bucket that is held below her is filled with milk.
class KTCFarmHouseCow : public KTBehaviour {
    COMPONENT(KTCFarmHouseCow, KTBehaviour)
    Ref<AudioClip> sound, sound2, milkingSound;
    bool isPlaying = false, isPlayingMilking = false;  // reset at each start; saved only for older rooms
    Effect part1, part2, part3;                        // the jets

    void Start() override {
        isPlaying = isPlayingMilking = false;
        udderSocket = Within<KTSocket>();
        milking = LoopSound(milkingSound);
        auto draggable = Get<KTDraggableObject>();
        Listen(draggable->OnTapped, &Self::HandleTap);  // a short tap, which doesn't lift her
        Listen(draggable->OnPointerDown, &Self::HandleTap);
        if (!udderSocket) return;
        Listen(udderSocket->OnDraggableHoldOverMe, &Self::HandleHold);
        Listen(udderSocket->OnDraggableExitOverMe, &Self::StopMilking);
    }

    void StopAC() { milking.Stop(); }

  private:
    static constexpr float kMoo = 3, kPause = 0.3f;  // seconds
    static constexpr float kFlow = 0.3f;             // parts of a bucket in a second

    void HandleTap() {
        if (isPlaying) return;
        isPlaying = true;
        PlaySoundHere(Random::Index(2) ? sound2 : sound);
        After(kMoo, &Self::NotPlaying);
    }

    void NotPlaying() { isPlaying = false; }

    void HandleHold(KTDraggableObject* bucket) {
        if (!MilkOf(bucket)) return;
        bucket->SetWorldPosition(udderSocket->WorldPosition() - Vector2(0, 0.2f));
        float level = MilkIn(bucket);
        if (level >= kFullOfMilk) {
            StopMilking();
            return;
        }
        float share = Time::Delta() / KTSocket::kHoverSpeed;  // because this is called that often in each frame
        SetMilk(bucket, std::min(level + kFlow * share, kFullOfMilk));
        if (isPlayingMilking) return;
        isPlayingMilking = true;
        milking.Play();
        filledBucket = bucket;
        jets = StartRoutine(SquirtMilk());
    }

    Routine SquirtMilk() {
        part1.Play();
        PlaySplash("splashBucket1");
        co_await Seconds(kPause);
        part2.Play();
        PlaySplash("splashBucket2");
        co_await Seconds(kPause);
        part3.Play();
        PlaySplash("splashBucket3");
    }

    void StopMilking() {
        isPlayingMilking = false;
        jets.Stop();
        milking.Stop();
        for (auto* jet : {&part1, &part2, &part3}) jet->Stop();
        for (auto& splash : Splashes("splashBucket")) splash.Stop();
    }

    void PlaySplash(std::string_view name) {
        for (auto& splash : Splashes(name)) splash.Play();
    }

    // The effects of the bucket whose names contain this name.
    List<Effect> Splashes(std::string_view name) const {
        List<Effect> splashes;
        if (!filledBucket) return splashes;
        for (auto* splash : filledBucket->gameObject->AllWithin<KTEInstantiateParticleSystem>())
            if (NameContains(splash, name)) splashes.emplace_back(splash);
        return splashes;
    }

    Ref<KTSocket> udderSocket;
    Ref<KTDraggableObject> filledBucket;
    OwnSound milking;
    RoutineHandle jets;
};
DESCRIBE(KTCFarmHouseCow, sound, sound2, milkingSound, isPlaying, isPlayingMilking, part1, part2, part3);
METHODS(KTCFarmHouseCow, StopAC);

// A sheep. A finger can pull its wool off. The sheep then looks shorn, until the wool is back.
class KTCFarmHouseGoat : public KTBehaviour {
    COMPONENT(KTCFarmHouseGoat, KTBehaviour)
    List<Ref<Sprite>> stages;  // from shorn to full fleece
    int index = -1;            // of the stage that is shown; below 0: full fleece, as the sheep is drawn
    List<Ref<AudioClip>> sheepSounds;
    float regrowth = 0;  // seconds until a shorn sheep gives wool again; 0: it always gives some

    void Start() override {
        spawner = Within<KTClickSpawner>();
        auto draggable = Get<KTDraggableObject>();
        Listen(draggable->OnTapped, &Self::HandleTap);
        Listen(draggable->OnPointerDown, &Self::HandleTap);
        if (!spawner) return;
        Listen(spawner->OnDraggableSpawned, &Self::HandleWoolTaken);
        Listen(spawner->OnDraggableAdded, &Self::HandleWoolBack);
        if (index < 0)
            index = int(stages.size()) - 1;
        else
            ShowStage(index);
    }

  private:
    void HandleTap() { PlaySound(RandomOf(sheepSounds)); }
    void HandleWoolTaken(KTDraggableObject* wool) {
        if (!spawner->generateInPointer) {
            KTUtilities::FreeTransform(wool);
            wool->BeginDrop();
        }
        ShowStage(index - 1);
    }

    void HandleWoolBack() {
        if (spawner->itemsLeft >= 0) ++spawner->itemsLeft;
        ShowStage(index + 1);
    }

    void ShowStage(int stage) {
        if (stages.empty()) return;
        index = Clamp(stage, 0, int(stages.size()) - 1);
        Get<KTDraggableObject>()->Sprites()->MainSprite()->SetSprite(stages[index]);
        if (regrowth <= 0) return;
        spawner->canSpawn = index > 0;
        if (index == 0) After(regrowth, &Self::GrowWool);
    }

    void GrowWool() {
        if (index > 0) return;
        spawner->FillPool(spawner->AvailItemsCount() + 1);
        if (index == 0) ShowStage(1);  // no wool came back, because all of it is in use
    }

    Ref<KTClickSpawner> spawner;
};
DESCRIBE(KTCFarmHouseGoat, stages, index, sheepSounds, regrowth).ContentOnly({"regrowth"});

// A hen. She lays an egg after every third thing that she has eaten up.
class KTCFarmHouseHen : public KTBehaviour {
    COMPONENT(KTCFarmHouseHen, KTBehaviour)
    int count = 0;  // eaten since the last egg

    void Start() override {
        eggSpawner = Within<KTClickSpawner>();
        auto beak = Within<KTHovering>();
        Listen(beak->OnDraggableEnterRegion, &Self::HandleEnter);
        Listen(beak->OnDraggableLeaveRegion, &Self::HandleLeave);
        Listen(beak->OnDraggableDropOverRegion, &Self::HandleDrop);
    }

  private:
    static constexpr int kMeals = 3;

    void HandleEnter(KTDraggableObject* thing) {
        auto meal = thing->Get<KTEFoodItem>();
        if (!meal) return;
        Forget();
        food = meal;
        Listen(food->OnConsumed, &Self::HandleConsumed);
    }

    void HandleLeave(KTDraggableObject* thing) {
        if (thing->Get<KTEFoodItem>()) Forget();
    }

    void Forget() {
        if (food) Unlisten(food->OnConsumed, &Self::HandleConsumed);
        food = nullptr;
    }

    void HandleDrop(KTDraggableObject* thing) {
        HandleEnter(thing);  // she also eats from food that is let go here
        if (thing->Get<KTEFoodItem>()) After(0, &Self::Forget);
    }

    void HandleConsumed() {
        if (++count < kMeals) return;
        count = 0;
        if (eggSpawner) eggSpawner->GenerateNewItem();
    }

    Ref<KTClickSpawner> eggSpawner;
    Ref<KTEFoodItem> food;  // the food in front of her beak
};
DESCRIBE(KTCFarmHouseHen, count);

// A chick. Things that are put into its beak disappear. When the player looks at another app, the chick goes home to
// its spawner.
class KTCFarmHouseChicken : public KTBehaviour {
    COMPONENT(KTCFarmHouseChicken, KTBehaviour)

    void Start() override {
        if (auto beak = Within<KTSocket>()) Listen(beak->OnReceivedObject, &Self::HandleReceived);
    }

    void WhenPaused() override {
        if (auto chick = Get<KTDraggableObject>()) chick->DestroyMe();
    }

  private:
    void HandleReceived(KTDraggableObject* thing) { thing->DestroyMe(); }
};
DESCRIBE(KTCFarmHouseChicken).NotSaved();

// Marks the place where chicks come from.
class KTCFarmHouseChickenSpawner : public KTBehaviour {
    COMPONENT(KTCFarmHouseChickenSpawner, KTBehaviour)
};
DESCRIBE(KTCFarmHouseChickenSpawner).NotSaved();

// A rooster, who crows twice after a tap.
class KTCFarmHouseRooster : public KTInteractive {
    COMPONENT(KTCFarmHouseRooster, KTInteractive)
    List<Ref<Sprite>> states;  // of his crowing
    Ref<SpriteRenderer> roosterSR;
    Ref<AudioClip> sound;

    void OnPointerDown(Vector2 position) override {
        Super::OnPointerDown(position);
        if (crowing) return;
        PlaySound(sound);
        if (roosterSR && !states.empty()) crowing = StartRoutine(Crow());
    }

    void BeforeSave() override {
        if (roosterSR && !states.empty()) roosterSR->SetSprite(states[0]);
    }

  private:
    Routine Crow() {
        constexpr float kPicture = 0.2f;
        for (int pass = 0; pass < 2; ++pass)
            for (size_t i = 0; i < states.size(); ++i) {
                roosterSR->SetSprite(states[i]);
                co_await Seconds(kPicture);
            }
        roosterSR->SetSprite(states[0]);
    }

    RoutineHandle crowing;
};
DESCRIBE(KTCFarmHouseRooster, states, roosterSR, sound);

// A picture of an animal on the wall. Every tap shows the animal with another face.
class KTCFarmHouseAnimalFace : public TapCycle {
    COMPONENT(KTCFarmHouseAnimalFace, TapCycle)
    List<Ref<Sprite>> faces;
    int curr = 0;
    Ref<SpriteRenderer> face;

    void Start() override {
        Super::Start();
        MakeTouchable(this);
        if (face) face->transform->SetLocalScale({1, 1, 1});
    }

    void OnPointerDown(Vector2 position) override {
        if (!face || lock) return;
        Super::OnPointerDown(position);
        lock.Close(this);
        Tween::PunchScale(face, {0.05f, 0.05f, 0}, 0.3f).Then(this, &Self::HandleShown);
    }

  private:
    int& Current() override { return curr; }
    int Count() const override { return int(faces.size()); }
    void Show(int number) override {
        if (face) face->SetSprite(faces[number]);
    }

    void HandleShown() { lock.Open(); }
    TouchLock lock;
};
DESCRIBE(KTCFarmHouseAnimalFace, faces, curr, face);

}  // namespace
