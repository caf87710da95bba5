/*
 * Flies the town's aircraft between ground and air, and keeps cockpit and cabin in step. The
 * engine button switches the engine on, and without it the lever does nothing. A pull of the lever
 * flips inAir, locks lever and button, and hands the new state to the sign, the views of the
 * cockpit and the cabin's manager. The manager then changes doors, views and sounds of the cabin
 * with delays of its own. Timers bring the lever back and unlock it. Stopping the engine in the
 * air takes the same path, because it lands first.
 */
#include "locations/airport/aircraft/flight.h"

#include "behaviours/animation/blink.h"
#include "behaviours/animation/frame_animation.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/first_children.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/game/audio_controller.h"
#include "core/game/rooms.h"
#include "core/game/sound_manager.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "locations/airport/aircraft/doors.h"
#include "locations/airport/aircraft/scenery.h"

DESCRIBE(KTCAirportSpeedLever, timeToMoveLever, timeToMovePlane, tilt, movingBGScript, rSpawnRandom, rDoorScript,
         buttonScript, sign, engine, inAir, pilotLandingSound)
    .NotSaved();
DESCRIBE(KTCAirportEngineButton, lever, startSound, loopSound, stopSound, leverOutline, buttonAnimation).NotSaved();
DESCRIBE(KTCAirportTakeOffLandSign, landSign, takeOffSign).NotSaved();
DESCRIBE(KTCAirportPlaneStateSynchManager, RAirplaneDoor, movingBGScript, cloudScript, onGroundArrow, groundBg1,
         groundBg2, inAirArrow, landingSound, pilotLandingAnnouncement, soundTarget, cockpitOnGroundAmbient,
         cockpitInAirAmbient, airplaneOnGroundAmbient, airplaneInAirAmbient, cockpitRoomTag, airplaneRoomTag)
    .NotSaved();
METHODS(KTCAirportSpeedLever, TakeAction);
METHODS(KTCAirportEngineButton, StartEngine, StopTween);
METHODS(KTCAirportTakeOffLandSign, TakeOff, Land);
METHODS(KTCAirportPlaneStateSynchManager, TakeAction, ChangeAmbient);

// ---- the views

static void MoveGround(const RComponent& ground, bool takesOff) {
    auto view = ground.GetTarget<KTCAirportMovingBG>();
    if (!view) return;
    if (takesOff)
        view->TakeOff();
    else
        view->Land();
}

static void MoveClouds(const RComponent& clouds, bool takesOff, float secondsToPass, float secondsToStop) {
    // Only one of the two times counts per call: secondsToPass at a take-off, secondsToStop at a
    // landing.
    auto view = clouds.GetTarget<KTCAirportSpawnRandom>();
    if (!view) return;
    if (takesOff)
        view->StartSpawn(secondsToPass, {10, 0});
    else
        view->StopRandomSpawning(secondsToStop);
}

// ---- the lever

static constexpr float kReach = 0.3f;  // units to either side

// The search includes inactive objects, so the lever is found while its cockpit is switched off.
// The result is kept; as long as it is null, each call searches again.
Ref<KTCAirportSpeedLever> KTCAirportSpeedLever::FindInTown() {
    static Ref<KTCAirportSpeedLever> plane;
    if (!plane) plane = GameObject::FindAny<KTCAirportSpeedLever>(Inactive::Include);
    return plane;
}

void KTCAirportSpeedLever::Start() {
    Listen(Get<KTClickableObject>()->OnPointerDown, &Self::TakeAction);
    if (!sign) sign = GetFrom<KTCAirportTakeOffLandSign>(GameObject::Find("Takeofflandsign"));
    // The order of the children matters: lever, land icon, take-off icon, and the light as first
    // child of the lever. ShowEngine comes last because it needs blinkLight.
    lever = transform->Child(0)->gameObject;
    middle = lever->transform->LocalPosition().x;
    landIcon = transform->Child(1)->gameObject;
    takeOffIcon = transform->Child(2)->gameObject;
    blinkLight = lever->transform->Child(0)->gameObject;
    landIcon->SetActive(false);
    takeOffIcon->SetActive(false);
    ShowEngine(engine);
}

