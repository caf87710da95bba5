#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

namespace {

// The base of doors whose leaves slide apart. The doors of the balcony and of the grandparents don't use this base:
// there the saved places of the leaves tell whether the doors are open.
class SlidingDoor : public KTInteractive {
    COMPONENT(SlidingDoor, KTInteractive)

    void BeforeSave() override {  // the leaves are saved as at their start, because Start reads their places then
        for (auto& leaf : leaves) Settle(leaf.transform, OnlyX(leaf.PlaceWhen(startsApart)));
    }

  protected:
    SlidingDoor() = default;
    Ease ease = Ease::InOutSine;
    bool startsApart = false;  // content has the leaves in their open places; set it before AddLeaf
    void AddLeaf(const GameObject* leaf, float distance) {  // units to the right until it is open
        if (!leaf) return;
        float shutPlace = leaf->transform->LocalPosition().x - (startsApart ? distance : 0);
        leaves.push_back({leaf->transform, shutPlace, distance});
    }

    void Slide(bool open, float seconds) {
        for (auto& leaf : leaves)
            Tween::MoveTo(leaf.transform, OnlyX(leaf.PlaceWhen(open)), seconds).Local().Ease(ease);
    }

    void SlideOpen(float seconds) { Slide(true, seconds); }
    void SlideShut(float seconds) { Slide(false, seconds); }
    void PutApart(bool open) {
        for (auto& leaf : leaves) Settle(leaf.transform, OnlyX(leaf.PlaceWhen(open)));
    }

  private:
    struct Leaf {
        Ref<Transform> transform;
        float shutPlace = 0, distance = 0;
        float PlaceWhen(bool open) const { return open ? shutPlace + distance : shutPlace; }
    };
    List<Leaf> leaves;
};
DESCRIBE(SlidingDoor);

// An airport door. It opens for everybody and everything that a finger brings near, and after a tap. Its lights flash
// before it closes.
class KTCAirportDoorOpener : public SlidingDoor {
    COMPONENT(KTCAirportDoorOpener, SlidingDoor)
    Ref<KTSocket> Socket;  // the area in front, which takes nothing
    Ref<GameObject> greenLights, redLights;
    Ref<GameObject> leftDoor, rightDoor;
    Ref<KTClickableObject> clickableR, clickableL;
    Ref<AudioClip> openSound, closeSound;
    float myOpenedXPos = 0;  // how far each leaf goes

    void BeforeSave() override {
        Super::BeforeSave();
        if (opened) ShowRedLights();  // the door is saved shut
    }

    void Start() override {
        ease = Ease::OutExpo;
        AddLeaf(leftDoor, -myOpenedXPos);
        AddLeaf(rightDoor, myOpenedXPos);
        SetShown(greenLights, false);
        for (auto& leaf : {clickableR, clickableL})
            if (leaf) Listen(leaf->OnPointerDown, &Self::ClickedTheAirportDoor);
        if (!Socket) return;
        Listen(Socket->OnDraggableEnterOverMe, &Self::OpenAutomaticlyTheDoors);
        Listen(Socket->OnDraggableExitOverMe, &Self::CloseAutomaticallyTheDoors);
    }

  private:
    static constexpr float kSlideSeconds = 0.5f, kOpenSeconds = 2, kFlashSeconds = 0.2f;

    void OpenAutomaticlyTheDoors() {
        ++characterCount;
        if (characterCount == 1) Open();
    }

    void CloseAutomaticallyTheDoors() {
        characterCount = std::max(0, characterCount - 1);
        if (characterCount > 0) return;
        StopAllRoutines();
        StartRoutine(CloseDoors(kOpenSeconds));
    }

    void ClickedTheAirportDoor() {
        Open();
        StartRoutine(CloseDoors(2 * kOpenSeconds));
    }

    void Open() {
        StopAllRoutines();
        ShowGreenLights();
        if (opened) return;
        opened = true;
        for (auto& leaf : {leftDoor, rightDoor}) lock.Close(GetFrom<Collider2D>(leaf));
        PlaySound(openSound);
        SlideOpen(kSlideSeconds);
    }

    Routine CloseDoors(float wait) {
        co_await Seconds(wait);
        for (int flash = 0; flash < 5; ++flash) {
            if (flash % 2 == 1)
                ShowGreenLights();
            else
                ShowRedLights();
            co_await Seconds(kFlashSeconds);
        }
        PlaySound(closeSound);
        ShowRedLights();
        opened = false;
        SlideShut(kSlideSeconds);
        co_await Seconds(kSlideSeconds + 0.1f);
        lock.Open();
        for (auto& leaf : {leftDoor, rightDoor}) MakeTouchable(leaf);
    }

