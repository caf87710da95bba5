#pragma once
#include "behaviours/motion/tube.h"
#include "behaviours/toolkit/effect.h"
#include "engine/draw/material.h"

class KTCFireStationTruckWaterLevel;

// The nozzle of the truck's hose. It sprays while a finger holds it, if there is water. A finger can carry it only near
// the truck, and after that it goes back into its holder.
class KTCFireStationTruckHose : public KTInteractive {
    COMPONENT(KTCFireStationTruckHose, KTInteractive)
    RComponent HoseSocket;  // its holder
    Ref<KTCFireStationTruckWaterLevel> waterLevel;
    Ref<Transform> startLine;  // where the hose leaves the truck; the hose's line is below it
    Ref<Material> material;
    Ref<Transform> limitMin, limitMax;  // corners of the area where it can be carried
    Ref<Transform> waterBox;            // the middle of what gets wet
    Vector2 waterSize{3, 2};
    LayerMask fireLayer;
    Ref<AudioClip> sound;
    float width = 0.08f;
    bool pointsRight = false;  // how the nozzle is drawn. It always points away from its holder

    void GoBack();  // unless something else lies in its holder
    void HandleUp() { GoBack(); }
    void StopWater();

    void WhenLoaded() override;
    void BeforeSave() override { GoBack(); }
    void LateUpdate() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerHold(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;

  private:
    void CheckFire();
    void SetSpraying(bool on);
    Tube tube;
    OwnSound hiss;
};
