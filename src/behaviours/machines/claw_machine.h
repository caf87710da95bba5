#pragma once
#include "core/script.h"

// The base of claw machines. A carriage runs along a rail, and a head with two hooks hangs from it on a rod. The claw
// carries its prize to the tray. The prize arrives there also when the town is saved on the way. A subclass chooses the
// prize, and says what happens to it in the end:
//
//     void HandleButton() { Fetch(NearestTo(claw.body->Position().x)); }       // null: the claw comes up empty
//     void HandleStick(float distance) { Steer(distance, leftEnd, rightEnd); }  // if a child steers the carriage
//     void Deliver(KTBehaviour* prize) override { … }                          // the claw opens over the tray
//     void HandleStep(Step step) override { PlaySoundHere(SoundOf(step)); }
//
// The template "machines/Claw" has all the parts.
class ClawMachine : public KTBehaviour {
    COMPONENT(ClawMachine, KTBehaviour)

    // Places are local: seen from the part's parent.
    struct Claw {
        RECORD(Claw)
        Ref<Transform> body;  // the carriage
        Vector2 bodyDefaultPosition;
        Ref<Transform> head;  // below the carriage
        float headDefaultY = 0;
        Ref<Transform> leftHook, rightHook;
        float hookDefaultRotation = 0, hookBiteRotation = 0;  // degrees of the left hook; the right one mirrors them
        Ref<Transform> rod;                                   // below the carriage; stretches down to the head
        Vector3 rodDefaultScale{1, 1, 1};                     // at rest; if y is 1, the rod's picture is a unit long
        float scaleMultiplier = 0;                            // makes such a rod longer by this part of its length
        Vector2 dropBallPosition;                             // of the carriage, over the tray
    };
    // Seconds of waiting before each step, in the order of the steps. The last ones pass before HandleReady.
    struct Delays {
        RECORD(Delays)
        float bodyToBall = 0.5f, headToBall = 1, catchBall = 0.5f, headToBody = 1, bodyToGate = 1, throwBall = 0.5f,
              bodyToDefault = 1, finish = 1;
    };
    enum class Step { Aim, Down, Bite, Up, Carry, Open, Home };

    Claw claw;  // a subclass lists claw and delays in its DESCRIBE
    Delays delays;
    bool gripsTop = true;  // the head goes onto the top of a prize, and not to its place

    void Awake() override { PutAtRest(); }
    void BeforeSave() override;

  protected:
    ClawMachine() = default;
    bool Fetch(KTBehaviour* prize);  // null: the claw comes up empty; false while it is busy
    bool IsBusy() const { return bool(fetching); }
    // Moves the carriage to the right, between two x of the world. Does nothing while the claw is busy.
    void Steer(float distance, float leftEnd, float rightEnd);
    virtual void Deliver(KTBehaviour* prize) = 0;
    virtual void HandleStep(Step /*step*/) {}
    virtual void HandleReady() {}  // called when the next turn can begin

  private:
    Vector2 GripPoint(const KTBehaviour* prize) const;
    Routine YFetch(Ref<KTBehaviour> prize);
    void SlideBody(Vector2 position, float seconds);
    void MoveHead(float height);
    void TurnHooks(float from, float to);
    void SetHead(float height);
    void SetHooks(float degrees);
    void PutAtRest();

    RoutineHandle fetching;
    Ref<KTBehaviour> caughtPrize;  // from Fetch until the claw lets it go
};
