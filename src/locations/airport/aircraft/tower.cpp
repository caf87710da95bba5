#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/first_children.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/while_shown.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/airport/aircraft/flight.h"
#include "locations/airport/sky/plane_look.h"

// The window of the control tower, its buttons, and the aircraft that come and go outside.
namespace {

class KTCAirportControlRoomPlaneManager;

// Aircraft may be drawn with their noses to the left, and take off to the left. Then they tilt the other way.
float TiltOf(float degrees, Vector2 ground, Vector2 sky) { return sky.x < ground.x ? -degrees : degrees; }

// Another aircraft, seen from the tower. It takes off and lands by itself while the tower is shown. The town's own
// aircraft waits until it has finished. Its first two children are its looks. They may have sounds of their own.
class KTCAirportBgAirplane : public RoomFollower<KTBehaviour> {
    COMPONENT(KTCAirportBgAirplane, RoomFollower<KTBehaviour>)
    Ref<KTCAirportControlRoomPlaneManager> bigPlane;
    Vector2 landingPos, flyingPos;    // on the ground, and where it leaves the ground
    Vector2 landingPos2, flyingPos2;  // where it climbs from, and out of sight; landingPos2 (0, 0): flyingPos
    float minWait = 4, maxWait = 12;  // seconds between two flights
    float animationTime = 2, animationTime2 = 2;  // seconds on the ground and in the air
    bool restrictFlight = false;                  // the town's own aircraft waits for the end of this flight
    bool isInFlight = false;
    Rooms allowedRooms;  // see RoomFollower
    Ref<AudioClip> sound;

    void Restart() {
        HideAtOnce();
        LetTownPlaneFly();
        if (IsFollowedRoomShown()) StartRoutine(Fly());
    }

    void HideAtOnce() {
        StopAllRoutines();
        SetSound(false);
        SetLocalPosition(flyingPos2);
        isInFlight = false;
    }

    void Start() override { engine = LoopSound(sound, 0.4f); }

  private:
    Rooms NamedRooms() const override { return allowedRooms; }
    void Follow(bool) override {
        Restart();
        SetLocalPosition(landingPos);
    }

    void LetTownPlaneFly();
    void SetSound(bool on) {
        engine.PlayOrStop(on);
        PlayOrStop(Within<KTCMallSoundManager>(), on);  // of the look that is shown
    }

    // Both lift the nose by some degrees. The first begins level with the ground, the second ends so.
    Routine Rise(Vector2 from, Vector2 to, float tilt, float lastTilt, float seconds) {
        co_await Over(seconds, [=, this](float part) {
            float risen = 1 - std::cos(part * part * kPi / 2);
            SetLocalPosition({Lerp(from.x, to.x, part), Lerp(from.y, to.y, risen)});
            SetLocalRotation(TiltOf(Lerp(tilt, lastTilt, risen), landingPos, flyingPos2));
        });
    }

    Routine Sink(Vector2 from, Vector2 to, float tilt, float lastTilt, float seconds) {
        co_await Over(seconds, [=, this](float part) {
            float sunk = std::sin(part * kPi / 2);
            SetLocalPosition({Lerp(from.x, to.x, part), Lerp(from.y, to.y, sunk)});
            SetLocalRotation(-TiltOf(Lerp(tilt, lastTilt, sunk), landingPos, flyingPos2));
        });
    }

    Routine Fly() {
        for (;;) {
            co_await Seconds(Random::Range(minWait, maxWait));
            isInFlight = true;
            auto looks = FirstChildren(transform, 2);
            ShowOnly(looks, Random::Index(int(looks.size())));
            SetSound(true);
            bool isTakingOff = Random::Index(2);
            SetScale({isTakingOff ? 1.f : -1.f, Scale().y});
            Vector2 climbsFrom = landingPos2 == Vector2() ? flyingPos : landingPos2;
            if (isTakingOff) {
                co_await Rise(landingPos, flyingPos, 0, 6, animationTime);
                co_await Rise(climbsFrom, flyingPos2, 6, 18, animationTime2);
            } else {
                co_await Sink(flyingPos2, climbsFrom, 15, 8, animationTime2);
                co_await Sink(flyingPos, landingPos, 8, 0, animationTime);
            }
            SetSound(false);
            isInFlight = false;
            LetTownPlaneFly();
        }
    }

