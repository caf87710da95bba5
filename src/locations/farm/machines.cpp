/*
 * Turns goods dropped into the farm's machines into other goods, a sales count, hatched eggs or
 * filled cups. The making machine's button holds the thing for a moment and then hands it to
 * CheckDraggable, which picks a spawner by the product's name. The market, the incubator and the
 * milk machine each listen to their own sockets and buttons and lock what they work on with a
 * TouchLock until a timer or tween ends. Work cut short by a save is finished first in BeforeSave,
 * except in the incubator, which begins its countdown anew after loading.
 */
#include <map>

#include "behaviours/containers/data_holder.h"
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/settle.h"
#include "core/objects/spawners.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/draw/text_mesh.h"
#include "engine/machine/state_machine.h"
#include "locations/farm/bucket.h"

// Machines for the farm's goods.
namespace {

// A machine that makes jam of fruit, yarn of wool, and cheese of a full glass of milk. It gives unknown things back.
class KTCFarmHouseMakingMachine : public KTBehaviour {
    COMPONENT(KTCFarmHouseMakingMachine, KTBehaviour)
    Ref<KTClickSpawner> appleSpawner, orangeSpawner, strawberrySpawner, tomatoSpawner, eggSpawner, milkSpawner,
        wool1Spawner, potatoSpawner, cornSpawner, wheatSpawner, cucumberSpawner, raspberrySpawner;
    Ref<KTClickSpawner> bucket1Spawner, bucket2Spawner, bucket3Spawner, bucket4Spawner, bucket5Spawner, bucket6Spawner,
        bucket7Spawner, bucket8Spawner, bucket9Spawner, bucket10Spawner;
    Ref<AudioClip> successSound, failSound;
    Effect instPart;

    // Takes the thing whose collider the button turned off, so each way out of here turns the
    // collider on again, the failing one through PlayFailSound. The thing is destroyed only after
    // a spawner has made the new item; until then it can still be given back.
    void CheckDraggable(KTDraggableObject* thing) {
        if (!thing) return;
        // A box is neither used up nor thrown out: it stays in the socket without a sound and can
        // be dragged again.
        if (NameContains(thing, "box_", Letters::AnyCase)) {
            thing->Physics()->DraggableCollider()->SetEnabled(true);
            return;
        }
        auto holder = thing->Get<KTEDataHolder>();
        // The order decides: "egg" in the name wins over a data holder, and a holder wins over the
        // name. A holder with empty strings doesn't lead back to the name, but on to the picture
        // below.
        auto product = NameContains(thing, "egg", Letters::AnyCase) ? "egg"
                       : holder                                     ? holder->strings
                                                                    : GetItemName(thing);
        if (product.empty()) product = LookOf(thing);
        auto food = thing->Get<KTEFoodItem>();
        // A drink at state 0 has nothing in it, so it is refused even if its name or picture says
        // "milk".
        bool isEmpty = food && food->cookType == KTEFoodItem::CookType::Drink && food->currentState <= 0;
        // The empty glass is tested first, so no item is spawned for it. An unknown product has no
        // spawner and fails in Make, just like a spawner that generates nothing.
        if (isEmpty || !Make(SpawnerFor(product))) {
            PlayFailSound(thing);
            return;
        }
        PlaySoundHere(successSound);
        instPart.Play();
        thing->Physics()->DraggableCollider()->SetEnabled(true);
        thing->DestroyMe();
    }

