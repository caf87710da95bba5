/*
 * Cooks food into a dish that stands on a counter, and refills a socket with food boxes. In the
 * steamer, the name of the empty dish selects one kind of food, and the arrows move one index
 * through the lists of that kind. The button keeps the spawner at that index, Cook locks the
 * controls and starts the timer, and Serve moves a new item into the dish. The dish is looked up
 * again at each of these steps, because it can change between them. The box refill is driven by
 * the events of its socket.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/town_opening.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"
#include "engine/particles/particle_system.h"

namespace {

// A steamer that fills an empty dish. The arrows choose the food, and the button starts cooking. Dim sum, soups and
// other food need different dishes. A picture shows the chosen food after each arrow, and while the door is shut.
class KTCStreetFoodieFood : public KTBehaviour {
    COMPONENT(KTCStreetFoodieFood, KTBehaviour)
    Ref<KTClickableObject> leftArrow, rightArrow, spawnButton;
    Ref<GameObject> particle;  // holds the steam
    RComponent rSocket;        // for the dish
    Ref<GameObject> doorOpenState;
    Ref<GameObject> doorCloseState;  // its children are lamps, one for each second of cooking
    Ref<KTClickableObject> door;
    Ref<AudioClip> makingFoodSound, foodReadySound;
    Ref<SpriteRenderer> dimsumPreview, ramenPreview, otherPreview;
    List<Ref<Sprite>> dimsums, ramens, others;
    List<RComponent> dimsumSpawners, ramenSpawners, otherSpawners;  // in the order of the pictures above
    bool isBehindDoor = false;  // the dish: no finger reaches it while the door is shut

    void Start() override {
        cooking.signs = {.sound = LoopSound(makingFoodSound)};
        for (auto& control : {leftArrow, rightArrow, spawnButton, door})
            if (control) control->SetEnabled(true);
        ShowLamps();
        if (leftArrow) Listen(leftArrow->OnPointerDown, &Self::PressedLeft);
        if (rightArrow) Listen(rightArrow->OnPointerDown, &Self::PressedRight);
        if (spawnButton) Listen(spawnButton->OnPointerDown, &Self::PressedSpawn);
        auto moving = GetFrom<KTEClickObjectAnimation>(door);
        if (!moving) return;
        Listen(moving->onEndAnimReached, &Self::HandleDoor);
        Listen(moving->onStartAnimReached, &Self::HandleDoor);
    }

    void WhenLoaded() override {
        if (!opening.IsNow() || !Counter()) return;
        Listen(Counter()->OnReceivedObject, &Self::HandleChange);
        Listen(Counter()->OnRemovedObject, &Self::HandleChange);
        HandleDoor();
    }

  private:
    // The two lists are references to the component's own fields, so a FoodKind that ChosenKind
    // copies out of the temporary list stays valid as long as the component lives.
    struct FoodKind {
        std::string name;  // part of the name of the plates for this food
        Ref<SpriteRenderer> preview;
        const List<Ref<Sprite>>& dishes;
        const List<RComponent>& spawners;
    };
    List<FoodKind> FoodKinds() const {
        return {{"dimsum", dimsumPreview, dimsums, dimsumSpawners},
                {"ramen", ramenPreview, ramens, ramenSpawners},
                {"dish_15", otherPreview, others, otherSpawners}};
    }

    Ref<KTSocket> Counter() const { return rSocket.GetTarget<KTSocket>(); }
    // Null unless exactly one thing is on the counter and it holds no food item. A filled dish
    // therefore counts as no dish, and the arrows and the button ignore it.
    Ref<KTDraggableObject> EmptyPlate() const {
        auto plate = Counter() && Counter()->Count() == 1 ? Counter()->FirstPresent() : nullptr;
        return plate && !plate->Within<KTEFoodItem>() ? plate : nullptr;
    }

    std::optional<FoodKind> ChosenKind() const {
        auto plate = EmptyPlate();
        for (auto& family : FoodKinds())
            if (plate && NameContains(plate, family.name, Letters::AnyCase)) return family;
        return {};
    }

    // A stall without doorOpenState counts as shut all the time, so its button cooks without the
    // wait for a door.
    bool IsShut() const { return !doorOpenState || !doorOpenState->ActiveInHierarchy(); }
    void HandleChange() {
        // The index is shared by all kinds of food. Left at 5 from the soups, it would be out of
        // range for a next dish that has only 3 foods.
        selected = 0;
        SetPreviewShown(false);
    }

    void HandleDoor() {
        // Opened first in every case, so that the lock follows the door's present state, whichever
        // end of the animation called this.
        behindDoorLock.Open();
        if (isBehindDoor && IsShut()) behindDoorLock.CloseAll(Counter());
        SetPreviewShown(IsShut());
    }

    void SetPreviewShown(bool on) {
        for (auto& family : FoodKinds())
            if (family.preview) family.preview->SetEnabled(false);
        auto family = ChosenKind();
        if (!on || !family || !family->preview) return;
        SetPictureShown(family->preview->gameObject, true);
        family->preview->SetSprite(family->dishes.at(selected));
    }

    void PressedLeft() { SelectItem(-1); }
    void PressedRight() { SelectItem(1); }
    void SelectItem(int step) {
        auto family = ChosenKind();
        if (!family || family->dishes.empty()) return;
        int count = int(family->dishes.size());
        // With 4 foods, a step left from 0 gives -1, which wraps to 3, and a step right from 3
        // gives 4, which wraps to 0.
        selected = Wrap(selected + step, count);
        SetPreviewShown(true);
    }

    void PressedSpawn() {
        auto family = ChosenKind();
        // The delayed call covers the half second in which the door shuts: cooking hasn't begun
        // yet, but a second press must not queue another Cook.
        if (!family || cooking || HasDelayedCalls()) return;
        spawner = family->spawners.at(selected).GetTarget<KTClickSpawner>();
        if (!spawner || spawner->AvailItemsCount() < 1) return;
        constexpr float kDoorShuts = 0.5f;  // seconds
        if (IsShut()) return Cook();
        if (door) door->SimulatePointerDown(door->WorldPosition());
        After(kDoorShuts, &Self::Cook);
    }

    void Cook() {
        // The dish may have been taken away while the door was shutting.
        if (!EmptyPlate()) return;
        auto lamps = Lamps();
        // One second for each lamp: 5 lamps make 5 seconds.
        cooking.Begin(this, float(lamps.size()), &Self::Serve);
        cooking.lock.CloseAll(this);
        for (auto& control : {leftArrow, rightArrow, spawnButton, door})
            if (control) cooking.lock.Close(control.get());
        cooking.lock.CloseAll(Counter()->FirstChild());
        SetShown(particle, true);
        PlayOrStop(GetWithin<ParticleSystem>(particle).get(), true);
        // Lamp i goes out after i seconds. With 3 lamps that is at 0, 1 and 2 seconds, and Serve
        // lights them all again at 3. A call that comes when cooking is over leaves its lamp on.
        for (size_t i = 0; i < lamps.size(); ++i)
            After(float(i), [this, lamp = Ref(lamps[i])] { lamp->gameObject->SetActive(!cooking); });
    }

    List<Transform*> Lamps() const {
        return doorCloseState ? doorCloseState->transform->Children() : List<Transform*>();
    }
    void ShowLamps() {
        for (auto* lamp : Lamps()) lamp->gameObject->SetActive(true);
    }

    Routine HideSteam() {
        auto steam = GetWithin<ParticleSystem>(particle);
        // Only stops new steam. The object stays active until the last particle has faded, and
        // also after that if another round of cooking has begun meanwhile.
        PlayOrStop(steam.get(), false);
        while (steam && !steam->Particles().empty()) co_await NextFrame();
        if (particle && !cooking) particle->SetActive(false);
    }

    void Serve() {
        constexpr auto kPlate = "Consumables\\Plate";  // the tag of the socket that holds the food on a plate
        // Drops lamp calls that are still waiting, which would also make PressedSpawn refuse the
        // next press.
        CancelAllAfter();
        StartRoutine(HideSteam());
        ShowLamps();
        SetPreviewShown(false);
        auto plate = EmptyPlate();
        // The dish is checked first, so that no item is taken from the spawner when there is
        // nothing to put it in.
        if (!plate || !spawner->GenerateNewItem()) return;
        for (auto* socket : plate->Sprites()->gameObject->AllWithin<KTSocket>(Inactive::Include)) {
            if (socket->socketTag.name == kPlate && socket->Count() == 0) {
                socket->Receive(spawner->SpawnedDraggable());
                MakeTouchable(spawner->SpawnedDraggable());  // content may have food off until it is served
                PlaySoundHere(foodReadySound);
                return;
            }
        }
    }

    TimedWork cooking;
    TouchLock behindDoorLock;  // for the dish, while the door is shut
    Ref<KTClickSpawner> spawner;
    int selected = 0;
    TownOpening opening;
};
DESCRIBE(KTCStreetFoodieFood, leftArrow, rightArrow, spawnButton, particle, rSocket, doorOpenState, doorCloseState,
         door, makingFoodSound, foodReadySound, dimsumPreview, ramenPreview, otherPreview, dimsums, ramens, others,
         dimsumSpawners, ramenSpawners, otherSpawners, isBehindDoor)
    .NotSaved();

// Puts a new food box into the socket some time after the last one was taken away.
class KTCStreetFoodPackager : public KTBehaviour {
    COMPONENT(KTCStreetFoodPackager, KTBehaviour)
    Ref<KTClickSpawner> spawner;
    float spawnTime = 5;  // seconds
    Ref<KTSocket> packageSocket;
    Ref<KTDraggableObject> package;

    void WhenLoaded() override {
        if (!packageSocket || !spawner) return;
        Listen(packageSocket->OnReceivedObject, &Self::HandleChange);
        Listen(packageSocket->OnRemovedObject, &Self::HandleChange);
        // A wait that is already running goes on, since HandleChange would start it again from
        // zero.
        if (!HasDelayedCalls()) HandleChange();
    }

  private:
    void HandleChange() {
        package = packageSocket->FirstChild();
        // At most one wait runs. With a spawnTime of 5, a box taken at 0 seconds, put back at 2
        // and taken again at 3 is replaced at 8, not at 5.
        CancelAllAfter();
        if (!package) After(spawnTime, &Self::Spawn);
    }

    void Spawn() {
        if (spawner->GenerateNewItem())
            packageSocket->Receive(spawner->SpawnedDraggable());
        else
            After(spawnTime, &Self::Spawn);  // all boxes are in use: try again later
    }
};
DESCRIBE(KTCStreetFoodPackager, spawner, spawnTime, packageSocket, package);

}  // namespace
