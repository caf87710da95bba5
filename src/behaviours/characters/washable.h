#pragma once
#include "behaviours/characters/figure.h"
#include "behaviours/generic/effect.h"

// The outline of something that a sponge or a shower washes, with foam on it.
class KTEPolygon : public Component {
    COMPONENT(KTEPolygon, Component)

    float cleanTime = 3;               // what is to be washed off; a second of rubbing takes two
    std::vector<Vector2> polyDefault;  // around its object
    Effect washParticle, cleanParticle;

    virtual void StopWashParticle() = 0;               // no foam for a while; then it is to be washed anew
    virtual bool MoveWashParticle(Vector2 point) = 0;  // false when there is nothing to wash
    virtual void ShowCleanParticle() = 0;

    static Ref<KTEPolygon> Of(const Collider2D* touched);  // null when that can't be washed

  protected:
    KTEPolygon() = default;
    float _cleanTime = 0;  // what is left
};

// People and pets, awake, and things. Without an outline people and pets have the one by which fingers find them.
class WashableSurface : public KTEPolygon {
    COMPONENT(WashableSurface, KTEPolygon)

    std::vector<Vector2> polySitting;
    Effect cleanSitParticle;

    bool IsInArea(Vector2 point) const;
    void StopWashParticle() override;
    bool MoveWashParticle(Vector2 point) override;
    void ShowCleanParticle() override;
    void Start() override { _cleanTime = cleanTime; }

  protected:
    WashableSurface() = default;

  private:
    void ResetWashParticle();
    void ShowFoam(bool on);
    bool isShowParticle = false;  // it is clean, for the moment
};

class KTEPolygonCharacter : public WashableSurface {
    COMPONENT(KTEPolygonCharacter, WashableSurface)
};

// What is touched here washes the outline that is below.
class KTEPolygonParent : public Component {
    COMPONENT(KTEPolygonParent, Component)
    Ref<KTEPolygon> Poly();

  private:
    Ref<KTEPolygon> _poly;
};