  private:
    static bool Make(const Ref<KTClickSpawner>& spawner) { return spawner && spawner->GenerateNewItem(); }
    // The product whose word contains the whole name of the thing, or "" if there is none.
    static std::string GetItemName(const KTDraggableObject* thing) {
        std::string name = thing->GetName();
        for (char& letter : name) letter = char(std::tolower(letter));
        if (name.empty()) return "";
        // These words go first, because a short name may be part of several words. The name "o" is
        // in "lotion" and gives "" here; otherwise it would be taken for "orange". The empty
        // result sends CheckDraggable to the picture.
        for (std::string_view word : {"lotion", "juice", "glass", "pop", "shampoo"})
            if (word.find(name) != word.npos) return "";
        for (std::string_view word :
             {"apple", "strawberry", "orange", "tomato", "milk", "potato", "corn", "raspberry", "wheat"}) {
            // The name must be inside the word, not the word inside the name. "Berry" becomes
            // "berry" and gives "strawberry", which stands before "raspberry" in the list;
            // "apple_2" is in no word and gives "".
            if (word.find(name) != word.npos) return std::string(word);
        }
        return "";
    }

    // The name of the thing's picture: an apple with another name still has the picture of an apple.
    static std::string LookOf(const KTDraggableObject* thing) {
        auto picture = thing->Below<SpriteRenderer>();
        std::string look = picture && picture->GetSprite() ? picture->GetSprite()->GetName() : "";
        // Cuts off the folders: "food/apple" gives "apple". Without a slash rfind returns npos,
        // and npos + 1 wraps round to 0, so the whole name is kept.
        return look.substr(look.rfind('/') + 1);
    }

    // Looks for the whole product name, with small and capital letters told apart, so
    // "farm_bucket1" never finds the spawner of "farm_bucket10". A new product needs an entry here
    // as well as its own field.
    Ref<KTClickSpawner> SpawnerFor(const std::string& product) const {
        const std::map<std::string_view, Ref<KTClickSpawner>> spawners = {
            {"apple", appleSpawner},
            {"orange", orangeSpawner},
            {"strawberry", strawberrySpawner},
            {"tomato", tomatoSpawner},
            {"egg", eggSpawner},
            {"milk", milkSpawner},
            {"wool", wool1Spawner},
            {"potato", potatoSpawner},
            {"corn", cornSpawner},
            {"wheat", wheatSpawner},
            {"cucumber", cucumberSpawner},
            {"raspberry", raspberrySpawner},
            {"farm_bucket1", bucket1Spawner},
            {"farm_bucket2", bucket2Spawner},
            {"farm_bucket3", bucket3Spawner},
            {"farm_bucket4", bucket4Spawner},
            {"farm_bucket5", bucket5Spawner},
            {"farm_bucket6", bucket6Spawner},
            {"farm_bucket7", bucket7Spawner},
            {"farm_bucket8", bucket8Spawner},
            {"farm_bucket9", bucket9Spawner},
            {"farm_bucket10", bucket10Spawner},
        };
        auto found = spawners.find(product);
        return found == spawners.end() ? nullptr : found->second;
    }

    // Does more than play the sound: it also makes the thing draggable again and throws it out of
    // its socket. A thing that is in no socket stays where it is.
    void PlayFailSound(KTDraggableObject* thing) {
        thing->Physics()->DraggableCollider()->SetEnabled(true);
        if (auto socket = thing->CurrentSocketParent()) socket->Discard(thing);
        PlaySound(failSound);
    }
};
DESCRIBE(KTCFarmHouseMakingMachine, appleSpawner, orangeSpawner, strawberrySpawner, tomatoSpawner, eggSpawner,
         milkSpawner, wool1Spawner, potatoSpawner, cornSpawner, wheatSpawner, cucumberSpawner, raspberrySpawner,
         bucket1Spawner, bucket2Spawner, bucket3Spawner, bucket4Spawner, bucket5Spawner, bucket6Spawner, bucket7Spawner,
         bucket8Spawner, bucket9Spawner, bucket10Spawner, successSound, failSound, instPart);

// The button of this machine. The machine shakes for a moment. Meanwhile the thing in it can't be taken out.
class KTCFarmHouseMakingMachineButton : public KTBehaviour {
    COMPONENT(KTCFarmHouseMakingMachineButton, KTBehaviour)

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown); }
    // Finishes the work at once, so the save holds the product or the returned thing, and not a
    // thing whose collider is still off.
    void BeforeSave() override {
        if (working) Finish();
    }

  private:
    static constexpr float kWork = 1.2f;  // seconds

    void HandlePointerDown() {
        auto socket = Below<KTSocket>();
        auto thing = socket ? socket->FirstChild() : nullptr;
        // One thing at a time: a second press during the shaking would otherwise start the work
        // again.
        if (working || !thing) return;
        working = thing;
        thing->Physics()->DraggableCollider()->SetEnabled(false);
        Tween::ShakeRotation(this, {0, 0, 3}, kWork);
        After(kWork, &Self::Finish);
    }

    // Runs from the timer or early from BeforeSave. The early call takes the timer away, and
    // working is emptied before CheckDraggable runs, so one thing can't be handed over twice.
    void Finish() {
        CancelAfter(&Self::Finish);
        if (auto thing = std::exchange(working, nullptr)) Above<KTCFarmHouseMakingMachine>()->CheckDraggable(thing);
    }

    Ref<KTDraggableObject> working;
};
DESCRIBE(KTCFarmHouseMakingMachineButton);

