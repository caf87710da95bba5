#pragma once
#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/work.h"
#include "behaviours/vehicles/mud.h"
#include "engine/ui/widget_event.h"

class Camera;
struct RoomInformations;
class KTCGarageCarRepairTool;
class KTCGarageCarWheel;

// How far a car has moved since the last frame. It finds all obstacles on the way, also those of a fast car.
class CarMotion {
  public:
    void Follow(const Component& car);  // call it in every frame, and when the car was loaded
    bool IsMoving() const { return distance != 0; }
    bool Hits(const KTSocket& wheel, const RGameObject& obstacle) const;  // in this frame

  private:
    float lastX = 0, distance = 0;  // distance: 0 while the car stands, and when it was put somewhere else
};

// The paint of a car, also on its pictures in other rooms.
class KTCGarageCarColor : public KTBehaviour {
    COMPONENT(KTCGarageCarColor, KTBehaviour)
    Color color = kWhite;
    List<Ref<SpriteRenderer>> sprites;
    List<RGameObject> preview;

    void UpdateColor();
    void WhenLoaded() override { UpdateColor(); }
};

// The scratch on a car; wax polishes it away.
class KTCGarageScrech : public KTBehaviour {
    COMPONENT(KTCGarageScrech, KTBehaviour)
    bool scrached = false;
    Ref<SpriteRenderer> scrach1, scrach2;  // on its door, shut and open

    bool IsSeen() const;
    void Fade();  // by one stroke of the wax
};

// The tank of a car. A nozzle that is held over the tank fills it slowly; a nozzle that is put into it, at once.
class KTCGarageGasFillUp : public KTResponse {
    COMPONENT(KTCGarageGasFillUp, KTResponse)
    static constexpr float kFull = 100;
    float gasLvl = 0;
    Ref<GameObject> car;
    Ref<KTEClickObjectAnimation> anim;  // the tank's cap, which a nozzle in the tank keeps open; may be missing
    float gulp = 1;                     // comes out of a nozzle every half a second
    Vector2 spout{1.05f, 0};            // from the tank to a nozzle in it

    void StartFill() { PourIn(gulp); }
    void PourIn(float everyHalfSecond);
    void StopFill() { filling.Stop(); }
    void OnDraggableEnterOverMe(KTDraggableObject*, Vector2) override { StartFill(); }
    void OnDraggableHoldOverMe(KTDraggableObject* nozzle, Vector2) override { Tilt(nozzle); }
    void OnDraggableExitOverMe(KTDraggableObject* nozzle, Vector2) override;
    void OnReceivedObject(KTDraggableObject* nozzle) override;
    void OnRemovedObject(KTDraggableObject*) override;

  private:
    void Tilt(KTDraggableObject* nozzle);
    Routine Fill(float everyHalfSecond);
    RoutineHandle filling;
};

// The socket for the oil funnel of a car. It also knows whether the car has oil.
class KTCGarageOilFunellSocket : public KTResponse {
    COMPONENT(KTCGarageOilFunellSocket, KTResponse)
    bool oil = true;
    Ref<KTCGarageCarRepairTool> car;

    void OnReceivedObject(KTDraggableObject* funnel) override;
};

// The battery of a car: full or empty.
class KTCGarageCharged : public KTBehaviour {
    COMPONENT(KTCGarageCharged, KTBehaviour)
    bool charged = true;
};

// Shows the faults of a car, and has the sockets for the tools that mend them.
class KTCGarageCarRepairTool : public KTBehaviour {
    COMPONENT(KTCGarageCarRepairTool, KTBehaviour)
    Effect smokePart;
    Ref<GameObject> blinkers;
    Ref<SpriteRenderer> scretchClosed, scratchOpen;
    Ref<KTCGarageCarMud> mud;
    Ref<SpriteRenderer> gasFunel, oilFunel, redCharger, blackCharger;  // hints, which the tester shows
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

    void WhenLoaded() override;  // shows the faults that were saved

  private:
    Routine Blinker();
    RoutineHandle blinking;
};

// The wheels of a car on the lift: they can be taken off only while the lift is up.
class KTCGarageCarTiresNew : public KTBehaviour {
    COMPONENT(KTCGarageCarTiresNew, KTBehaviour)
    Ref<KTSocket> tireSocketFront, tireSocketBack;
    ButtonClickedEvent tireRemovedEvent, tireReceivedEvent;  // one is off; both are on
    int tireCounter = 0;

    void SetTireBlock(bool block);
    void WhenLoaded() override;

