#pragma once
#include "behaviours/toolkit/effect.h"
#include "core/objects/socket.h"

// The helicopter of the station, with the people who sit in it. It flies off to the right, crosses the sky small and
// far away, and comes home from the left.
class KTCFireStationHelicopterMovement : public KTBehaviour {
    COMPONENT(KTCFireStationHelicopterMovement, KTBehaviour)
    float delayTimeForMovingOut = 2.4f, delayTimeForMovingFromLeftToRight = 2.8f;  // seconds
    Ref<KTSocket> sitSocket;
    Ref<Transform> outOfCameraRight, outOfCameraLeft, normalPosition;
    Delegate OnFinished;  // sent when the helicopter has landed
    Ref<SortingGroup> sorting;
    bool eases = false;                          // true: it takes off and lands slowly
    RComponent particleCR, particleInstantiate;  // its smoke
    Event<> OnHelicopterTakeOff;

    void StartFlying();
    void ResetSmoke() { SetSmoking(true); }

    void Start() override { Park(); }
    void BeforeSave() override { Park(); }

  private:
    void Park();
    void SetSmoking(bool on);
    void PlaceOnFlight(Vector2 from, Vector2 to, float part);
    Routine YFly();
    RoutineHandle flying;
};