// The market's machine. It buys everything that is put into it, and its board counts the sold things.
class KTCFarmHouseMarket : public KTBehaviour {
    COMPONENT(KTCFarmHouseMarket, KTBehaviour)
    std::vector<Ref<Sprite>> numbers;
    std::vector<Ref<SpriteRenderer>> boardNumbers;  // the digits, from the right
    int balance = 0;
    Ref<GameObject> lid;  // comes down over the sold thing
    Ref<AudioClip> sellSound;
    Effect partInst;

    void Start() override {
        socket = Below<KTSocket>();
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        UpdateBalance();
    }

    // MoveBack starts a new lid tween of two seconds, which would still be under way during the
    // save. So the lid is settled at its upper height after that call, not before.
    void BeforeSave() override {
        if (sold) MoveBack();
        Settle(lid, OnlyY(kUp));
    }

  private:
    static constexpr float kDown = -1.5f, kUp = -0.873f, kSeconds = 2;  // of the lid

    // The sale counts as soon as the thing is received; the thing itself lives on under the lid
    // for two seconds. Both it and the socket are locked, so it can't be taken back and sold again
    // meanwhile.
    void HandleReceived(Object*, KTDraggableObject* thing) {
        sold = thing;
        lock.Close(thing);
        lock.Close(socket);
        ++balance;
        UpdateBalance();
        PlaySoundHere(sellSound);
        partInst.Play();
        Tween::MoveTo(lid, OnlyY(kDown), kSeconds).Local();
        After(kSeconds, &Self::MoveBack);
    }

    // Ends a sale, from the timer or from BeforeSave. The lock lets go of the thing before it is
    // destroyed, and the socket is open again while the lid still rises.
    void MoveBack() {
        CancelAfter(&Self::MoveBack);
        lock.Open();
        if (auto thing = std::exchange(sold, nullptr)) thing->DestroyMe();
        Tween::MoveTo(lid, OnlyY(kUp), kSeconds).Local();
    }

    // Writes the digits from the right, with zeros in front: 42 on four places sets 2, 4, 0, 0.
    // Only the board stops at 9999, balance counts on. An empty place still uses up its digit.
    // numbers needs a sprite for each digit 0 to 9, since at() throws on a missing one.
    void UpdateBalance() {
        int rest = std::min(balance, 9999);
        for (auto& place : boardNumbers) {
            if (place) place->SetSprite(numbers.at(size_t(rest % 10)));
            rest /= 10;
        }
    }

    Ref<KTSocket> socket;
    Ref<KTDraggableObject> sold;
    TouchLock lock;
};
DESCRIBE(KTCFarmHouseMarket, numbers, boardNumbers, balance, lid, sellSound, partInst);

