#include "behaviours/characters/away.h"
#include "core/objects/room_navigator.h"
#include "core/script.h"

namespace {

// A pod that sends the person in it to the place that its screen shows. A second tap during the beam cancels the trip.
class Teleporter : public KTBehaviour {
    COMPONENT(Teleporter, KTBehaviour)
    Ref<KTSocket> spacePodInteriorSock;
    Ref<Transform> sprites;  // a child for each destination: its picture, the socket there, and the way to its room
    Ref<KTClickableObject> teleporterClick, left, right;
    float animSpeed = 0.1f;  // seconds for a picture of the beam
    int curr = 0;            // the destination
    Ref<AudioClip> teleportSound;
    bool animationIsPlaying = false;

    void Start() override {
        if (left) Listen(left->OnPointerDown, &Self::HandleLeftDown);
        if (right) Listen(right->OnPointerDown, &Self::HandleRightDown);
        if (teleporterClick) Listen(teleporterClick->OnPointerDown, &Self::HandleTeleport);
        hum = KeepSound(teleportSound);
        Choose(0);
        if (animationIsPlaying) ArriveAndShowRoom();
    }

    void BeforeSave() override { FinishTrip(); }

  protected:
    Teleporter() = default;
    void FinishTrip() {  // the camera stays
        if (animationIsPlaying) Arrive();
    }

    virtual Ref<GameObject> Beam() const = 0;  // its children are the pictures

  private:
    void HandleLeftDown() { Choose(-1); }
    void HandleRightDown() { Choose(1); }
    void Choose(int step) {
        int count = sprites->ChildCount();
        curr = (curr + step + count) % std::max(count, 1);
        for (int i = 0; i < count; ++i) sprites->Child(i)->gameObject->Get<SpriteRenderer>()->SetEnabled(i == curr);
    }

    void HandleTeleport() {
        if (animationIsPlaying) {
            hum.Stop();
            End();
            return;
        }
        if (spacePodInteriorSock->Count() == 0) return;
        animationIsPlaying = true;
        SetTravellerTouchable(false);
        hum.Play();
        StartRoutine(PlayAnimation());
    }

    Routine PlayAnimation() {
        Beam()->SetActive(true);
        for (int i = 0; i < Beam()->transform->ChildCount(); ++i) {
            ShowOnlyChild(Beam()->transform, i);
            co_await Seconds(animSpeed);
        }
        ArriveAndShowRoom();
    }

    void End() {
        StopAllRoutines();
        animationIsPlaying = false;
        SetTravellerTouchable(true);
        ShowOnlyChild(Beam()->transform, -1);
        Beam()->SetActive(false);
    }

    void ArriveAndShowRoom() {
        if (!Arrive()) return;
        auto roomWay = sprites->Child(curr)->gameObject->Within<KTRoomNavigator>(Inactive::Include);
        if (roomWay && IsRoomShown()) roomWay->ChangeRoom(true, false);
    }

    // False when the socket at the destination can't take the traveller, who then stays in the pod.
    bool Arrive() {
        End();
        auto traveller = spacePodInteriorSock->FirstChild();
        auto socket = sprites->Child(curr)->gameObject->Within<KTSocket>(Inactive::Include);
        if (!traveller || !socket || !socket->CanRecieve(traveller)) return false;
        if (IsAway(traveller)) traveller->Get<KTECharacterController>()->PullOutFromMenu();  // waits in the menu strip
        spacePodInteriorSock->Remove(traveller);
        if (socket->Receive(traveller)) return true;
        spacePodInteriorSock->Receive(traveller);
        return false;
    }

    void SetTravellerTouchable(bool on) {
        if (auto traveller = spacePodInteriorSock->FirstChild())
            traveller->Physics()->DraggableCollider()->SetEnabled(on);
    }

    OwnSound hum;
};
DESCRIBE(Teleporter);
METHODS(Teleporter, HandleLeftDown, HandleRightDown, HandleTeleport);

// A teleporter whose beam can stand anywhere in the town.
class KTCTeleporter : public Teleporter {
    COMPONENT(KTCTeleporter, Teleporter)
    RGameObject RanimationSprites;

    void WhenPaused() override { FinishTrip(); }

  private:
    Ref<GameObject> Beam() const override { return RanimationSprites.Target(); }
};
DESCRIBE(KTCTeleporter, spacePodInteriorSock, sprites, teleporterClick, animSpeed, RanimationSprites, left, right, curr,
         teleportSound, animationIsPlaying);

// A teleporter whose beam stands in the same template or room.
class KTETeleporter : public Teleporter {
    COMPONENT(KTETeleporter, Teleporter)
    Ref<GameObject> animationSprites;

  private:
    Ref<GameObject> Beam() const override { return animationSprites; }
};
DESCRIBE(KTETeleporter, spacePodInteriorSock, sprites, teleporterClick, animSpeed, animationSprites, left, right, curr,
         teleportSound, animationIsPlaying)
    .NotSaved();

}  // namespace
