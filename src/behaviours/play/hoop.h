#pragma once
#include "core/script.h"

// The base of basketball hoops. A thrown ball rises in an arc, spins, takes the size that it has at the hoop, and comes
// down in the net, on the rim or beside it. A subclass names the net, throws the balls, and says what happens to them:
//
//     void Start() override { flight = {.height = 2, .seconds = 0.8f}; }
//     Collider2D* Region() const override { return net.get(); }      // the net may move
//     void HandleFlick(KTBehaviour* ball, Vector2 flick) { Throw(ball, Aim(ball, flick)); }
//     void HandleLanded(KTBehaviour* ball, bool isIn) override { … }
//
// In a saved town, no ball is in the air: all have landed.
class Hoop : public KTBehaviour {
    COMPONENT(Hoop, KTBehaviour)
    void BeforeSave() override;

  protected:
    struct Flight {
        float height = 1;  // units from the higher end up to the top of the arc
        float seconds = 1;
        Vector2 size{1, 1};  // scale of the ball at the hoop
        float spin = 0;      // degrees a second
    };
    Flight flight;

    Hoop() = default;
    virtual Collider2D* Region() const = 0;
    virtual void HandleLanded(KTBehaviour* ball, bool isIn) = 0;

    void Throw(KTBehaviour* ball, Vector2 landing);
    bool IsFlying(const KTBehaviour* ball) const;
    // Where a ball lands after the flick of a finger. A flick roughly towards the net hits it.
    Vector2 Aim(const KTBehaviour* ball, Vector2 flick) const;
    static Vector2 Bottom(const KTBehaviour* ball);  // the lowest point decides whether a ball is in the net

  private:
    struct Thrown {
        Ref<KTBehaviour> ball;
        Vector2 landing;
    };
    Routine Fly(Ref<KTBehaviour> ball, Vector2 landing);
    void Land(Ref<KTBehaviour> ball);
    List<Thrown> inAir;
};
