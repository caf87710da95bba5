#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/airport/aircraft/flight.h"

// The window of the control tower, its buttons, and the aircraft that come and go outside.
namespace {

class KTCAirportControlRoomPlaneManager;

// Another aircraft, seen from the tower. It takes off and lands by itself while the tower is shown. The town's own
// aircraft waits until it has finished.
class KTCAirportBgAirplane : public KTBehaviour {
    COMPONENT(KTCAirportBgAirplane, KTBehaviour)
    Ref<KTCAirportControlRoomPlaneManager> bigPlane;
    Vector2 landingPos, flyingPos, flyingPos2;    // on the ground, where it leaves the ground, and out of sight
    float minWait = 4, maxWait = 12;              // seconds between two flights
    float animationTime = 2, animationTime2 = 2;  // seconds on the ground and in the air
    bool restrictFlight = false;                  // the town's own aircraft waits for the end of this flight
    bool isInFlight = false;
    Ref<AudioClip> sound;

    void Restart() {
        HideAtOnce();
        LetTownPlaneFly();
        if (IsRoomShown()) StartRoutine(Fly());
    }

    void HideAtOnce() {
        StopAllRoutines();
        engine.Stop();
        SetLocalPosition(flyingPos2);
        isInFlight = false;
    }

    void Start() override { engine = LoopSound(sound, 0.4f); }
    void OnRoomShownOrHidden(bool) override { Restart(); }

  private:
    void LetTownPlaneFly();
    Routine Fly() {
        for (;;) {
            co_await Seconds(Random::Range(minWait, maxWait));
            isInFlight = true;
            ShowOnlyChild(transform, Random::Index(NumOfChilds()));
            engine.Play();
            bool isTakingOff = Random::Index(2);
            SetScale({isTakingOff ? 1.f : -1.f, 1});
            float ground = animationTime / (animationTime + animationTime2);
            co_await Over(animationTime + animationTime2, [=, this](float part) {
                float away = isTakingOff ? part : 1 - part;  // 0: on the ground, 1: out of sight
                if (away < ground) {
                    SetLocalPosition(Lerp(landingPos, flyingPos, away / ground));
                    SetLocalRotation(0);
                    return;
                }
                float climbed = (away - ground) / (1 - ground);
                float tilt = Lerp(0, 14, climbed * 3);
                SetLocalPosition(Lerp(flyingPos, flyingPos2, climbed));
                SetLocalRotation(isTakingOff ? tilt : -tilt);
            });
            engine.Stop();
            isInFlight = false;
            LetTownPlaneFly();
        }
    }

    OwnSound engine;
};
DESCRIBE(KTCAirportBgAirplane, bigPlane, landingPos, flyingPos, flyingPos2, minWait, maxWait, animationTime,
         animationTime2, restrictFlight, isInFlight, sound)
    .NotSaved();

// The town's own aircraft, seen from the tower. It rolls, takes off, flies among clouds and lands.
class KTCAirportControlRoomPlaneManager : public KTBehaviour {
    COMPONENT(KTCAirportControlRoomPlaneManager, KTBehaviour)
    Ref<KTCAirportBgAirplane> otherPlanes;
    Ref<Transform> clouds, topScreenDynamic;  // the second is the ground; both are twice as wide as the window
    float lerpPosA = 0, lerpPosB = 0;         // x between which clouds and ground move
    Ref<GameObject> landLight, flyLight;
    Ref<Transform> airplane;
    RGameObject miniplane;                  // its model on the console
    Vector2 landingPos1, flyPos1, flyPos2;  // on the ground, just above it, and in the sky
    float animationTime = 2, animationTime2 = 2;
    float scrollDownBotPos = -4;  // y of the ground while the aircraft is in the sky
    Ref<AudioClip> sound;
    bool isTransitioning = false, inAir = false;

    // Takes off after a landing, and lands after a take-off, even if that isn't finished. Its cockpit and cabin follow.
    void TakeAction() {
        inAir = !inAir;
        telling.Stop();
        telling = StartRoutine(TellCockpit());
        isTransitioning = true;
        otherPlanes->restrictFlight = false;
        otherPlanes->HideAtOnce();
        otherPlanes->SetActive(false);
        airplane->SetLocalScale({inAir ? 1.f : -1.f, 1, 1});
        engine.Play();
    }

    // A button was pressed. The aircraft takes off or lands as soon as no other aircraft flies.
    void RequestFlight(bool takeOff) {
        landLight->SetActive(!takeOff);
        flyLight->SetActive(takeOff);
        if (otherPlanes->isInFlight)
            otherPlanes->restrictFlight = true;
        else
            TakeAction();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (!shown || isTransitioning) return;
        auto plane = KTCAirportSpeedLever::FindInTown();
        if (!plane || plane->IsBusy() || plane->inAir == inAir) return;
        inAir = plane->inAir;  // the cockpit has started or ended a flight meanwhile
        height = inAir ? 2 : 0;
        FinishFlight();
        PlacePlane();
    }

