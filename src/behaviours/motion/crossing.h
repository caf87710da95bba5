#pragma once
#include "behaviours/toolkit/while_shown.h"

// The base of fish and planes that cross their piece of sea or sky again and again, and may rest between two crossings.
// Their pictures look to the left. They stand still while their room isn't shown.
class Crossing : public WhileShown {
    COMPONENT(Crossing, WhileShown)

    bool left = true;  // the side from which it comes next
    float speed = 0;   // units a second

  protected:
    Crossing() = default;
    void Follow(bool isShown) override;
    virtual Vector2 EndPosition(bool left) = 0;    // a crossing keeps the height of the end where it begins
    virtual float PauseTime() const { return 0; }  // seconds between two crossings
    virtual void SetMoving(bool /*moves*/) {}      // called when it sets off, and when it begins to rest
    void HurryFor(float distance) { hurryDistance = distance; }  // goes so many units at double speed; ends a rest, too

  private:
    Routine Play() override;
    float hurryDistance = 0;  // units left at double speed
};
