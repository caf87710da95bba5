/*
 * Moves the scenery of a flight through tweens that routines start. A take-off or landing first
 * resets ground and building, then moves the ground in two phases, the second after the first has
 * ended. For the drifting objects, Start records their own places in startPoses. Sending and
 * stopping find these by the index in spawnList, so Start must run first and the list must keep
 * its order.
 */
#include "locations/airport/aircraft/scenery.h"

#include "engine/animate/tween.h"
#include "engine/math/random.h"

DESCRIBE(KTCAirportMovingBG, backgrounds, building, toStartMove, landFinishMove, toBuildingMove, landBuildingMove,
         toRotateTo, landRotateTo, toFlyMove, landFlyMove, landBGTeleport, landBuildingTeleport, toBGTeleport,
         toBuildingTeleport, toBGRotate, landBGRotate)
    .NotSaved();
METHODS(KTCAirportMovingBG, TakeOff, Land);
DESCRIBE(KTCAirportSpawnRandom, randomTimeToSpawn, spawnList, driftTime, comesFrom).NotSaved().Ignores({"moveTime"});

static constexpr float kRoll = 2, kFlight = 3;  // seconds on the ground and in the air

// ---- the ground

void KTCAirportMovingBG::TakeOff() {
    moving.Stop();
    moving = StartRoutine(YTakeOff());
}

void KTCAirportMovingBG::Land() {
    moving.Stop();
    moving = StartRoutine(YLand());
}

void KTCAirportMovingBG::PlaceScenery(Vector3 ground, float degrees, Vector3 house, float facing) {
    // Stopping the routine in TakeOff or Land doesn't end tweens it has already started, and these
    // would pull the parts away from the places set here.
    for (auto& part : {backgrounds, building}) Tween::Stop(part);
    if (building) building->transform->SetLocalPosition(house);
    backgrounds->transform->SetLocalPosition(ground);
    backgrounds->transform->SetLocalEuler({0, 0, degrees});
    backgrounds->transform->SetLocalScale({facing, 1, 1});
}

Routine KTCAirportMovingBG::YTakeOff() {
    PlaceScenery(toBGTeleport, landBGRotate, toBuildingTeleport, 1);
    co_await Tween::MoveTo(backgrounds, OnlyX(toStartMove), kRoll).Local().Ease(Ease::InSine);
    Tween::RotateTo(backgrounds, toRotateTo, kFlight).Local().Ease(Ease::Linear);
    Tween::MoveTo(backgrounds, toFlyMove, kFlight).Local().Ease(Ease::Linear);
    if (building) Tween::MoveTo(building, OnlyX(toBuildingMove), kRoll).Local().Ease(Ease::Linear);
}

Routine KTCAirportMovingBG::YLand() {
    PlaceScenery(landBGTeleport, toBGRotate, landBuildingTeleport, -1);  // mirrored: the ground passes the other way
    // Not awaited, so it runs beside the descent: from 1.6 to 3.6 seconds, which is 0.6 seconds
    // into the ground's rolling.
    if (building) Tween::MoveTo(building, OnlyX(landBuildingMove), kRoll).Local().Delay(1.6f).Ease(Ease::Linear);
    Tween::RotateTo(backgrounds, landRotateTo, kFlight).Local().Ease(Ease::Linear);
    co_await Tween::MoveTo(backgrounds, landFlyMove, kFlight).Local().Ease(Ease::Linear);
    Tween::MoveTo(backgrounds, OnlyX(landFinishMove), kRoll).Local().Ease(Ease::OutSine);
}

// ---- the clouds

void KTCAirportSpawnRandom::Start() {
    for (auto& item : spawnList) startPoses.push_back(item->transform->LocalPosition());
}

void KTCAirportSpawnRandom::StartSpawn(float seconds, Vector2 from) {
    if (isDrifting) return;
    // Stays true after the last object has set off, until StopRandomSpawning; a second routine
    // would send the same objects again.
    isDrifting = true;
    StartRoutine(SendOneByOne(driftTime > 0 ? driftTime : seconds, comesFrom == Vector2() ? from : comesFrom));
}

Routine KTCAirportSpawnRandom::SendOneByOne(float seconds, Vector2 from) {
    for (size_t i = 0; i < spawnList.size(); ++i) {
        bool isUsual = randomTimeToSpawn == Vector2();
        // The waits add up: at the usual 3 to 6 whole seconds, the third object sets off after 9
        // to 18.
        co_await Seconds(isUsual ? float(3 + Random::Index(4))
                                 : Random::Range(randomTimeToSpawn.x, randomTimeToSpawn.y));
        Tween::MoveFrom(spawnList[i], startPoses[i] + from, seconds).Local().Ease(Ease::Linear).Loop();
    }
}

void KTCAirportSpawnRandom::StopRandomSpawning(float seconds) {
    // Keeps waiting objects from setting off; those already looping need Tween::Stop below.
    StopAllRoutines();
    isDrifting = false;
    for (size_t i = 0; i < spawnList.size(); ++i) {
        Tween::Stop(spawnList[i]);
        if (seconds > 0)
            Tween::MoveTo(spawnList[i], startPoses[i], seconds).Local().Ease(Ease::Linear);
        else
            spawnList[i]->transform->SetLocalPosition(startPoses[i]);
    }
}