    OwnSound engine;
};
DESCRIBE(KTCAirportBgAirplane, bigPlane, landingPos, flyingPos, landingPos2, flyingPos2, minWait, maxWait,
         animationTime, animationTime2, restrictFlight, isInFlight, allowedRooms, sound)
    .NotSaved();
METHODS(KTCAirportBgAirplane, Restart);
METHOD_AS(KTCAirportBgAirplane, Reset, [](KTCAirportBgAirplane& plane) { plane.HideAtOnce(); });

// The town's own aircraft, seen from the tower. It rolls, takes off, flies among clouds and lands.
class KTCAirportControlRoomPlaneManager : public PlanePicture {
    COMPONENT(KTCAirportControlRoomPlaneManager, PlanePicture)
    static inline Ref<KTCAirportControlRoomPlaneManager> Instance;

    Ref<KTCAirportBgAirplane> otherPlanes;
    Ref<Transform> clouds, topScreenDynamic;  // the second is the ground; both are twice as wide as the window
    float lerpPosA = 0, lerpPosB = 0;         // x between which clouds and ground move
    float cloudPosA = 0, cloudPosB = 0;       // from where to where clouds fly; both 0: as the ground
    // A still picture, which may take the place of the ground: of the land at rest, and of the sky during a flight.
    Ref<SpriteRenderer> topScreenBG;
    Ref<Sprite> landSpr, skySpr, landLoopSpr;  // the last one is for the ground that moves
    Ref<GameObject> landLight, flyLight;
    Ref<Transform> airplane;
    RGameObject miniplane;  // its model on the console
    // What paint colours on these two. If it is set, their children 1 to 5 are stickers, and currentSticker is shown.
    Ref<SpriteRenderer> airplaneSpr, miniplaneSpr;
    int currentSticker = 7;        // others than 1 to 5: none
    Vector2 landingPos1, flyPos1;  // on the ground, and just above it
    Vector2 landingPos2, flyPos2;  // where it climbs from, and in the sky; landingPos2 (0, 0): flyPos1
    float animationTime = 2, animationTime2 = 2;
    bool staysInView = false;  // it comes to rest in the sky, level
    // y of the ground, or of the still picture: in view, below and above it. The ground is below while the aircraft
    // flies.
    float centerY = 6.259f, scrollDownBotPos = 5.355f, scrollDownTopPos = 7.169f;
    Ref<AudioClip> sound;
    bool isTransitioning = false, inAir = false;

    // The picture takes off after a landing, and lands after a take-off, even if that isn't finished.
    void TakeAction() {
        CancelAllAfter();
        inAir = !inAir;
        isTransitioning = true;
        Tween::Stop(miniplane.Target());
        if (otherPlanes) {
            otherPlanes->restrictFlight = false;
            otherPlanes->HideAtOnce();
            otherPlanes->SetActive(false);
        }
        Face(inAir ? 1 : -1);
        SetSound(true);
    }

    void TakeActionWithCockpit() {  // the cabin follows, too
        TakeAction();
        telling.Stop();
        telling = StartRoutine(TellCockpit());
    }

    // A button was pressed. The aircraft takes off or lands as soon as no other aircraft flies.
    void RequestFlight(bool takeOff) {
        ShowOnly({landLight, flyLight}, takeOff);
        if (takeOff) Face(1);
        if (otherPlanes && otherPlanes->isInFlight)
            otherPlanes->restrictFlight = true;
        else
            TakeActionWithCockpit();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (!shown || isTransitioning) return;
        auto plane = KTCAirportSpeedLever::FindInTown();
        if (!plane || plane->IsBusy() || plane->inAir == inAir) return;
        inAir = plane->inAir;  // the cockpit has started or ended a flight meanwhile
        height = inAir ? 2 : 0;
        FinishFlight();
        ShowHeight();
    }

    void SetSticker(int index) {
        currentSticker = Clamp(index, 1, kStickers);
        SetStickerShown(true);
    }

    void RemoveSticker() { SetStickerShown(false); }
    void SetColor(Color paint) {
        for (auto& body : {airplaneSpr, miniplaneSpr})
            if (body) body->SetColor(paint);
    }

    void ShowLook(Color paint, int sticker) override {
        SetColor(paint);
        RemoveSticker();
        if (sticker > 0) SetSticker(sticker);
    }

