#include "behaviours/toolkit/free_place.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"
#include "core/game/audio_controller.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// The fuel truck and the conveyor car. Only one of them is at the parked aircraft at a time.
namespace {

// The fuel truck. A lever moves its hose out and in. The hose fills the aircraft's tank, and the truck's gauge goes
// down.
class KTCAirportFuelTruck : public KTBehaviour {
    COMPONENT(KTCAirportFuelTruck, KTBehaviour)
    Ref<KTClickableObject> lever;
    Ref<Animator> animator;  // the triggers "Play" and "PlayReversed" move the hose out and in
    Ref<SpriteRenderer> fuelGaugeBig;
    List<Ref<Sprite>> fuelGaugeSprites;    // full, less, empty
    List<Ref<GameObject>> fuelGaugeSmall;  // its bars, one for each second of pumping
    Ref<BoxCollider2D> coll;               // can't be touched while the hose moves, as the lever
    Ref<AudioClip> depleteFuelSound, hoseGoOutSound, emptyDingSound, fuelPumpingSound;

    void Start() override {
        hose = LoopSound(hoseGoOutSound);
        pumping = LoopSound(fuelPumpingSound);
        if (lever) Listen(lever->OnPointerDown, &Self::PulledLever);
    }

    void PulledLever() { SetHoseOut(!isHoseOut); }
    bool HoseGoIn() {  // returns whether the hose was out
        bool wasOut = isHoseOut;
        if (wasOut) SetHoseOut(false);
        return wasOut;
    }

    void ResetGauge() {
        hasPumped = false;
        ShowFuel(0);
    }

  private:
    void SetHoseOut(bool out) {
        StopAllRoutines();
        pumping.Stop();
        isHoseOut = out;
        StartRoutine(MoveHose(out));
    }

    Routine MoveHose(bool out) {
        hoseLock.Open();
        hoseLock.Close(lever);
        hoseLock.Close(Ref<Collider2D>(coll));
        if (lever) Tween::PunchRotation(lever, {0, 0, 30}, 0.5f);
        if (animator) {
            animator->SetTrigger(out ? "Play" : "PlayReversed");
            animator->ResetTrigger(out ? "PlayReversed" : "Play");
        }
        hose.Play();
        co_await Seconds(1.5f);
        hose.Stop();
        hoseLock.Open();
        if (coll) coll->SetEnabled(true);
        if (!out || hasPumped) co_return;
        hasPumped = true;
        pumping.Play();
        while (emptyBars < fuelGaugeSmall.size()) {
            co_await Seconds(1);
            PlaySoundHere(depleteFuelSound);
            ShowFuel(emptyBars + 1);
            if (emptyBars == fuelGaugeSmall.size()) PlaySoundHere(emptyDingSound);
        }
        pumping.Stop();
    }

    void ShowFuel(size_t gone) {
        emptyBars = gone;
        for (size_t i = 0; i < fuelGaugeSmall.size(); ++i)
            if (fuelGaugeSmall[i]) fuelGaugeSmall[i]->SetActive(i >= emptyBars);
        enum { Full, Less, Empty } level = Full;
        if (emptyBars >= 2) level = emptyBars < fuelGaugeSmall.size() ? Less : Empty;
        if (fuelGaugeBig) fuelGaugeBig->SetSprite(fuelGaugeSprites.at(level));
    }

