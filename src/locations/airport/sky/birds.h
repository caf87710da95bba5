#pragma once
#include "core/script.h"

class KTCAirportBirdTriggerer;

// Sends birds across the sky, two at a time, while its room is shown or somebody jumps.
class KTCAirportBirdSpawner : public KTBehaviour {
    COMPONENT(KTCAirportBirdSpawner, KTBehaviour)
    List<Ref<KTCAirportBirdTriggerer>> birds;
    List<Ref<Transform>> positions;  // the goal of each bird; birds without one stay
    float flySpeed = 2;
    Vector2 rest;  // least and most seconds before each flight

    void StartStartSpawn();
    void StopSpawn();

    void OnRoomShownOrHidden(bool shown) override { shown ? StartStartSpawn() : StopSpawn(); }

  private:
    Routine SendBirds();
};
