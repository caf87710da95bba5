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
        if (auto rider = board->Within<KTECharacterController>()) rider->ChangeState(CharState::Standing, true);
    }

  private:
    void Pose(CharState state) {
        if (auto rider = Within<KTECharacterController>()) rider->ChangeState(state, true);
    }
};
DESCRIBE(KTCStreetRampAnimTrigger);
METHODS(KTCStreetRampAnimTrigger, CharacterCrouch, CharacterStandUp);

// A skate ramp. It catches every skateboard that touches it. When somebody is on the board, the ramp shows a trick,
// and another one at every tap. Fingers can still take the rider off. When the room leaves the screen, the board and
// its rider fall off. The tricks are triggers of the animator: Backflip, Normalflip, Shake and Stay. Its first state is
// at rest. A moving part with a picture of its own leaves its board whenever that picture goes out of view or comes
// back.
class KTCStreetRamp : public KTInteractive, public IContacts {
    COMPONENT(KTCStreetRamp, KTInteractive)
    Ref<GameObject> animationGO;           // carries the board, and has the animator
    Vector2 restingPlace{14.47f, -0.13f};  // of that object, within the ramp
    Ref<AudioClip> skateSound;

    void Start() override { skating = KeepSound(skateSound); }
    void WhenLoaded() override {
        if (!BoardSocket()) return;
        Listen(BoardSocket()->OnReceivedObject, &Self::Receive);
        Listen(BoardSocket()->OnRemovedObject, &Self::StopSkating);
        if (auto board = BoardSocket()->FirstChild()) AwaitRider(board);
        StopSkating();
    }

    void OnTriggerStay2D(Collider2D* collider) override { HandleTouch(collider->gameObject); }
    void OnTriggerEnter2D(Collider2D* collider) override { HandleTouch(collider->gameObject); }
    void OnCollisionEnter2D(const Collision2D& collision) override { HandleTouch(collision.otherObject); }
    void OnPointerDown(Vector2) override { Skate(); }
    void Update() override {
        auto picture = GetFrom<Renderer>(animationGO);
        bool wasSeen = std::exchange(isPictureSeen, picture && picture->IsVisible());
        if (isPictureSeen != wasSeen) LeaveBoard();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (shown || !BoardSocket()) return;
        StopSkating();
        while (auto board = BoardSocket()->FirstChild()) {
            if (!BoardSocket()->Remove(board)) return;
            board->SetWorldPosition(WorldPosition() - Vector2(0, 1.3f));  // outside of the ramp's reach
            board->BeginDrop();
        }
    }

    void BeforeSave() override { StopSkating(); }

  private:
    Ref<KTSocket> BoardSocket() const { return GetFrom<KTSocket>(animationGO); }
    void HandleTouch(const GameObject* object) {
        auto board = object->Get<KTDraggableObject>();
        if (!board || board != leftBoard)
            CatchBoard(object);
        else if (board->IsMoving())
            leftBoard = nullptr;
    }

    void CatchBoard(const GameObject* object) {
        auto board = object->Get<KTDraggableObject>();
        if (!IsSkateboard(board)) return;
        if (board->IsMoving() || board->HaveASocketParent() || !BoardSocket() || BoardSocket()->Count()) return;
        auto rolls = SkateboardOf(board);
        if (rolls) rolls->SetEnabled(false);  // otherwise the rider would get off
        BoardSocket()->Receive(board);
        if (rolls) rolls->SetEnabled(true);
    }

    void Receive(KTDraggableObject* board) {
        board->SetLocalRotation(0);
        board->SetScale({1, 1});  // a board that came from the left is mirrored
        AwaitRider(board);
        Skate();
    }

    void AwaitRider(const Ref<KTDraggableObject>& board) {
        auto seat = board->Within<KTSocket>();
        if (!seat) return;
        Listen(seat->OnReceivedObject, &Self::SkateSoon);
    }

    void SkateSoon() { After(0.3f, &Self::Skate); }
    void Skate() {
        static const std::string kTricks[] = {"Backflip", "Normalflip", "Shake", "Stay"};
        auto rider = GetWithin<KTECharacterController>(animationGO);
        if (!rider) return;
        rider->DropHeldThings();
        skating.Play();
        if (auto animator = animationGO->Get<Animator>()) animator->SetTrigger(kTricks[Random::Index(4)]);
    }

    void LeaveBoard() {  // where the ramp rests, without a fall
        if (!BoardSocket() || BoardSocket()->Count() == 0) return;
        StopSkating();
        leftBoard = BoardSocket()->FirstChild();
        leftBoard->SetLocalRotation(0);
        if (auto rider = leftBoard->Within<KTECharacterController>()) rider->SetLocalRotation(0);
        BoardSocket()->RemoveAll();
    }

    void StopSkating() {
        if (!animationGO) return;
        CancelAllAfter();
        skating.Stop();
        animationGO->transform->SetLocalPosition(restingPlace);
        if (auto animator = animationGO->Get<Animator>(); animator && animator->Controller())
            animator->Play(animator->Controller()->states.at(0).name);
        if (auto carrier = animationGO->Get<KTCStreetRampAnimTrigger>()) carrier->CharacterStandUp();
    }

    OwnSound skating;
    bool isPictureSeen = false;        // of the moving part
    Ref<KTDraggableObject> leftBoard;  // isn't caught again before a finger has moved it
};
DESCRIBE(KTCStreetRamp, animationGO, skateSound, restingPlace).ContentOnly({"restingPlace"});

}  // namespace
