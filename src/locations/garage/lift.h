#pragma once
#include "behaviours/animation/frame_animation.h"
#include "locations/garage/car.h"

// The base of lifts. A lever lifts the car on the lift. The car can't come down before it has both its wheels again.
// Without a lever, or without a platform, nothing moves.
class CarLift : public KTBehaviour {
    COMPONENT(CarLift, KTBehaviour)

    float way = 0.7f;      // of the platform, in units; a subclass lists it in DESCRIBE
    float seconds = 0.2f;  // for this way

    void Carry(GameObject* place);  // what stands there goes up with the platform

    void Start() override;
    void WhenLoaded() override;
    void Update() override;
    void BeforeSave() override;

  protected:
    CarLift() = default;
    virtual Ref<KTEClickObjectAnimation> Lever() const = 0;
    virtual GameObject* Platform() const = 0;
    virtual KTCGarageCarTire* Car() const { return KTCGarageCarTire::FindAt(Platform()); }
    virtual void HandleMoved(bool /*up*/) {}

  private:
    bool CanMove() const { return Lever() && Platform(); }
    float Height(bool up) const { return up ? ground + way : ground; }
    void HandleUp();
    void HandleDown();
    void LowerAgain();
    void SwitchLeverOn();
    void SetPlatformUp(bool up);

    float ground = 0;  // the local y of the lowered platform
    TouchLock lock;
};
