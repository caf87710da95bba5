#pragma once
#include "core/objects/placement.h"
#include "core/script.h"

// The surface of water. Things that fall on it go under, come up again, and then bob and drift until a finger takes
// them. The object needs an edge collider as its surface, and a KTPlacementCollider. Floating things are its children.
class Floating : public KTBehaviour {
    COMPONENT(Floating, KTBehaviour)

    void Catch(KTDraggableObject* thing);    // takes a thing that has touched the surface
    void LetRise(KTDraggableObject* thing);  // takes a thing from below, which then comes up
    bool Carries(const KTDraggableObject* thing) const;
    float SurfaceHeight() const { return WorldPosition().y; }
    float LeftEnd() const { return line->GetBounds().Min().x; }
    float RightEnd() const { return line->GetBounds().Max().x; }
    Ref<Collider2D> SurfaceCollider() const { return line; }

    // The height of the waves at this x, in units above the surface, and their slope in degrees.
    static float WaveAt(float x);
    static float SlopeAt(float x);

    void Awake() override { line = Get<Collider2D>(); }
    void Start() override;
    void WhenLoaded() override;
    void BeforeSave() override;
    void Update() override;

  protected:
    Floating() = default;
    virtual float Depth(KTDraggableObject* thing) const;       // from the surface down to the lower edge of the thing
    virtual float DipTime() const { return 0.1f; }             // seconds until a thing that fell in comes up again
    virtual float Shore() const { return 0; }                  // units at the right end where nothing comes to float
    virtual void HandleCatch(KTDraggableObject* /*thing*/) {}  // called when a thing comes in, for example to splash
    virtual GameObject* Wavelet(KTDraggableObject* /*thing*/) { return nullptr; }  // makes the wave around a thing
    void Float(KTDraggableObject* thing, Vector2 restPlace);                       // floats at once, without a fall

  private:
    struct Floater {
        Ref<KTDraggableObject> thing;
        Ref<GameObject> wavelet;
        Vector2 restPlace;        // the local place around which the thing drifts
        float arrivalHeight = 0;  // local
        float dipDepth = 0;
        double arrivalTime = 0;
        float risingSpeed = 0;   // units a second, of a thing that comes from below; else 0
        float randomness = 0;    // 0 to 1, so that each thing moves in its own way
        float wayIntoReach = 0;  // units
    };
    Floater& Add(KTDraggableObject* thing);
    bool IsHere(const Floater& floater) const;
    float Height(const Floater& floater) const;
    void Leave(Floater& floater);
    void HandleCollision(const Collision2D& collision);

    Ref<Collider2D> line;
    List<Floater> floaters;
};