// Hatches up to three eggs in twenty seconds. The red button stops it.
class KTCFarmHouseIncubator : public KTBehaviour {
    COMPONENT(KTCFarmHouseIncubator, KTBehaviour)
    RComponent rTextMesh;
    Ref<StateMachineFSM> lid;  // "isDown" while it is closed; "OnPointerDown" opens or closes it
    Ref<KTClickableObject> greenButton, redButton;
    int timerSeconds1 = 2, timerSeconds2 = 0;  // tens and ones
    bool isOn = false;
    Ref<KTClickSpawner> spawner1, spawner2, spawner3;
    RGameObject rsocket1, rsocket2, rsocket3;
    Ref<AudioClip> loopSound, hatchSound;

    void Start() override { hum = LoopSound(loopSound); }
    void WhenLoaded() override {
        Listen(greenButton->OnPointerDown, &Self::HandleGreen);
        Listen(redButton->OnPointerDown, &Self::HandleRed);
        for (auto& chicks : {spawner1, spawner2, spawner3})  // older saved towns have other targets
        {
            if (chicks) chicks->spawnTarget = transform->FindChild("Hatched");
        }
        if (isOn) Begin();  // it was saved while it worked, and begins again
    }

  private:
    // A place without a target gives a null entry instead of being left out, because Hatch pairs
    // sockets and spawners by their index.
    std::vector<Ref<KTSocket>> Sockets() const {
        std::vector<Ref<KTSocket>> sockets;
        for (auto* place : {&rsocket1, &rsocket2, &rsocket3})
            sockets.push_back(place->IsAssigned() ? place->Target()->Get<KTSocket>() : nullptr);
        return sockets;
    }

    void HandleGreen() {
        auto sockets = Sockets();
        bool isEmpty = std::none_of(sockets.begin(), sockets.end(), [](auto& nest) { return nest && nest->Count(); });
        if (!isOn && !isEmpty) Begin();
    }

    void HandleRed() {
        if (isOn) End();
    }

    // Starts from 20 seconds each time, also after loading, whatever the saved timer says. Empty
    // nests are locked too, so no egg can join a run that is under way.
    void Begin() {
        isOn = true;
        timerSeconds1 = 2;
        timerSeconds2 = 0;
        hum.Play();
        for (auto& nest : Sockets()) {
            if (!nest) continue;
            lock.Close(nest);
            if (nest->Count()) lock.CloseAll(nest->FirstChild());
        }
        // The lid moves before it is locked, and End opens the lock before it moves the lid back.
        // Keep this order, so that the lid gets its event unlocked both times.
        Turn(true);
        lock.CloseAll(lid);
        // Without this, a count that is still running would go on beside the new one and the
        // seconds would pass twice as fast.
        CancelAfter(&Self::Count);
        Every(1, 1, &Self::Count);
    }

    // Shows the time first and lowers it afterwards. The first call shows 00:20 and leaves 19: the
    // ones fall to -1, become 9, and the tens go from 2 to 1. The 21st call shows 00:00 and
    // hatches.
    void Count() {
        Show();
        if (timerSeconds1 == 0 && timerSeconds2 == 0) {
            Hatch();
            return;
        }
        if (--timerSeconds2 < 0) {
            timerSeconds2 = 9;
            --timerSeconds1;
        }
    }

    void Show() {
        if (auto text = rTextMesh.GetTarget<TextMesh>())
            text->SetText("00:" + std::to_string(timerSeconds1) + std::to_string(timerSeconds2));
    }

    // End comes first: it stops the count, so this runs once for each countdown, and it unlocks
    // the eggs before they are destroyed.
    void Hatch() {
        End();
        auto sockets = Sockets();
        // The order is turned round against the sockets: the egg in rsocket1 hatches at spawner3,
        // and the one in rsocket3 at spawner1.
        const Ref<KTClickSpawner> spawners[] = {spawner3, spawner2, spawner1};
        for (size_t i = 0; i < sockets.size(); ++i) {
            auto egg = sockets[i] ? sockets[i]->FirstChild() : nullptr;
            // An egg whose spawner is absent or makes nothing stays in its nest, and the other
            // eggs still hatch.
            if (!egg || !spawners[i] || !spawners[i]->GenerateNewItem()) continue;
            egg->DestroyMe();
            PlaySoundHere(hatchSound);
        }
    }

