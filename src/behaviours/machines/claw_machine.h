#pragma once
#include "core/script.h"

// The base of claw machines. A carriage runs along a rail; from it a head with two hooks hangs on a rod. What it
// catches it carries to the tray, and there it arrives for sure, also when the town is saved on the way. To derive,
// choose what the claw goes for, and say what becomes of it:
//
//     void HandleButton() { Fetch(NearestTo(claw.body->Position().x)); }       // null: it comes up empty
//     void HandleStick(float way) { Steer(way, leftEnd, rightEnd); }           // where a child steers it
//     void Deliver(KTBehaviour* prize) override { … }                          // it is let go over the tray
//     void HandleStep(Step step) override { PlaySoundHere(SoundOf(step)); }
//
// The template "machines/Claw" has all the parts.
class ClawMachine : public KTBehaviour {
    COMPONENT(ClawMachine, KTBehaviour)

    // Each place is seen from what the part hangs on. The head's own is where it touches the top of a prize.
    struct Claw {
        RECORD(Claw)
        Ref<Transform> body;  // the carriage
        Vector2 bodyDefaultPosition;
        Ref<Transform> head;  // below the carriage
        float headDefaultY = 0;
        Ref<Transform> leftHook, rightHook;
        float hookDefaultRotation = 0, hookBiteRotation = 0;  // of the left one; the right one mirrors it
        Ref<Transform> rod;  // a unit long, below the carriage; stretches down to the head
        Vector3 rodDefaultScale{1, 1, 1};
        float scaleMultiplier = 0;  // more than that
        Vector2 dropBallPosition;   // of the carriage, over the tray
    };
    // Seconds that follow each step.
    struct Delays {
        RECORD(Delays)
        float bodyToBall = 0.5f, headToBall = 1, catchBall = 0.5f, headToBody = 1, bodyToGate = 1, throwBall = 0.5f,
              bodyToDefault = 1, finish = 1;
    };
    enum class Step { Aim, Down, Bite, Up, Carry, Open, Home };

    Claw claw;  // a subclass names both in its DESCRIBE
    Delays delays;

    void WhenLoaded() override { Rest(); }
    void BeforeSave() override;

  protected:
    ClawMachine() = default;
    bool Fetch(KTBehaviour* prize);  // false while it is busy
    bool IsBusy() const { return bool(fetching); }
    // The carriage, between two places of the world; not while it is busy.
    void Steer(float way, float left, float right);
    virtual void Deliver(KTBehaviour* prize) = 0;
    virtual void HandleStep(Step /*step*/) {}
    virtual void HandleReady() {}  // for the next turn

  private:
    Vector2 Top(const KTBehaviour* prize) const;
    Routine YFetch(Ref<KTBehaviour> prize);
    void Slide(Vector2 place, float seconds);
    void Reach(float height);
    void Turn(float from, float to);
    void SetHead(float height);
    void SetHooks(float degrees);
    void Rest();

    RoutineHandle fetching;
    Ref<KTBehaviour> caught;  // from the choice until it is let go
};
