#pragma once
#include "behaviours/generic/frame_animation.h"
#include "behaviours/generic/work.h"
#include "behaviours/vehicles/mud.h"
#include "engine/ui/widget_event.h"

class Camera;
class KTCGarageCarRepairTool;
class KTCGarageCarWheel;

// The paint of a car, here and in the pictures that other rooms have of it.
class KTCGarageCarColor : public KTBehaviour {
    COMPONENT(KTCGarageCarColor, KTBehaviour)
    Color color = kWhite;
    std::vector<Ref<SpriteRenderer>> sprites;
    std::vector<RGameObject> preview;

    void UpdateColor();
    void WhenLoaded() override { UpdateColor(); }
};

// The scratch on a car; wax polishes it away.
class KTCGarageScrech : public KTBehaviour {
    COMPONENT(KTCGarageScrech, KTBehaviour)
    bool scrached = false;
    Ref<SpriteRenderer> scrach1, scrach2;  // on its door, shut and open

    void Fade();  // one stroke
};

// The tank. A nozzle that is held over it fills it, a little at a time; one that stays in it, at once.
class KTCGarageGasFillUp : public KTResponse {
    COMPONENT(KTCGarageGasFillUp, KTResponse)
    static constexpr float kFull = 100;
    float gasLvl = 0;
    Ref<GameObject> car;
    Ref<KTEClickObjectAnimation> anim;  // its cap

    void StartFill();
    void StopFill() { filling.Stop(); }
    void OnDraggableEnterOverMe(Object*, KTDraggableObject*, Vector2) override { StartFill(); }
    void OnDraggableHoldOverMe(Object*, KTDraggableObject* nozzle, Vector2) override { Tilt(nozzle); }
    void OnDraggableExitOverMe(Object*, KTDraggableObject* nozzle, Vector2) override;
    void OnReceivedObject(Object*, KTDraggableObject* nozzle) override { Tilt(nozzle); }

  private:
    void Tilt(KTDraggableObject* nozzle);
    Routine Fill();
    RoutineHandle filling;
};

// Where a funnel for oil stands in a car; and whether it has oil.
class KTCGarageOilFunellSocket : public KTResponse {
    COMPONENT(KTCGarageOilFunellSocket, KTResponse)
    bool oil = true;
    Ref<KTCGarageCarRepairTool> car;

    void OnReceivedObject(Object*, KTDraggableObject*) override;
};

// Whether the battery is full.
class KTCGarageCharged : public KTBehaviour {
    COMPONENT(KTCGarageCharged, KTBehaviour)
    bool charged = true;
};

// What is seen of a car's faults, and the places for the tools that mend them.
class KTCGarageCarRepairTool : public KTBehaviour {
    COMPONENT(KTCGarageCarRepairTool, KTBehaviour)
    Effect smokePart;
    Ref<GameObject> blinkers;
    Ref<SpriteRenderer> scretchClosed, scratchOpen;
    Ref<KTCGarageCarMud> mud;
    Ref<SpriteRenderer> gasFunel, oilFunel, redCharger, blackCharger;  // hints, which the tester leaves
    Ref<KTSocket> gasFunnleSocket, oilFunnelSocket, redChargerSocket, blackChargerSocket;
    Ref<AudioClip> mudSound;

    void StartSmokeParticle() { smokePart.Play(); }
    void StopSmokeParticle() { smokePart.Stop(); }
    void StartBlinkers();
    void StopBlinkers();
    void MakeScratch();
    void MakeMudy();
    void DeactivatePreviews();
    void DroppAllRepairTools();

    void WhenLoaded() override;  // what is still broken is seen again

  private:
    Routine Blinker();
    RoutineHandle blinking;
};

// The wheels of a car, as a lift sees them: they come off only while it is up.
class KTCGarageCarTiresNew : public KTBehaviour {
    COMPONENT(KTCGarageCarTiresNew, KTBehaviour)
    Ref<KTSocket> tireSocketFront, tireSocketBack;
    ButtonClickedEvent tireRemovedEvent, tireReceivedEvent;  // one is off; both are on
    int tireCounter = 0;

    void SetTireBlock(bool block);
    void WhenLoaded() override;

  private:
    void Count();
};

// A car: where it is, whether it can drive, and who helps when it can't.
class KTCGarageCarTire : public KTBehaviour {
    COMPONENT(KTCGarageCarTire, KTBehaviour)
    bool inCarWash = false, inGarage = false;
    RGameObject normalNavCarWas, noCarNavCarWas;  // signs over the doors: free, and taken
    RGameObject normalNavGarage, noCarNavGarage;
    Ref<KTCGarageCarMud> carMud;
    RGameObject callTruck;                   // the lamp that calls the tow truck
    Ref<GameObject> tireBlock1, tireBlock2;  // are before its wheels unless it is lifted
    RGameObject potHole, nails, mudSplash;   // may lie on the road
    RGameObject podHole, nail, mud;          // signs that warn of them
    Ref<KTSocket> wheelSocket1, wheelSocket2;
    Ref<KTCGarageGasFillUp> gas;
    Ref<KTCGarageOilFunellSocket> oil;
    Ref<KTCGarageCharged> charge;
    Effect smokeParticle;
    Ref<GameObject> blinker;
    RGameObject previewGarage, previewCarWash;  // pictures beside the doors of who is inside

    Event<> onMoved;  // to another place, by others than a finger

    void Lift();
    void Unlift();
    bool IsLifted() const { return tireBlock1 && !tireBlock1->ActiveSelf(); }
    bool IsWhole() const;    // has both wheels, and none is flat
    void SetCarForRepair();  // it comes with all its faults
    void SetPreviewColor(GameObject* preview) const;

    void StandAt(Vector2 place, Transform* parent);    // with whoever sits in it
    void StandOnRoad(Vector2 place, Transform* road);  // there, or beside the cars that are there already
    void SetWhere(bool garage, bool carWash);
    void Tow(bool on) { isTowed = on; }
    bool IsTowed() const { return isTowed; }
    static KTCGarageCarTire* In(const GameObject* place);  // the first car there, or null

    void WhenLoaded() override;
    void Update() override;

  private:
    static void ShowWhere(bool KTCGarageCarTire::*where, GameObject* free, GameObject* taken, GameObject* preview);
    bool IsNoTool(KTDraggableObject* thing, Vector2);
    std::vector<Ref<KTSocket>> toolPlaces;
    bool isTowed = false;
};

// What lies at a point on one of the layers that tools look at: "Car body", "Pour target" and "Test area".
template <class T>
Ref<T> FoundAt(Vector2 point, const char* layer) {
    for (auto* found : Physics2D::OverlapPointAll(point, LayerMask::Of(layer)))
        if (auto wanted = found->Above<T>()) return wanted;
    return nullptr;
}

// Whoever sits in a car would take a tool behind the door, where it is lost to sight.
inline bool IsHandInCar(const KTSocket* socket) {
    return socket->socketTag.name.find("Garage") != 0 && socket->Above<KTCGarageCarTire>();
}
