#pragma once
#include "behaviours/characters/figure.h"
#include "behaviours/toolkit/effect.h"

// The outline of something that can be washed with a sponge or a shower, and the foam on it.
class KTEPolygon : public Component {
    COMPONENT(KTEPolygon, Component)

    float cleanTime = 3;        // the amount of dirt; a second of rubbing takes off two
    List<Vector2> polyDefault;  // seen from its object
    Effect washParticle, cleanParticle;

    virtual void StopWashParticle() = 0;               // stops the foam for a while; then washing can begin again
    virtual bool MoveWashParticle(Vector2 point) = 0;  // one frame of rubbing; false when there is nothing to wash
    virtual void ShowCleanParticle() = 0;

    static Ref<KTEPolygon> Of(const Collider2D* touched);  // null: the touched thing can't be washed

  protected:
    KTEPolygon() = default;
    float _cleanTime = 0;  // the dirt that is left
};

// The surface of people, pets and things; not of people and pets who sleep. Without an outline of their own, people and
// pets use the one by which fingers find them.
class WashableSurface : public KTEPolygon {
    COMPONENT(WashableSurface, KTEPolygon)

    List<Vector2> polySitting;
    Effect cleanSitParticle;

    bool IsInArea(Vector2 point) const;
    void StopWashParticle() override;
    bool MoveWashParticle(Vector2 point) override;
    void ShowCleanParticle() override;
    void Start() override { _cleanTime = cleanTime; }

  protected:
    WashableSurface() = default;
    virtual bool NeedsFoam() const { return true; }  // while washParticle is missing or off, nothing can be washed
    virtual int Bubbles() const { return 8; }        // that one frame of rubbing makes
    virtual float Rub() const { return 2 * Time::Delta(); }  // the dirt that one frame of rubbing takes off

  private:
    CharState Pose() const;  // things always stand
    void ResetWashParticle();
    void ShowFoam(bool on);
    bool hasJustBecomeClean = false;
};

// The skin of a person in a bath or a shower.
class KTEPolygonCharacter : public WashableSurface {
    COMPONENT(KTEPolygonCharacter, WashableSurface)
};

// A touch on any part of this object washes the one KTEPolygon among its children.
class KTEPolygonParent : public Component {
    COMPONENT(KTEPolygonParent, Component)
    Ref<KTEPolygon> Poly();

  private:
    Ref<KTEPolygon> _poly;
};
