#include "behaviours/characters/character.h"
#include "behaviours/vehicles/skateboards.h"
#include "core/objects/response.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"

namespace {

// Carries a skateboard along the ramp. The animation calls its methods to make the rider crouch and stand up.
class KTCStreetRampAnimTrigger : public KTResponse {
    COMPONENT(KTCStreetRampAnimTrigger, KTResponse)
    void CharacterCrouch() { Pose(CharState::Sitting); }
    void CharacterStandUp() { Pose(CharState::Standing); }
    void OnRemovedObject(KTDraggableObject* board) override {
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

    void OnTriggerStay2D(Collider2D* collider) override { Catch(collider); }
    void OnTriggerEnter2D(Collider2D* collider) override { Catch(collider); }
    void OnPointerDown(Vector2) override { Skate(); }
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
    void Catch(Collider2D* collider) {
        auto board = collider->Get<KTDraggableObject>();
        auto rolls = SkateboardOf(board);
        if (!rolls || board->IsMoving() || board->HaveASocketParent() || Board()->Count()) return;
        rolls->SetEnabled(false);  // otherwise the rider would get off
        Board()->Receive(board);
        rolls->SetEnabled(true);
    }

    void Receive(KTDraggableObject* board) {
        board->SetLocalRotation(0);
        AwaitRider(board);
        SkateSoon();
    }

    void AwaitRider(const Ref<KTDraggableObject>& board) {
        auto seat = board->Below<KTSocket>();
        if (!seat) return;
        Listen(seat->OnReceivedObject, &Self::SkateSoon);
    }

    void SkateSoon() { After(0.3f, &Self::Skate); }
    void Skate() {
        static const std::string kTricks[] = {"Backflip", "Normalflip", "Shake", "Stay"};
        auto rider = animationGO->Get<KTCStreetRampAnimTrigger>()->Rider();
        if (!rider) return;
        rider->DropHeldThings();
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

}  // namespace
