#pragma once
#include "core/script.h"
#include "engine/animate/curve.h"

class KTRoomNavigator;

// A vehicle that a finger drives: it stays within a zone, slides along its edge, turns where it goes, and hums. Its
// pictures look to the left.
class DrivenVehicle : public KTInteractive {
    COMPONENT(DrivenVehicle, KTInteractive)

    float normalSpeed = 0.5f, slideSpeed = 0.5f;  // parts of the way, in one frame; along the edge
    bool turnToDirection = true;
    float inertiaForce = 0;  // it goes on after the finger has let go
    Ref<AudioClip> startSound;
    float startSoundVolume = 1;
    Ref<AudioClip> endSound;
    float endSoundVolume = 1;
    Ref<AudioClip> dragSound;
    float dragSoundMaxVolume = 1;
    bool dragSoundWhenIdle = false;  // heard as long as a finger is on it, not only as it moves
    float dragSoundSpeed = 0.5f;     // how fast it swells
    AnimationCurve dragSoundPitch = AnimationCurve::Constant(1);  // by its speed, 0 to 1

    void Start() override;
    void OnDisable() override;  // it stands still, in silence

  protected:
    DrivenVehicle() = default;

    void DriveTowards(Vector2 target, LayerMask zone);  // one frame
    void Hum();                                         // in every frame

    bool driving = false;  // a finger is on it
    float moveSpeed = 0;   // in the last frame

  private:
    Vector2 scale;
    OwnSound engine;
    float loudness = 0;
};

// Where vehicles drive on: each path is a list of gates, with the place behind each. The town has one table.
class KTEDrivableManager : public KTBehaviour {
    COMPONENT(KTEDrivableManager, KTBehaviour)

    struct DrivableManagerNode {
        RECORD(DrivableManagerNode)
        std::string name;  // for whoever edits it
        RComponent rgate, rspawn;
        KTRoomNavigator* gate() const;
        Transform* spawn() const { return rspawn.GetTarget<Transform>(); }
    };
    struct DrivableManagerPath {
        RECORD(DrivableManagerPath)
        std::string name;
        std::vector<DrivableManagerNode> nodes;
    };

    static inline Ref<KTEDrivableManager> Instance;

    std::vector<DrivableManagerPath> paths;

    const DrivableManagerPath* GetPath(const std::string& key) const;  // null, and a line in the log
    const DrivableManagerNode* GetNode(const std::string& key, const KTRoomNavigator* gate) const;
    static void Error(const std::string& message);  // about drivable things

    void Awake() override;
    void Start() override;
};

// Drives with whoever sits in it, also through the gates of its path into other rooms.
class KTEDrivable : public DrivenVehicle {
    COMPONENT(KTEDrivable, DrivenVehicle)

    std::string pathKey;
    Ref<Transform> sortingPoint;      // its own child; the surface under it carries the vehicle
    Ref<KTClickableObject> bodywork;  // in front of who sits in it: a finger there drives, too
    float delayBeforeChangeRoom = 1;  // half of it passes before a gate opens

    void Start() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnPointerHold(Object* sender, Vector2 position) override;
    void Update() override;

  private:
    void Drive();
    void StandOnZone();  // goes along with what carries the zone under it
    void CheckGates();
    void ChangeRoom(KTRoomNavigator* gate);

    Vector2 offset, mousePosition;  // of the finger from the vehicle; where that wants it
    bool inertia = false;
    float timeBeforeChangeRoom = 0;
    Ref<KTPlacementCollider> placementCollider;
};
