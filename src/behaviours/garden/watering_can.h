#pragma once
#include "behaviours/food/liquid_item.h"
#include "behaviours/toolkit/effect.h"

// A watering can. It waters the plant below its spout, and this makes the plant grow.
class KTEWateringCan : public KTELiquidItem {
    COMPONENT(KTEWateringCan, KTELiquidItem)

    Ref<SpriteRenderer> targetPoint;     // its place is the spout, its angles are rotatePoint
    Vector2 wateringPoint, rotatePoint;  // the spout, and the point around which the can tips
    Ref<AudioClip> fillSound;            // of the water
    float fillSoundDelay = 0;
    KTSocketTag plantSocket;  // of the beds that it waters
    bool watersAll = false;   // also waters seed holes with another tag
    Effect psInstatiate;

    Vector2 WateringPoint() const;
    Vector2 RotatePoint() const { return WorldPosition() + rotatePoint - offset; }
    bool Pour(float speed) override { return TakeLiquid(speed); }
    bool Fill(float speed, Color color = kClear) override;
    void StartParticles();  // the water is seen
    void StopParticles() { psInstatiate.Stop(); }

    void Start() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerHold(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket*) override { offset = {}; }

  private:
    bool RefusesRoomChange() { return isAtPlant; }  // a door may stand beside the plant
    Ref<KTSocket> BedUnderSpout() const;            // null without one
    void StopPouring();
    Routine YPour();

    Vector2 offset;  // of the can, in the hand that holds it
    bool isTipped = false, isAtPlant = false;
    RoutineHandle pouring;
    OwnSound water;
};
