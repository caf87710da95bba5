/*
 * Passes on to listeners what happens to a hover region while a thing is over it, and adds two
 * helper components. KTHovering is the region and takes things that have its tag. KTHoverDetect
 * searches at a point of the thing instead of at the finger, and keeps the region it found and the
 * time spent there between calls. KTObjectsSocket is independent of both: it answers a socket that
 * asks whether to refuse a thing.
 */
#include "core/objects/hovering.h"

#include "core/basics/named_events.h"
#include "core/game/utilities.h"
#include "core/objects/interactive.h"
#include "core/objects/socket.h"
#include "engine/scene/frame.h"

DESCRIBE(KTHovering, hoverTag);

bool KTHovering::Matches(const KTDraggableObject* thing) const { return thing->ContainsHoverTag(hoverTag); }

// The base class goes first, so listeners run after its work is done.
void KTHovering::EnterRegion(KTDraggableObject* thing, Vector2 position) {
    Super::EnterRegion(thing, position);
    OnDraggableEnterRegion(thing, thing, position);
}

void KTHovering::HoldOverRegion(KTDraggableObject* thing, Vector2 position) {
    Super::HoldOverRegion(thing, position);
    OnDraggableHoldHover(thing, thing, position);
}

void KTHovering::DragOverRegion(KTDraggableObject* thing, Vector2 position) {
    OnDragOverRegion(thing, thing, position);
}

// HoverTracker::Drop calls LeaveRegion before this, so listeners hear of the leaving first and of
// the drop second.
void KTHovering::DropOverRegion(KTDraggableObject* thing, Vector2 position) {
    OnDraggableDropOverRegion(thing, thing, position);
}

void KTHovering::LeaveRegion(KTDraggableObject* thing, Vector2 position) {
    Super::LeaveRegion(thing, position);
    OnDraggableLeaveRegion(thing, thing, position);
}

// Lets a draggable notice hover regions under one of its own points, such as the tip of a brush.
class KTHoverDetect : public KTInteractive {
    COMPONENT(KTHoverDetect, KTInteractive)

    Ref<GameObject> targetPoint;
    float castRadius = 0;
    DelegateHovering OnOverHoverEnter, OnOverHoverExit, OnOverHoverHold, OnOverHoverDrag;

    // Seconds over the current region. The call that enters it leaves 0, and each later call over
    // the same region adds its frame: after three more frames of 0.02 s it is 0.06.
    float HoverTime() const { return hoverTime; }
    // Only sends the event; hoverTime and currentHovering stay as they are.
    void CallOnOverHoverHold(KTHovering* hover) { OnOverHoverHold(this, hover); }

    void OnPointerHold(Vector2 position) override {
        Ref<KTHovering> hovering = targetPoint ? HoveringAt(targetPoint->transform->Position(), position) : nullptr;
        if (hovering == currentHovering) {
            if (!hovering) return;
            hoverTime += Time::Delta();
            OnOverHoverHold(this, hovering);
            return;
        }
        // Set back before both events, so their listeners already read 0. The old region is left
        // before the new one is entered.
        hoverTime = 0;
        if (currentHovering) OnOverHoverExit(this, currentHovering);
        currentHovering = hovering;
        if (currentHovering) OnOverHoverEnter(this, currentHovering);
    }

    void OnPointerDrag(Vector2) override {
        if (currentHovering) OnOverHoverDrag(this, currentHovering);
    }

  private:
    // Uses two places: the region is searched at point, but what may cover it is searched at the
    // finger. An input in front covers the region unless the region holds it or both are part of
    // the same object.
    KTHovering* HoveringAt(Vector2 point, Vector2 finger) {
        auto thing = Draggable();
        auto region = thing->Physics()->GetSensitiveUnderMe(thing, point, true, castRadius);
        if (!region) return nullptr;
        auto* above = As<IRequireOrderAndLayerUpdate>(thing->Physics()->IsOverIInput(finger));
        bool isCovered = above && KTUtilities::IsAInFront(above->SortingGroup(), region->SortingGroup()) &&
                         !region->Holds(*above) && !region->IsPartOfSameObject(*above);
        return isCovered ? nullptr : As<KTHovering>(region);
    }

    Ref<KTHovering> currentHovering;
    float hoverTime = 0;
};
DESCRIBE(KTHoverDetect, targetPoint, castRadius).NotSaved();
METHODS(KTHoverDetect, CallOnOverHoverHold);
EVENTS(KTHoverDetect, OnOverHoverEnter, OnOverHoverExit, OnOverHoverHold, OnOverHoverDrag);

// Lets only particular objects into the socket on its own object.
class KTObjectsSocket : public KTBehaviour {
    COMPONENT(KTObjectsSocket, KTBehaviour)
    List<KTIdentifierHolder> IDList;

    // True keeps the thing out. That goes for a thing without an identifier, and with an empty
    // IDList for every thing.
    bool ShouldIgnore(KTDraggableObject* thing) {
        auto identifier = thing->Identifier();
        return !identifier || std::ranges::none_of(IDList, [&](auto& id) { return id.ID() == identifier->ID; });
    }

  protected:
    // The socket is used without a null check, so it must be on the same object, as Needs below
    // declares.
    void Prepare() override { Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::ShouldIgnore); }
};
DESCRIBE(KTObjectsSocket, IDList).Needs<KTSocket>().Key("IDList", 1365288107);
