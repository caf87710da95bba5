#include "behaviours/characters/shaded_seat.h"
#include "behaviours/toolkit/work.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/draw/material.h"
#include "engine/machine/state_machine.h"
#include "engine/object/unused_fields.h"
#include "ui/daily_reward.h"
#include "ui/object_list.h"

// The screening hall, and the gifts that are won there.
namespace {

// A lever that makes the hall dark, or bright and yellow. Each look has two halves: fixed things, and movable things.
// The look that isn't seen is inactive, with all things in it.
class KTCCinemaChangeScene : public KTInteractive {
    COMPONENT(KTCCinemaChangeScene, KTInteractive)
    Event<> OnSceneChanged;
    RGameObject darkStatic, darkDynamic, yellowStatic, yellowDynamic;
    Ref<AudioClip> leverSound, sceneChangeSound;
    Effect bubble1, bubble2;         // every pull ends them
    Ref<GameObject> clickableFixer;  // is there while the light changes
    bool canChange = true;
    bool yellowRoomActive = false;
    bool secondStart = false;  // whether the hall was loaded before

    void WhenLoaded() override {
        if (changing) return;  // after a pause it goes on
        canChange = secondStart = true;
        SetShown(clickableFixer, false);
        MoveLever(1);
        ShowHall();
        OnSceneChanged();
    }

    void BeforeSave() override { ShowHall(); }

    void OnPointerDown(Vector2) override { ChangeScene(); }
    void ChangeScene() {
        bubble1.Clear();
        bubble2.Clear();
        if (!canChange) return;
        canChange = false;
        yellowRoomActive = !yellowRoomActive;
        SetShown(clickableFixer, true);
        KeepThings(darkDynamic);
        KeepThings(yellowDynamic);
        MoveLever();
        PlaySound(leverSound);
        PlaySoundHere(sceneChangeSound);
        OnSceneChanged();
        changing = StartRoutine(ChangeHall());
    }

    void darkEnable() { ShowAtOnce(false); }
    void yellowEnable() { ShowAtOnce(true); }

  private:
    void ShowAtOnce(bool isYellow) {
        yellowRoomActive = isYellow;
        ShowHall();
    }

    void MoveLever(float from = 0) {  // its animator may have only one of the states
        auto lever = Get<Animator>();
        auto name = yellowRoomActive ? "Open" : "Close";
        auto hasName = [&](auto& state) { return state.name == name; };
        if (lever && lever->Controller() && std::ranges::any_of(lever->Controller()->states, hasName))
            lever->Play(name, from);
    }

    void KeepThings(const RGameObject& half) {  // they stay where they are, also without their shelf
        if (!half.IsAssigned()) return;
        for (auto* thing : half.Target()->AllWithin<KTDraggableObject>()) {
            thingsLock.Close(thing->Physics()->DraggableCollider());
            bool isStill = !thing->IsFalling() && thing->Physics()->Velocity() == Vector2();
            if (isStill) thing->Physics()->SetKinematic(true);
        }
    }

    static void PlaceHalf(const RGameObject& half, bool isSeen) {
        if (!half.IsAssigned()) return;
        half.Target()->transform->SetLocalPosition({});  // in old saved rooms it is far away
        half.Target()->SetActive(isSeen);
    }

    void ShowHall() {
        for (auto* half : {&darkStatic, &darkDynamic}) PlaceHalf(*half, !yellowRoomActive);
        for (auto* half : {&yellowStatic, &yellowDynamic}) PlaceHalf(*half, yellowRoomActive);
    }

    Routine ChangeHall() {
        co_await Seconds(1.5f);
        ShowHall();
        co_await Seconds(0.2f);
        PlaySoundHere(sceneChangeSound);
        co_await Seconds(1);
        DisableClickableFixer();
        co_await Seconds(0.3f);
        enableLever();
    }

    void DisableClickableFixer() {
        thingsLock.Open();
        SetShown(clickableFixer, false);
    }

    void enableLever() { canChange = true; }
    RoutineHandle changing;
    TouchLock thingsLock;  // the movable things, while the light changes
};
DESCRIBE(KTCCinemaChangeScene, darkStatic, darkDynamic, yellowStatic, yellowDynamic, leverSound, sceneChangeSound,
         bubble1, bubble2, clickableFixer, canChange, yellowRoomActive, secondStart);
METHODS(KTCCinemaChangeScene, ChangeScene, darkEnable, yellowEnable);
EVENTS(KTCCinemaChangeScene, OnSceneChanged);

// The gift of the seventh day belongs to the dark hall. When the player gets the gift, the hall becomes dark.
class KTCCinemaDay7Gift : public KTBehaviour {
    COMPONENT(KTCCinemaDay7Gift, KTBehaviour)
    RComponent day7gift;

