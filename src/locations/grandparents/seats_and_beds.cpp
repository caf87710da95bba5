/*
 * Lets taps and sitters set furniture in motion: a bed folds, two chairs move or rock while their
 * socket holds something, and a third rises and sinks by a lever. The four classes share no state,
 * and each listens to events of its own components or of its sockets and lever. The bed and the
 * two sitter chairs work out their state after loading from the animation or the socket, while the
 * lever chair keeps a flag.
 */
#include "behaviours/animation/run_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/make_touchable.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

// Seats and beds that move.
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

    void WhenLoaded() override {
        auto bed = Get<KTEObjectAnimation>();
        // Index 0 is the folded picture. A bed that is still moving also keeps its places off,
        // until HandleOpen turns them on.
        SetPlaces(!bed->isPlaying && bed->index > 0);
    }

  private:
    void HandleTap() {
        auto bed = Get<KTEObjectAnimation>();
        if (bed->isPlaying || Within<KTECharacterController>()) return;
        // Off before the bed moves, so nothing new can be laid in it on the way. Only HandleOpen
        // turns the places on again, so a folded bed takes nothing.
        SetPlaces(false);
        bed->PlayTheAnimation();
    }

    void HandleOpen() {
        SetPlaces(true);
        MakeTouchable(this);
    }

    void HandleFolded() {
        MakeTouchable(this);
        for (auto& place : {bedLeft, bedRight})
            if (place) place->DiscardAll();
    }

    void SetPlaces(bool on) {
        for (auto& place : {bedLeft, bedRight})
            if (place) place->SetCollider(on);
        SetSolid(Within<KTPlacementCollider>(Inactive::Include), on);  // the quilt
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
        // Without a seat no listener is added, so UpdateAnimation can use the seat unchecked.
        // PlaceSeat has its own check because the public methods can still be called.
        if (!seat) return;
        if (!isHomeKnown) home = seat->LocalPosition3();  // only once: later the seat may be moving
        isHomeKnown = true;
        Listen(seat->OnReceivedObject, &Self::UpdateAnimation);
        Listen(seat->OnRemovedObject, &Self::UpdateAnimation);
        UpdateAnimation();
    }

    // The next load takes home from the seat's position, so a seat saved halfway would make that
    // place its new home.
    void BeforeSave() override { SetPositionForSocketState1(); }
    void SetPositionForSocketState1() { PlaceSeat(home); }
    void SetPositionForSocketState2() { PlaceSeat(socketPositionState2); }
    void SetPositionForSocketState3() { PlaceSeat(socketPositionState3); }

  private:
    void PlaceSeat(Vector3 position) {
        if (seat) seat->transform->SetLocalPosition(position);
    }

    void UpdateAnimation() {
        auto chair = Get<Animator>();
        auto state = seat->Count() ? "Play" : "Default";
        // Playing only on a change keeps the movement from starting over when a second thing
        // arrives, as the count goes from 1 to 2.
        if (!chair->IsInState(state)) chair->Play(state);
        // If the sitter leaves in state 2 or 3, the seat would otherwise stay there.
        if (!seat->Count()) PlaceSeat(home);
    }

    Ref<KTSocket> seat;
    Vector3 home;
    bool isHomeKnown = false;
};
DESCRIBE(KTCGrandparentsMovingChair, socketPositionState2, socketPositionState3, rChair).NotSaved();
METHODS(KTCGrandparentsMovingChair, SetPositionForSocketState1, SetPositionForSocketState2, SetPositionForSocketState3);

// A rocking chair. It rocks while somebody sits in it.
class KTCGrandparentsRockingChair : public KTBehaviour {
    COMPONENT(KTCGrandparentsRockingChair, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<AudioClip> loopSound;
    List<Vector2> socketPositions;  // of the seat, one for each picture of the chair

    void Start() override {
        creaking = LoopSound(loopSound, 0.1f);
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::UpdateAnimation);
        Listen(socket->OnRemovedObject, &Self::UpdateAnimation);
    }

    void WhenLoaded() override { UpdateAnimation(); }
    void LateUpdate() override {
        if (!socket) return;
        auto chair = Get<KTEObjectAnimation>();
        // The shorter list sets the bound. With 3 positions and 5 pictures, the last two pictures
        // leave the seat where it was.
        size_t pictures = std::min(socketPositions.size(), chair->objects.size());
        for (size_t i = 0; i < pictures; ++i) {
            if (!chair->objects[i] || !chair->objects[i]->ActiveSelf()) continue;
            socket->SetLocalPosition(socketPositions[i]);
            return;
        }
    }

  private:
    void UpdateAnimation() {
        auto chair = Get<KTEObjectAnimation>();
        if (socket && socket->Count()) {
            creaking.SetPlaying(true);
            // A chair that is already rocking carries on undisturbed when another thing arrives.
            if (!chair->isPlaying) chair->PlayTheAnimation();
            return;
        }
        creaking.Stop();
        RunOrReset(chair, false);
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
        seat = Within<KTSocket>();
        lever = Within<KTClickableObject>();
        // Works out the lower position from the current one, so isUp must match where the seat
        // stands. With the default 0.6, a raised seat at 1.6 and a lowered one at 1.0 both give
        // 1.0.
        low = seat->LocalPosition().y - (isUp ? moveAmount : 0);
        leverLow = lever->LocalPosition().y - (isUp ? moveAmount : 0);
        Listen(lever->OnPointerUp, &Self::HandleAnimation);
    }

    // The lever is only found in Start, so this can't be called earlier.
    void EnableCollider(bool on) { lever->SetCollider(on); }

  private:
    void HandleAnimation() {
        isUp = !isUp;
        // As long as the movement below, so a new tap can't interrupt it.
        lever->LockFor(0.2f);
        // The goal is counted from the stored low position, not from the current one, so repeated
        // pulls don't add up to a drift.
        Tween::MoveTo(seat, OnlyY(low + (isUp ? moveAmount : 0)), 0.2f).Local().Ease(Ease::Linear);
        Tween::MoveTo(lever, OnlyY(leverLow + (isUp ? moveAmount : 0)), 0.2f).Local().Ease(Ease::Linear);
    }

    Ref<KTSocket> seat;
    Ref<KTClickableObject> lever;
    float low = 0, leverLow = 0;
};
DESCRIBE(KTCGrandparentsHydraulicChair, isUp, moveAmount);
METHODS(KTCGrandparentsHydraulicChair, EnableCollider);

}  // namespace
