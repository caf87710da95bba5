#include "behaviours/tools/line_hose.h"

DESCRIBE(KTCGrandparentsHose, end, backLine, frontLine, ySin, xCos, ampX, ampY, minPoint, cutRadius, lineWidth,
         layerName, layerOrder);

void KTCGrandparentsHose::Start() {
    tube.line = frontLine;
    frontLine->SetWidth(lineWidth, lineWidth);
    frontLine->SetSortingLayer(std::string(NameOf(layerName)));
    if (backLine) backLine->SetEnabled(false);
}

void KTCGrandparentsHose::LateUpdate() {
    if (!IsRoomShown() || !end) return;
    tube.floor = WorldPosition().y + minPoint;
    frontLine->SetSortingOrder(end->IsMoving() ? end->SortingOrder() : layerOrder);
    tube.Hang(WorldPosition(), end->WorldPosition());
}