    void WhenLoaded() override {
        if (auto gift = day7gift.GetTarget<KTDayGiftItem>()) Listen(gift->onGiftAllocated, &Self::HandleGiftAllocated);
    }

  private:
    void HandleGiftAllocated() {
        auto lever = Get<KTCCinemaChangeScene>();
        if (!lever->yellowRoomActive) return;
        auto gift = day7gift.GetTarget<KTDayGiftItem>();
        Vector2 place = gift->startPositon;
        lever->darkEnable();
        gift->SetWorldPosition(place);
        if (auto thing = gift->Within<KTDraggableObject>(Inactive::Include)) thing->SetActive(true);
    }
};
DESCRIBE(KTCCinemaDay7Gift, day7gift);

// A cabinet of gifts with two pages. It shows the page with the gift that was just won. The gift's state machine has
// the number of the gift's place in "socket".
class KTCCinemaGiftsManager : public KTBehaviour {
    COMPONENT(KTCCinemaGiftsManager, KTBehaviour)
    List<Ref<KTSocket>> sockets;

    void Awake() override {
        for (auto& place : sockets)
            if (place) place->transform->SetSiblingIndex(0);  // the list shows its last child first
    }

    void WhenLoaded() override {
        for (auto& place : sockets) {
            if (!place) continue;
            Listen(place->OnReceivedObject, &Self::OnReceivedObject);
            for (auto& gift : place->DraggablesList()) OnReceivedObject(gift);
        }
        for (auto* gift : GameObject::FindAll<KTGiftItem>(Inactive::Include))
            Listen(gift->onGiftAllocated, &Self::HandleGiftAllocated);
    }

  private:
    static constexpr int kPerPage = 2;

    void OnReceivedObject(KTDraggableObject* gift) { StartRoutine(FixSorting(gift)); }
    Routine FixSorting(Ref<KTDraggableObject> gift) {
        co_await FrameEnd();
        constexpr int kFirstGiftOrder = 1000;  // of the things in the cabinet
        if (gift && gift->HaveASocketParent())
            gift->SetSortingOrder(kFirstGiftOrder + gift->SortingOrder() % kFirstGiftOrder);
    }

    void HandleGiftAllocated(Object* gift) {
        auto* thing = As<GameObject>(gift);
        auto machine = GetFrom<StateMachineFSM>(thing);
        auto* number = machine ? machine->Find<FsmInt>("socket") : nullptr;
        auto list = Get<KTEScrollableObjectList>();
        using Slide = KTEScrollableObjectList::enumSlideType;
        list->slideIn = list->slideOut = Slide::None;
        if (number && number->value >= 0 && number->value < 2 * kPerPage) list->ShowPage(number->value / kPerPage);
        list->slideIn = list->slideOut = Slide::HorizontalLerp;
    }
};
DESCRIBE(KTCCinemaGiftsManager, sockets);

// A curtain. A tap opens or closes it.
class KTCCinemaCinemaRoomCurtains : public KTInteractive {
    COMPONENT(KTCCinemaCinemaRoomCurtains, KTInteractive)
    Ref<AudioClip> curtainSound;
    bool beginsOpen = false;

    void Start() override {
        isOpen = beginsOpen;
        moving.signs.sound = LoopSound(curtainSound);
    }

    void OnPointerDown(Vector2) override {
        if (moving) return;
        isOpen = !isOpen;
        Get<Animator>()->Play(isOpen ? "Open" : "Close");
        moving.Begin(this, 1, [] {});
    }

  private:
    bool isOpen = false;
    TimedWork moving;
};
DESCRIBE(KTCCinemaCinemaRoomCurtains, curtainSound, beginsOpen)
    .NotSaved()
    .Ignores({"canChange", "isOpen", "edge1", "edge2"});

// A chair behind a cloth. The people on it are seen as shadows.
class KTCCinemaShadeCharacters : public ShadedSeat {
    COMPONENT(KTCCinemaShadeCharacters, ShadedSeat)

  private:
    float Delay() const override { return 0.2f; }
    bool ClosesHands() const override { return true; }
};
DESCRIBE_WITH_UNUSED(KTCCinemaShadeCharacters, UNUSED_FIELD(Ref<Material>, originalShader), characterInSocket, shader);

}  // namespace