    bool CanStartFlight() const {
        return !isTransitioning && !HasDelayedCalls() && !(otherPlanes && otherPlanes->restrictFlight);
    }

    void Awake() override { Instance = this; }
    void Start() override {
        engine = LoopSound(sound, 0.6f);
        ShowSprite(GetFrom<SpriteRenderer>(topScreenDynamic), landLoopSpr);
        FinishFlight();
        ShowHeight();
    }

    void Update() override {
        if (!isTransitioning && !inAir) return;
        float goal = inAir ? 2 : 0, before = height;
        height = MoveTowards(height, goal, Time::Delta() / (height < 1 ? animationTime : animationTime2));
        if (inAir || height >= 1)
            groundPasses =
                Repeat(groundPasses + Time::Delta() * (inAir ? 0.25f : -0.25f) * std::min(height + 0.2f, 1.f), 1);
        else if (before > 0)  // the ground stops where it was at first, because vehicles drive on it
            groundPasses *= height / before;
        if (isTransitioning && height == goal) FinishFlight();
        ShowHeight();
    }

  private:
    static constexpr int kStickers = 5;

    void SetStickerShown(bool on) {
        if (!airplaneSpr || currentSticker < 1 || currentSticker > kStickers) return;
        auto model = miniplane.Target();
        for (auto* plane : {airplane.get(), model ? model->transform : nullptr})
            if (plane && currentSticker < plane->ChildCount()) plane->Child(currentSticker)->gameObject->SetActive(on);
    }

    void Face(float side) {  // 1: where it takes off, -1: the other way
        if (airplane) airplane->SetLocalScale({side, 1, 1});
        auto model = GetFrom<Transform>(miniplane.Target());
        if (!model) return;
        Vector3 scale = model->LocalScale();
        model->SetLocalScale({side * std::abs(scale.x), scale.y, scale.z});
    }

    Routine TellCockpit() {
        auto plane = KTCAirportSpeedLever::FindInTown();
        if (!plane) co_return;
        co_await Until([plane] { return !plane || !plane->IsBusy(); });  // the last take-off or landing ends first
        if (!plane || plane->inAir == inAir) co_return;
        if (!inAir || !plane->engine) KTCAirportEngineButton::GlobalEngineTakeAction();  // the button also lands it
        if (inAir) plane->TakeAction();
    }

    void FinishFlight() {
        bool stillClimbs = std::exchange(isTransitioning, false) && inAir && !staysInView;
        if (!inAir) groundPasses = 0;
        if (miniplane.IsAssigned())  // the model is level again
            Tween::RotateTo(miniplane.Target(), 0, animationTime2).Local().Ease(Ease::Linear);
        if (stillClimbs)
            After(animationTime2, &Self::HandleLevel);
        else
            HandleLevel();
    }

    void HandleLevel() {
        SetSound(false);
        ShowOnly({landLight, flyLight}, -1);
        if (!otherPlanes) return;
        otherPlanes->SetActive(true);
        otherPlanes->Restart();
    }

    void SetSound(bool on) {
        engine.PlayOrStop(on);
        PlayOrStop(GetFrom<KTCMallSoundManager>(airplane), on);
    }

    void ShowHeight() {
        PlaceAircraft();
        PlaceStrips();
    }

    // On the first half of its way the aircraft leaves the ground, on the second one it climbs.
    void PlaceAircraft() {
        bool climbs = height >= 1;
        float part = climbs ? height - 1 : height;
        float risen = 1 - std::cos((inAir ? part * part : part) * kPi / 2);
        if (staysInView) part = risen = climbs ? std::sin(part * kPi / 2) : part * part;

        float low = inAir ? 6 : 8, high = inAir ? 18 : 15;  // degrees near the ground, and in the sky
        float nose = climbs ? Lerp(low, staysInView ? 0 : high, risen) : Lerp(0, low, risen);
        float tilt = TiltOf(inAir ? nose : -nose, landingPos1, flyPos2);
        if (miniplane.IsAssigned() && isTransitioning) miniplane.Target()->transform->SetLocalEuler({0, 0, tilt / 2});
        if (!airplane) return;
        Vector2 from = climbs ? (landingPos2 == Vector2() ? flyPos1 : landingPos2) : landingPos1;
        Vector2 to = climbs ? flyPos2 : flyPos1;
        airplane->SetLocalPosition({Lerp(from.x, to.x, part), Lerp(from.y, to.y, risen), airplane->LocalPosition().z});
        airplane->SetLocalEuler({0, 0, tilt});
    }

