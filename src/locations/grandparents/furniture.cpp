#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"
#include "core/objects/placement.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"

// Seats and beds that move, and furniture that opens.
namespace {

// A bed. A tap folds it out, and folds it away again if no person lies in it. Other things in it fall out.
class KTCGrandparentsAutoBed : public KTBehaviour {
    COMPONENT(KTCGrandparentsAutoBed, KTBehaviour)
    Ref<KTSocket> bedLeft, bedRight;

    void Start() override {
        Listen(Get<KTClickableObject>()->OnPointerUp, &Self::HandleTap);
        Listen(Get<KTEObjectAnimation>()->onEndAnimReached, &Self::HandleOpen);
        Listen(Get<KTEObjectAnimation>()->onStartAnimReached, &Self::HandleFolded);
    }

    void WhenLoaded() override { SetPlaces(Get<KTEObjectAnimation>()->index > 0); }

  private:
    void HandleTap() {
        auto bed = Get<KTEObjectAnimation>();
        if (bed->isPlaying || Below<KTECharacterController>()) return;
        SetPlaces(false);
        bed->PlayTheAnimation();
    }

    void HandleOpen() { SetPlaces(true); }
    void HandleFolded() {
        bedLeft->DiscardAll();
        bedRight->DiscardAll();
    }

    void SetPlaces(bool on) {
        bedLeft->SetCollider(on);
        bedRight->SetCollider(on);
        auto quilt = Below<KTPlacementCollider>(Inactive::Include);
        if (on)
            quilt->EnableCollider();
        else
            quilt->DisableCollider();
    }
};
DESCRIBE(KTCGrandparentsAutoBed, bedLeft, bedRight);

// A chair that moves while somebody sits in it. Its animation moves the seat along.
class KTCGrandparentsMovingChair : public KTBehaviour {
    COMPONENT(KTCGrandparentsMovingChair, KTBehaviour)
    Vector3 socketPositionState2, socketPositionState3;
    RComponent rChair;

    void WhenLoaded() override {
        seat = rChair.GetTarget<KTSocket>();
        if (!seat) return;
        if (!isKnown) home = seat->LocalPosition3();  // only once: later the seat may be moving
        isKnown = true;
        Listen(seat->OnReceivedObject, &Self::UpdateAnimation);
        Listen(seat->OnRemovedObject, &Self::UpdateAnimation);
        UpdateAnimation();
    }

    void BeforeSave() override { SetPositionForSocketState1(); }
    void SetPositionForSocketState1() { PlaceSeat(home); }
    void SetPositionForSocketState2() { PlaceSeat(socketPositionState2); }
    void SetPositionForSocketState3() { PlaceSeat(socketPositionState3); }

  private:
    void PlaceSeat(Vector3 place) {
        if (seat) seat->transform->SetLocalPosition(place);
    }

    void UpdateAnimation() {
        Get<Animator>()->Play(seat->Count() ? "Play" : "Default");
        if (!seat->Count()) PlaceSeat(home);
    }

    Ref<KTSocket> seat;
    Vector3 home;
    bool isKnown = false;  // whether home is set
};
DESCRIBE(KTCGrandparentsMovingChair, socketPositionState2, socketPositionState3, rChair).NotSaved();
METHODS(KTCGrandparentsMovingChair, SetPositionForSocketState1, SetPositionForSocketState2, SetPositionForSocketState3);

class KTCGrandparentsRockingChair : public KTBehaviour {
    COMPONENT(KTCGrandparentsRockingChair, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<AudioClip> loopSound;
    std::vector<Vector2> socketPositions;  // of the seat, one for each picture of the chair

    void Start() override {
        creaking = LoopSound(loopSound, 0.1f);
        Listen(socket->OnReceivedObject, &Self::UpdateAnimation);
        Listen(socket->OnRemovedObject, &Self::UpdateAnimation);
    }

    void WhenLoaded() override { UpdateAnimation(); }
    void LateUpdate() override {
        auto chair = Get<KTEObjectAnimation>();
        size_t pictures = std::min(socketPositions.size(), chair->objects.size());
        for (size_t i = 0; i < pictures; ++i) {
            if (!chair->objects[i]->ActiveSelf()) continue;
            socket->SetLocalPosition(socketPositions[i]);
            return;
        }
    }

  private:
    void UpdateAnimation() {
        auto chair = Get<KTEObjectAnimation>();
        if (socket->Count()) {
            creaking.Play();
            if (!chair->isPlaying) chair->PlayTheAnimation();
            return;
        }
        creaking.Stop();
        chair->StopAnimation();
        chair->ResetAnimation();
    }

    OwnSound creaking;
};
DESCRIBE(KTCGrandparentsRockingChair, socket, loopSound, socketPositions);

// A barber's chair. A lever lifts its seat and lets it down.
class KTCGrandparentsHydraulicChair : public KTBehaviour {
    COMPONENT(KTCGrandparentsHydraulicChair, KTBehaviour)
    bool isUp = false;
    float moveAmount = 0.6f;

