#pragma once
#include "behaviours/generic/work.h"

// How a called car gets where it is wanted, with whoever sits in it: a work of the script that calls it, and over at
// the latest when the town is saved. A member of that script:
//
//     CalledCar drive;
//     drive.Go(this, car, away, entrance, 2, &Self::HandleArrived);  // along x, in two seconds
//     drive.lock.Close(button);                                     // until it is there
class CalledCar : public Work {
  public:
    template <class C, class B>
    void Go(C* caller, KTBehaviour* car, float from, float to, float seconds, void (B::*arrived)()) {
        Go(caller, car, from, to, seconds, [caller, arrived] { (caller->*arrived)(); });
    }
    void Go(KTBehaviour* caller, KTBehaviour* car, float from, float to, float seconds, std::function<void()> arrived);
};

// The base of taxis and the like: seats, wheels that turn, and an exhaust.
class PassengerCar : public KTBehaviour {
    COMPONENT(PassengerCar, KTBehaviour)
    std::vector<Ref<KTSocket>> frontSeat, backSeat;  // the very first is the driver's
    std::vector<Ref<SpriteRenderer>> wheels;
    Effect smokePart;  // of the exhaust

    void StartCar();
    void StopCar();
    void ResetParticle() { Smoke(30); }
    virtual void CloseDoor() = 0;

  protected:
    PassengerCar() = default;

  private:
    void Smoke(float rate);
    Routine YTurnWheels();
    RoutineHandle turning;
};

// The base of what calls such a car, and sends it off with all who have got in. A lamp blinks while there is none.
// Derive from it, name the car in a field of its own class, and describe that together with the fields below.
class CarCall : public KTBehaviour {
    COMPONENT(CarCall, KTBehaviour)
    Ref<SpriteRenderer> lightSprite;
    Ref<Sprite> sprite1, sprite2;  // the lamp; the first one while a car waits
    Ref<AudioClip> arriveSound, departSound;
    float delay = 1;  // seconds of each
    Ref<KTClickableObject> button;
    float startoffset = 0, stopoffset = 0, startoffset2 = 0;  // x: out of sight, here, and where it drives off to
    float speed = 0;                                          // of the way, a second
    RComponent rbellboy;                                      // the driver

    void WhenLoaded() override;

  protected:
    CarCall() = default;
    virtual Ref<PassengerCar> Car() const = 0;
    virtual void HandleSentOff() {}

  private:
    void HandleClick();
    void HandleThere();
    void PlaceCar(float offset) { Car()->SetWorldPositionX(WorldPosition().x + offset); }
    void SeatDriver();
    Routine YBlink();
    CalledCar drive;
    RoutineHandle blinking;
    bool carcalled = false;  // it is here, or coming
};
