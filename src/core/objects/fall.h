#pragma once
#include <optional>

#include "engine/object/list.h"
#include "engine/physics/physics.h"
#include "engine/scene/routine.h"

class KTDraggableObject;
class KTPlacementCollider;

// How a draggable gets from the air to its surface: settles or falls, is stopped by what it touches, and at the end
// moves aside when it would be hidden.
class Fall {
  public:
    explicit Fall(KTDraggableObject& thing) : thing(thing) {}

    void BeginDrop();                               // settles, or else falls
    void StartFalling();                            // falls, unless the thing's body is kinematic
    void StopFalling();                             // also stops gliding
    void ForgetLanding();                           // a finger has lifted the thing, so it hasn't landed any more
    void HandleDisable() { fallingCorutine = {}; }  // the engine stops the routine itself
    bool IsFalling() const { return bool(fallingCorutine); }

    void HandleArea(Collider2D* area);  // every physics step in which the thing touches a trigger
    void HandleHit(const Collision2D& collision);
    void HandleContact(const Collision2D& collision);  // every physics step in which the thing touches something solid

    void ComeIntoReach(KTPlacementCollider* surface);
    // Glides for a tenth of a second. A thing that doesn't fall meanwhile settles at the end.
    void StartGliding(Vector2 from, Vector2 to);
    bool IsGliding() const { return bool(resetOffsetCorutine); }

    // Falling past surfaces, to somebody who stands lower. Heights are in the world.
    bool IgnoreHeightInterval(float start, float end, KTDraggableObject* over);
    void IgnoreTo(float endY, KTDraggableObject* over);
    Ref<KTPlacementCollider> ExpectLanding(float offset, CastHits hits = CastHits::All);  // sets expectedHeight
    void StopFallingPast();
    bool IsFallingPast() const { return ignoredHeightOverDragables.has_value(); }
    float expectedHeight = 0;  // where it will probably land

  private:
    Routine YFalling();
    Routine YGlide(Vector2 from, Vector2 to);
    void SetSurface(KTPlacementCollider* surface);
    void LandBesidePerson();
    bool TakesAreasAsSurface() const;
    void TakeAsSurface(Collider2D* area);
    void PlayHitSound();
    bool IsOnItsSurface();
    bool HasPassedIgnoredSurfaces();
    void RestoreIgnoredCollidersFromInterval();

    KTDraggableObject& thing;
    bool isOnCollision = true;  // something solid has stopped it
    bool isFallingOrSettling = false;
    RoutineHandle fallingCorutine, resetOffsetCorutine;
    std::optional<float> ignoredHeightOverDragables;   // below this height, the next surface stops it. None: any does
    List<Ref<Collider2D>> collidersListOverDragables;  // the surfaces that it falls past
};
