#include "behaviours/characters/character.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/tween.h"

namespace {

// A ride for one person. It goes round and round to music, for a while.
class KTCMallSlotMachine : public KTBehaviour {
    COMPONENT(KTCMallSlotMachine, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<Transform> moveThis;
    float duration = 10, delay = 0;  // seconds of a ride, and before it
    Vector2 defPos;                  // of moveThis, at rest
    Ref<KTCMallSoundManager> soundManager;
    Ref<SpriteRenderer> empty, occupied;   // signs
    bool ignoreDraggable = false;          // nobody gets off while it moves
    float angle = 0, speed = 2 * kPi / 5;  // radians, and radians a second
    float radius = 5;                      // the way in a frame, of which there are 30 a second

    void WhenLoaded() override {
        if (!socket || !moveThis) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::StopRide);
        StopRide();  // a look at another app ends the ride, too
    }

    void Play() { After(delay, &Self::StartRide); }  // a ride, also without a guest

  private:
    void HandleReceived(KTDraggableObject* guest) {
        if (!guest->Get<KTECharacterController>()) return;
        SetSigns(true);
        Play();
    }

    void StartRide() {
        riding.Begin(this, duration, &Self::HandleEnd);
        if (soundManager) soundManager->Play();
        if (ignoreDraggable)
            if (auto guest = socket->FirstChild()) riding.lock.Close(guest->Physics()->DraggableCollider());
        StartRoutine(GoRound());
    }

    Routine GoRound() {
        float way = radius * 30;   // in a second
        float size = way / speed;  // the radius of the circle
        co_await Over(duration, [=, this](float part) {
            angle = part * speed * duration;
            Vector2 moved(size * std::sin(angle), size * (1 - std::cos(angle)));
            PlaceAt(moveThis, defPos + (speed == 0 ? Vector2(part * way * duration, 0) : moved));
        });
    }

    void HandleEnd() {
        StopAllRoutines();
        angle = 0;
        PlaceAt(moveThis, defPos);
        if (soundManager) soundManager->Stop();
    }

    // The seat goes back to its place at once, or it would hang beside the machine until the next guest comes.
    void StopRide() {
        CancelAllAfter();
        riding.Stop();
        HandleEnd();
        SetSigns(bool(GetFrom<KTECharacterController>(socket->FirstChild())));
    }

    void SetSigns(bool isTaken) {
        if (empty) SetPictureShown(empty->gameObject, !isTaken);
        if (occupied) SetPictureShown(occupied->gameObject, isTaken);
    }

    TimedWork riding;
};
DESCRIBE(KTCMallSlotMachine, socket, moveThis, duration, delay, defPos, soundManager, empty, occupied, ignoreDraggable,
         angle, speed, radius);
METHODS(KTCMallSlotMachine, Play);

// The target grows when this object is switched on, and shrinks when this object is switched off.
class KTCMallScaleOnEnable : public KTBehaviour {
    COMPONENT(KTCMallScaleOnEnable, KTBehaviour)
    Ref<GameObject> target;
    Vector3 scaleFrom, scaleTo;
    float time = 0;  // seconds

    void OnEnable() override { Grow(scaleFrom, scaleTo); }
    void OnDisable() override { Grow(scaleTo, scaleFrom); }

  private:
    void Grow(Vector3 from, Vector3 to) const {
        if (!target) return;
        target->transform->SetLocalScale(from);
        Tween::ScaleTo(target, to, time);
    }
};
DESCRIBE(KTCMallScaleOnEnable, target, scaleFrom, scaleTo, time);

// Has another drawing order while something is in the socket.
class KTCMallSocketSortOrder : public KTResponse {
    COMPONENT(KTCMallSocketSortOrder, KTResponse)
    int defaultSortOrder = 0, onReceiveSortOrder = 0;

    void WhenLoaded() override {
        if (Socket() && Socket()->Count() > 0) ApplyOrder(onReceiveSortOrder);
    }

    void OnBeforeReceivedObject(KTDraggableObject*) override {
        if (Socket()->Count() == 1) ApplyOrder(onReceiveSortOrder);  // the new one is counted
    }

    void OnRemovedObject(KTDraggableObject*) override {
        if (Socket()->Count() == 0 || NumOfChilds() <= 1) ApplyOrder(defaultSortOrder);
    }

  private:
    void ApplyOrder(int order) {
        if (auto group = Get<SortingGroup>()) group->SetSortingOrder(order);
    }
};
DESCRIBE(KTCMallSocketSortOrder, defaultSortOrder, onReceiveSortOrder);

}  // namespace