    size_t emptyBars = 0;  // of the small gauge
    bool isHoseOut = false;
    bool hasPumped = false;  // the truck pumps only once in each visit
    OwnSound hose, pumping;
    TouchLock hoseLock;  // closed while the hose moves
};
DESCRIBE(KTCAirportFuelTruck, lever, animator, fuelGaugeBig, fuelGaugeSprites, fuelGaugeSmall, coll, depleteFuelSound,
         hoseGoOutSound, emptyDingSound, fuelPumpingSound)
    .NotSaved();
METHODS(KTCAirportFuelTruck, PulledLever, ResetGauge, HoseGoIn);

// The conveyor car. Its belt carries luggage up into the aircraft, or down out of the aircraft.
class KTCAirportConveyorCar : public KTBehaviour {
    COMPONENT(KTCAirportConveyorCar, KTBehaviour)
    Vector3 spawnHere;               // on the belt, where luggage comes out of the aircraft
    Vector3 rotation;                // degrees, of the luggage on the belt
    Vector3 goLeft, goRight;         // the belt's way in four frames: up, and down; along the axes of the luggage
    float minPosY = 0, maxPosY = 0;  // heights of the belt's ends
    Ref<GameObject> arrowLightR, arrowLightL;
    Ref<KTClickableObject> arrowR, arrowL;
    Ref<KTSocket> socket;    // the belt
    RComponent rpoolSocket;  // the luggage room of the aircraft
    Ref<AudioClip> movingBaggagesSound;

    void Start() override {
        rumble = LoopSound(movingBaggagesSound);
        if (arrowR) Listen(arrowR->OnPointerDown, &Self::PressedRight);
        if (arrowL) Listen(arrowL->OnPointerDown, &Self::PressedLeft);
        if (socket) Listen(socket->OnReceivedObject, &Self::SocketReceive);
        RunBelt(0);
    }

    void StopBelt() { RunBelt(0); }
    void WhenPaused() override {
        for (auto& luggage : OnBelt()) ReturnLuggageInPool(luggage);
    }

    void Update() override {
        if (direction == 0) return;
        Vector2 step = WayOf(direction < 0 ? goLeft : goRight) / 4;
        for (auto& luggage : OnBelt()) {
            luggage->SetLocalPosition(luggage->LocalPosition() + step);
            float height = luggage->LocalPosition().y;
            if (direction < 0 && height > maxPosY) ReturnLuggageInPool(luggage);
            if (direction > 0 && height < minPosY) DropFromBelt(luggage);
        }
        if (direction > 0 && Time::IsPast(nextSpawn)) SpawnLuggage();
    }

  private:
    List<Ref<KTDraggableObject>> OnBelt() const {
        return socket ? socket->DraggablesList() : List<Ref<KTDraggableObject>>();
    }
    Vector2 WayOf(Vector3 way) const { return Quaternion::FromEuler(rotation) * way; }
    void PressedRight() { RunBelt(direction > 0 ? 0 : 1); }
    void PressedLeft() { RunBelt(direction < 0 ? 0 : -1); }
    void RunBelt(int newDirection) {
        direction = newDirection;
        ShowOnly({arrowLightL, nullptr, arrowLightR}, direction + 1);
        rumble.PlayOrStop(direction != 0);
        nextSpawn = Time::Now() + Random::Range(0.5f, 1.5f);
    }

    void SocketReceive(KTDraggableObject* luggage) {
        float x = luggage->LocalPosition().x;
        Vector2 down = WayOf(goRight);
        if (std::abs(down.x) > 0.001f)  // otherwise the belt goes straight down
            luggage->SetLocalPositionY(spawnHere.y + (x - spawnHere.x) * down.y / down.x);  // onto the belt
        luggage->transform->SetLocalEuler(rotation);
    }

    void ReturnLuggageInPool(Ref<KTDraggableObject> luggage) {
        auto hold = rpoolSocket.GetTarget<KTSocket>();
        socket->Remove(luggage);
        if (!hold || !hold->Receive(luggage)) luggage->BeginDrop();
    }

    void DropFromBelt(const Ref<KTDraggableObject>& luggage) {
        constexpr int kPlaces = 2;  // a third place would be in front of the buttons
        socket->Remove(luggage);
        luggage->SetWorldPosition(FreePlace(luggage.get(), luggage->WorldPosition(), 1.3f, kPlaces));
        luggage->BeginDrop();
    }

