#pragma once
#include "core/script.h"

class KTCAirportBirdTriggerer;

// Sends birds across the sky, two at a time, while somebody jumps.
class KTCAirportBirdSpawner : public KTBehaviour {
    COMPONENT(KTCAirportBirdSpawner, KTBehaviour)
    List<Ref<KTCAirportBirdTriggerer>> birds;
    List<Ref<Transform>> positions;  // the goal of each bird; birds without one stay
    float flySpeed = 2;
    Vector2 rest;                  // least and most seconds before each flight
    bool fliesWhileShown = false;  // birds always fly while their room is shown

    void StartStartSpawn();
    void StopSpawn();

    void OnRoomShownOrHidden(bool shown) override {
        if (fliesWhileShown) shown ? StartStartSpawn() : StopSpawn();
    }

  private:
    Routine SendBirds();
};
