/*
 * Keeps a record of each thing held over a region, and chooses one region when several lie under a
 * finger. EnterRegion makes the record, HoldOverRegion updates it and LeaveRegion removes it.
 * Targets below the region narrow down what it accepts: Prepare collects them and adds their veto
 * to the scripts that Refuses asks. GetSensitive drops regions that refuse the thing, then
 * compares the others one by one with FrontFirst.
 */
#include "core/objects/sensitive.h"

#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/sensitive_targets.h"
#include "engine/scene/frame.h"

DESCRIBE(ISensitive);

void ISensitive::Prepare() {
    // A region may contain another region, whose targets must not count here as well.
    for (auto* target : gameObject->AllWithin<KTSensitiveTargetBase>())
        if (target->Above<ISensitive>() == this) sensitiveTargets.push_back(target);
    draggableIgnoreInterogations.Add(this, &Self::ShouldIgnoreDraggable);
}

ISensitive::HoveringData* ISensitive::GetHoverData(const KTDraggableObject* thing) {
    // The records are in a std::list, so the returned pointer stays valid while other things come
    // and go, until this record is erased.
    for (auto& data : sensedObjects)
        if (data.draggable == thing) return &data;
    return nullptr;
}

float ISensitive::GetHoverTime(const KTDraggableObject* thing) {
    auto* data = GetHoverData(thing);
    return data ? data->hoverTime : 0;
}

Ref<KTSensitiveTargetBase> ISensitive::GetTarget(KTDraggableObject* thing) {
    for (auto& target : sensitiveTargets) {
        // The target's own centre stands in for the pointer. A test by pointer distance therefore
        // passes for a positive radius, while the other sweep types still measure the thing
        // itself.
        if (target && target->Accepts(thing, *this, target->Centre())) return target;
    }
    return nullptr;
}

Ref<KTSensitiveTargetBase> ISensitive::FindTarget(KTDraggableObject* thing, Vector2 position) {
    for (auto& target : sensitiveTargets)
        if (target && target->Accepts(thing, *this, position)) return target;
    return nullptr;
}

bool ISensitive::ShouldIgnoreDraggable(KTDraggableObject* thing, Vector2 position) {
    auto target = FindTarget(thing, position);
    auto* data = GetHoverData(thing);
    // A question can change the record: the accepting target becomes active. When none accepts,
    // the previous one stays, so activeTarget may name a target that the thing has left.
    if (target && data) data->activeTarget = target;
    // A region without targets refuses nothing here.
    return !target && !sensitiveTargets.empty();
}

bool ISensitive::Refuses(KTDraggableObject* thing, Vector2 position) {
    return draggableIgnoreInterogations.Invoke(thing, position);
}

void ISensitive::EnterRegion(KTDraggableObject* thing, Vector2 position) {
    // Records whose thing no longer exists are cleared here, because LeaveRegion can't find them
    // by their thing.
    std::erase_if(sensedObjects, [](auto& data) { return !data.draggable; });
    // Entering again keeps the old record together with its hoverTime.
    if (!GetHoverData(thing)) sensedObjects.push_back({thing});
    // The last one that accepts the thing counts, until ShouldIgnoreDraggable is asked, which takes the first.
    for (auto& target : sensitiveTargets)
        if (target && target->Accepts(thing, *this, position)) GetHoverData(thing)->activeTarget = target;
}

void ISensitive::HoldOverRegion(KTDraggableObject* thing, Vector2 position) {
    auto* data = GetHoverData(thing);
    if (!data) return;
    data->pointerPosition = position;
    data->hoverTime += Time::Delta();
}

void ISensitive::LeaveRegion(KTDraggableObject* thing, Vector2) {
    std::erase_if(sensedObjects, [&](auto& data) { return data.draggable == thing; });
}

void ISensitive::DragOverRegion(KTDraggableObject*, Vector2) {}
void ISensitive::DropOverRegion(KTDraggableObject*, Vector2) {}

bool ISensitive::Holds(const IRequireOrderAndLayerUpdate& input) const {
    auto* thing = As<const KTDraggableObject>(&input);
    return input.transform->IsWithin(transform) || (thing && thing->Holder());
}

bool ISensitive::IsPartOfSameObject(const IRequireOrderAndLayerUpdate& input) const {
    auto whole = transform->Parent();
    return whole && input.transform != whole && input.transform->IsWithin(whole);
}

// ---- choosing one region

static bool IsPartOfThing(ISensitive* region) {
    // Regions of a character are exempt, so they go on blocking what is behind them.
    return region->Above<KTDraggableObject>() && !region->Above<ICharacter>();
}

Ref<ISensitive> ISensitive::GetSensitive(Object* caller, Vector2 position, const List<ISensitive*>& candidates) {
    // For a derived class thing is null, so below nothing is refused and no region is erased.
    // FrontFirst casts the caller itself and still compares the tags.
    bool isPlainDraggable = &caller->GetType() == &TypeOf<KTDraggableObject>();
    auto* thing = isPlainDraggable ? As<KTDraggableObject>(caller) : nullptr;
    List<ISensitive*> willingRegions;
    for (auto* candidate : candidates) {
        if (!candidate->Enabled() || (thing && candidate->Refuses(thing, position))) continue;
        willingRegions.push_back(candidate);
    }
    // A thing that lies about, like a plate in front of a bin, doesn't block other things that only fit the bin.
    auto fits = [&](ISensitive* region) { return thing && region->Matches(thing); };
    if (std::ranges::any_of(willingRegions, fits))
        std::erase_if(willingRegions, [&](ISensitive* region) { return !fits(region) && IsPartOfThing(region); });
    ISensitive* chosen = nullptr;
    // The order of candidates matters for siblings without a matching tag: the earlier one stays
    // chosen.
    for (auto* candidate : willingRegions)
        if (FrontFirst(caller, chosen, candidate)) chosen = candidate;
    return chosen;
}

bool ISensitive::FrontFirst(Object* caller, ISensitive* current, ISensitive* candidate) {
    if (!current) return true;
    auto isInFront = [&] { return KTUtilities::IsAInFront(candidate->SortingGroup(), current->SortingGroup()); };
    auto parent = current->transform->Parent();
    // Drawing order alone decides between unrelated regions. The tags count only for siblings, or
    // when the current region lies directly below the candidate.
    if (parent != candidate->transform->Parent() && parent != candidate->transform) return isInFront();

    auto* thing = As<KTDraggableObject>(caller);
    // Among relatives, a candidate without a matching tag can't replace the current region, even
    // from in front.
    if (!thing || !candidate->Matches(thing)) return false;
    // A matching candidate beats one that doesn't match, even from behind. If both match, the one
    // in front wins.
    return !current->Matches(thing) || isInFront();
}
