#pragma once
#include "core/script.h"

// Crosses its piece of sea or sky without end, and may rest between two crossings. Its picture looks to the left. While
// its room isn't seen it stays where it is.
class Crossing : public KTBehaviour {
    COMPONENT(Crossing, KTBehaviour)

    bool left = true;  // the side from which it comes next
    float speed = 0;   // units a second

    void RoomShown(bool shown) override;

  protected:
    Crossing() = default;
    virtual Vector2 End(bool left) = 0;       // asked before each crossing; it keeps the height of the end it leaves
    virtual float Rest() const { return 0; }  // seconds
    virtual void Move(bool /*on*/) {}         // it sets off, or rests
    void Dart(float way) { hurry = way; }     // so far at double speed, also out of its rest

  private:
    Routine Cross();
    float hurry = 0;
};
