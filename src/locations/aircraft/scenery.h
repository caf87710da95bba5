#pragma once
#include "core/script.h"

// What passes behind the windows of an aircraft as it takes off and lands. All places are within what the scenery
// stands in.
class KTCAirportMovingBG : public KTBehaviour {
    COMPONENT(KTCAirportMovingBG, KTBehaviour)

    Ref<GameObject> backgrounds, building;      // the ground, and what stands beside the runway
    float toStartMove = 0, landFinishMove = 0;  // x up to which the ground rolls by
    float toBuildingMove = 0, landBuildingMove = 0;
    float toRotateTo = 0, landRotateTo = 0;  // degrees, while it climbs and descends
    Vector2 toFlyMove, landFlyMove;          // where the ground is then
    Vector2 landBGTeleport, landBuildingTeleport, toBGTeleport, toBuildingTeleport;  // where it all begins
    float toBGRotate = 0, landBGRotate = 0;  // degrees at the beginning: of a landing, of a take-off

    void TakeOff();  // both take five seconds; the later one wins
    void Land();

  private:
    Routine YTakeOff();
    Routine YLand();
    void Begin(Vector2 ground, float degrees, Vector2 house, float facing);
    RoutineHandle moving;
};

// Clouds and the like that drift past, one after the other, until they are stopped. Each of them comes from afar to its
// own place, over and over.
class KTCAirportSpawnRandom : public KTBehaviour {
    COMPONENT(KTCAirportSpawnRandom, KTBehaviour)

    Vector2 randomTimeToSpawn;  // seconds before each of them sets off, from and to; (0, 0): 3 to 6
    std::vector<Ref<GameObject>> spawnList;
    float moveTime = 3;        // seconds for the way
    Vector2 comesFrom{10, 0};  // as seen from its own place

    void StartSpawn();                           // nothing while they drift
    void StopRandomSpawning(float seconds = 0);  // which they take to get home

    void Start() override;

  private:
    Routine YSpawn();
    std::vector<Vector2> startPoses;
    bool isDrifting = false;
};
