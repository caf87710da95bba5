#include "behaviours/machines/elevator.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

namespace {

// One storey's side of the elevator between the hall and the party. A tap on the doors opens or shuts them. The button
// sends the cabin to the other storey, and the view goes along.
class KTCWeddingElevator : public Elevator {
    COMPONENT(KTCWeddingElevator, Elevator)
    RGameObject elevatorColliders;  // the bottom of the cabin, which both storeys share
    Ref<KTClickableObject> door, button;
    Ref<Transform> leftDoor, rightDoor;
    Ref<Animator> arrow;             // shows where the cabin is
    std::string animStart, animEnd;  // the arrow's states: the cabin is at the party, or not
    Vector2 TweenMoveLimits;         // how far the doors are from the middle: shut, open
    float tweenTime = 0.6f;          // seconds that the doors take
    RoomInformations RoomTag;
    float roomStartPos = 0;         // where in this room the view arrives
    Ref<GameObject> parentObj;      // of the cabin, on this storey
    bool isUp = false;              // the cabin is at the party
    Ref<BoxCollider2D> dummyClick;  // keeps fingers from the doors while somebody arrives
    Ref<AudioClip> doorsOpened;
    RComponent twin;
    bool doorMakesWay = false;  // behind the people in the open cabin, so that fingers reach them

    void Start() override { SetCovered(false); }  // it may have been saved during a ride
    void WhenLoaded() override {
        if (door) Listen(door->OnPointerDown, &Self::Door_OnPointerDown);
        if (button) Listen(button->OnPointerDown, &Self::Button_OnPointerDown);
        for (auto& touched : {door, button}) MakeTouchable(touched);
        doorSeconds = 0;
        Super::WhenLoaded();
        doorSeconds = tweenTime;
    }

    void OnRoomShownOrHidden(bool) override { UpdateArrow(); }

  protected:
    Transform* CabinGround() const override {
        return elevatorColliders.Target() ? elevatorColliders.Target()->transform : nullptr;
    }

    Transform* GroundParent() const override { return parentObj ? parentObj->transform : nullptr; }
    float OpeningTime() const override { return tweenTime; }
    float DepartureTime() const override { return tweenTime + 0.2f; }
    void MoveDoors(bool open) override {
        constexpr int kBehindCabin = 0, kBeforeAll = 5;
        if (open) SetCovered(false);
        if (door) {
            if (doorMakesWay) door->SetSortingOrder(open ? kBehindCabin : kBeforeAll);
            door->LockFor(doorSeconds);
        }
        if (HasCabin())
            for (auto* wall : CabinGround()->gameObject->AllOwn<EdgeCollider2D>()) wall->SetEnabled(open);
        float fromMiddle = open ? TweenMoveLimits.y : TweenMoveLimits.x;
        for (auto& [leaf, x] : {std::pair(leftDoor, -fromMiddle), std::pair(rightDoor, fromMiddle)})
            if (leaf) Tween::MoveTo(leaf, {x, 0, 0}, doorSeconds).Local().Ease(Ease::Linear);
        UpdateArrows();
    }

    void PlayDoorSound(bool open) override {
        CancelAfter(&Self::Ring);
        if (open) After(tweenTime, &Self::Ring);
    }

  private:
    float doorSeconds = 0;  // 0 when the town opens: the doors are shut at once

    void Ring() { PlaySoundHere(doorsOpened); }
    void SetCovered(bool on) {
        if (dummyClick) dummyClick->SetEnabled(on);
    }

    Ref<KTCWeddingElevator> OtherStorey() const { return twin.GetTarget<KTCWeddingElevator>(); }
    void Door_OnPointerDown() {
        if (button) button->LockFor(tweenTime);
        if (IsOpen())
            Shut();
        else
            Open();
    }

    void Button_OnPointerDown() {
        auto otherStorey = OtherStorey();
        if (!IsOpen() || !otherStorey) {
            Door_OnPointerDown();
            return;
        }
        constexpr float kRide = 1.3f;  // seconds
        for (auto& touched : {door, button})
            if (touched) touched->LockFor(DepartureTime() + kRide);
        otherStorey->SetCovered(true);
        SetGiftShown(false);
        RideTo(otherStorey.get());
        After(tweenTime, &Self::SetRoomArrow);
        After(DepartureTime(), &Self::UpdateArrows);  // the cabin has just left
    }

    static void SetGiftShown(bool shown) {  // the gift in the hearts menu, if there is one
        auto menu = GameObject::Find("HeartMenu");
        if (menu && menu->transform->ChildCount()) menu->transform->Child(0)->gameObject->SetActive(shown);
    }

    void SetRoomArrow() {
        SetGiftShown(true);
        auto target = OtherStorey();
        if (target && IsRoomShown()) KTCameraManager::Instance()->GoToRoom(target->RoomTag, target->roomStartPos);
    }

    void UpdateArrows() {
        UpdateArrow();
        if (auto otherStorey = OtherStorey()) otherStorey->UpdateArrow();
    }

    void UpdateArrow() {
        bool isPartysFloor = RoomTag.RoomName.find("Party") != std::string::npos;
        isUp = HasCabin() == isPartysFloor;
        auto& state = isUp ? animStart : animEnd;
        if (arrow && !arrow->IsInState(state)) arrow->Play(state);
    }
};
DESCRIBE_WITH_UNUSED(KTCWeddingElevator, elevatorColliders, door, button, leftDoor, rightDoor, arrow, animStart,
                     animEnd, TweenMoveLimits, tweenTime, UNUSED_FIELD(float, tweenOpenLimit),
                     UNUSED_FIELD(float, tweenCloseLimit), UNUSED_FIELD(float, lightsWait), RoomTag, roomStartPos,
                     parentObj, isUp, UNUSED_FIELD(bool, isAnimate), dummyClick, doorsOpened, twin, doorMakesWay)
    .ContentOnly({"doorMakesWay"})
    .Key("TweenMoveLimits", Hash("tweenMoveLimitsVector2"));  // saved rooms have the small letter
METHOD_AS(KTCWeddingElevator, OpenDoors, [](KTCWeddingElevator& storey) { storey.Open(); });
METHOD_AS(KTCWeddingElevator, CloseDoors, [](KTCWeddingElevator& storey) { storey.Shut(); });

}  // namespace
