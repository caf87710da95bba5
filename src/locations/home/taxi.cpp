#include "behaviours/characters/character.h"
#include "behaviours/generic/effect.h"
#include "behaviours/generic/frame_animation.h"
#include "engine/scene/scene.h"

namespace {

// A taxi with its seats, its door and its turning wheels.
class KTCHomeTaxiCar : public KTBehaviour {
    COMPONENT(KTCHomeTaxiCar, KTBehaviour)
    std::vector<Ref<KTSocket>> frontSeat, backSeat;
    Ref<KTEClickObjectAnimation> door;
    std::vector<Ref<SpriteRenderer>> wheels;
    Effect smokePart;  // of the exhaust
    bool isRunning = false;

    void StartCar() {
        isRunning = true;
        Smoke(80);
        StartRoutine(YTurnWheels());
    }
    void StopCar() {
        isRunning = false;
        StopAllRoutines();
    }
    void ResetParticle() { Smoke(30); }
    void CloseDoor() {
        if (door && door->index > 0) door->PlayAnimation(false);
    }

  private:
    void Smoke(float rate) {
        if (auto* smoke = smokePart.System()) smoke->rate = rate;
    }
    Routine YTurnWheels() {
        std::erase(wheels, nullptr);
        for (size_t i = 0; isRunning && !wheels.empty(); ++i) {
            auto& wheel = wheels[i % wheels.size()];
            wheel->transform->SetLocalEuler({0, 0, wheel->transform->LocalEuler().z + 30});
            co_await NextFrame();
        }
    }
};
DESCRIBE(KTCHomeTaxiCar, frontSeat, backSeat, door, wheels, smokePart, isRunning)
.NotSaved();

// Calls the taxi, and sends it off with all who have got in. Its lamp blinks while there is none.
class KTCHomeTaxiCall : public KTBehaviour {
    COMPONENT(KTCHomeTaxiCall, KTBehaviour)
    Ref<SpriteRenderer> lightSprite;
    Ref<Sprite> sprite1, sprite2;  // the lamp; the first one while a taxi waits
    Ref<AudioClip> arriveSound, departSound;
    float delay = 1;  // seconds of each
    Ref<KTClickableObject> button;
    float startoffset = 0, stopoffset = 0, startoffset2 = 0;  // x: out of sight, here, and where it drives off to
    float speed = 0;                                          // of the way, a second
    Ref<KTCHomeTaxiCar> car;
    RComponent rbellboy;  // the driver
    float mapDelay = 1;   // seconds until the ride is seen

    void Start() override {
        Listen(button->OnPointerUp, &Self::HandleClick);
        button->EventCollider()->SetEnabled(true);
        PlaceCar(startoffset);
        StartRoutine(YBlink());
    }
    void CallTaxi(bool onlyCall) {
        if (onlyCall && carcalled) return;
        carcalled = !carcalled;
        if (auto sound = carcalled ? arriveSound : departSound; sound && car) car->PlaySoundHere(sound);
        if (!carcalled) {
            car->CloseDoor();
            StartRoutine(YBlink());
            After(mapDelay, &Self::Leave);
        }
        button->EventCollider()->SetEnabled(false);
        SeatDriver();
        StartRoutine(YDrive());
    }

  private:
    void HandleClick() { CallTaxi(false); }
    void PlaceCar(float offset) { car->SetWorldPositionX(WorldPosition().x + offset); }
    void SeatDriver() {
        auto seat = car->frontSeat.empty() ? nullptr : car->frontSeat.front();
        auto driver = rbellboy.GetTarget<KTDraggableObject>();
        if (!seat || !driver || seat->Count() || !driver->ContainsSocketTag(seat->socketTag)) return;
        auto person = driver->Get<Figure>();
        if (driver->IsMoving() || (person && person->IsInMenu())) return;  // a finger has him, or he is out
        if (auto elsewhere = driver->CurrentSocketParent()) elsewhere->Remove(driver);
        seat->Receive(driver);
    }
    Routine YBlink() {
        while (!carcalled) {
            lightSprite->SetSprite(sprite1);
            co_await Seconds(delay);
            if (carcalled) co_return;
            lightSprite->SetSprite(sprite2);
            co_await Seconds(delay);
        }
    }
    Routine YDrive() {
        bool comes = carcalled;
        comes ? car->ResetParticle() : car->StartCar();
        float from = comes ? startoffset : stopoffset, to = comes ? stopoffset : startoffset2;
        float hurry = !comes && Random::Below(2) ? 0.15f : 0;
        for (float part = 0; part < 1; co_await NextFrame()) {
            part = std::min(part + Time::Delta() * (speed + hurry), 1.f);
            PlaceCar(Lerp(from, to, part));
        }
        car->StopCar();
        comes ? lightSprite->SetSprite(sprite1) : PlaceCar(startoffset);
        button->EventCollider()->SetEnabled(true);
    }
    void Leave() {
        KTSharing::Instance()->Save(this);
        Scene::Load(kRide);
    }
    static constexpr int kRide = 2;  // in the list of scenes
    bool carcalled = false;          // it is here, or coming
};
DESCRIBE(KTCHomeTaxiCall, lightSprite, sprite1, sprite2, arriveSound, departSound, delay, button, startoffset,
         stopoffset, startoffset2, speed, car, rbellboy, mapDelay)
.NotSaved();

// The button with which it is called has two looks.
class KTCHomeTaxiButton : public KTInteractive {
    COMPONENT(KTCHomeTaxiButton, KTInteractive)
    Ref<SpriteRenderer> button;
    Ref<Sprite> onButton, offButton;
    bool isOn = false;

    void OnPointerDown(Object*, Vector2) override {
        isOn = !isOn;
        button->SetSprite(isOn ? onButton : offButton);
    }
};
DESCRIBE(KTCHomeTaxiButton, button, onButton, offButton, isOn)
.NotSaved();

// What is seen while they ride. Then they are in town again.
class TaxiRide : public KTBehaviour {
    COMPONENT(TaxiRide, KTBehaviour)
    float seconds = 4;

    void Start() override {
        After(seconds, [] { Scene::Load("Town"); });
    }
};
DESCRIBE(TaxiRide, seconds)
.NotSaved();

}  // namespace
