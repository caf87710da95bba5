#pragma once
#include "core/script.h"

// The base of basketball hoops. A thrown ball rises in an arc, spins, takes the size that it has at the hoop, and comes
// down in the net, on the rim or beside. To derive, name the net, throw the balls, and say what becomes of them:
//
//     void Start() override { flight = {.height = 2, .seconds = 0.8f}; }
//     Collider2D* Region() const override { return net.get(); }      // it may move
//     void HandleFlick(KTBehaviour* ball, Vector2 flick) { Throw(ball, Aim(ball, flick)); }
//     void HandleLanded(KTBehaviour* ball, bool isIn) override { … }
//
// A ball that is in the air when the town is saved has landed before.
class Hoop : public KTBehaviour {
    COMPONENT(Hoop, KTBehaviour)
    void BeforeSave() override;

  protected:
    struct Flight {
        float height = 1;  // of its top, above the higher end
        float seconds = 1;
        Vector2 size{1, 1};  // at the hoop
        float spin = 0;      // degrees a second
    };
    Flight flight;

    Hoop() = default;
    virtual Collider2D* Region() const = 0;
    virtual void HandleLanded(KTBehaviour* ball, bool isIn) = 0;

    void Throw(KTBehaviour* ball, Vector2 landing);
    bool IsFlying(const KTBehaviour* ball) const;
    // Where a ball comes down that a finger flicked so far. Who aims roughly at the net, hits it.
    Vector2 Aim(const KTBehaviour* ball, Vector2 flick) const;
    static Vector2 Bottom(const KTBehaviour* ball);  // the lowest point, by which it is in the net or not

  private:
    struct Thrown {
        Ref<KTBehaviour> ball;
        Vector2 landing;
        RoutineHandle flying;
    };
    Routine YFly(Ref<KTBehaviour> ball, Vector2 landing);
    void Land(Ref<KTBehaviour> ball);
    std::vector<Thrown> inAir;
};