    void SpawnLuggage() {
        nextSpawn = Time::Now() + Random::Range(0.5f, 1.5f);
        auto hold = rpoolSocket.GetTarget<KTSocket>();
        auto luggage = hold ? hold->FirstPresent() : nullptr;
        if (!luggage || !socket || !socket->CanRecieve(luggage.get())) return;  // luggage waits while the belt is full
        hold->Remove(luggage);
        socket->Receive(luggage, KTSocket::Entrance::WithoutGliding);
        luggage->SetLocalPosition(spawnHere);
    }

    int direction = 0;  // -1: left, up; 1: right, down
    double nextSpawn = 0;
    OwnSound rumble;
};
DESCRIBE(KTCAirportConveyorCar, spawnHere, rotation, goLeft, goRight, minPosY, maxPosY, arrowLightR, arrowLightL,
         arrowR, arrowL, socket, rpoolSocket, movingBaggagesSound)
    .NotSaved()
    .Ignores({"holdingL", "holdingR"});

// The screen that chooses one of the two vehicles, and sends it to the aircraft or away again. The other vehicle leaves
// first. In the view from the tower the vehicles have no scripts, and the aircraft has no luggage room.
class KTCAirportCarChanger : public KTBehaviour {
    COMPONENT(KTCAirportCarChanger, KTBehaviour)
    // The conveyor car and the fuel truck. One of them may be missing. The first two children of each are wheels.
    RGameObject rCar1, rCar2;
    RGameObject rCar1Dynamic, rCar2Dynamic;  // another object that travels with each of them; may be missing
    Ref<GameObject> carScreen1, carScreen2;  // pictures of them
    Ref<KTClickableObject> greenButton, leftArrow, rightArrow;
    Vector3 carGoToHere, carGoToThere;  // at the aircraft, and away; relative to the parent
    RGameObject rAirplaneInside;        // seen while the conveyor car is at the aircraft
    RComponent rFuelTruckScript, rConveyorCarScript;
    Vector3 rotateVector;        // whole turns of a wheel
    Ref<Transform> audioTarget;  // the engine is heard from there: it travels, too; this object, unless set
    Ref<AudioClip> conveyorCarConnectToPlaneSound, carLoopSound, carStopSound;

    void Start() override {
        engine = LoopSound(carLoopSound);
        if (audioTarget && engine) engine.Controller()->transform->SetParent(audioTarget, KeepPlace::InParent);
        if (greenButton) Listen(greenButton->OnPointerDown, &Self::ClickedGreenButton);
        for (auto& arrow : {leftArrow, rightArrow})
            if (arrow) Listen(arrow->OnPointerDown, &Self::ChangeCar);
        ShowChoice();
    }

    void WhenLoaded() override {  // a vehicle that was saved at the aircraft is there; others wait where they stand
        if (driving) return;
        for (Car car : {Conveyor, Fuel})
            if (auto other = DynamicOf(car); other && VehicleOf(car)) other->SetPosition(VehicleOf(car)->Position());
        if (currentCarIndex) return;
        for (Car car : {Conveyor, Fuel}) {
            constexpr float kNear = 0.5f;
            auto vehicle = VehicleOf(car);
            if (vehicle && Distance(Vector2(vehicle->LocalPosition()), Vector2(carGoToHere)) < kNear)
                currentCarIndex = car;
        }
        SetShown(rAirplaneInside, currentCarIndex == Conveyor);
    }

    void BeforeSave() override {  // what was sent for has come
        if (!driving) return;
        for (Car car : {Conveyor, Fuel}) PlaceAt(VehicleOf(car), car == nextCar ? carGoToHere : carGoToThere);
    }

    void OnEnable() override { MakeTouchable(greenButton); }

    void OnDisable() override {  // the tower shows another screen now: the car gets there by itself
        driving.Stop();
        engine.Stop();
        lock.Open();
    }

  private:
    static constexpr float kDrive = 3, kHatchOpens = 2.3f, kHatchShuts = 2.1f;  // seconds
    enum Car { None, Conveyor, Fuel };

    Ref<Transform> VehicleOf(Car car) const { return GetFrom<Transform>((car == Conveyor ? rCar1 : rCar2).Target()); }
    Ref<Transform> DynamicOf(Car car) const {
        return GetFrom<Transform>((car == Conveyor ? rCar1Dynamic : rCar2Dynamic).Target());
    }

