#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"
#include "locations/farm/bucket.h"

// The machine that fills cups with milk.
namespace {

// A machine that takes the milk out of a bucket that is held over it, and fills a cup with this milk.
class KTCFarmHouseMilkMachine : public KTBehaviour {
    COMPONENT(KTCFarmHouseMilkMachine, KTBehaviour)
    Ref<KTClickableObject> startButton;
    Ref<KTSocket> bucketSucket;  // only notices a bucket
    Ref<KTSocket> glassSocket;
    Ref<Transform> milkQuantity;  // its y scale is how full the tank is, 0 to 1
    Ref<AudioClip> finishSound, pourMilk;
    Vector2 bucketOffsetOnSocket{0.2f, -0.3f};  // where the bucket is poured out
    bool hasBeenClicked = false;                // a cup is being filled

    void Start() override {
        if (startButton) Listen(startButton->OnPointerDown, &Self::HandleStart);
        if (bucketSucket) Listen(bucketSucket->OnDraggableEnterOverMe, &Self::HandleBucketHeld);
        if (glassSocket) Listen(glassSocket->OnReceivedObject, &Self::HandleReceived);
    }

    void WhenLoaded() override {
        if (hasBeenClicked && !filling) HandleFilled();  // other versions save while a cup is filled
    }

    void BeforeSave() override {
        if (bucket) HandleEmptied();
    }

  private:
    static constexpr float kTip = 0.5f, kRun = 0.1f, kDrain = 0.5f, kFill = 0.7f;  // seconds
    static constexpr float kLeastMilk = 0.64f;                                     // a bucket with less is ignored

    float Level() const { return milkQuantity ? milkQuantity->LocalScale().y : 0; }
    void SetLevel(float level) {
        if (milkQuantity) milkQuantity->SetLocalScale({1, level, 1});
    }

    void HandleBucketHeld(KTDraggableObject* thing) {
        if (bucket || Level() >= 1 || MilkIn(thing) <= kLeastMilk) return;
        bucket = thing;
        if (auto splash = thing->Within<KTEInstantiateParticleSystem>()) Effect(splash).Play();
        PlaySoundHere(pourMilk);
        thing->lockPosition = true;
        thing->SetWorldPosition(bucketSucket->WorldPosition() + bucketOffsetOnSocket);
        StartRoutine(Pour());
    }

    Routine Pour() {
        co_await Tween::RotateTo(bucket, 90, kTip).Local();
        co_await Seconds(kRun);
        FillTank();
        co_await Seconds(kDrain);
        HandleEmptied();
    }

    void FillTank() {
        if (Level() < 1) SetLevel(Level() + 1);
    }

    void HandleEmptied() {
        FillTank();
        if (!bucket) return;
        SetMilk(bucket, kNoMilk);
        Tween::RotateTo(bucket, 0, kTip).Local().Then(this, &Self::SetUpright);
    }

    void SetUpright() {
        if (!bucket) return;
        Tween::Stop(bucket);
        bucket->SetLocalRotation(0);
        bucket->lockPosition = false;
        bucket = nullptr;
    }

    void HandleReceived(KTDraggableObject* thing) {  // only cups of milk may stand here
        if (!NameContains(thing, "Milk_0") && !NameContains(thing, "cup_")) glassSocket->DiscardAll();
    }

    Ref<KTEFoodItem> Cup() const { return GetWithin<KTEFoodItem>(glassSocket); }
    void HandleStart() {
        auto cup = Cup();
        if (hasBeenClicked || !cup || Level() <= 0.99f) return;
        if (cup->currentState == cup->StateCount() - 1) return;  // the cup is full
        if (!glassSocket->FirstPresent()) return;
        PlaySoundHere(finishSound);
        if (auto stream = Within<KTEInstantiateParticleSystem>()) Effect(stream).Play();
        hasBeenClicked = true;
        MakeTouchable(cup);  // as soon as it is full
        lock.Close(cup);
        auto fill = [this, level = Level()](float part) {
            SetLevel(level * (1 - part));
            ShowFilling(part);
        };
        filling = Tween::Value(this, 0, 1, kFill, fill).Ease(Ease::Linear);
        filling.Then(this, &Self::HandleFilled);
    }

    void ShowFilling(float part) {
        auto cup = Cup();
        if (!cup) return;
        cup->currentState = std::max(cup->currentState, int(std::round(part * float(cup->StateCount() - 1))));
        cup->UpdateSprite();
    }

    void HandleFilled() {
        hasBeenClicked = false;
        lock.Open();
        SetLevel(0);
        ShowFilling(1);
    }

    Ref<KTDraggableObject> bucket;  // the bucket that is being emptied
    Tween filling;
    TouchLock lock;
};
DESCRIBE_WITH_UNUSED(KTCFarmHouseMilkMachine, startButton, bucketSucket, glassSocket, milkQuantity,
                     UNUSED_FIELD(bool, canPour, true), finishSound, pourMilk, UNUSED_FIELD(bool, cooldown),
                     bucketOffsetOnSocket, hasBeenClicked);

}  // namespace