    void ShowGreenLights() { ShowLights(greenLights, redLights); }
    void ShowRedLights() { ShowLights(redLights, greenLights); }
    static void ShowLights(const Ref<GameObject>& on, const Ref<GameObject>& off) {
        SetShown(on, true);
        SetShown(off, false);
    }

    int characterCount = 0;  // over the area, people too
    bool opened = false;
    TouchLock lock;
};
DESCRIBE(KTCAirportDoorOpener, Socket, greenLights, redLights, leftDoor, rightDoor, clickableR, clickableL, openSound,
         closeSound, myOpenedXPos)
    .NotSaved();

// A door of two panels. A tap opens it, and the next tap closes it.
class KTCBakerySlidingDoors : public SlidingDoor {
    COMPONENT(KTCBakerySlidingDoors, SlidingDoor)
    Ref<GameObject> leftDoor, rightDoor;
    Ref<AudioClip> openSound, closeSound;
    float slideAmount = 1;  // how far each panel goes
    bool isOpen = false;
    bool shutAsPlaced = false;  // content has the panels in their shut places; false: both shut at kShutPlace

    void Start() override {
        constexpr float kShutPlace = -0.15f;
        ease = Ease::Linear;
        if (!shutAsPlaced)
            for (auto& panel : {leftDoor, rightDoor}) PlaceAt(panel, OnlyX(kShutPlace));
        AddLeaf(leftDoor, -slideAmount);
        AddLeaf(rightDoor, slideAmount);
        PutApart(isOpen);
        for (auto* area : gameObject->AllWithin<BoxCollider2D>()) area->SetEnabled(true);
    }

    void OnPointerUp(Vector2) override {
        isOpen = !isOpen;
        float seconds = isOpen ? 0.9f : 0.7f;
        LockFor(seconds);
        movingPanelsLock.CloseAll(this);
        After(seconds, [this] { movingPanelsLock.Open(); });
        PlaySound(isOpen ? openSound : closeSound);
        Slide(isOpen, seconds);
    }

  private:
    TouchLock movingPanelsLock;
};
DESCRIBE(KTCBakerySlidingDoors, leftDoor, rightDoor, openSound, closeSound, slideAmount, isOpen, shutAsPlaced)
    .NotSaved();

// A large door in six parts. A tap opens it, the next one closes it.
class KTCFireStationSlideDoorGarage : public SlidingDoor {
    COMPONENT(KTCFireStationSlideDoorGarage, SlidingDoor)
    Ref<Transform> leftDoor, rightDoor, leftDoor2, rightDoor2, leftDoor3, rightDoor3;
    Ref<AudioClip> sound;
    bool doorisopened = false;
    float delay = 1, distance = 1;  // seconds, and how far each part goes

    void Start() override {
        startsApart = doorisopened;
        for (auto& part : {leftDoor, leftDoor2, leftDoor3}) AddPart(part, -distance);
        for (auto& part : {rightDoor, rightDoor2, rightDoor3}) AddPart(part, distance);
        PutApart(doorisopened);
        sliding = KeepSound(sound);
    }

    void OnPointerDown(Vector2) override {
        sliding.Play();
        if (HasDelayedCalls()) return;
        Slide(!doorisopened, delay);
        After(delay, &Self::HandleDone);
    }

  private:
    void AddPart(const Ref<Transform>& part, float distance) { AddLeaf(part ? part->gameObject : nullptr, distance); }
    void HandleDone() { doorisopened = !doorisopened; }
    OwnSound sliding;
};
DESCRIBE(KTCFireStationSlideDoorGarage, leftDoor, rightDoor, leftDoor2, rightDoor2, leftDoor3, rightDoor3, sound,
         doorisopened, delay, distance)
    .NotSaved();

// A folding door that stays open or shut. When it is open, other pictures replace its panels, and fingers reach through
// it.
class KTCFireStationBathroomSlideDoor : public SlidingDoor {
    COMPONENT(KTCFireStationBathroomSlideDoor, SlidingDoor)
    RGameObject leftDoor, leftDoor2, leftDoor3, rightDoor, rightDoor2, rightDoor3;  // the third ones don't move
    RGameObject doorStateLeft, doorStateRight, doorStateLeft2, doorStateRight2;     // half open, open
    Ref<BoxCollider2D> theBigOne, leftCollider, rightCollider;  // the first one while shut, the others while open
    Ref<AudioClip> sound, sound2;                               // while it opens; while it closes
    bool doorisopened = false;
    float delay = 1;                    // seconds
    float distance = 1, distance2 = 2;  // how far the first and the second panels go
    bool keepsPlaces = false;           // true: the shut panels stand where content has them, not at the usual places

