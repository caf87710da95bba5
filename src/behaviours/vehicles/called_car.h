#pragma once
#include "behaviours/toolkit/work.h"

// The drive of a called car to its place, with all the people in it. It is a TimedWork of the script that calls the
// car, so in a saved town the car has arrived. The script has it as a member:
//
//     CarDrive drive;
//     drive.Go(this, car, away, entrance, 2, &Self::HandleArrived);  // along x, in two seconds, with a gentle stop
//     drive.lock.Close(button);                                     // until it is there
class CarDrive : public TimedWork {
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
    List<Ref<KTSocket>> frontSeat, backSeat;  // the very first is the driver's
    List<Ref<SpriteRenderer>> wheels;
    Effect smokePart;  // of the exhaust

    void StartCar();
    void StopCar();
    void ResetParticle() { Smoke(30); }
    virtual void CloseDoor() = 0;

  protected:
    PassengerCar() = default;

  private:
    void Smoke(float rate);
    Routine TurnWheels();
    RoutineHandle turning;
};

// The base of stops that call a PassengerCar, and send it off with all who have got in. A lamp blinks while no car is
// there. A subclass has a field for its car, and lists this field in DESCRIBE together with the fields below.
class PassengerCarStop : public KTBehaviour {
    COMPONENT(PassengerCarStop, KTBehaviour)
    Ref<SpriteRenderer> lightSprite;
    Ref<Sprite> sprite1, sprite2;  // the lamp; the first one while a car waits
    Ref<AudioClip> arriveSound, departSound;
    float delay = 1;  // seconds that the blinking lamp shows each picture
    Ref<KTClickableObject> button;
    float startoffset = 0, stopoffset = 0, startoffset2 = 0;  // x from here: out of sight, waiting, driven off
    float speed = 0;                                          // parts of the way a second
    RComponent rbellboy;                                      // the driver
    bool carcalled = false;                                   // the car is here, or coming; content may begin with it

    void PlayArriveSound() { PlayAtCar(arriveSound); }
    void PlayDepartSound() { PlayAtCar(departSound); }
    void WhenLoaded() override;

  protected:
    PassengerCarStop() = default;
    void CallCar(bool onlyCall);  // a car that is here already leaves, unless onlyCall is true
    virtual Ref<PassengerCar> Car() const = 0;
    virtual void HandleSentOff() {}

  private:
    void HandleClick() { CallCar(false); }
    void HandleThere();
    void PlayAtCar(const Ref<AudioClip>& sound);
    void PlaceCar(float offset) { Car()->SetWorldPositionX(WorldPosition().x + offset); }
    void SeatDriver();
    Routine Blink();
    void ShowLamp(const Ref<Sprite>& look);
    CarDrive drive;
    RoutineHandle blinking;
};