    // The ground and the clouds behind the window.
    void PlaceStrips() {
        float up = Clamp01(height - 1);
        float climbed = up * up * (3 - 2 * up);
        auto put = [&](const Ref<Transform>& strip, float first, float last, float y) {
            if (!strip) return;
            strip->SetLocalPosition({Lerp(last, first, groundPasses), y, strip->LocalPosition().z});
        };
        bool haveCloudsAWay = cloudPosA != cloudPosB;
        put(topScreenDynamic, lerpPosA, lerpPosB, Lerp(centerY, scrollDownBotPos, climbed));
        put(clouds, haveCloudsAWay ? cloudPosB : lerpPosA, haveCloudsAWay ? cloudPosA : lerpPosB,
            Lerp(scrollDownTopPos, centerY, climbed));
        if (topScreenBG) PlaceStillPicture(climbed);
    }

    void PlaceStillPicture(float climbed) {  // 0: on the ground, 1: in the sky
        bool isParked = !inAir && !isTransitioning;
        topScreenBG->SetSprite(isParked ? landSpr : skySpr);
        topScreenBG->gameObject->SetActive(true);
        SetShown(topScreenDynamic, !isParked);
        PlaceAt(topScreenBG, OnlyY(isParked ? centerY : Lerp(scrollDownTopPos, centerY, climbed)));
    }

    float height = 0;  // 0: on the ground, 1: leaves it, 2: in the sky
    float groundPasses = 0;
    OwnSound engine;
    RoutineHandle telling;
};
DESCRIBE(KTCAirportControlRoomPlaneManager, otherPlanes, clouds, topScreenDynamic, lerpPosA, lerpPosB, cloudPosA,
         cloudPosB, topScreenBG, landSpr, skySpr, landLoopSpr, landLight, flyLight, airplane, miniplane, airplaneSpr,
         miniplaneSpr, currentSticker, landingPos1, flyPos1, landingPos2, flyPos2, animationTime, animationTime2,
         staysInView, centerY, scrollDownBotPos, scrollDownTopPos, sound, isTransitioning, inAir)
    .NotSaved()
    .Ignores({"skyLoopSpr"});
METHODS(KTCAirportControlRoomPlaneManager, TakeAction, SetSticker, RemoveSticker, SetColor);

WITHOUT_EFFECT(KTCAirportControlRoomPrinter);

void KTCAirportBgAirplane::LetTownPlaneFly() {
    if (!restrictFlight) return;
    restrictFlight = false;
    if (bigPlane) bigPlane->TakeActionWithCockpit();
}

// A button in the tower, either to take off or to land.
class KTCAirportControlRoomPlaneButton : public KTInteractive {
    COMPONENT(KTCAirportControlRoomPlaneButton, KTInteractive)
    bool isTakeOffButton = false;  // false: the button to land
    Ref<AudioClip> actionSound;

    void OnPointerDown(Vector2) override {
        auto& display = KTCAirportControlRoomPlaneManager::Instance;
        if (!display->CanStartFlight() || display->inAir == isTakeOffButton) return;
        PlaySound(actionSound);
        display->RequestFlight(isTakeOffButton);
    }
};
DESCRIBE(KTCAirportControlRoomPlaneButton, isTakeOffButton, actionSound).NotSaved();

// A lever in the tower. The aircraft before the window takes off or lands at once, even in the middle of a take-off or
// landing.
class KTCAirportControlRoomPlaneLever : public KTInteractive {
    COMPONENT(KTCAirportControlRoomPlaneLever, KTInteractive)
    bool movesCockpit = false;  // the cockpit and the cabin follow; otherwise only the picture moves

    void OnPointerDown(Vector2) override {
        Tween::PunchRotation(this, {0, 0, -50}, 0.6f);
        auto& display = KTCAirportControlRoomPlaneManager::Instance;
        movesCockpit ? display->TakeActionWithCockpit() : display->TakeAction();
    }
};
DESCRIBE(KTCAirportControlRoomPlaneLever, movesCockpit).NotSaved();

}  // namespace
