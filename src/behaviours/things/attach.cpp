/*
 * Lets a thing stick to a hover region and come off again. Attach checks the region, drops
 * whatever sticks there already, then takes the thing out of physics and makes it a child of the
 * region. Detach undoes the collider changes and is reached by a touch, by OnAir or through
 * DetachAndDrop, which also starts the fall.
 */
#include "behaviours/things/attach.h"

#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"
#include "core/basics/in_front.h"

DESCRIBE(KTEOnHoverUpAttach, hoverTags, offset, z, setParentBoxCollider, clip, mouthBoxCollider, attached);
METHODS(KTEOnHoverUpAttach, Attach, Detach, DetachAndDrop);
EVENTS(KTEOnHoverUpAttach, OnAttach, OnDetach);

void KTEOnHoverUpAttach::Start() {
    if (auto thing = Get<KTDraggableObject>()) Listen(thing->OnDestroyEvent, &Self::OnAir);  // it comes off, too
    if (Get<Rigidbody2D>()) return;
    LogInfo(GetName() + " OnHoverUpAttach has no RigidBody2D", this);
    SetEnabled(false);
}

void KTEOnHoverUpAttach::Attach(KTHovering* region) {
    if (!region) return;
    if (hoverTags.empty()) LogInfo("[KTEOnHoverUpAttach]No hover tags defined!", this);
    auto collider = region->Get<Collider2D>();
    if (!IsListed(hoverTags, region->hoverTag) || !collider->Enabled()) return;
    if (Draggable()->HaveASocketParent()) return;  // the hand that had held it has taken it back
    for (auto* child : region->transform->Children()) {
        auto sticking = child->Get<KTEOnHoverUpAttach>();
        if (sticking && sticking != this) sticking->DetachAndDrop();
    }
    auto person = region->Above<KTECharacterController>();
    if (person && person->charState() == CharState::Sleeping) return;

    auto thing = Draggable();
    thing->StopFalling();
    // Kinematic, and without its support collider, the thing stays where its parent carries it.
    // Detach switches that collider on again.
    thing->Physics()->SetKinematic(true);
    thing->Physics()->SupportCollider()->SetEnabled(false);
    transform->SetParent(region->transform);
    transform->SetLocalPosition({offset, z});
    thing->UpdateSorting(kInFront, SpriteLayer::S_INTERACTIVE);  // no finger holds it any more; before the face
    if (setParentBoxCollider) {
        mouthBoxCollider = region->Get<BoxCollider2D>();
        if (mouthBoxCollider) mouthBoxCollider->SetEnabled(false);
    }
    PlaySoundHere(clip);
    attached = true;
    OnAttach(this, region);
}

void KTEOnHoverUpAttach::Detach() {
    // This has to come before mouthBoxCollider is cleared, as the pointer decides the rotation:
    // the default one if a region's collider was switched off, else 0.
    SetLocalRotation(mouthBoxCollider ? Draggable()->defaultRotation : 0);
    if (mouthBoxCollider) mouthBoxCollider->SetEnabled(true);
    mouthBoxCollider = nullptr;
    // Detach runs at every touch, also when the thing sticks nowhere. The old value makes sure
    // that OnDetach is only called after a real Attach.
    bool wasAttached = std::exchange(attached, false);
    if (wasAttached) OnDetach(this);
    Draggable()->Physics()->SupportCollider()->SetEnabled(true);
}

void KTEOnHoverUpAttach::DetachAndDrop() {
    Detach();
    Draggable()->BeginDrop();
}

void KTEOnHoverUpAttach::OnAir() {
    if (attached) OnPointerDown(WorldPosition());
}
