/*
 * Hands out the places in shared sockets and puts things there. The private list records who has
 * which place; Apply copies the same facts into the thing's selectedSocket, inShifter and
 * inModule, and UpdateDraggableShifter works from those copies alone. A new thing goes through
 * ChooseNode, the list and Apply before OnAdded is raised. A thing from a save skips the choice
 * and the event.
 */
#include "behaviours/characters/shifter_data_holder.h"

#include "behaviours/characters/shifter.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"

DESCRIBE(KTEShifterDataHolder, shifters).Ignores({"maxID"});
DESCRIBE(KTEShifterDataHolder::Shifter, uniqueID, name, orderingStyle, keepInSocket, socketTag, modules);
DESCRIBE(KTEShifterDataHolder::ShifterModule, position, rotation, scale, flip).Ignores({"disableSockets"});

// Things name their rows by id, while the other functions want the index found here. If two rows
// share an id, the first one counts.
int KTEShifterDataHolder::GetIndexByID(int id) const {
    for (size_t i = 0; i < shifters.size(); ++i)
        if (shifters[i].uniqueID == id) return int(i);
    return -1;
}

const KTEShifterDataHolder::Shifter* KTEShifterDataHolder::GetShifter(int shifter) const {
    return shifter >= 0 && shifter < int(shifters.size()) ? &shifters[shifter] : nullptr;
}

const KTEShifterDataHolder::Shifter* KTEShifterDataHolder::GetShifterByName(std::string_view name) const {
    for (auto& row : shifters)
        if (row.name == name) return &row;
    return nullptr;
}

// Checks both indexes, so callers may pass -1 or count upwards until they get null.
const KTEShifterDataHolder::ShifterModule* KTEShifterDataHolder::GetNode(int shifter, int module) const {
    auto* row = GetShifter(shifter);
    return row && module >= 0 && module < int(row->modules.size()) ? &row->modules[module] : nullptr;
}

// The things in one row of the socket, in the order of their places.
List<KTEShifterDataHolder::ShifterReference*> KTEShifterDataHolder::In(const KTSocket* socket, int shifter) {
    // Forgets entries whose socket or thing is gone. This must happen before the pointers are
    // collected: they point into the list and are good only until it next grows or shrinks.
    std::erase_if(list, [](auto& entry) { return !entry.socket || !entry.thing; });
    List<ShifterReference*> inRow;
    for (auto& entry : list)
        if (entry.socket == socket && entry.shifter == shifter) inRow.push_back(&entry);
    std::sort(inRow.begin(), inRow.end(), [](auto* a, auto* b) { return a->module < b->module; });
    return inRow;
}

bool KTEShifterDataHolder::IsEmptyNode(const KTSocket* socket, int shifter, int module) const {
    return std::ranges::none_of(list, [&](auto& entry) {
        // The list may still hold entries of destroyed things; their places count as free.
        return entry.thing && entry.socket == socket && entry.shifter == shifter && entry.module == module;
    });
}

bool KTEShifterDataHolder::IsShifterFull(const KTSocket* socket, int shifter) const {
    // Stops at the first missing place. A row that doesn't exist or has no places therefore counts
    // as full.
    for (int i = 0; GetNode(shifter, i); ++i)
        if (IsEmptyNode(socket, shifter, i)) return false;
    return true;
}

// The row index must be valid, it isn't checked here. Returns -1 when no place is free.
int KTEShifterDataHolder::ChooseNode(KTEDraggableShifter* thing, KTSocket* socket, int shifter) {
    auto& row = shifters[shifter];
    // Closes gaps first. With places 0 and 2 of three taken, the second thing moves to 1 and the
    // new one gets 2.
    if (row.orderingStyle == Shifter::OrderingStyle::Sequential) SequentialReorder(socket, shifter);
    List<int> empty;
    for (int i = 0; i < int(row.modules.size()); ++i)
        if (IsEmptyNode(socket, shifter, i)) empty.push_back(i);
    if (empty.empty()) return -1;
    if (row.orderingStyle == Shifter::OrderingStyle::Sequential) return empty.front();
    if (row.orderingStyle == Shifter::OrderingStyle::Random) return RandomOf(empty);
    auto distance = [&](int i) {
        // Measured in world units from where the thing is now, which is why OnOverSocketRecieve
        // moves it back to the finger first.
        return Distance(thing->WorldPosition(), socket->transform->TransformPoint(row.modules[i].position));
    };
    int nearest = empty.front();
    // With equal distances the later place wins, because of the <=.
    for (int i : empty)
        if (distance(i) <= distance(nearest)) nearest = i;
    return nearest;
}