    void Start() override {
        AddPanel(leftDoor, 2.923f, -distance);
        AddPanel(rightDoor, 3.590014f, distance);
        AddPanel(leftDoor2, 2.311998f, -distance2);
        AddPanel(rightDoor2, 4.198992f, distance2);
        opening = KeepSound(sound);
        closing = KeepSound(sound2);
    }

    void WhenLoaded() override {
        if (townOpening.IsNow()) QuickSet();
    }

    void QuickSet() {  // shows at once whether the door is open
        PutApart(doorisopened);
        ShowState();
    }

    void OnPointerDown(Vector2) override {
        if (!sliding) sliding = StartRoutine(SlidingEffect());
    }

  private:
    enum Look { Shut, Half, Open };

    void AddPanel(const RGameObject& panel, float usualPlace, float distance) {
        constexpr float kUsualHeight = -0.229f;
        if (panel.Target() && !keepsPlaces) panel.Target()->transform->SetLocalPosition({usualPlace, kUsualHeight, 0});
        AddLeaf(panel.Target(), distance);
    }

    Routine SlidingEffect() {
        constexpr float kHalf = 0.1f;  // seconds
        doorisopened = !doorisopened;
        (doorisopened ? opening : closing).Play();
        if (!doorisopened) {
            Show(Half);
            co_await Seconds(kHalf);
            ShowState();
        }
        Slide(doorisopened, delay);
        co_await Seconds(delay);
        if (doorisopened) {
            Show(Half);
            co_await Seconds(kHalf);
        }
        ShowState();
    }

    void ShowState() {
        Show(doorisopened ? Open : Shut);
        if (theBigOne) theBigOne->SetEnabled(!doorisopened);
        for (auto& side : {leftCollider, rightCollider})
            if (side) side->SetEnabled(doorisopened);
    }

    void Show(Look look) {
        for (auto* panel : {&leftDoor, &leftDoor2, &leftDoor3, &rightDoor, &rightDoor2, &rightDoor3})
            Draw(*panel, look == Shut);
        Draw(doorStateLeft, look == Half);
        Draw(doorStateRight, look == Half);
        Draw(doorStateLeft2, look == Open);
        Draw(doorStateRight2, look == Open);
    }

    static void Draw(const RGameObject& panel, bool on) {
        auto picture = panel.IsAssigned() ? panel.Target()->Within<SpriteRenderer>(Inactive::Include) : nullptr;
        if (picture) picture->SetEnabled(on);
    }

    OwnSound opening, closing;
    RoutineHandle sliding;
    TownOpening townOpening;
};
DESCRIBE_WITH_UNUSED(KTCFireStationBathroomSlideDoor, leftDoor, leftDoor2, leftDoor3, rightDoor, rightDoor2, rightDoor3,
                     doorStateLeft, doorStateRight, doorStateLeft2, doorStateRight2, theBigOne, leftCollider,
                     rightCollider, sound, sound2, doorisopened, delay, UNUSED_FIELD(float, delay2, 2), distance,
                     distance2, keepsPlaces)
    .ContentOnly({"keepsPlaces"});
METHODS(KTCFireStationBathroomSlideDoor, QuickSet);

// The two doors of a dance school. A tap opens them, and after a while they close by themselves.
class KTCDanceSchoolDoors : public SlidingDoor {
    COMPONENT(KTCDanceSchoolDoors, SlidingDoor)
    Ref<KTClickableObject> leftDoor, rightDoor;
    Ref<AudioClip> sound;
    float myOpenedXPos = 0;  // how far each of them goes

    void Start() override {
        ease = Ease::OutExpo;
        for (auto& [door, distance] : {std::pair(leftDoor, -myOpenedXPos), std::pair(rightDoor, myOpenedXPos)}) {
            if (!door) continue;
            AddLeaf(door->gameObject, distance);
            Listen(door->OnPointerDown, &Self::OpenDoors);
        }
    }

    void OpenDoors() {
        lock.Close(leftDoor);
        lock.Close(rightDoor);
        PlaySound(sound);
        SlideOpen(kSlideSeconds);
        Postpone(kOpenSeconds, &Self::CloseDoors);
    }

    void CloseDoors() {
        PlaySound(sound);
        SlideShut(kSlideSeconds);
        After(kSlideSeconds + 0.1f, &Self::HandleShut);
    }

  private:
    static constexpr float kSlideSeconds = 1.5f, kOpenSeconds = 5;

    void HandleShut() {
        lock.Open();
        for (auto& door : {leftDoor, rightDoor}) MakeTouchable(door);
    }

    TouchLock lock;
};
DESCRIBE(KTCDanceSchoolDoors, leftDoor, rightDoor, sound, myOpenedXPos).NotSaved();
METHODS(KTCDanceSchoolDoors, OpenDoors, CloseDoors);

}  // namespace
