#pragma once
#include "locations/firestation/fires.h"
#include "locations/firestation/hose.h"
#include "locations/firestation/truck.h"

class KTCFireStationTruckWaterLevel;

// The water cannon on the truck's roof. Its lever switches it on, if there is water.
class KTCFireStationWaterCannonLever : public SwitchedProp {
    COMPONENT(KTCFireStationWaterCannonLever, SwitchedProp)
    Ref<KTClickableObject> lever;
    Ref<SpriteRenderer> lightOn;
    Effect particleInstantiate;  // the jet
    Ref<KTCFireStationTruckWaterLevel> waterLever;
    Ref<Transform> waterBox;  // the middle of what gets wet
    Vector2 waterSize{3, 2};
    LayerMask fireLayer;
    Ref<AudioClip> sound;

    void NoWater() { Switch(false); }

    // For a cannon that a finger works by dragging it to the left, which opens it, and to the right.
    void HandleHold();
    void HandleUp() { Switch(false); }
    void HandleOnPointerDrag(Vector3 position);

    void Switch(bool on) override;
    void Start() override;

  private:
    void CheckFire() { SplashWater(waterBox.get(), waterSize, fireLayer); }
    float currentMousePosX = 0;
};

// The ladder on the roof, which its lever raises and lowers.
class KTCFireStationFireTruckLadder : public KTBehaviour {
    COMPONENT(KTCFireStationFireTruckLadder, KTBehaviour)
    Ref<Transform> ladder;
    Ref<KTClickableObject> lever;
    Ref<SpriteRenderer> ladderUpIndicator, ladderDownIndicator;
    Ref<Transform> bucket;  // at the ladder's end; it stays level
    bool isOpen = false;
    Ref<AudioClip> sound;

    void OnPointerDown() { SetRaised(!isOpen); }
    void Lower();  // with its lever

    void Start() override;

  private:
    void SetRaised(bool up);
    void ShowIndicators();
    void Turn(float angle);
};

// The tank of the fire truck. Cannon and hose drain it; its valve fills it and closes when it is full.
class KTCFireStationTruckWaterLevel : public KTBehaviour {
    COMPONENT(KTCFireStationTruckWaterLevel, KTBehaviour)
    bool isThereWater = true;  // false while the valve fills the tank
    Ref<KTCFireStationWaterCannonLever> waterCannon;
    Ref<KTCFireStationTruckHose> waterPipe;
    Ref<SpriteRenderer> waterSprite;    // as high as the water
    Ref<KTEClickObjectAnimation> anim;  // the valve
    Ref<AudioClip> sound;               // while it is filled
    bool loopsSound = false;
    RComponent rg;                        // of the valve: it can be touched while the tank isn't full
    bool water1 = false, water2 = false;  // flows through the cannon, through the hose

    bool HasWater() const;
    float Level() const;  // 0 to 1
    void SetWater1(bool flows) { SwitchOutlet(water1, flows); }
    void SetWater2(bool flows) { SwitchOutlet(water2, flows); }
    void FillTank();       // water can flow meanwhile, if there was some
    void StopDraining() {  // unless water flows
        if (!water1 && !water2) draining.Stop();
    }

    void WhenLoaded() override;

  private:
    void SetLevel(float level);
    void SwitchOutlet(bool& outlet, bool flows);
    void HandleFill();
    void HandleStopFill();
    void StopOutlets();
    Routine Fill();
    Routine Drain();
    RoutineHandle draining, filling;
    OwnSound gurgle;
};