    bool CanStartFlight() const { return !isTransitioning && !otherPlanes->restrictFlight; }

    void Start() override {
        engine = LoopSound(sound, 0.6f);
        FinishFlight();
        PlacePlane();
    }

    void Update() override {
        if (!isTransitioning && !inAir) return;
        float goal = inAir ? 2 : 0, before = height;
        height = MoveTowards(height, goal, Time::Delta() / (height < 1 ? animationTime : animationTime2));
        if (inAir || height >= 1)
            groundPasses += Time::Delta() * (inAir ? 0.25f : -0.25f) * std::min(height + 0.2f, 1.f);
        else if (before > 0)  // the ground stops where it was at first, because vehicles drive on it
            groundPasses = std::floor(groundPasses) + (groundPasses - std::floor(groundPasses)) * height / before;
        PlacePlane();
        if (isTransitioning && height == goal) FinishFlight();
    }

  private:
    Routine TellCockpit() {
        auto plane = KTCAirportSpeedLever::FindInTown();
        if (!plane) co_return;
        co_await Until([plane] { return !plane || !plane->IsBusy(); });  // the last take-off or landing ends first
        if (!plane || plane->inAir == inAir) co_return;
        if (!inAir || !plane->engine) KTCAirportEngineButton::GlobalEngineTakeAction();  // the button also lands it
        if (inAir) plane->TakeAction();
    }

    void FinishFlight() {
        isTransitioning = false;
        if (!inAir) groundPasses = 0;
        engine.Stop();
        landLight->SetActive(false);
        flyLight->SetActive(false);
        otherPlanes->SetActive(true);
        otherPlanes->Restart();
    }

    void PlacePlane() {
        float up = Clamp01(height - 1);
        float slow = up * up * (3 - 2 * up);
        Vector2 place = height < 1 ? Lerp(landingPos1, flyPos1, height * height) : Lerp(flyPos1, flyPos2, slow);
        airplane->SetLocalPosition({place, airplane->LocalPosition().z});
        float tilt = (inAir ? 1 : -1) * std::sin(Clamp01(height / 2) * kPi);
        airplane->SetLocalEuler({0, 0, 14 * tilt});
        if (miniplane.IsAssigned()) miniplane.Target()->transform->SetLocalEuler({0, 0, 9 * tilt});
        auto put = [&](const Ref<Transform>& strip, float y) {
            strip->SetLocalPosition({Lerp(lerpPosB, lerpPosA, Repeat(groundPasses, 1)), y, strip->LocalPosition().z});
        };
        put(topScreenDynamic, Lerp(0, scrollDownBotPos, slow));
        put(clouds, Lerp(-scrollDownBotPos, 0, slow));
    }

    float height = 0;  // 0: on the ground, 1: leaves it, 2: in the sky
    float groundPasses = 0;
    OwnSound engine;
    RoutineHandle telling;
};
DESCRIBE(KTCAirportControlRoomPlaneManager, otherPlanes, clouds, topScreenDynamic, lerpPosA, lerpPosB, landLight,
         flyLight, airplane, miniplane, landingPos1, flyPos1, flyPos2, animationTime, animationTime2, scrollDownBotPos,
         sound, isTransitioning, inAir)
    .NotSaved();

void KTCAirportBgAirplane::LetTownPlaneFly() {
    if (!restrictFlight) return;
    restrictFlight = false;
    bigPlane->TakeAction();
}

// A button in the tower, either to take off or to land.
class KTCAirportControlRoomPlaneButton : public KTInteractive {
    COMPONENT(KTCAirportControlRoomPlaneButton, KTInteractive)
    bool isTakeOffButton = false;  // false: the button to land
    Ref<AudioClip> actionSound;
    Ref<KTCAirportControlRoomPlaneManager> display;

    void OnPointerDown(Vector2) override {
        if (!display->CanStartFlight() || display->inAir == isTakeOffButton) return;
        PlaySound(actionSound);
        display->RequestFlight(isTakeOffButton);
    }
};
DESCRIBE(KTCAirportControlRoomPlaneButton, isTakeOffButton, actionSound, display).NotSaved();

// A lever in the tower. It makes the aircraft take off or land at once, even in the middle of a take-off or landing.
class KTCAirportControlRoomPlaneLever : public KTInteractive {
    COMPONENT(KTCAirportControlRoomPlaneLever, KTInteractive)
    Ref<KTCAirportControlRoomPlaneManager> display;

    void OnPointerDown(Vector2) override {
        Tween::PunchRotation(this, {0, 0, -50}, 0.6f);
        display->TakeAction();
    }
};
DESCRIBE(KTCAirportControlRoomPlaneLever, display).NotSaved();

}  // namespace