  private:
    void HandleTireReceived();
    void HandleTireRemoved();
    void CountTires();
};

// A car. It knows where it is and whether it can drive, and calls the tow truck when it is broken.
class KTCGarageCarTire : public KTBehaviour, public IMuddy {
    COMPONENT(KTCGarageCarTire, KTBehaviour)
    bool inCarWash = false, inGarage = false;
    RGameObject normalNavCarWas, noCarNavCarWas;  // signs over the doors: free, and taken
    RGameObject normalNavGarage, noCarNavGarage;
    Ref<KTCGarageCarMud> carMud;
    RGameObject callTruck;                     // the lamp that calls the tow truck
    Ref<GameObject> tireBlock1, tireBlock2;    // stand in front of the wheels, unless the car is lifted
    bool blocksOnlyInside = false;             // they aren't seen on the road
    RGameObject potHole, nails, mudSplash;     // obstacles on the road
    RGameObject podHole, nail, mud;            // three signs, of which one is shown in each room
    bool warnsOfObstacles = false;             // instead, the signs tell which obstacles lie on the road
    Ref<KTSocket> wheelSocket1, wheelSocket2;  // front and back; if missing, below the first child
    Ref<KTCGarageGasFillUp> gas;
    Ref<KTCGarageOilFunellSocket> oil;
    Ref<KTCGarageCharged> charge;
    Effect smokeParticle;                       // while the car has no oil; may be missing
    Ref<GameObject> blinker;                    // blinks while the battery is empty; may be missing
    RGameObject previewGarage, previewCarWash;  // pictures beside the doors: the car that is inside

    enum Place { Road, Garage, CarWash };

    Event<> onMoved;  // the car was put somewhere else, but not by a finger

    void Lift() { SetLifted(true); }
    void Unlift();
    bool IsLifted() const { return isLifted; }  // not saved: after a load, the lift lifts the car again
    bool IsWhole() const;                       // has all its wheels, and none is flat
    bool LacksWheel() const;
    bool HasOil() const { return !oil || oil->oil; }
    bool IsCharged() const { return !charge || charge->charged; }
    void SetCarForRepair();  // empties its tank, oil and battery
    void RepairOil() { smokeParticle.Stop(); }
    void RepairBatery();
    void SetPreviewColor(GameObject* preview) const;
    void DropTools() const;  // that stand in it

    void StandAt(Vector2 position, Transform* parent);    // the people in the car come along
    void StandOnRoad(Vector2 position, Transform* road);  // at this place, or beside the cars that stand there already
    void SetPlace(Place place);                           // only notes the place, and shows it on the signs
    void UpdateSigns() const;                             // over and beside the doors of the garage and the car wash
    void SetTowed(bool towed) { isTowed = towed; }
    bool IsTowed() const { return isTowed; }
    static KTCGarageCarTire* FindAt(const GameObject* parkingSpot);  // the first car there, or null

    Ref<KTCGarageCarMud> Mud() const override { return carMud; }
    void Awake() override;
    void WhenLoaded() override;
    void Update() override;

  private:
    void HandleObstacles();
    void FindPlace();
    void MakeMuddy() const;
    void HandleRoomChanged(RoomInformations* room);
    void ShowWarnings() const;  // signs for the obstacles that lie on the road
    using Sign = RGameObject Self::*;
    void ShowInside(bool Self::*isInside, Sign freeSign, Sign takenSign, Sign preview) const;
    bool RefusesAtToolPlace(KTDraggableObject* thing);
    void SetLifted(bool lifted);
    Routine ShowFaults();  // until they are mended
    List<Ref<KTSocket>> toolPlaces;
    CarMotion motion;
    const RoomInformations* lastRoom = nullptr;
    bool isTowed = false, isLifted = false, wasWhole = false;
    RoutineHandle faults;
};

// The T at a point, or null, on one of the layers for tools: "Car body", "Pour target" and "Test area".
template <class T>
Ref<T> FindAtPoint(Vector2 point, const char* layer) {
    for (auto* collider : Physics2D::OverlapPointAll(point, LayerMask::Of(layer)))
        if (auto component = collider->Above<T>()) return component;
    return nullptr;
}

// Whether the socket is for a tool or a part of a car.
inline bool IsForGarageThings(const KTSocket* socket) { return socket->socketTag.name.starts_with("Garage"); }

// Whether the socket belongs to a person in a car. Tools refuse it, because behind the car's door nobody sees them.
inline bool IsHandInCar(const KTSocket* socket) {
    return !IsForGarageThings(socket) && socket->Above<KTCGarageCarTire>();
}
