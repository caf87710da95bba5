#pragma once
#include "core/script.h"
#include "engine/animate/ease.h"

// The blows of a hammer that a finger has brought to a game. The hammer stays at its place and swings about its grip.
// At the end the finger has it back, also when the routine was stopped. If the finger has let go meanwhile, the hammer
// falls. Use it as a variable of the game's routine:
//
//     Routine YHit(Ref<KTDraggableObject> hammer) {
//         StrikingHammer strike(hammer, pad->WorldPosition(), pad->WorldPosition() + Vector2(0.9f, 0.3f));
//         co_await strike.Swing(-50, 0.2f);
//         co_await strike.Swing(20, 0.1f);
//         HandleStruck();
//     }
//
// The game stops the routine in BeforeSave, so that no hammer is saved in the middle of a blow.
class StrikingHammer {
  public:
    StrikingHammer(Ref<KTDraggableObject> hammer, Vector2 position, Vector2 grip);
    ~StrikingHammer();
    StrikingHammer(const StrikingHammer&) = delete;
    StrikingHammer& operator=(const StrikingHammer&) = delete;

    // Turns its pictures to this angle, from that of the last swing: a hammer never jumps.
    Routine Swing(float degrees, float seconds, Ease ease = Ease::Linear);

  private:
    Ref<KTDraggableObject> hammer;
    Vector2 grip, restPlace;
    float restAngle = 0;
    bool isLetGo = false;
};
