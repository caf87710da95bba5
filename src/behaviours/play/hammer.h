#pragma once
#include "core/script.h"

// A hammer that a finger has brought to a game, while it strikes there by itself: it stays at its place, swings about
// its grip, and is given back to the finger at the end, however that comes. Let go meanwhile, it falls then. A variable
// of the game's routine:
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
    StrikingHammer(Ref<KTDraggableObject> hammer, Vector2 place, Vector2 grip);
    ~StrikingHammer();
    StrikingHammer(const StrikingHammer&) = delete;
    StrikingHammer& operator=(const StrikingHammer&) = delete;

    Routine Swing(float degrees, float seconds);  // to that angle of its pictures

  private:
    Ref<KTDraggableObject> hammer;
    Vector2 grip, restPlace;
    float restAngle = 0;
    bool isLetGo = false;
};