void KTEShifterDataHolder::SequentialReorder(KTSocket* socket, int shifter) {
    int index = 0;
    for (auto* entry : In(socket, shifter)) {
        if (entry->module != index) {
            // The entry gets its new number even if the thing itself isn't moved, so the numbers
            // in the list stay without gaps.
            entry->module = index;
            if (entry->thing->selectedSocket) Apply(entry->thing, socket, shifter, index);  // not if it is leaving
        }
        ++index;
    }
}

int KTEShifterDataHolder::AddDraggableShifterToList(KTEDraggableShifter* thing, KTSocket* socket, int shifter) {
    int module = ChooseNode(thing, socket, shifter);
    if (module < 0) return -1;
    list.push_back({socket, shifter, module, thing});
    Apply(thing, socket, shifter, module);
    thing->OnAdded(thing);
    return module;
}

void KTEShifterDataHolder::AddDraggableShifterToListAfterLoad(KTEDraggableShifter* thing, KTSocket* socket, int shifter,
                                                              int module) {
    if (!GetNode(shifter, module)) return;
    // Drops an earlier entry of the same thing, so that it never holds two places.
    std::erase_if(list, [&](auto& entry) { return !entry.thing || entry.thing == thing; });
    list.push_back({socket, shifter, module, thing});
    // In such a row the socket itself has to hold the thing. If it doesn't yet, the thing becomes
    // its child and the socket takes in its children.
    if (shifters[shifter].keepInSocket && !socket->Contains(thing->Draggable())) {
        KTUtilities::SetParent(thing, socket);
        socket->ReceiveChildren();
    }
    Apply(thing, socket, shifter, module);
}

void KTEShifterDataHolder::RemoveDraggableShifterFromEntireList(KTEDraggableShifter* thing) {
    auto entry = std::ranges::find_if(list, [&](auto& entry) { return entry.thing == thing; });
    // A thing that isn't listed raises no event and keeps its rotation and scale.
    if (entry == list.end()) return;
    thing->OnRemoved(thing);
    auto* row = GetShifter(entry->shifter);
    if (row && row->orderingStyle == Shifter::OrderingStyle::Sequential)
        SequentialReorder(entry->socket, entry->shifter);
    // Searches again instead of using the iterator from above: In() may have erased entries during
    // the reorder and shifted the list.
    std::erase_if(list, [&](auto& entry) { return entry.thing == thing; });
    thing->SetLocalRotation(0);
    thing->SetScale({1, 1});
    auto draggable = thing->Draggable();
    if (auto pictures = draggable->Sprites()) pictures->SetLocalRotation(draggable->defaultRotation);
}

void KTEShifterDataHolder::UpdateDraggableShifter(KTEDraggableShifter* thing) const {
    auto* node = GetNode(thing->inShifter, thing->inModule);
    // Without a place inShifter and inModule are -1, so there is no node and nothing moves.
    if (!node || !thing->selectedSocket) return;
    auto draggable = thing->Draggable();
    auto* tag = draggable->ContainsSocketTag(thing->selectedSocket->socketTag);
    // Two turns are kept apart: the one that the thing has for this kind of socket goes to the
    // thing, the one of the place goes to its pictures.
    draggable->SetLocalRotation(tag ? tag->rotate : 0);
    draggable->SetWorldPosition(thing->selectedSocket->transform->TransformPoint(node->position));
    auto sprites = draggable->Sprites();
    sprites->SetMirror(node->flip);
    sprites->SetLocalRotation(node->rotation);
    sprites->SetScale({node->scale, node->scale});
}

void KTEShifterDataHolder::Apply(KTEDraggableShifter* thing, KTSocket* socket, int shifter, int module) const {
    // These three must be set before UpdateDraggableShifter, which reads them.
    thing->selectedSocket = socket;
    thing->inShifter = shifter;
    thing->inModule = module;
    if (!shifters[shifter].keepInSocket) {
        auto draggable = thing->Draggable();
        // The thing leaves the socket, so that it doesn't count there, and hangs beside it under
        // the same parent. From then on it needs the socket's sorting set by hand, and is
        // kinematic so that it doesn't fall.
        socket->Remove(draggable);
        draggable->transform->SetParent(socket->transform->Parent());
        draggable->UpdateSorting(socket->SortingOrder(), socket->SortingLayerID());
        draggable->Physics()->SetKinematic(true);
    }
    UpdateDraggableShifter(thing);
}
