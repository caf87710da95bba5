/*
 * Hangs a tube from this object to its end in every late update while the room is shown, using
 * frontLine alone.
 */
#include "behaviours/tools/line_hose.h"

#include "engine/object/kept.h"

DESCRIBE_WITH_KEPT(KTCGrandparentsHose, end, backLine, frontLine, KEPT(float, ySin), KEPT(float, xCos),
                   KEPT(float, ampX), KEPT(float, ampY), minPoint, cutRadius, lineWidth, layerName, layerOrder);

void KTCGrandparentsHose::Start() {
    tube.line = frontLine;
    frontLine->SetWidth(lineWidth, lineWidth);
    frontLine->SetSortingLayer(std::string(NameOf(layerName)));
    if (backLine) backLine->SetEnabled(false);
}

void KTCGrandparentsHose::LateUpdate() {
    if (!IsRoomShown() || !end) return;
    // minPoint counts from the tap, but the floor is a world height: a tap at 3 with -10 gives -7.
    tube.floor = WorldPosition().y + minPoint;
    frontLine->SetSortingOrder(end->IsMoving() ? end->SortingOrder() : layerOrder);
    tube.Hang(WorldPosition(), end->WorldPosition());
}
