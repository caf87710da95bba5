#include "behaviours/machines/elevator.h"
#include "engine/animate/tween.h"

namespace {

// The elevator between the stage and the prop room. Its button opens it, and then sends the people inside to the other
// floor. The arrow also takes the camera there. The cabin comes back empty. When it opens again, the people are back.
class KTCBeautyContestElevator : public Elevator {
    COMPONENT(KTCBeautyContestElevator, Elevator)
    RComponent rButton, rRide;     // calls the elevator; rides to the other floor
    RComponent other;              // the elevator there
    RComponent rElevatorContents;  // the cabin's floor, which both elevators share
    Ref<Transform> place, gate;    // the place of that floor; the gate that slides away
    Vector2 away;                  // from here to the elevator's place during a ride
    Ref<AudioClip> sound;

    void Awake() override { home = transform->LocalPosition(); }
    void OnRoomShownOrHidden(bool shown) override {
        if (!shown) StayHome();
    }

    void BeforeSave() override { StayHome(); }
    void WhenLoaded() override {
        Listen(rButton.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleCalled);
        Listen(rRide.GetTarget<KTClickableObject>()->OnPointerDown, &Self::HandleRide);
        Super::WhenLoaded();
    }

  private:
    Transform* CabinGround() const override {
        return rElevatorContents.IsAssigned() ? rElevatorContents.target->transform : nullptr;
    }

    Transform* GroundParent() const override { return place; }
    float DepartureTime() const override { return kGate + kRide; }
    void MoveDoors(bool open) override {
        Tween::ScaleTo(gate, OnlyY(open ? 0.05f : 1), kGate).Local().Ease(Ease::InOutSine);
        rRide.target->gameObject->SetActive(open);
    }

    void HandleCalled() {
        if (IsOpen()) {
            HandleRide();
            return;
        }
        PlaySoundHere(sound);
        Open();
    }

    void HandleRide() {
        if (!IsOpen()) return;
        PlaySoundHere(sound);
        RideTo(other.GetTarget<KTCBeautyContestElevator>().get());
        After(kGate, &Self::LeaveFloor);
    }

    void LeaveFloor() {
        if (IsOpen()) return;  // somebody has opened it again
        Tween::MoveTo(this, TweenGoal(home + away), kRide).Local().Ease(Ease::InSine);
        After(kRide + kAway, &Self::ComeToFloor);
        if (auto otherElevator = other.GetTarget<KTCBeautyContestElevator>()) otherElevator->ComeToFloor();
    }

    void ComeToFloor() {
        SetLocalPosition(home + away);
        Tween::MoveTo(this, TweenGoal(home), kRide).Local().Ease(Ease::OutSine);
    }

    void StayHome() {
        CancelAfter(&Self::LeaveFloor);
        CancelAfter(&Self::ComeToFloor);  // nobody sees it now
        Tween::Stop(this);
        SetLocalPosition(home);
    }

    static constexpr float kGate = 0.3f, kRide = 0.6f, kAway = 1.5f;  // seconds
    Vector2 home;
};
DESCRIBE(KTCBeautyContestElevator, rButton, rRide, other, rElevatorContents, place, gate, away, sound).NotSaved();

}  // namespace