    // Used by the red button and by Hatch. It leaves the eggs alone, so after the red button they
    // can be started again, from 20 seconds.
    void End() {
        CancelAfter(&Self::Count);
        isOn = false;
        timerSeconds1 = timerSeconds2 = 0;
        Show();
        hum.Stop();
        lock.Open();
        Turn(false);
    }

    // The event only toggles the lid, so it is sent just when the lid isn't yet as wanted.
    // Otherwise Begin would open a lid that was already closed, as it may be after loading.
    void Turn(bool down) {
        if (lid && lid->Get<FsmBool>("isDown") != down) lid->SendEvent("OnPointerDown");
    }

    OwnSound hum;
    TouchLock lock;
};
DESCRIBE(KTCFarmHouseIncubator, rTextMesh, lid, greenButton, redButton, timerSeconds1, timerSeconds2, isOn, spawner1,
         spawner2, spawner3, rsocket1, rsocket2, rsocket3, loopSound, hatchSound);

// Goes by the name alone, in small or capital letters: whatever has "egg" somewhere in its name is
// let in.
class KTCFarmHouseOnlyEggs : public KTResponse {
    COMPONENT(KTCFarmHouseOnlyEggs, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, "egg", Letters::AnyCase); }
};
DESCRIBE(KTCFarmHouseOnlyEggs);

// A machine that takes the milk out of a bucket that is held over it, and fills a cup with this milk.
class KTCFarmHouseMilkMachine : public KTBehaviour {
    COMPONENT(KTCFarmHouseMilkMachine, KTBehaviour)
    Ref<KTClickableObject> startButton;
    Ref<KTSocket> bucketSucket;  // only notices a bucket
    Ref<KTSocket> glassSocket;
    Ref<Transform> milkQuantity;  // its y scale is how full the tank is, 0 to 1
    bool canPour = true;          // unused, as cooldown; kept for saved rooms
    Ref<AudioClip> finishSound, pourMilk;
    bool cooldown = false;
    Vector2 bucketOffsetOnSocket{0.2f, -0.3f};  // where the bucket is poured out
    bool hasBeenClicked = false;                // a cup is being filled

    void Start() override {
        Listen(startButton->OnPointerDown, &Self::HandleStart);
        Listen(bucketSucket->OnDraggableEnterOverMe, &Self::HandleBucket);
        Listen(glassSocket->OnReceivedObject, &Self::HandleReceived);
    }

    // The routine is stopped first, or it would go on pouring after the bucket has been dealt with
    // here. Emptied starts a slow turn back, and SetUpright cuts it short at once, so the bucket
    // is saved upright and unlocked.
    void BeforeSave() override {
        pouring.Stop();
        if (bucket) {
            Emptied();
            SetUpright();
        }
        // hasBeenClicked is saved, and HandleStart ignores presses while it is true. Filled clears
        // it, so a loaded machine isn't stuck.
        if (hasBeenClicked) {
            filling.Stop();
            Filled();
        }
    }

  private:
    static constexpr float kTip = 0.5f, kRun = 0.1f, kDrain = 0.5f, kFill = 0.7f;  // seconds
    static constexpr float kEnough = 0.64f;                                        // a bucket with less milk is ignored

    float Level() const { return milkQuantity->LocalScale().y; }
    void SetLevel(float level) { milkQuantity->SetLocalScale({1, level, 1}); }