    void Start() override {
        seat = Below<KTSocket>();
        lever = Below<KTClickableObject>();
        low = seat->LocalPosition().y - (isUp ? moveAmount : 0);
        leverLow = lever->LocalPosition().y - (isUp ? moveAmount : 0);
        Listen(lever->OnPointerUp, &Self::HandleAnimation);
    }

    void BeforeSave() override {
        Tween::Stop(seat);
        Tween::Stop(lever);
        seat->SetLocalPositionY(low + (isUp ? moveAmount : 0));
        lever->SetLocalPositionY(leverLow + (isUp ? moveAmount : 0));
    }

  private:
    void HandleAnimation() {
        isUp = !isUp;
        Tween::MoveTo(seat, OnlyY(low + (isUp ? moveAmount : 0)), 0.2f).Local().Ease(Ease::Linear);
        Tween::MoveTo(lever, OnlyY(leverLow + (isUp ? moveAmount : 0)), 0.2f).Local().Ease(Ease::Linear);
    }

    Ref<KTSocket> seat;
    Ref<KTClickableObject> lever;
    float low = 0, leverLow = 0;
};
DESCRIBE(KTCGrandparentsHydraulicChair, isUp, moveAmount);

// A ladder. A person who is put at its foot climbs to the top.
class KTCGrandparentsLadder : public KTBehaviour {
    COMPONENT(KTCGrandparentsLadder, KTBehaviour)
    Ref<KTSocket> topSocket, bottomSocket;
    Ref<AudioClip> ladderSound;

    void Start() override {
        Listen(bottomSocket->OnReceivedObject, &Self::HandleOnReceive);
        Listen(topSocket->OnRemovedObject, &Self::HandleOnRemove);
    }

    void WhenLoaded() override { bottomSocket->SetCollider(!topSocket->Count()); }
    void BeforeSave() override { ArriveAtOnce(); }
    void RoomShown(bool shown) override {
        if (!shown) ArriveAtOnce();  // before people go to wait in the menu strip
    }

  private:
    void HandleOnReceive() {
        lock.CloseAll(bottomSocket->FirstChild());
        climbing = StartRoutine(Climb());
    }

    Routine Climb() {
        co_await Seconds(1);
        PlaySound(ladderSound);
        MoveToTopSocket(true);
    }

    void ArriveAtOnce() {
        if (climbing) {
            climbing.Stop();
            MoveToTopSocket(false);
        }
    }

    void MoveToTopSocket(bool isSeen) {
        lock.Open();
        Ref<KTDraggableObject> climber = bottomSocket->FirstChild();
        if (!climber || !topSocket->CanRecieve(climber)) return;  // the person at the top must leave first
        bottomSocket->RemoveAll();
        bottomSocket->SetCollider(false);
        topSocket->MoveAnimation = isSeen;
        topSocket->AnimSpeed = 5;
        topSocket->Receive(climber);
    }

    void HandleOnRemove() {
        bottomSocket->SetCollider(true);
        if (bottomSocket->Count() && !climbing) HandleOnReceive();
    }

    RoutineHandle climbing;
    TouchLock lock;
};
DESCRIBE(KTCGrandparentsLadder, topSocket, bottomSocket, ladderSound);

// A safe behind a portrait. A cover hides its door, and opens at the second tap.
class KTCGrandparentsSafe : public KTInteractive {
    COMPONENT(KTCGrandparentsSafe, KTInteractive)
    Ref<KTEClickObjectAnimation> portraitAnimation, safeAnimation;
    Ref<KTClickableObject> fakeDoor;
    Ref<AudioClip> beepSound;

    void Start() override {
        Listen(fakeDoor->OnPointerUp, &Self::HandleFakeDoor);
        Listen(safeAnimation->Get<KTClickableObject>()->OnPointerDown, &Self::HandleSafeDoor);
        for (auto& door : {portraitAnimation, safeAnimation}) {
            Listen(door->onStartAnimReached, &Self::HandleDoor);
            Listen(door->onEndAnimReached, &Self::HandleDoor);
        }
    }

