#include "behaviours/characters/character.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"

namespace {

// A scooter. When somebody sits on it, a tap sends it off. It leaves the street on the left, and comes back to its
// place from the right. There its engine runs until the next tap.
class KTCStreetScooter : public KTInteractive {
    COMPONENT(KTCStreetScooter, KTInteractive)
    Ref<KTSocket> socket;
    Ref<SpriteRenderer> headLight;
    std::vector<Ref<GameObject>> wheels;
    float leftPos = -13.5f, rightPos = 13.5f;  // outside of the view
    float speed = 6;                           // units a second
    float rotateByAmount = 6;                  // turns of a wheel on each half of the way
    Ref<AudioClip> startSound, movindSound;

    void Start() override {
        acMove = LoopSound(movindSound);
        headLight->SetEnabled(false);
        home = LocalPosition();
        Listen(socket->OnRemovedObject, &Self::StopMoving);
    }

    void OnPointerDown(Object*, Vector2) override {
        bool starts = !headLight->Enabled() && socket->Count();
        StopMoving();
        if (starts) riding = StartRoutine(Ride());
    }

    void StopMoving() {
        riding.Stop();
        acMove.Stop();
        headLight->SetEnabled(false);
        Tween::Stop(this);
        for (auto& wheel : wheels) Tween::Stop(wheel);
        MayBeMissed();
    }

    void RoomShown(bool shown) override {
        if (!shown) GoHome();
    }

    void BeforeSave() override { GoHome(); }

  private:
    Routine Ride() {
        rider = socket->Below<KTECharacterController>();
        if (rider && !std::exchange(rider->addToMenu, false)) rider = nullptr;  // the scooter brings the rider back
        headLight->SetEnabled(true);
        PlaySoundHere(startSound);
        Tween::ShakeRotation(this, {0, 0, 2});
        co_await Seconds(1);
        acMove.Play();
        TurnWheels(Ease::InSine);
        co_await Tween::MoveTo(this, OnlyX(leftPos)).Local().Speed(speed).Ease(Ease::InSine);
        SetLocalPosition({rightPos, home->y});
        TurnWheels(Ease::OutSine);
        co_await Tween::MoveTo(this, OnlyX(home->x)).Local().Speed(speed).Ease(Ease::OutSine);
        MayBeMissed();
    }

    void MayBeMissed() {
        if (rider) rider->addToMenu = true;
        rider = nullptr;
    }

    void TurnWheels(Ease ease) {
        float seconds = (rightPos - leftPos) / 2 / speed;
        for (auto& wheel : wheels) Tween::RotateBy(wheel, rotateByAmount, seconds).Ease(ease);
    }

    void GoHome() {
        if (!home) return;
        StopMoving();
        SetLocalPosition(*home);
    }

    OwnSound acMove;
    RoutineHandle riding;
    Ref<KTECharacterController> rider;  // kept out of the menu strip during the ride; null: nobody
    std::optional<Vector2> home;        // where it is parked
};
DESCRIBE(KTCStreetScooter, socket, headLight, wheels, leftPos, rightPos, speed, rotateByAmount, startSound,
         movindSound);

// Carries a skateboard along the ramp. The animation calls its methods to make the rider crouch and stand up.
class KTCStreetRampAnimTrigger : public KTResponse {
    COMPONENT(KTCStreetRampAnimTrigger, KTResponse)
    void CharacterCrouch() { Pose(CharState::Sitting); }
    void CharacterStandUp() { Pose(CharState::Standing); }
    void OnRemovedObject(Object*, KTDraggableObject* board) override {
        if (auto rider = board->Below<KTECharacterController>()) rider->ChangeState(CharState::Standing, true);
    }

    Ref<KTECharacterController> Rider() const { return Below<KTECharacterController>(); }

