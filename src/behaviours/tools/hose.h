#pragma once
#include "core/script.h"
#include "engine/draw/line.h"
#include "engine/particles/particle_system.h"

// A hose that hangs from this object to a nozzle. Fingers carry the nozzle about.
class KTEHose : public KTBehaviour {
    COMPONENT(KTEHose, KTBehaviour)

    Ref<LineRenderer> backLine, frontLine;         // the part within cutRadius of this object, and the rest
    float ysin = 0, xcos = 0, ampx = 0, ampy = 0;  // not used; saved rooms contain them
    float minPoint = 0;                            // height of the lowest point, from this object
    SpriteLayer layerName = SpriteLayer::S_INTERACTIVE;
    int layerOrder = 0;
    Ref<KTDraggableObject> end;
    float cutRadius = 1, lineWidth = 0.5f;
    bool isFlowing = false;
    Ref<ParticleSystem> particle;  // the water

    virtual void MoveRope(Vector2 endPos);               // endPos is seen from this object
    void MoveRopeEnd(Vector2 endPos, bool isKinematic);  // for partners
    void SetParticle(bool flow);
    List<Vector3> Points() const;  // of the last curve, in the world
    static List<Vector3> MakeSmoothCurve(const List<Vector2>& points, float smoothness);

    void Start() override;
    void OnEnable() override;

  private:
    void HandleHold() { FollowEnd(); }
    void HandleRelease();
    void FollowEnd();
    void DrawLine(const Ref<LineRenderer>& line, const List<Vector3>& points, int order) const;
    void ShowWater() const;
    Routine YMoveRope();

    List<Vector3> points;
    RoutineHandle settling;
};
