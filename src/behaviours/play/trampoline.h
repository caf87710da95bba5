#pragma once
#include "core/objects/placement.h"
#include "core/script.h"

// A trampoline. People and things that land on it jump until a finger takes them. When it is full, others are thrown
// off.
class KTCHomeJump : public KTBehaviour {
    COMPONENT(KTCHomeJump, KTBehaviour)

    Event<> OnAddObject;  // called when one more jumps

    Ref<KTPlacementCollider> placement;  // the cloth
    int limit = 0;                       // how many jump at a time
    float power = 500;                   // of a kick
    float gravity = 2, linearDrag = 2;   // of those who jump
    float duration = 1;                  // seconds, of the sound
    Ref<AudioClip> sound;
    RComponent spriteRenderer;
    Ref<Sprite> defaultSprite, newSprite;  // at rest, and stretched
    float spriteChangeDuration = 0.1f;     // seconds
    List<Ref<KTDraggableObject>> items;

    void RemoveItem(KTDraggableObject* item);
    bool IsOnEdge(float x) const { return DistancePlacementItem(x) > placementLength * 0.4f; }
    float DistancePlacementItem(float x) const { return std::abs(x - placement->WorldPosition().x); }

    void Start() override;
    void WhenLoaded() override { HandlePlaced(); }
    void BeforeSave() override;

  private:
    void HandleCollision(const Collision2D& collision);
    void HandlePlaced();
    void Kick(const Ref<KTDraggableObject>& item);
    void AddItem(KTDraggableObject* item);
    void Attach(KTDraggableObject* item);
    void Draggable_OnPointerDown(Object* sender);
    void HandleBecameVisible(Object* sender);
    void LetJump(KTDraggableObject* item);
    void ChangeMySprite();
    void ChangeMySpriteToDefault();
    void PlayMySound();

    float placementLength = 0;
};