void KTCAirportSpeedLever::ShowEngine(bool on) {
    engine = on;
    // The light may be lit when the engine stops, so it is put out before the blinking starts or
    // ends.
    blinkLight->SetActive(false);
    if (on)
        Every(1, 1, &Self::SwitchLight);
    else
        CancelAfter(&Self::SwitchLight);
}

void KTCAirportSpeedLever::SwitchLight() { blinkLight->SetActive(!blinkLight->ActiveSelf()); }

// Returns at once without the engine or while the last flight still holds the lock. Otherwise a
// flight lasts timeToMovePlane plus timeToMoveLever: with 4 and 1, the lever unlocks after 5
// seconds, but the cockpit door after 4.
void KTCAirportSpeedLever::TakeAction() {
    if (!engine || lock) return;
    lock.Close(this);
    if (buttonScript) {
        buttonLock.Close(buttonScript);
        buttonScript->StopTween();
    }
    Get<KTClickableObject>()->SimulatePointerUp({});
    // Flipped before the doors are blocked and the cabin is told: a closing door asks for inAir
    // when it picks the view behind it, and everything below reads the new value.
    inAir = !inAir;
    if (auto door = rDoorScript.GetTarget<AircraftDoor>()) door->BlockDoor(timeToMovePlane);
    if (auto manager = KTCAirportPlaneStateSynchManager::Instance) manager->TakeAction(inAir);
    if (sign && inAir) sign->TakeOff();
    if (sign && !inAir) sign->Land();
    (inAir ? takeOffIcon : landIcon)->SetActive(true);
    auto call = inAir ? nullptr : PlaySoundHere(pilotLandingSound);
    if (call) call->SetMaxDistance(10);
    MoveGround(movingBGScript, inAir);
    MoveClouds(rSpawnRandom, inAir, 3, 1.5f);
    MoveLever(inAir ? -1 : 1);
    After(timeToMovePlane, &Self::MoveToMiddle);
}

// TakeAction locks the button until the flight ends. Here the press came from the button, which
// sets its own shorter lock afterwards, so this one is lifted early.
void KTCAirportSpeedLever::LandAndFreeButton() {
    TakeAction();
    buttonLock.Open();
}

// Side is -1 for a take-off, 1 for a landing and 0 for the middle. At -1 the lever goes to middle
// - 0.3 and turns to +tilt; at 0 it returns to middle and to no tilt. Places are counted from
// middle, so repeated flights don't add up.
void KTCAirportSpeedLever::MoveLever(float side) {
    Tween::MoveTo(lever, OnlyX(middle + side * kReach), timeToMoveLever).Local().Ease(Ease::Linear);
    Tween::RotateTo(lever, -side * tilt, timeToMoveLever).Ease(Ease::Linear);
}

void KTCAirportSpeedLever::MoveToMiddle() {
    MoveLever(0);
    After(timeToMoveLever, &Self::ResetCollider);
}

void KTCAirportSpeedLever::ResetCollider() {
    // Hides both icons, whichever way the flight went.
    landIcon->SetActive(false);
    takeOffIcon->SetActive(false);
    OpenFor(lock, this);
    OpenFor(buttonLock, buttonScript);
}

// ---- the engine

void KTCAirportEngineButton::Start() {
    Listen(Get<KTClickableObject>()->OnPointerDown, &Self::StartEngine);
    if (!lever) lever = KTCAirportSpeedLever::FindInTown();
    ShowEngineState();
}

void KTCAirportEngineButton::GlobalEngineTakeAction() {
    auto plane = KTCAirportSpeedLever::FindInTown();
    if (plane && plane->buttonScript) plane->buttonScript->StartEngine();
}

void KTCAirportEngineButton::StartEngine() {
    // During a take-off the lever is locked and could not land, so a press is ignored; otherwise
    // the engine would stop in the air.
    if (!lever || (lever->IsBusy() && lever->inAir)) return;
    // Must come before ShowEngine, as TakeAction refuses to land once the engine is off.
    if (lever->inAir) lever->LandAndFreeButton();
    lever->ShowEngine(!lever->engine);
    PlayOrStop(lever->engine ? startSound : stopSound, true);
    // The start sound sets the lock for starting and stopping alike: a clip of 3 seconds locks the
    // button for 2.9.
    if (startSound && startSound->sound) LockFor(startSound->sound->Length() - 0.1f);
    ShowEngineState();
}