    void ChangeCar() {
        currentScreenIndex = currentScreenIndex == Conveyor ? Fuel : Conveyor;
        ShowChoice();
    }

    void ShowChoice() { ShowOnly({carScreen1, carScreen2}, currentScreenIndex == Fuel); }

    void ClickedGreenButton() {
        if (!driving) driving = StartRoutine(ExchangeCar());
    }

    Routine ExchangeCar() {
        lock.Open();
        lock.Close(greenButton);
        nextCar = currentScreenIndex == currentCarIndex ? None : currentScreenIndex;
        if (currentCarIndex) co_await SendCarAway();
        if (nextCar) co_await BringCar(nextCar);
        lock.Open();
    }

    Routine SendCarAway() {
        if (currentCarIndex == Conveyor) {
            if (auto belt = rConveyorCarScript.GetTarget<KTCAirportConveyorCar>()) belt->StopBelt();
        } else if (auto truck = rFuelTruckScript.GetTarget<KTCAirportFuelTruck>(); truck && truck->HoseGoIn()) {
            co_await Seconds(1);
        }
        Car leaving = currentCarIndex;
        currentCarIndex = None;
        co_await DriveCar(leaving, Goal::Away);
    }

    Routine BringCar(Car car) {
        if (auto truck = rFuelTruckScript.GetTarget<KTCAirportFuelTruck>()) truck->ResetGauge();
        currentCarIndex = car;
        co_await DriveCar(car, Goal::Aircraft);
        PlaySoundHere(carStopSound);
    }

    enum class Goal { Aircraft, Away };
    Routine DriveCar(Car car, Goal goal) {
        bool comes = goal == Goal::Aircraft;
        auto vehicle = VehicleOf(car);
        if (!vehicle) co_return;
        lock.CloseAll(vehicle);  // no finger may move the hose or the belt on the way
        bool isMirrored = vehicle->LocalScale().x < 0;
        Vector3 turn = comes == isMirrored ? rotateVector : rotateVector * -1;
        for (int wheel : {0, 1}) Tween::RotateBy(vehicle->Child(wheel), turn, kDrive).Ease(Ease::InOutSine);
        if (audioTarget) {
            audioTarget->SetParent(vehicle, KeepPlace::InParent);
            audioTarget->SetLocalPosition({-2 * vehicle->LocalScale().x, 0, 0});
        }
        engine.Play();
        if (car == Conveyor) After(comes ? kHatchOpens : kHatchShuts, &Self::MoveHatch);
        Vector2 place = comes ? carGoToHere : carGoToThere;
        auto ease = comes ? Ease::OutSine : Ease::InSine;
        if (auto other = DynamicOf(car)) {
            auto around = vehicle->Parent();
            Tween::MoveTo(other, Vector2(around ? around->TransformPoint(place) : Vector3(place)), kDrive).Ease(ease);
        }
        co_await Tween::MoveTo(vehicle, place, kDrive).Local().Ease(ease);
        engine.Stop();
    }

    void MoveHatch() {
        SetShown(rAirplaneInside, currentCarIndex == Conveyor);
        PlaySoundHere(conveyorCarConnectToPlaneSound);
    }

    Car currentScreenIndex = Conveyor, currentCarIndex = None;  // the chosen one; the one at the aircraft
    Car nextCar = None;                                         // the one that comes, also while the other still leaves
    OwnSound engine;
    TouchLock lock;
    RoutineHandle driving;
};
DESCRIBE(KTCAirportCarChanger, rCar1, rCar1Dynamic, rCar2, rCar2Dynamic, carScreen1, carScreen2, greenButton, leftArrow,
         rightArrow, carGoToHere, carGoToThere, rAirplaneInside, rFuelTruckScript, rConveyorCarScript, rotateVector,
         audioTarget, conveyorCarConnectToPlaneSound, carLoopSound, carStopSound)
    .NotSaved();

}  // namespace
