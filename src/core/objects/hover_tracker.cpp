#include "core/objects/hover_tracker.h"

#include "core/basics/polygons.h"
#include "core/game/utilities.h"
#include "core/objects/draggable.h"
#include "core/objects/hovering.h"
#include "core/objects/socket.h"

// Decides between a region and the inputs that lie at the same place. Sets the one that doesn't count to null.
static void ChooseRegionOrInput(Ref<ISensitive>& region, std::vector<IRequireOrderAndLayerUpdate*>& inputs,
                                IRequireOrderAndLayerUpdate*& input) {
    for (auto* candidate : inputs) {
        if (!Physics2DExtensions::IsInsideGameObject(region->gameObject, candidate->gameObject)) continue;
        auto* item = As<KTDraggableObject>(candidate);
        auto* parent = region->transform->Parent();
        bool isInSocket = item && item->Holder();
        if (candidate->transform->IsBelow(region->transform) || isInSocket) {
            input = nullptr;
        } else {
            input = candidate;
            if (!parent || input->transform == parent || !input->transform->IsBelow(parent)) region = nullptr;
        }
        return;
    }
    if (KTUtilities::IsAInFront(region->SortingGroup(), input->SortingGroup())) input = nullptr;
}

HoverTracker::Hovered HoverTracker::FindHovered(Vector2 finger) {
    Ref<ISensitive> region = thing.Physics()->GetSensitiveUnderMe(&thing, finger);
    auto inputs = thing.Physics()->IsOverIInputs(finger);
    if (region)
        std::erase_if(inputs, [&](auto* input) {
            return !KTUtilities::IsAInFront(input->SortingGroup(), region->SortingGroup());
        });
    auto* input = inputs.empty() ? nullptr : inputs.front();
    if (region && input) ChooseRegionOrInput(region, inputs, input);

    if (region && !region->Matches(&thing)) region = nullptr;
    return {region, As<IInput>(input)};
}

void HoverTracker::Update(Vector2 finger) {
    auto [region, input] = FindHovered(finger);
    Ref<KTSocket> socketBefore = thing.CurrentSocketParent();
    UpdateRegion(region, finger);
    if (thing.IsMoving()) UpdateSocket(As<KTSocket>(region), socketBefore, finger);
    if (thing.IsMoving()) currentInput = input;
}

void HoverTracker::UpdateRegion(const Ref<ISensitive>& region, Vector2 finger) {
    Ref<KTHovering> hovering = As<KTHovering>(region);
    if (region == currentSensitive) {
        if (region) region->HoldOverRegion(&thing, finger);
        if (hovering && thing.IsMoving()) thing.OnOverHoverHold(&thing, hovering);
        return;
    }
    Ref<ISensitive> regionBefore = currentSensitive;
    Ref<KTHovering> hoveringBefore = As<KTHovering>(regionBefore);
    currentSensitive = nullptr;
    if (regionBefore) regionBefore->LeaveRegion(&thing, finger);
    if (hoveringBefore) thing.OnOverHoverExit(&thing, hoveringBefore);
    if (!region || !thing.IsMoving()) return;
    currentSensitive = region;
    region->EnterRegion(&thing, finger);
    if (hovering && thing.IsMoving()) thing.OnOverHoverEnter(&thing, hovering);
}

// Decides which socket would take the thing if the finger let it go now. Listeners may change the thing's socket, and
// then their choice counts.
void HoverTracker::UpdateSocket(Ref<KTSocket> socket, const Ref<KTSocket>& socketBefore, Vector2 finger) {
    if (socket && thing.socketIgnoreInterogations.Invoke(socket)) socket = nullptr;
    if (socket) {
        socket->RemoveNulls();
        // The upright thing is measured, as the finger holds it. Receive measures it as it would stand in the socket.
        if (!socket->IsFitting(thing.Physics())) socket = nullptr;
    }
    if (socket && socket == socketBefore) {
        thing.OnOverSocketHold(&thing, socket);
        socket->HoldOverRegion(&thing, finger);  // the second time in this frame: see TimeHoverSocket
    } else {
        if (socketBefore) {
            thing.OnOverSocketExit(&thing, socketBefore);
            socketBefore->LeaveRegion(&thing, finger);
        }
        if (socket)
            thing.OnOverSocketEnter(&thing, socket);
        else if (thing.CurrentSocketParent() == socketBefore)
            thing.SetCurrentSocketParent(nullptr);
    }
    if (!thing.IsMoving()) return;
    thing.SetCurrentSocketTag(socket ? thing.ContainsSocketTag(socket->socketTag) : nullptr);
    if (!thing.CurrentSocketTag()) {
        if (socketBefore) socketBefore->LeaveRegion(&thing, finger);
        socket = nullptr;
    }
    if (thing.CurrentSocketParent() == socketBefore) thing.SetCurrentSocketParent(socket);
}

void HoverTracker::Drag(Vector2 finger) {
    if (currentSensitive) currentSensitive->DragOverRegion(&thing, finger);
    if (Ref<KTSocket> socket = thing.CurrentSocketParent()) thing.OnOverSocketDrag(&thing, socket);
    if (Ref<KTHovering> hovering = As<KTHovering>(currentSensitive)) thing.OnOverHoverDrag(&thing, hovering);
}

void HoverTracker::Drop(Vector2 finger) {
    if (currentSensitive) currentSensitive->LeaveRegion(&thing, finger);
    if (currentSensitive) currentSensitive->DropOverRegion(&thing, finger);
    currentSensitive = nullptr;
}