void KTCAirportEngineButton::ShowEngineState() {
    bool on = lever && lever->engine;
    // The first child is shown while the engine is off, the second while it runs.
    ShowOnly(FirstChildren(transform, 2), on);
    PlayOrStop(loopSound, on);
    if (buttonAnimation) {
        buttonAnimation->SetActive(!on);
        on ? buttonAnimation->StopAnimation() : buttonAnimation->PlayAnimation();
    }
    // Clears the former turn first, so the outline starts upright and never has two loops at once.
    StopTween();
    if (!on || !leverOutline) return;
    leverOutline->SetActive(true);
    Tween::RotateBy(leverOutline, 1, 10.7f).Ease(Ease::Linear).Loop();
}

// Also called by the lever when it is pulled. The outline then stays hidden until ShowEngineState
// runs with the engine on.
void KTCAirportEngineButton::StopTween() {
    if (!leverOutline) return;
    Tween::Stop(leverOutline);
    leverOutline->transform->SetLocalEuler({});
    leverOutline->SetActive(false);
}

// ---- the sign

void KTCAirportTakeOffLandSign::ShowNext(const Ref<GameObject>& next) {
    for (auto& sign : {landSign, takeOffSign}) {
        if (!sign) continue;
        // Only the sign that equals next is shown, and only its lamp blinks. A null next hides
        // both.
        sign->SetActive(sign == next);
        auto* lamp = sign->transform->Child(0);
        SetBlinking(lamp, sign->ActiveSelf(), 2);
    }
}

// ---- the cabin

void KTCAirportPlaneStateSynchManager::Start() {
    auto lever = KTCAirportSpeedLever::FindInTown();
    SetViewInAir(lever && lever->inAir);
}

void KTCAirportPlaneStateSynchManager::TakeAction(bool takeOff) {
    // A new flight cancels what is left of the one before, so its late steps can't overwrite the
    // newer state.
    following.Stop();
    following = StartRoutine(ChangeCabin(takeOff));
}

Routine KTCAirportPlaneStateSynchManager::ChangeCabin(bool takeOff) {
    auto lever = KTCAirportSpeedLever::FindInTown();
    // Without a lever an open door is still closed, but with a lock of 0 seconds.
    if (auto door = RAirplaneDoor.GetTarget<AircraftDoor>()) door->BlockDoor(lever ? lever->timeToMovePlane : 0);
    SetViewInAir(takeOff);
    if (!takeOff) {
        auto* source = soundTarget ? soundTarget.get() : transform;
        for (auto& sound : {landingSound, pilotLandingAnnouncement})
            KTSoundManager::Instance()->Play(sound, 1, {.source = source});
        // A landing lets its sounds begin before the ground moves. The ambient sound therefore
        // changes after 1.5 seconds, at a take-off after 1.
        co_await Seconds(0.5f);
    }
    MoveGround(movingBGScript, takeOff);
    co_await Seconds(1);
    ChangeAmbient(takeOff);
    MoveClouds(cloudScript, takeOff, 7.5f, 1);
}

void KTCAirportPlaneStateSynchManager::SetViewInAir(bool inAir) {
    for (auto* ground : {&onGroundArrow, &groundBg1, &groundBg2}) SetShown(*ground, !inAir);
    SetShown(inAirArrow, inAir);
}

void KTCAirportPlaneStateSynchManager::ChangeAmbient(bool inAir) {
    for (auto* room : KTRoom::rooms()) {
        auto& music = room->backgroundAudioInterpolation.soundData;
        // Only the first sound of a room is exchanged, so a room without any is skipped.
        if (music.empty()) continue;
        if (room->Name() == cockpitRoomTag.RoomName)
            music[0].clip = inAir ? cockpitInAirAmbient : cockpitOnGroundAmbient;
        else if (room->Name() == airplaneRoomTag.RoomName)
            music[0].clip = inAir ? airplaneInAirAmbient : airplaneOnGroundAmbient;
        else
            continue;
        if (room->IsInThisRoom()) room->UpdateBackgroundMusic(0);
    }
}