    void WhenLoaded() override { UpdateLocks(); }

  private:
    static bool IsDoorOpen(const Ref<KTEClickObjectAnimation>& door) { return door->objects.back()->ActiveSelf(); }
    void HandleFakeDoor() {
        PlaySound(beepSound);
        if (++taps < 2) return;
        taps = 0;
        fakeDoor->SetActive(false);
    }

    void HandleSafeDoor() {
        if (!IsDoorOpen(safeAnimation)) PlaySound(beepSound);
    }

    void HandleDoor() {
        if (!IsDoorOpen(safeAnimation)) {
            fakeDoor->SetActive(true);
            taps = 0;
        }
        UpdateLocks();
    }

    void UpdateLocks() {
        bool isOpen = IsDoorOpen(safeAnimation);
        bool isFound = IsDoorOpen(portraitAnimation);
        fakeDoor->SetCollider(isFound);
        safeAnimation->SetCollider(isFound);
        portraitAnimation->SetCollider(!isOpen);  // the portrait can't be shut over an open safe
        inside.Open();
        if (!isOpen) inside.CloseAll(Below<KTSocket>());
    }

    TouchLock inside;
    int taps = 0;
};
DESCRIBE(KTCGrandparentsSafe, portraitAnimation, safeAnimation, fakeDoor, beepSound).NotSaved();

// Two sliding doors. A tap opens or shuts both.
class KTCGrandparentsSlidingDoors : public KTBehaviour {
    COMPONENT(KTCGrandparentsSlidingDoors, KTBehaviour)
    Ref<GameObject> leftDoor, rightDoor;
    Ref<AudioClip> openSound, closeSound;
    float slideAmount = 1;
    bool isOpen = false;
    float defaultLeft = 0, defaultRight = 0;
    RGameObject REdgeCollider;  // a ledge to stand on while the doors are open

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleDoorSlide); }
    void WhenLoaded() override {
        isOpen = leftDoor->transform->LocalPosition().x < defaultLeft - slideAmount / 2;  // as it was saved
        SetDoors(0);
    }

    void BeforeSave() override {
        Settle(leftDoor, OnlyX(defaultLeft - OpenWidth()));
        Settle(rightDoor, OnlyX(defaultRight + OpenWidth()));
    }

  private:
    float OpenWidth() const { return isOpen ? slideAmount : 0; }
    void HandleDoorSlide() {
        isOpen = !isOpen;
        PlaySound(isOpen ? openSound : closeSound);
        SetDoors(isOpen ? 0.9f : 0.7f);
        LockFor(0.9f);
    }

    void SetDoors(float seconds) {
        Tween::MoveTo(leftDoor, OnlyX(defaultLeft - OpenWidth()), seconds).Local().Ease(Ease::InOutSine);
        Tween::MoveTo(rightDoor, OnlyX(defaultRight + OpenWidth()), seconds).Local().Ease(Ease::InOutSine);
        if (REdgeCollider.IsAssigned()) REdgeCollider.Target()->Get<Collider2D>()->SetEnabled(isOpen);
    }
};
DESCRIBE(KTCGrandparentsSlidingDoors, leftDoor, rightDoor, openSound, closeSound, slideAmount, isOpen, defaultLeft,
         defaultRight, REdgeCollider)
    .NotSaved();

// A socket in which things of the same kind pile up.
class KTCGrandparentsStackInSocket : public KTResponse {
    COMPONENT(KTCGrandparentsStackInSocket, KTResponse)
    std::vector<std::string> stackIDS;
    std::vector<Ref<KTEStackable>> parentStackables;  // the lowest thing of each pile

    void OnReceivedObject(KTDraggableObject* thing) override {
        auto item = thing->Get<KTEStackable>();
        if (!item || IsListed(parentStackables, item)) return;  // it was saved here, and is received again
        for (auto& lowest : std::vector(parentStackables)) {
            if (lowest && lowest != item && lowest->ID == item->ID) {
                if (item->stack.empty()) item->AddToStackParent(lowest);
                return;
            }
        }
        parentStackables.push_back(item);
        stackIDS.push_back(item->ID);
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        auto item = thing->Get<KTEStackable>();
        auto pile = std::find(parentStackables.begin(), parentStackables.end(), item);
        if (!item || pile == parentStackables.end()) return;
        stackIDS.erase(stackIDS.begin() + (pile - parentStackables.begin()));
        parentStackables.erase(pile);
    }
};
DESCRIBE(KTCGrandparentsStackInSocket, stackIDS, parentStackables);

}  // namespace
