#pragma once
#include "core/script.h"

// The ground and the building that pass behind an aircraft's windows when it takes off and lands. All places are
// relative to the parent.
class KTCAirportMovingBG : public KTBehaviour {
    COMPONENT(KTCAirportMovingBG, KTBehaviour)

    Ref<GameObject> backgrounds, building;      // the ground; the building beside the runway
    float toStartMove = 0, landFinishMove = 0;  // x of the ground when it stops rolling
    float toBuildingMove = 0, landBuildingMove = 0;
    float toRotateTo = 0, landRotateTo = 0;  // degrees of the ground after the climb, and after the descent
    Vector3 toFlyMove, landFlyMove;          // place of the ground after the climb, and after the descent
    Vector3 landBGTeleport, landBuildingTeleport, toBGTeleport, toBuildingTeleport;  // places at the beginning
    float toBGRotate = 0, landBGRotate = 0;  // degrees at the beginning: of a landing, of a take-off

    void TakeOff();  // both take five seconds; a later call replaces an earlier one
    void Land();

  private:
    Routine YTakeOff();
    Routine YLand();
    void PlaceScenery(Vector3 ground, float degrees, Vector3 house, float facing);
    RoutineHandle moving;
};

// Clouds and the like that drift past. They set off one after the other. Each moves to its own place from another one,
// again and again, until they are stopped.
class KTCAirportSpawnRandom : public KTBehaviour {
    COMPONENT(KTCAirportSpawnRandom, KTBehaviour)

    Vector2 randomTimeToSpawn;  // least and most seconds before each of them sets off; (0, 0): 3 to 6
    List<Ref<GameObject>> spawnList;
    float driftTime = 0;  // seconds for the way; 0: as StartSpawn says
    Vector2 comesFrom;    // where each of them starts, relative to its own place; (0, 0): as StartSpawn says

    void StartSpawn(float seconds, Vector2 from);  // ignored while they drift
    void StopRandomSpawning(float seconds = 0);    // seconds of the way to their own places

    void Start() override;

  private:
    Routine SendOneByOne(float seconds, Vector2 from);
    List<Vector2> startPoses;
    bool isDrifting = false;
};