  private:
    void Pose(CharState state) {
        if (auto rider = Rider()) rider->ChangeState(state, true);
    }
};
DESCRIBE(KTCStreetRampAnimTrigger);
METHODS(KTCStreetRampAnimTrigger, CharacterCrouch, CharacterStandUp);

// A skate ramp. It catches every skateboard that touches it. When somebody is on the board, the ramp shows a trick,
// and another one at every tap. When the room leaves the screen, the board and its rider fall off.
class KTCStreetRamp : public KTInteractive, public IContacts {
    COMPONENT(KTCStreetRamp, KTInteractive)
    Ref<GameObject> animationGO;  // carries the board; its animator has a state for each trick
    Ref<AudioClip> skateSound;

    void Start() override { skating = KeepSound(skateSound); }
    void WhenLoaded() override {
        Listen(Board()->OnReceivedObject, &Self::Receive);
        Listen(Board()->OnRemovedObject, &Self::Rest);
        if (auto board = Board()->FirstChild()) AwaitRider(board);
        Rest();
    }

    void OnTriggerStay2D(Collider2D* other) override { Catch(other); }
    void OnTriggerEnter2D(Collider2D* other) override { Catch(other); }
    void OnPointerDown(Object*, Vector2) override { Skate(); }
    void RoomShown(bool shown) override {
        if (shown) return;
        Rest();
        auto board = Board()->FirstChild();
        if (!board) return;
        Board()->Remove(board);
        board->SetWorldPosition(WorldPosition() - Vector2(0, 1.3f));  // outside of the ramp's reach
        board->BeginDrop();
    }

    void BeforeSave() override { Rest(); }

  private:
    Ref<KTSocket> Board() const { return animationGO->Get<KTSocket>(); }
    void Catch(Collider2D* other) {
        auto board = other->Get<KTDraggableObject>();
        auto* rolls = board ? FindRoll(board) : nullptr;
        if (!rolls || board->IsMoving() || board->HaveASocketParent() || Board()->Count()) return;
        rolls->SetEnabled(false);  // otherwise the rider would get off
        Board()->Receive(board);
        rolls->SetEnabled(true);
    }

    static KTInteractive* FindRoll(const Ref<KTDraggableObject>& board) {
        for (auto* one : board->gameObject->GetAll<KTInteractive>())
            if (one->GetType().name == "KTESkateboard") return one;
        return nullptr;
    }

    void Receive(Object*, KTDraggableObject* board) {
        board->SetLocalRotation(0);
        AwaitRider(board);
        SkateSoon();
    }

    void AwaitRider(const Ref<KTDraggableObject>& board) {
        auto seat = board->Below<KTSocket>();
        if (!seat) return;
        Unlisten(seat->OnReceivedObject, &Self::SkateSoon);
        Listen(seat->OnReceivedObject, &Self::SkateSoon);
    }

    void SkateSoon() { After(0.3f, &Self::Skate); }
    void Skate() {
        static const std::string kTricks[] = {"Backflip", "Normalflip", "Shake", "Stay"};
        auto rider = animationGO->Get<KTCStreetRampAnimTrigger>()->Rider();
        if (!rider) return;
        for (auto& hand : {rider->socketData.leftHand, rider->socketData.rightHand})
            if (hand) hand->DiscardAll();
        skating.Play();
        animationGO->Get<Animator>()->Play(kTricks[Random::Below(4)]);
    }

    void Rest() {
        CancelAllAfter();
        skating.Stop();
        animationGO->Get<Animator>()->Play("Rest");
        animationGO->Get<KTCStreetRampAnimTrigger>()->CharacterStandUp();
    }

    OwnSound skating;
};
DESCRIBE(KTCStreetRamp, animationGO, skateSound);

// A screen that shows one picture after the other.
class KTCStreetSkateTV : public SwitchedProp {
    COMPONENT(KTCStreetSkateTV, SwitchedProp)
    float waitTime = 1;  // seconds for each picture
    std::vector<Ref<GameObject>> screens;

    void Switch(bool on) override {
        Super::Switch(on);
        CancelAllAfter();
        ShowOnly(screens, on ? index : -1);
        if (on) After(waitTime, &Self::ShowNext);
    }

  private:
    void ShowNext() {
        index = (index + 1) % int(screens.size());
        Switch(true);
    }

    int index = 0;
};
DESCRIBE(KTCStreetSkateTV, waitTime, screens)
.NotSaved();

}  // namespace
