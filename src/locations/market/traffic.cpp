#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/draw/sprite_renderer.h"

// Traffic lights, cars in the background, and a scooter.
namespace {

// A car in the background. It drives across the view, and the next time back. It never turns round on its way.
class KTCStreetCarInBackground : public KTBehaviour {
    COMPONENT(KTCStreetCarInBackground, KTBehaviour)
    float moveTime = 1;   // seconds for one way
    float leftPos = 149;  // left end of its way; the car starts at the right end

    void Start() override { rightPos = LocalPosition().x; }
    void MoveCar() {
        if (driving) return;
        transform->SetLocalScale({moveRight ? 1.f : -1.f, 1, 1});
        driving = Tween::MoveTo(this, OnlyX(moveRight ? rightPos : leftPos), moveTime).Local().Ease(Ease::Linear);
        moveRight = !moveRight;
    }

    void StopAndReset() {
        Tween::Stop(this);
        SetLocalPositionX(rightPos);
        moveRight = false;
    }

  private:
    float rightPos = 0;
    bool moveRight = false;
    Tween driving;
};
DESCRIBE(KTCStreetCarInBackground, moveTime, leftPos).NotSaved();
METHODS(KTCStreetCarInBackground, MoveCar, StopAndReset);

// Sends off one of the background cars from time to time, while a room is on the screen.
class KTCStreetStartCarInBG : public KTBehaviour {
    COMPONENT(KTCStreetStartCarInBG, KTBehaviour)
    List<Ref<KTCStreetCarInBackground>> cars;
    float waitTime = 1;  // seconds until the first car, and half of the time between two cars
    std::string roomName = "Dentist Waiting Room";

    void WhenLoaded() override {
        auto& cameras = KTCameraManager::Instance();
        Listen(cameras->onRoomChanged, &Self::HandleRoom);
        HandleRoom(cameras->CurrentRoom());
    }

  private:
    void HandleRoom(RoomInformations* room) {
        CancelAllAfter();
        if (room && room->RoomName == roomName) Every(waitTime, 2 * waitTime, &Self::StartCars);
    }

    void StartCars() {
        if (auto car = RandomOf(cars)) car->MoveCar();
    }
};
DESCRIBE(KTCStreetStartCarInBG, cars, waitTime, roomName).NotSaved();

// A traffic light. Each tap changes it: red, yellow, green, and dark again.
class KTCStreetTrafficLight : public TapCycle {
    COMPONENT(KTCStreetTrafficLight, TapCycle)
    Ref<SpriteRenderer> lightSprite;
    Color redColor, yellowColor, greenColor;
    Vector3 redPos, yellowPos, greenPos;  // only their heights are used, within the traffic light

    void Start() override {}  // until the first tap, the lamp stays as it is

  private:
    int& Current() override { return index; }
    int Count() const override { return 4; }
    void Show(int number) override {
        if (!lightSprite) return;
        lightSprite->SetEnabled(number > 0);
        if (number == 0) return;
        lightSprite->SetColor(std::array{redColor, yellowColor, greenColor}[number - 1]);
        PlaceAt(lightSprite, OnlyY(std::array{redPos, yellowPos, greenPos}[number - 1].y));
    }

    int index = 0;
};
DESCRIBE(KTCStreetTrafficLight, lightSprite, redColor, yellowColor, greenColor, redPos, yellowPos, greenPos).NotSaved();

// A sign whose light runs along an arrow.
class KTCStreetArrowLight : public SwitchedProp {
    COMPONENT(KTCStreetArrowLight, SwitchedProp)
    Ref<Transform> lightSprite;
    List<Vector3> poses;     // of the light, within the sign
    float waitTime = 0.25f;  // seconds at each place; the light stays at the last one for twice as long

    void Start() override {
        bool isSeen = lightSprite && lightSprite->gameObject->ActiveSelf();
        Super::Start();
        SetShown(lightSprite, isSeen);  // until the first tap, the light stays as it is
    }

