#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/touch_lock.h"
#include "core/objects/pool.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "engine/math/random.h"

// Bees, their flowers and their honey, and the windmill beside them.
namespace {

// A flower. After bees have visited it, it becomes a fruit. Two seconds after the fruit is picked, it blooms again.
class KTCFlowerForBees : public KTBehaviour {
    COMPONENT(KTCFlowerForBees, KTBehaviour)
    Effect partInst;  // pollen
    Ref<SpriteRenderer> flower;
    Ref<KTSocket> sock;  // of the fruit
    bool hasBeenPollened = false;
    List<Ref<KTDraggableObject>> spawnedItems;  // the fruit that grows now

    void Start() override {
        if (sock) Listen(sock->OnRemovedObject, &Self::HandlePicked);
        Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::HandleSpawned);
        Get<KTClickSpawner>()->canSpawn = false;  // a tap gives no fruit: the flower needs bees
    }

    void WhenLoaded() override {
        if (growing || HasDelayedCalls()) return;  // after a pause it goes on
        hasBeenPollened = sock && sock->Count() > 0;
        SetReady(hasBeenPollened);
        if (!flower) return;
        if (!spawnedItems.empty()) FinishGrowing();  // other versions save a fruit while it is small
        flower->SetEnabled(!hasBeenPollened);
        flower->transform->SetLocalScale({1, 1, 1});
    }

    void BeforeSave() override {  // finishes the fruit that has begun to grow
        if (isBeeComing) Pollinate();
        if (growing) FinishGrowing();
    }

    bool IsInBloom() const { return flower && flower->Enabled() && !hasBeenPollened; }
    void StartPollenning() {
        if (hasBeenPollened) return;
        hasBeenPollened = true;
        partInst.Play();
        isBeeComing = true;
        After(0.5f, &Self::Pollinate);
    }

  private:
    static constexpr float kSmallScale = 0.05f;
    static constexpr float kGrowSeconds = 0.7f, kBloomSeconds = 1.3f, kRestSeconds = 2;

    void SetReady(bool hasFruit) {  // to be picked
        if (sock) sock->SetCollider(hasFruit);
    }

    void Pollinate() {
        isBeeComing = false;
        SetReady(true);
        auto spawner = Get<KTClickSpawner>();
        ScopedBool fertile(spawner->canSpawn, true);
        hasBeenPollened = spawner->GenerateNewItem();  // false if all its fruits are in use
        SetReady(hasBeenPollened);
    }

    void HandleSpawned(KTDraggableObject* fruit) {
        spawnedItems.assign(1, fruit);
        fruit->SetScale({kSmallScale, kSmallScale});
        lock.Close(fruit);
        growing = StartRoutine(GrowFruit());
    }

    Routine GrowFruit() {
        co_await Tween::ScaleTo(flower, {kSmallScale, kSmallScale}, kGrowSeconds).Ease(Ease::Linear);
        flower->SetEnabled(false);
        co_await Tween::ScaleTo(spawnedItems.at(0), {1, 1}, kGrowSeconds).Ease(Ease::OutBack);
        FinishGrowing();
    }

    void FinishGrowing() {
        lock.Open();
        Tween::Stop(flower);
        flower->SetEnabled(false);
        for (auto& fruit : spawnedItems) {
            if (fruit) {
                Tween::Stop(fruit);
                fruit->SetScale({1, 1});
                MakeTouchable(fruit);
            }
        }
        spawnedItems.clear();
    }

    void HandlePicked() {
        sock->SetCollider(false);
        After(kRestSeconds, &Self::Bloom);
    }

    void Bloom() {
        hasBeenPollened = false;
        if (!flower) return;
        flower->SetEnabled(true);
        flower->transform->SetLocalScale({kSmallScale, kSmallScale, 1});
        Tween::ScaleTo(flower, {1, 1}, kBloomSeconds).Ease(Ease::OutBack).Then(this, &Self::Nod);
    }

    void Nod() {
        constexpr float kTurn = 4.f / 360;  // each blossom looks a little different
        Tween::RotateBy(flower, kTurn, 0.3f).Ease(Ease::Linear);
    }

    RoutineHandle growing;
    bool isBeeComing = false;
    TouchLock lock;
};
DESCRIBE(KTCFlowerForBees, partInst, flower, sock, hasBeenPollened, spawnedItems);
METHODS(KTCFlowerForBees, StartPollenning);

