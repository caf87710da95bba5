#pragma once
#include "core/objects/placement.h"
#include "core/script.h"

// Water. What falls on it goes under, springs up again and then bobs and drifts, each thing in its own way, until a
// finger takes it. It needs an edge collider, its surface, and a KTPlacementCollider beside it. What floats is its
// child.
class Floating : public KTBehaviour {
    COMPONENT(Floating, KTBehaviour)

    void Catch(KTDraggableObject* thing);    // it has touched the surface
    void LetRise(KTDraggableObject* thing);  // it is below, and comes up
    bool Carries(const KTDraggableObject* thing) const;
    float Surface() const { return WorldPosition().y; }
    float LeftEnd() const { return line->GetBounds().Min().x; }
    float RightEnd() const { return line->GetBounds().Max().x; }
    Ref<Collider2D> Line() const { return line; }

    // The waves there, upwards, and how steep they are in degrees.
    static float WaveAt(float x);
    static float SlopeAt(float x);

    void Awake() override { line = Get<Collider2D>(); }
    void Start() override;
    void WhenLoaded() override;
    void BeforeSave() override;
    void Update() override;

  protected:
    Floating() = default;
    virtual float Depth(KTDraggableObject* thing) const;                           // of its lowest edge, when it floats
    virtual void HandleCatch(KTDraggableObject* /*thing*/) {}                      // with a splash
    virtual GameObject* Wavelet(KTDraggableObject* /*thing*/) { return nullptr; }  // a new one, for its foot
    void Float(KTDraggableObject* thing, Vector2 rest);                            // there at once

  private:
    struct Floater {
        Ref<KTDraggableObject> thing;
        Ref<GameObject> wavelet;
        Vector2 rest;     // around which it moves, seen from the water
        float from = 0;   // the height at which it came
        float since = 0;  // when it came
        float speed = 0;  // upwards, of what comes from below
        float own = 0;    // what tells it from the others, 0 to 1
        float way = 0;    // sideways to its rest, where it is seen
    };
    Floater& Add(KTDraggableObject* thing);
    bool IsHere(const Floater& one) const;
    float Height(const Floater& one) const;
    void Leave(Floater& one);
    void HandleCollision(Object* sender, const Collision2D& collision);

    Ref<Collider2D> line;
    std::vector<Floater> floaters;
};
