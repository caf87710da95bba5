#include "behaviours/animation/frame_animation.h"
#include "behaviours/food/food_item.h"
#include "behaviours/food/popcorn_machine.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/utilities.h"
#include "core/objects/hovering.h"
#include "core/objects/spawners.h"
#include "engine/object/unused_fields.h"

// The snack truck, and the fruits for the chocolate fountain.
namespace {

// A machine that makes popcorn of one colour.
class KTCStoresSimplePopcornMachine : public PopcornMachine {
    COMPONENT(KTCStoresSimplePopcornMachine, PopcornMachine)
    enum class whatPopCornIsSelected : int32_t { blue, red, yellow };
    Event<> OnPopcornGenerated;

    Ref<KTClickableObject> popcornButton;
    Ref<Sprite> popcornSprite;
    Effect popcornInst;
    whatPopCornIsSelected selectedPopcornColor{};
    RGameObject machineOn, machineOff;
    Ref<ParticleSystem> popcornParticleSystem;

    void WhenLoaded() override {
        Super::WhenLoaded();
        if (popcornInst) popcornParticleSystem = popcornInst->ParticleSystem();
        if (popcornButton) Listen(popcornButton->OnPointerDown, &Self::HandlePopcornButton);
    }

  private:
    void HandlePopcornButton() {
        if (Pop(KTEPopcornBox::whatPopCornIsSelected(selectedPopcornColor), popcornSprite, popcornParticleSystem))
            OnPopcornGenerated();
    }

    void ShowWork(bool on) override { ShowOnOrOff(on, machineOn, machineOff); }
};
OPEN_ENUM(KTCStoresSimplePopcornMachine::whatPopCornIsSelected)
DESCRIBE_WITH_UNUSED(KTCStoresSimplePopcornMachine, popcornButton, popcornSprite,
                     UNUSED_FIELD(Ref<KTDraggableObject>, popcornDrag), popcornSocket, popcornInst, isPlaying,
                     loopSound, selectedPopcornColor, machineOn, machineOff, popcornParticleSystem, popcornBox,
                     soundLasts)
    .ContentOnly({"soundLasts"});
EVENTS(KTCStoresSimplePopcornMachine, OnPopcornGenerated);

// Works beside the spawner at the chocolate fountain. It removes the chocolate from fruits that come again.
class KTCStoresFountainFruitsReset : public KTBehaviour {
    COMPONENT(KTCStoresFountainFruitsReset, KTBehaviour)
    List<Ref<Sprite>> origFruit;

    void Start() override { Listen(Get<KTConstantSpawner>()->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned); }

  private:
    void Spawner_OnDraggableSpawned(KTDraggableObject* fruit) {
        auto food = fruit->Within<KTEFoodItem>();
        if (!food || origFruit.empty()) return;
        food->foodSprites = origFruit;
        food->UpdateSprite();
        fruit->Physics()->UpdateColliders();
    }
};
DESCRIBE(KTCStoresFountainFruitsReset, origFruit);

// A panel of buttons on several pages, which are its children. Each button puts a new thing on the first free place of
// the counter.
class KTCStoresFoodTruckSpawners : public KTBehaviour {
    COMPONENT(KTCStoresFoodTruckSpawners, KTBehaviour)
    List<Ref<KTClickableObject>> clickables;  // each with its spawner below it
    Ref<KTClickableObject> leftArrow, rightArrow;
    List<Ref<Transform>> spawnTargets;
    int lastSpawnIndex = 0, index = 0;  // of the last place that got a thing; of the page that is shown

    void WhenLoaded() override {
        for (auto& button : clickables)
            if (button) Listen(button->OnPointerDown, &Self::Dco_OnPointerDown);
        if (leftArrow) Listen(leftArrow->OnPointerDown, &Self::LeftArrow_OnPointerDown);
        if (rightArrow) Listen(rightArrow->OnPointerDown, &Self::RightArrow_OnPointerDown);
        ShowPage(index);
    }

  private:
    void Dco_OnPointerDown(Object* button) {
        auto spawner = As<KTClickableObject>(button)->Within<KTClickSpawner>();
        Ref<Transform> target = GetSpawnTarget();
        if (!target || !spawner) return;
        spawner->spawnTarget = target;
        spawner->GenerateNewItem();
    }

    Transform* GetSpawnTarget() {
        for (lastSpawnIndex = 0; lastSpawnIndex < int(spawnTargets.size()); ++lastSpawnIndex) {
            auto& target = spawnTargets[lastSpawnIndex];
            if (IsFree(target)) return target.get();
        }
        return nullptr;
    }

    static bool IsFree(const Ref<Transform>& target) {
        if (!target) return false;
        auto holder = target->Get<KTSocket>();
        if (!holder) return target->ChildCount() == 0;
        return holder->AcceptMultipleObjects() || holder->Count() < holder->maxAcceptedItems;
    }

    void LeftArrow_OnPointerDown() { ShowPage(index - 1); }
    void RightArrow_OnPointerDown() { ShowPage(index + 1); }
    void ShowPage(int page) {
        int pages = std::max(NumOfChilds(), 1);
        index = Wrap(page, pages);
        for (int i = 0; i < NumOfChilds(); ++i) SetInFront(transform->Child(i), i == index);
    }
};
DESCRIBE(KTCStoresFoodTruckSpawners, clickables, leftArrow, rightArrow, spawnTargets, lastSpawnIndex, index);
METHODS(KTCStoresFoodTruckSpawners, ShowPage);

// A hatch. The things behind it are out of reach while it is shut. The shelves are there from the moment when the hatch
// moves, the spawners on them only while it is open.
class KTCStoresHatchColliders : public KTInteractive {
    COMPONENT(KTCStoresHatchColliders, KTInteractive)
    RGameObject colliders, spawners;
    Ref<AudioClip> loop;

    void Start() override { humming = LoopSound(loop); }
    void WhenLoaded() override {
        auto hatch = Get<KTEClickObjectAnimation>();
        Listen(hatch->onEndAnimReached, &Self::ObjAnim_onEndAnimReached);
        Listen(hatch->onStartAnimReached, &Self::ObjAnim_onStartAnimReached);
        Postpone(1, &Self::DoAfterLoad);  // later, because spawners must be active once before they work
    }

    void OnPointerDown(Vector2) override {
        CancelAfter(&Self::DoAfterLoad);
        SetInReach(colliders, true);
        SetInReach(spawners, false, kSpawners);
    }

  private:
    void DoAfterLoad() { SetOpen(Get<KTEClickObjectAnimation>()->index > 0); }
    void ObjAnim_onEndAnimReached() { SetOpen(true); }
    void ObjAnim_onStartAnimReached() { SetOpen(false); }
    void SetOpen(bool on) {
        SetInReach(colliders, on);
        SetInReach(spawners, on, kSpawners);
        humming.SetPlaying(on);
    }

    // While the hatch is shut, content may also keep a group far above its place.
    static constexpr Vector2 kSpawners{6.5f, 6};
    static void SetInReach(const RGameObject& group, bool on, Vector2 place = {}) {
        constexpr float kAway = 5000;
        auto object = group.Target();
        if (on && object && object->transform->LocalPosition().y >= kAway) PlaceAt(object, place);
        SetShown(group, on);
    }

    OwnSound humming;
};
DESCRIBE(KTCStoresHatchColliders, colliders, spawners, loop).NotSaved();

}  // namespace
