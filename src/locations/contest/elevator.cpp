#include "behaviours/machines/elevator.h"

#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/placement.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// The lifts between the stage and the prop room.
namespace {

// One floor of the lift between the stage and the prop room. Its button opens it, and then sends the people inside to
// the other floor. The arrow also takes the camera there. The cabin comes back empty. When it opens again, the people
// are back.
class ContestLift : public Elevator {
    COMPONENT(ContestLift, Elevator)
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
        RideTo(other.GetTarget<ContestLift>().get());
        After(kGate, &Self::LeaveFloor);
    }

    void LeaveFloor() {
        if (IsOpen()) return;  // somebody has opened it again
        Tween::MoveTo(this, TweenGoal(home + away), kRide).Local().Ease(Ease::InSine);
        After(kRide + kAway, &Self::ComeToFloor);
        if (auto otherElevator = other.GetTarget<ContestLift>()) otherElevator->ComeToFloor();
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
DESCRIBE(ContestLift, rButton, rRide, other, rElevatorContents, place, gate, away, sound).NotSaved();

// A plain lift between the stage and the prop room: one script for both rooms. Each room has its own cabin and button.
// Only one of the cabins is in its room, with the people on its floor. A press sends them to the other room.
class KTCBeautyContestElevator : public KTBehaviour {
    COMPONENT(KTCBeautyContestElevator, KTBehaviour)
    float elevatorMoveDurationProp = 1, elevatorMoveDurationStage = 1;  // seconds
    RGameObject elevatorProproom, elevatorStage;                        // the cabins
    RGameObject goToStage, goToProp;  // ways for the camera; goToProp is there while the lift is in the prop room
    RComponent rElevatorPositionUpStage, rElevatorPositionDownStage, rElevatorPositionUpProp, rElevatorPositionDownProp;
    RComponent rElevatorContentsPlaceholderStage, rElevatorContentsPlaceholderProp;  // in the cabins
    RComponent rElevatorContents;  // the floor with the people, which both cabins share
    RComponent rButtonProproom, rButtonStage;
    RComponent rHoleMask;  // a picture in front of the cabin while it moves
    int maskMaxSortingOrder = 0;
    Ref<AudioClip> sound;

    void Start() override {
        if (auto mask = rHoleMask.GetTarget<SpriteRenderer>()) maskOrder = mask->SortingOrder();
    }

    void WhenLoaded() override {
        if (auto button = rButtonStage.GetTarget<KTClickableObject>())
            Listen(button->OnPointerDown, &Self::HandlePointerDownStage);
        if (auto button = rButtonProproom.GetTarget<KTClickableObject>())
            Listen(button->OnPointerDown, &Self::HandlePointerDownProp);
        for (auto* floor : Floors()) Listen(floor->OnCollision, &Self::HandleCollision);
        if (!riding) Arrive();
    }

    void BeforeSave() override { Arrive(); }

  private:
    struct Cabin {
        Ref<GameObject> object;
        const RComponent &up, &down, &contents;
        float seconds;
    };
    Cabin StageCabin() const {
        return {elevatorStage.Target(), rElevatorPositionUpStage, rElevatorPositionDownStage,
                rElevatorContentsPlaceholderStage, elevatorMoveDurationStage};
    }
    Cabin PropCabin() const {
        return {elevatorProproom.Target(), rElevatorPositionUpProp, rElevatorPositionDownProp,
                rElevatorContentsPlaceholderProp, elevatorMoveDurationProp};
    }

    List<KTPlacementCollider*> Floors() const {
        auto contents = rElevatorContents.GetTarget<Transform>();
        return contents ? contents->gameObject->AllWithin<KTPlacementCollider>() : List<KTPlacementCollider*>();
    }

    enum class Pressed { OnStage, InPropRoom };
    void HandlePointerDownStage() {
        if (!riding) riding = StartRoutine(Ride(Pressed::OnStage));
    }
    void HandlePointerDownProp() {
        if (!riding) riding = StartRoutine(Ride(Pressed::InPropRoom));
    }

    // Only the cabin of the room with the pressed button is seen to move.
    Routine Ride(Pressed button) {
        bool isSeenFromStage = button == Pressed::OnStage;
        while (std::ranges::any_of(Passengers(), [](auto* thing) { return thing->IsFalling(); })) co_await NextFrame();
        HoldPassengers();
        isUp = !isUp;
        if (!isSeenFromStage) SetShown(goToStage, false);
        if (isUp) SetShown(goToProp, false);
        if (isUp == isSeenFromStage) MoveContents();  // they come with the cabin; otherwise they leave with it
        SetMaskOrder(maskMaxSortingOrder);
        Cabin seen = isSeenFromStage ? StageCabin() : PropCabin(),
              unseen = isSeenFromStage ? PropCabin() : StageCabin();
        for (int cabin = 0; cabin < 2; ++cabin) PlaySound(sound);  // each of them sounds
        PlaceCabin(unseen);
        if (seen.object) co_await Tween::MoveTo(seen.object, TweenGoal(PlaceOf(seen)), seen.seconds).Ease(Ease::Linear);
        Arrive();
    }

    Vector3 PlaceOf(const Cabin& cabin) const {
        auto place = (isUp ? cabin.up : cabin.down).GetTarget<Transform>();
        return place ? place->Position() : cabin.object->transform->Position();
    }

    void PlaceCabin(const Cabin& cabin) const {
        if (cabin.object) cabin.object->transform->SetPosition(PlaceOf(cabin));
    }

    void MoveContents() {
        auto contents = rElevatorContents.GetTarget<Transform>();
        auto place = (isUp ? StageCabin() : PropCabin()).contents.GetTarget<Transform>();
        if (!contents || !place) return;
        contents->SetParent(place);
        contents->SetLocalPosition({});
    }

    // Puts everything where it is when the lift rests.
    void Arrive() {
        riding.Stop();
        for (auto& cabin : {StageCabin(), PropCabin()}) {
            if (cabin.object) Tween::Stop(cabin.object);
            PlaceCabin(cabin);
        }
        MoveContents();
        SetShown(goToStage, true);
        SetShown(goToProp, !isUp);
        for (auto* floor : Floors()) floor->Collider()->SetEnabled(true);
        SetMaskOrder(maskOrder);
    }

    void SetMaskOrder(int order) {
        if (auto mask = rHoleMask.GetTarget<SpriteRenderer>()) mask->SetSortingOrder(order);
    }

    // ---- the people and things inside

    List<KTDraggableObject*> Passengers() const {
        List<KTDraggableObject*> passengers;
        for (auto* floor : Floors())
            for (auto* child : floor->transform->Children())
                if (auto thing = child->gameObject->Get<KTDraggableObject>()) passengers.push_back(thing.get());
        return passengers;
    }

    // Keeps everybody in the cabin while it moves. People go to its middle, like things that stick out.
    void HoldPassengers() {
        for (auto* thing : Passengers()) {
            auto floor = thing->Above<KTPlacementCollider>();
            Bounds ground = floor->Collider()->GetBounds(),
                   outline = thing->Physics()->DraggableCollider()->GetBounds();
            bool isInside = outline.Min().x >= ground.Min().x && outline.Max().x <= ground.Max().x;
            if (!isInside || thing->Get<KTECharacterController>()) thing->SetWorldPositionX(floor->WorldPosition().x);
            thing->Physics()->SetKinematic(true);
        }
        for (auto* floor : Floors()) floor->Collider()->SetEnabled(false);
    }

    void HandleCollision(const Collision2D& landing) {
        if (auto person = GetFrom<KTECharacterController>(landing.otherObject))
            Listen(person->OnBecameVisible, &Self::HandleBecomeVisible);
    }

    // Somebody who was in the menu strip stands in the middle again.
    void HandleBecomeVisible(Object* sender) {
        auto* person = As<KTECharacterController>(sender);
        auto floor = person->transform->Parent();
        if (!floor || !IsListed(Floors(), floor->gameObject->Get<KTPlacementCollider>().get())) return;
        person->Draggable()->Physics()->SetKinematic(true);
        person->SetLocalPositionX(0);
        Unlisten(person->OnBecameVisible, &Self::HandleBecomeVisible);
    }

    bool isUp = true;  // at the stage
    int maskOrder = 0;
    RoutineHandle riding;
};
DESCRIBE(KTCBeautyContestElevator, elevatorMoveDurationProp, elevatorMoveDurationStage, elevatorProproom, elevatorStage,
         goToStage, goToProp, rElevatorPositionUpStage, rElevatorPositionDownStage, rElevatorPositionUpProp,
         rElevatorPositionDownProp, rElevatorContentsPlaceholderStage, rElevatorContentsPlaceholderProp,
         rElevatorContents, rButtonProproom, rButtonStage, rHoleMask, maskMaxSortingOrder, sound)
    .NotSaved()
    .NotInContent("the town's lift has doors, see ContestLift");

}  // namespace
