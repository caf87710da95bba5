/*
 * Finds what a held thing is over and tells the region, the socket and the thing when that begins,
 * goes on or ends. FindHovered only looks; in Update, UpdateRegion then sends the events of the
 * region, and UpdateSocket those of the socket that would take the thing. Between two updates the
 * region is remembered in currentSensitive, but the socket is kept by the thing itself. A listener
 * can end the hold, so IsMoving is asked again between the steps.
 */
#include "core/objects/hover_tracker.h"

#include "core/basics/polygons.h"
#include "core/game/utilities.h"
#include "core/objects/draggable.h"
#include "core/objects/hovering.h"
#include "core/objects/socket.h"

// Decides between a region and the inputs in front of it.
static HoverTracker::Hovered ChooseRegionOrInput(const Ref<ISensitive>& region,
                                                 const List<IRequireOrderAndLayerUpdate*>& inputs) {
    if (inputs.empty()) return {region, nullptr};
    // The first input that passes the hierarchy test decides alone. If the region holds it, the
    // input doesn't count. Otherwise the input counts, and the region stays only if both are part
    // of the same object.
    for (auto* input : inputs) {
        if (!Physics2DExtensions::IsInsideGameObject(region->gameObject, input->gameObject)) continue;
        if (region->Holds(*input)) return {region, nullptr};
        return {region->IsPartOfSameObject(*input) ? region : nullptr, As<IInput>(input)};
    }
    return {region, As<IInput>(inputs.front())};
}

HoverTracker::Hovered HoverTracker::FindHovered(Vector2 finger) {
    Ref<ISensitive> region = thing.Physics()->GetSensitiveUnderMe(&thing, finger);
    auto inputs = thing.Physics()->IsOverIInputs(finger);
    if (!region) return {nullptr, inputs.empty() ? nullptr : As<IInput>(inputs.front())};
    // Inputs behind the region can't compete with it.
    std::erase_if(inputs,
                  [&](auto* input) { return !KTUtilities::IsAInFront(input->SortingGroup(), region->SortingGroup()); });
    Hovered hovered = ChooseRegionOrInput(region, inputs);
    // Asked last, so a region that refuses the thing has still hidden the inputs behind it.
    if (!region->Matches(&thing)) hovered.region = nullptr;
    return hovered;
}

void HoverTracker::Update(Vector2 finger) {
    auto [region, input] = FindHovered(finger);
    // Read before UpdateRegion, because its listeners may give the thing another socket.
    // UpdateSocket notices that by comparing with the old one.
    Ref<KTSocket> socketBefore = thing.CurrentSocketParent();
    UpdateRegion(region, finger);
    if (thing.IsMoving()) UpdateSocket(FindSocket(region), socketBefore, finger);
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
    // Emptied before the calls, so listeners don't find the old region here, and it stays empty if
    // one of them ends the hold.
    currentSensitive = nullptr;
    if (regionBefore) regionBefore->LeaveRegion(&thing, finger);
    if (hoveringBefore) thing.OnOverHoverExit(&thing, hoveringBefore);
    if (!region || !thing.IsMoving()) return;
    // A new region gets only the entry from here. Holding begins with the next Update, which is
    // why EnterRegionBeside calls Update twice.
    currentSensitive = region;
    region->EnterRegion(&thing, finger);
    if (hovering && thing.IsMoving()) thing.OnOverHoverEnter(&thing, hovering);
}

// The socket that would react if the finger let the thing go now. The thing's scripts are asked again whether they
// refuse it: FindHovered doesn't ask those of classes derived from KTDraggableObject, and the region's listeners may
// have changed the answer since then.
Ref<KTSocket> HoverTracker::FindSocket(const Ref<ISensitive>& region) {
    Ref<KTSocket> socket = As<KTSocket>(region);
    if (!socket || thing.socketIgnoreInterogations.Invoke(socket)) return nullptr;
    auto* tag = thing.ContainsSocketTag(socket->socketTag);
    return tag && socket->IsFitting(&thing, *tag) ? socket : nullptr;
}

// Listeners may change the thing's socket, and then their choice counts.
void HoverTracker::UpdateSocket(Ref<KTSocket> socket, const Ref<KTSocket>& socketBefore, Vector2 finger) {
    if (socket && socket == socketBefore) {
        thing.OnOverSocketHold(&thing, socket);
        socket->HoldOverRegion(&thing, finger);
    } else {
        if (socketBefore) {
            thing.OnOverSocketExit(&thing, socketBefore);
            socketBefore->LeaveRegion(&thing, finger);
        }
        // The thing's socket is still socketBefore during this event, unless a listener has
        // changed it. The new one is set in the last line.
        if (socket)
            thing.OnOverSocketEnter(&thing, socket);
        else if (thing.CurrentSocketParent() == socketBefore)
            thing.SetCurrentSocketParent(nullptr);
    }
    if (!thing.IsMoving()) return;
    auto* tag = socket ? thing.ContainsSocketTag(socket->socketTag) : nullptr;
    thing.SetCurrentSocketTag(tag);
    if (socket && !tag) {  // a listener has taken the tag away
        if (socketBefore) socketBefore->LeaveRegion(&thing, finger);
        socket = nullptr;
    }
    if (thing.CurrentSocketParent() == socketBefore) thing.SetCurrentSocketParent(socket);
}

// Searches for nothing: the events go to the region that is stored here and to the socket that the
// thing has now.
void HoverTracker::Drag(Vector2 finger) {
    if (currentSensitive) currentSensitive->DragOverRegion(&thing, finger);
    if (Ref<KTSocket> socket = thing.CurrentSocketParent()) thing.OnOverSocketDrag(&thing, socket);
    if (Ref<KTHovering> hovering = As<KTHovering>(currentSensitive)) thing.OnOverHoverDrag(&thing, hovering);
}

void HoverTracker::Drop(Vector2 finger) {
    if (currentSensitive) currentSensitive->LeaveRegion(&thing, finger);
    // Asked again, because currentSensitive may have been emptied during LeaveRegion.
    if (currentSensitive) currentSensitive->DropOverRegion(&thing, finger);
    currentSensitive = nullptr;
}