    void Switch(bool on) override {
        Super::Switch(on);
        CancelAllAfter();
        if (!lightSprite) return;
        lightSprite->gameObject->SetActive(on);
        if (on) Every(0, waitTime, &Self::BlinkLight);
    }

  private:
    void BlinkLight() {
        index = Wrap(index + 1, poses.size() + 1);
        if (index < int(poses.size())) lightSprite->SetLocalPosition(poses[index]);
    }

    int index = -1;
};
DESCRIBE(KTCStreetArrowLight, lightSprite, poses, waitTime).NotSaved();

// A scooter. When somebody sits on it, a tap sends it off. It leaves the street on the left, and comes back to its
// place from the right. There its engine runs until the next tap. The wheels stop where it stops.
class KTCStreetScooter : public KTInteractive {
    COMPONENT(KTCStreetScooter, KTInteractive)
    Ref<KTSocket> socket;
    Ref<SpriteRenderer> headLight;
    List<Ref<GameObject>> wheels;
    float leftPos = -13.5f, rightPos = 13.5f;  // outside of the view
    float speed = 6;                           // units a second
    float returnHeight = 0.67f;                // where it comes back
    float rotateByAmount = 6;                  // turns of a wheel on each half of the way
    Ref<AudioClip> startSound, movindSound;

    void Start() override {
        acMove = LoopSound(movindSound);
        SetLight(false);
        home = LocalPosition();
        if (socket) Listen(socket->OnRemovedObject, &Self::StopMoving);
    }

    void OnPointerDown(Vector2) override {
        bool starts = !isOn && socket && socket->Count();
        StopMoving();
        SetLight(starts);
        if (starts) riding = StartRoutine(Ride());
    }

    void StopMoving() {
        riding.Stop();
        acMove.Stop();
        isOn = false;
        Tween::Stop(this);
        for (auto& wheel : wheels) Tween::Stop(wheel);
        ReleaseRider();
    }

    void OnRoomShownOrHidden(bool shown) override {
        if (!shown) GoHome();
    }

    void BeforeSave() override { GoHome(); }

  private:
    Routine Ride() {
        rider = socket->Within<KTECharacterController>();
        if (rider && !rider->addToMenu) rider = nullptr;
        if (rider) rider->addToMenu = false;  // the scooter brings the rider back
        isOn = true;
        PlaySoundHere(startSound);
        Tween::ShakeRotation(this, {0, 0, 2});
        co_await Seconds(1);
        acMove.Play();
        TurnWheels(Ease::InSine);
        co_await Tween::MoveTo(this, OnlyX(leftPos)).Local().Speed(speed).Ease(Ease::InSine);
        SetLocalPosition({rightPos, returnHeight});
        TurnWheels(Ease::OutSine);
        co_await Tween::MoveTo(this, OnlyX(home->x)).Local().Speed(speed).Ease(Ease::OutSine);
        ReleaseRider();
    }

    void SetLight(bool on) {
        if (headLight) headLight->SetEnabled(on);
    }

    void ReleaseRider() {
        if (rider) rider->addToMenu = true;
        rider = nullptr;
    }

    void TurnWheels(Ease ease) {
        float seconds = (rightPos - leftPos) / 2 / speed;
        for (auto& wheel : wheels) Tween::RotateBy(wheel, rotateByAmount, seconds).Ease(ease);
    }

    void GoHome() {
        if (!home) return;
        StopMoving();
        SetLight(false);
        SetLocalPosition(*home);
    }

    bool isOn = false;  // from the start of a ride to the next tap
    OwnSound acMove;
    RoutineHandle riding;
    Ref<KTECharacterController> rider;  // kept out of the menu strip during the ride; null: nobody
    std::optional<Vector2> home;        // where it is parked
};
DESCRIBE(KTCStreetScooter, socket, headLight, wheels, leftPos, rightPos, speed, rotateByAmount, startSound, movindSound,
         returnHeight)
    .ContentOnly({"returnHeight"});

}  // namespace
