#include "core/script.h"

namespace {

// A hanging or standing thing: a tap pushes it away from the finger, and it swings until it rests. A thing in its
// socket holds it still.
class KTCHomeOnClickForce : public KTInteractive {
    COMPONENT(KTCHomeOnClickForce, KTInteractive)
    Ref<Transform> rotateThis;  // itself, unless set; another object stays as it is when a swing is interrupted
    Ref<KTSocket> mySocket;
    float myDuration = 1;     // seconds of the first swing; the others take twice that
    float myAngle = 15;       // of the first swing
    int myBounceCount = 4;    // number of swings; the last one brings it upright
    bool setCollider = true;  // it can't be touched meanwhile

    void Start() override {
        if (!rotateThis) rotateThis = transform;
        SetLocalRotation(0);
        ThisSetCollider(!mySocket || !mySocket->Count());
        if (!mySocket) return;
        Listen(mySocket->OnBeforeReceivedObject, &Self::MySocket_OnBeforeReceivedObject);
        Listen(mySocket->OnRemovedObject, &Self::MySocket_OnRemovedObject);
    }

    void OnPointerDown(Vector2 position) override {
        ThisSetCollider(false);
        StopAllRoutines();
        StartRoutine(MyMove(WorldPosition().x < position.x ? -1.f : 1.f));
    }

  private:
    void MySocket_OnBeforeReceivedObject() {
        StopAllRoutines();
        SetLocalRotation(0);
        ThisSetCollider(false);
    }

    void MySocket_OnRemovedObject() { ThisSetCollider(true); }
    void ThisSetCollider(bool on) {
        if (setCollider) SetCollider(on);
    }

    Routine MyMove(float direction) {
        for (int left = myBounceCount; left > 0; --left, direction = -direction) {
            bool isFirst = left == myBounceCount, isLast = left == 1 && !isFirst;
            float from = rotateThis->LocalEuler().z;
            float swing = isFirst ? myAngle : myAngle * 2 * float(left) / float(myBounceCount);
            float to = isLast ? 0 : from + swing * direction;
            co_await Over(myDuration * (isFirst ? 1 : 2), [=, this](float part) {
                rotateThis->SetLocalEuler({0, 0, LerpAngle(from, to, part)});
            });
        }
        ThisSetCollider(true);
    }
};
DESCRIBE(KTCHomeOnClickForce, rotateThis, mySocket, myDuration, myAngle, myBounceCount, setCollider);

}  // namespace