    void HandleBucket(Object*, KTDraggableObject* thing, Vector2) {
        // Takes one bucket at a time, and only while the tank isn't full. A bucket with exactly
        // 0.64 is still ignored.
        if (bucket || Level() >= 1 || MilkIn(thing) <= kEnough) return;
        bucket = thing;
        if (auto splash = thing->Below<KTEInstantiateParticleSystem>()) Effect(splash).Play();
        PlaySoundHere(pourMilk);
        // SetUpright undoes this, so each end of the pouring has to lead there, or the bucket
        // stays locked.
        thing->lockPosition = true;
        thing->SetWorldPosition(bucketSucket->WorldPosition() + bucketOffsetOnSocket);
        pouring = StartRoutine(Pour());
    }

    // The bucket tips for 0.5 seconds, the tank is full at 0.6, and Emptied runs at 1.1. After
    // another 0.5 for turning back, the bucket is free at about 1.6 seconds.
    Routine Pour() {
        co_await Tween::RotateTo(bucket, 90, kTip).Local();
        co_await Seconds(kRun);
        SetLevel(1);
        co_await Seconds(kDrain);
        Emptied();
    }

    void Emptied() {
        // Pour has filled the tank already, but BeforeSave can come here before Pour got that far.
        // The level is set and not added to, so doing it twice does no harm.
        SetLevel(1);
        if (!bucket) return;
        SetMilk(bucket, kNoMilk);
        Tween::RotateTo(bucket, 0, kTip).Local().Then(this, &Self::SetUpright);
    }

    // Empties the field first, so a second call, from the tween after BeforeSave has been here,
    // does nothing.
    void SetUpright() {
        auto emptied = std::exchange(bucket, nullptr);
        if (!emptied) return;
        Tween::Stop(emptied);
        emptied->SetLocalRotation(0);
        emptied->lockPosition = false;
    }

    void HandleReceived(Object*, KTDraggableObject* thing) {
        if (!NameContains(thing, "Milk_0") && !NameContains(thing, "cup_")) glassSocket->DiscardAll();
    }

    Ref<KTEFoodItem> Cup() const { return glassSocket->Below<KTEFoodItem>(); }
    void HandleStart() {
        auto cup = Cup();
        // One cup takes the whole tank, so a tank at 0.99 or less doesn't start.
        if (hasBeenClicked || !cup || Level() <= 0.99f) return;
        if (cup->currentState == cup->States() - 1) return;  // the cup is full
        if (!glassSocket->FirstPresent()) return;
        PlaySoundHere(finishSound);
        if (auto stream = Below<KTEInstantiateParticleSystem>()) Effect(stream).Play();
        hasBeenClicked = true;
        lock.Close(cup);
        filling = Tween::Value(this, 0, 1, kFill, [this](float part) { ShowFilling(part); }).Ease(Ease::Linear);
        filling.Then(this, &Self::Filled);
    }

    // part runs from 0 to 1, while the tank falls from 1 to 0. max keeps a cup that already holds
    // milk from going back: with 5 states and a cup at 2, part 0.25 gives 1 and the cup stays at
    // 2, part 0.75 gives 3, and part 1 gives 4, the full cup.
    void ShowFilling(float part) {
        SetLevel(1 - part);
        auto cup = Cup();
        if (!cup) return;
        cup->currentState = std::max(cup->currentState, int(std::round(part * float(cup->States() - 1))));
        cup->UpdateSprite();
    }

    // Sets the end state outright, an empty tank and a full cup, so it is right both after the
    // tween and when BeforeSave breaks the tween off.
    void Filled() {
        hasBeenClicked = false;
        lock.Open();
        ShowFilling(1);
    }

    Ref<KTDraggableObject> bucket;  // the bucket that is being emptied
    RoutineHandle pouring;
    Tween filling;
    TouchLock lock;
};
DESCRIBE(KTCFarmHouseMilkMachine, startButton, bucketSucket, glassSocket, milkQuantity, canPour, finishSound, pourMilk,
         cooldown, bucketOffsetOnSocket, hasBeenClicked);

}  // namespace