// A hive. Its bees are its children, except for its door. A tap sends them to a flower, and the first bee that comes
// home brings honey.
class KTCBees : public KTInteractive {
    COMPONENT(KTCBees, KTInteractive)
    List<Ref<KTCFlowerForBees>> flowers;
    Ref<Transform> beginPos;  // where the bees leave the hive
    Ref<AudioClip> buzzSound;
    Ref<StateMachineFSM> honeyPlace;                      // gets "OnTrigger" when honey comes
    bool getHoneyCooldown = false, isOnCooldown = false;  // saved only for older rooms, as the next field
    int beesNumberOut = 0;

    void Start() override {
        buzz = LoopSound(buzzSound);
        beesNumberOut = 0;
        getHoneyCooldown = isOnCooldown = false;
        for (auto* bee : Bees()) GoHome(bee);
    }

    void OnPointerDown(Vector2 position) override {
        Super::OnPointerDown(position);
        List<Ref<KTCFlowerForBees>> inBloom;
        std::copy_if(flowers.begin(), flowers.end(), std::back_inserter(inBloom),
                     [](auto& flower) { return flower && flower->IsInBloom(); });
        if (isOnCooldown || !beginPos || inBloom.empty() || Bees().empty()) return;
        isOnCooldown = true;
        buzz.Play();
        float delay = 0;
        auto flower = RandomOf(inBloom);
        for (auto* bee : Bees()) {
            StartRoutine(Fly(bee, flower, delay));
            ++beesNumberOut;
            delay += kApart;
        }
    }

    void BeforeSave() override {
        if (isOnCooldown) BringHoney();
    }

  private:
    static constexpr float kApart = 0.3f, kHop = 0.3f;  // seconds; units
    static constexpr int kHops = 4;

    List<Transform*> Bees() const {
        auto bees = transform->Children();
        std::erase(bees, beginPos.get());
        return bees;
    }

    static void SetVisible(const Transform* bee, bool visible) {
        for (auto* picture : bee->gameObject->AllWithin<SpriteRenderer>()) picture->SetEnabled(visible);
    }

    void GoHome(Transform* bee) {
        Tween::Stop(bee);
        if (beginPos) bee->SetPosition(beginPos->Position());
        SetVisible(bee, false);
    }

    Routine Fly(Ref<Transform> bee, Ref<KTCFlowerForBees> flower, float delay) {
        co_await Seconds(delay);
        SetVisible(bee, true);
        Vector2 goal = flower->flower->transform->Position();
        co_await Tween::MoveTo(bee, TweenGoal(goal), Random::Range(0.8f, 1.7f)).Ease(Ease::InOutSine);
        for (int hop = 0; hop < kHops; ++hop) {
            if (hop == kHops / 2) flower->StartPollenning();
            Vector2 near = goal + Vector2(Random::Range(-kHop, kHop), Random::Range(-kHop, kHop));
            co_await Tween::MoveTo(bee, TweenGoal(near), Random::Range(0.7f, 1.5f)).Ease(Ease::InOutSine);
        }
        co_await Tween::MoveTo(bee, TweenGoal(Vector2(beginPos->Position())), 1.3f).Ease(Ease::InOutSine);
        GoHome(bee);
        BringHoney();
        if (--beesNumberOut == 0) SendBeesHome();
    }

    void BringHoney() {
        if (!getHoneyCooldown && honeyPlace) honeyPlace->SendEvent("OnTrigger");
        getHoneyCooldown = true;
    }

    void SendBeesHome() {
        beesNumberOut = 0;
        getHoneyCooldown = isOnCooldown = false;
        buzz.Stop();
    }

    OwnSound buzz;
};
DESCRIBE(KTCBees, flowers, beginPos, buzzSound, honeyPlace, getHoneyCooldown, isOnCooldown, beesNumberOut);

// Fills a jar with the honey that the bees have brought. A jar's pictures go from empty to full.
class KTCFarmHouseHoneySocket : public KTBehaviour {
    COMPONENT(KTCFarmHouseHoneySocket, KTBehaviour)
    Ref<Transform> bar;  // rises by the offset for every unit of honey
    Ref<KTSocket> socket;
    Ref<KTClickableObject> click;
    float offset = 0.1f;
    Vector3 beginBarPos;
    int spriteLastIndex = 5;  // how many pictures a jar has; these are its first ones
    bool hasBeenPressed = false;
    Ref<AudioClip> pourHoney;
    int capacity = -1;  // units of honey that the store can hold; below 0: any number

    void Start() override {
        if (click) Listen(click->OnPointerDown, &Self::HandlePointerDown);
        KTPoolManager::Instance()->StartListenToDestroy(this, &Self::HandleDestroyed);
    }

