#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/animator.h"

// Lamps.
namespace {

// Lights that flicker after a tap, and shine steadily after the next tap.
class KTCCinemaFlickerLights : public SwitchedProp {
    COMPONENT(KTCCinemaFlickerLights, SwitchedProp)
    void Switch(bool on) override {
        Super::Switch(on);
        Get<Animator>()->Play(on ? "Start" : "Default");
    }
};
DESCRIBE(KTCCinemaFlickerLights).NotSaved();

// The lights of a gate, which are its first two children.
class KTCCinemaGateLights : public SwitchedProp {
    COMPONENT(KTCCinemaGateLights, SwitchedProp)
    void Start() override {
        isOn = transform->Child(0)->gameObject->ActiveSelf();  // as the light was saved
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        for (int light : {0, 1}) transform->Child(light)->gameObject->SetActive(on);
        Get<Animator>()->Play(on ? "Gate" : "Default");
    }
};
DESCRIBE(KTCCinemaGateLights).NotSaved();

// A lamp with its switch.
class KTCCinemaLightSwitch : public SwitchedProp {
    COMPONENT(KTCCinemaLightSwitch, SwitchedProp)
    void Start() override {
        light = Within<SpriteRenderer>();
        isOn = light && light->Enabled();  // as content has drawn the light, or as it was saved
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        if (light) light->SetEnabled(on);
    }

  protected:
    void HandleTap() override {
        Super::HandleTap();
        LockFor(0.9f);
    }

  private:
    Ref<SpriteRenderer> light;
};
DESCRIBE(KTCCinemaLightSwitch, isOn).NotSaved();

// A light. A tap turns its picture on or off.
class KTCCinemaLightTap : public KTBehaviour {
    COMPONENT(KTCCinemaLightTap, KTBehaviour)
    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap); }

  private:
    void HandleTap() {
        if (auto light = Get<SpriteRenderer>()) light->SetEnabled(!light->Enabled());
    }
};
DESCRIBE(KTCCinemaLightTap).NotSaved();

}  // namespace
