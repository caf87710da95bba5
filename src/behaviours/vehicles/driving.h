#pragma once
#include "core/script.h"
#include "engine/scene/curve.h"

class KTRoomNavigator;

// The base of vehicles that a finger drives. They stay within a zone, slide along its edge, turn to the side where they
// go, and hum. Their pictures look to the left.
class DrivenVehicle : public KTInteractive {
    COMPONENT(DrivenVehicle, KTInteractive)

    float normalSpeed = 0.5f, slideSpeed = 0.5f;  // parts of the way to the finger in one frame; along the edge
    bool turnToDirection = true;
    float inertiaForce = 0;  // above 0: it goes on after the finger has let go
    Ref<AudioClip> startSound;
    float startSoundVolume = 1;
    Ref<AudioClip> endSound;
    float endSoundVolume = 1;
    Ref<AudioClip> dragSound;
    float dragSoundMaxVolume = 1;
    bool dragSoundWhenIdle = false;  // heard as long as a finger is on it, not only as it moves
    float dragSoundSpeed = 0.5f;     // how fast the sound swells
    AnimationCurve dragSoundPitch = AnimationCurve::Constant(1);  // by its speed, 0 to 1

    void Start() override;
    void OnDisable() override { StandStill(); }

  protected:
    DrivenVehicle() = default;

    void DriveTowards(Vector2 target, LayerMask zone);  // moves by one frame
    void UpdateEngineSound();                           // call it in every frame
    void StandStill();                                  // in silence at once

    bool driving = false;  // a finger is on it
    float moveSpeed = 0;   // units in the last frame

  private:
    Vector2 scale;
    OwnSound engine;
    float loudness = 0;
};

// The town's table of ways for vehicles. Each path is a list of gates between rooms, with the place where a vehicle
// arrives behind each gate.
class KTEDrivableManager : public KTBehaviour {
    COMPONENT(KTEDrivableManager, KTBehaviour)

    struct DrivableManagerNode {
        RECORD(DrivableManagerNode)
        std::string name;  // only for people who edit the table
        RComponent rgate, rspawn;
        KTRoomNavigator* gate() const;
        Transform* spawn() const { return rspawn.GetTarget<Transform>(); }
    };
    struct DrivableManagerPath {
        RECORD(DrivableManagerPath)
        std::string name;
        List<DrivableManagerNode> nodes;
    };

    static inline Ref<KTEDrivableManager> Instance;

    List<DrivableManagerPath> paths;
    bool isReady = false;  // for partners: vehicles find their paths from now on

    const DrivableManagerPath* GetPath(const std::string& key) const;  // null, and a warning in the log, if none fits
    const DrivableManagerNode* GetNode(const std::string& key, const KTRoomNavigator* gate) const;
    static void Error(const std::string& message);  // logs a warning about vehicles

    void Awake() override;
    void Start() override;
};

// A vehicle that drives with the people in it, also through the gates of its path into other rooms.
class KTEDrivable : public DrivenVehicle {
    COMPONENT(KTEDrivable, DrivenVehicle)

    std::string pathKey;
    Ref<Transform> sortingPoint;      // a child; the surface under it carries the vehicle
    Ref<KTClickableObject> bodywork;  // in front of the passengers: a finger there drives, too
    float delayBeforeChangeRoom = 1;  // seconds; a gate opens after half of them

    void Start() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnPointerHold(Vector2 position) override;
    void Update() override;

  private:
    void Drive();
    void StandOnZone();  // moves along with the surface that has the zone
    void CheckGates();
    void ChangeRoom(KTRoomNavigator* gate);

    Vector2 offset, mousePosition;  // from the vehicle to the finger; where the vehicle shall go
    bool inertia = false;
    float timeBeforeChangeRoom = 0;
    Ref<KTPlacementCollider> placementCollider;
};
