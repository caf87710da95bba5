/*
 * The machine goes through fixed steps: filling unlocks the dough, confirming the dough locks it
 * and unlocks the cake, and confirming the cake locks that too and starts baking. Two flags,
 * disableRightButton and disableLeftButton, hold the step. The door runs beside this: isOpen says
 * where it is going, a routine shows the pictures in between, and a touch lock keeps fingers from
 * the output while it is shut.
 */
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "locations/bakery/cake_machine.h"

namespace {

// The large cake machine. Children first choose and confirm the dough, and then the cake. After that the machine shuts
// its door and bakes.
class KTCBakeyCakeMachinev2 : public CakeMachine {
    COMPONENT(KTCBakeyCakeMachinev2, CakeMachine)
    struct BreadResults {
        RECORD(BreadResults)
        Ref<Sprite> breadResult;
        RGameObject clickSpawner;
    };
    struct BreadTypes {
        RECORD(BreadTypes)
        Ref<Sprite> breadType;
        List<BreadResults> breadSpawnerAndSprite;
        int currentBreadResultIndex = 0;
    };
    Event<> OnProductBaked;  // sent when baking begins

    Ref<KTClickableObject> finishedChangeBread, finishedChangeBreadResults, doorHandler;
    List<Ref<GameObject>> door;  // from shut to open
    bool isOpen = false;
    Ref<AudioClip> openSound, closeSound, workingSound;
    List<BreadTypes> breads;
    bool disableRightButton = true, disableLeftButton = true;  // for the dough, for the cake

    void Start() override {
        Super::Start();
        Listen(finishedChangeBread->OnPointerDown, &Self::HandleBreadChosen);
        Listen(finishedChangeBreadResults->OnPointerDown, &Self::HandleCakeChosen);
        Listen(doorHandler->OnPointerDown, &Self::HandleDoor);
        ShowState();
    }

    void WhenLoaded() override {
        Super::WhenLoaded();
        // A door that is still moving is left to its routine.
        if (!moving) ShowOnly(door, isOpen ? int(door.size()) - 1 : 0);
        LetReach();
    }

    void WhenPaused() override {
        if (isPreparingFood) CloseDoor();
    }

  protected:
    Choice Chosen() override { return ChosenOf(breads, &BreadResults::breadResult); }
    int BreadCount() const override { return int(breads.size()); }
    bool CanChooseBread() const override { return !disableRightButton && !isPreparingFood; }
    bool CanChooseResult() const override { return !disableLeftButton && !isPreparingFood; }
    bool IsNextButton(KTClickableObject* button, Vector2 finger) const override {
        return finger.x > button->WorldPosition().x;
    }

    void HandleFilled() override {
        disableRightButton = false;
        Grow(breadTypeSR);
    }

    void ShowState() override {
        Super::ShowState();
        SetPictureShown(breadTypeSR, hasAccepted);
        // disableRightButton is also true before the machine is filled, so hasAccepted must be
        // tested too.
        SetPictureShown(breadResultSR, hasAccepted && disableRightButton);
    }

  private:
    void HandleBreadChosen() {
        if (!CanChooseBread()) return;
        disableRightButton = true;
        disableLeftButton = false;
        MakeTouchable(changeBreadResults);
        ShowState();
        Grow(breadResultSR);
    }

    void HandleCakeChosen() {
        if (!CanChooseResult()) return;
        disableLeftButton = true;
        bool isTaken = OutputSocket() && OutputSocket()->Count() > 0;
        // An old cake in the output has to go first, and a door that stands shut opens for it. The
        // cake goes after a third of delay, at most one second, and the door shuts after half.
        // With a delay of 6 that is 1 and 3 seconds, with 1.5 it is 0.5 and 0.75.
        if (isTaken && !isOpen && !moving) SetOpen(true);
        if (isTaken) After(std::min(1.f, delay / 3), &Self::DiscardSocket);
        After(delay / 2, &Self::CloseDoor);
        PlaySoundHere(workingSound);
        StartBaking();
        OnProductBaked();
    }

    void HandleBaked() override {
        // A timer still pending would later discard whatever stands in the output by then.
        CancelAfter(&Self::DiscardSocket);
        DiscardSocket();  // only needed if the town is closed during baking
    }

    void DiscardSocket() {
        if (OutputSocket()) OutputSocket()->DiscardAll();
    }

    void CloseDoor() {
        // The timer and WhenPaused may both come here. The second call must not move the door
        // again.
        if (isOpen) SetOpen(false);
    }

    void HandleDoor() {
        if (!moving) SetOpen(!isOpen);
    }

    void SetOpen(bool open) {
        // Set first, because LetReach and the routine read it. The old routine stops before the
        // new one starts, or both would change the pictures.
        isOpen = open;
        LetReach();
        moving.Stop();
        moving = StartRoutine(OpenCloseDoor());
    }

    void LetReach() {
        // Begins with an open lock, so that nothing stays shut from before. A door with fewer than
        // two pictures doesn't block the output.
        behindDoor.Open();
        if (!isOpen && door.size() > 1 && OutputSocket()) behindDoor.Close(OutputSocket().get());
    }

    Routine OpenCloseDoor() {
        PlaySound(isOpen ? openSound : closeSound);
        // With 4 pictures, opening shows 1, 2, 3 and closing shows 2, 1, 0. With one or none, just
        // the sound plays.
        int lastPicture = int(door.size()) - 1;
        for (int step = 1; step <= lastPicture; ++step) {
            ShowOnly(door, isOpen ? step : lastPicture - step);
            co_await Seconds(0.1f);
        }
    }

    RoutineHandle moving;
    TouchLock behindDoor;
};
DESCRIBE(KTCBakeyCakeMachinev2::BreadResults, breadResult, clickSpawner);
EVENTS(KTCBakeyCakeMachinev2, OnProductBaked);
DESCRIBE(KTCBakeyCakeMachinev2::BreadTypes, breadType, breadSpawnerAndSprite, currentBreadResultIndex);
DESCRIBE(KTCBakeyCakeMachinev2, changeBread, changeBreadResults, finishedChangeBread, finishedChangeBreadResults,
         psInst, doorHandler, door, isOpen, openSound, closeSound, targetSock, currentBreadIndex, breadTypeSR,
         breadResultSR, breads, isPreparingFood, disableRightButton, disableLeftButton, hasAccepted, delay, puffInst,
         readySwitch, pouringClip, workingSound, sock, missingSlice);

}  // namespace