    void WhenLoaded() override {
        if (capacity >= 0) ShowHoney();
        if (!lock) BeforeSave();  // other versions save while a jar is filled
    }

    // Raises the bar to the units in "counter". Its state machine calls it when honey has come, unless it moves the bar
    // itself.
    void ShowHoney() {
        auto machine = Get<StateMachineFSM>();
        if (!machine || !bar) return;
        int units = machine->Get<FsmInt>("counter");
        if (capacity >= 0) units = std::min(units, capacity);
        machine->Set<FsmInt>("counter", units);
        RaiseBar(beginBarPos.y + float(units) * offset - bar->LocalPosition().y);
    }

    void BeforeSave() override {
        while (hasBeenPressed) Pour();
    }

  private:
    static constexpr float kStep = 0.2f;  // seconds for each picture

    bool HasHoney() const {  // at least one unit, as the bar shows it
        constexpr float kRounding = 0.001f;
        return bar && offset > 0 && bar->LocalPosition().y - beginBarPos.y > offset - kRounding;
    }

    void RaiseBar(float by) { bar->SetLocalPosition(bar->LocalPosition() + Vector3(0, by, 0)); }
    void TakeHoney() {
        RaiseBar(-offset);
        if (auto machine = Get<StateMachineFSM>()) machine->Set<FsmInt>("counter", machine->Get<FsmInt>("counter") - 1);
    }

    Transform* PicturesOf(const Ref<KTDraggableObject>& jar) const {
        return jar && jar->Sprites()->NumOfChilds() >= spriteLastIndex ? jar->Sprites()->transform : nullptr;
    }

    Transform* JarPictures() const { return socket ? PicturesOf(socket->FirstPresent()) : nullptr; }
    // A jar that was thrown away or sold comes back without honey.
    bool HandleDestroyed(KTBehaviour* thing) {
        auto jar = thing->Get<KTDraggableObject>();
        if (auto* pictures = jar && socket && jar->ContainsSocketTag(socket->socketTag) ? PicturesOf(jar) : nullptr)
            ShowLevel(pictures, 0);
        return true;
    }

    void ShowLevel(const Transform* jar, int level) const {
        for (int i = 0; i < spriteLastIndex; ++i) jar->Child(i)->gameObject->SetActive(i == level);
    }

    int GetLevelForHoney(const Transform* jar) const {
        for (int i = 0; i < spriteLastIndex; ++i)
            if (jar->Child(i)->gameObject->ActiveSelf()) return i;
        return -1;
    }

    void HandlePointerDown() {
        if (hasBeenPressed || !JarPictures()) return;
        hasBeenPressed = true;
        PlaySound(pourHoney);
        MakeTouchable(socket->FirstChild());  // as soon as it is filled
        lock.Close(socket->FirstChild());
        lock.Close(click);
        Every(0, kStep, &Self::Pour);
    }

    void Pour() {
        auto* jar = JarPictures();
        int level = jar ? GetLevelForHoney(jar) : spriteLastIndex;
        if (HasHoney() && level + 1 < spriteLastIndex) {
            ShowLevel(jar, level + 1);
            TakeHoney();
            return;
        }
        CancelAfter(&Self::Pour);
        hasBeenPressed = false;
        lock.Open();
    }

    TouchLock lock;
};
DESCRIBE(KTCFarmHouseHoneySocket, bar, socket, click, offset, beginBarPos, spriteLastIndex, hasBeenPressed, pourHoney,
         capacity)
    .ContentOnly({"capacity"});
METHODS(KTCFarmHouseHoneySocket, ShowHoney);

// A windmill. While it is on, its sails turn once a second.
class KTCFarmHouseWindMill : public SwitchedProp {
    COMPONENT(KTCFarmHouseWindMill, SwitchedProp)
    Ref<AudioClip> loopSound;
    float volume = 1;

    void Start() override {
        Super::Start();
        whileOn.sound = LoopSound(loopSound, volume);  // not heard until a tap has stopped and started the sails
    }

    void Update() override {
        if (isOn) SetLocalRotation(LocalRotation() + 360 * Time::Delta());
    }

    void Switch(bool on) override {
        Super::Switch(on);
        for (auto* wind : gameObject->AllWithin<KTEInstantiateParticleSystem>()) Effect(wind).PlayOrStop(on);
    }
};
DESCRIBE(KTCFarmHouseWindMill, isOn, loopSound, volume).NotSaved();

}  // namespace
