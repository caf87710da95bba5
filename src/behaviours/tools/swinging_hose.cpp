/*
 * Hangs a tube from this object to the nozzle in each frame while the room is shown, and splits
 * its links between two lines, so that the part near the tap and the rest can be sorted
 * separately.
 */
#include "behaviours/tools/swinging_hose.h"

#include "engine/object/unused_fields.h"

DESCRIBE_WITH_UNUSED(KTCGrandparentsHose, end, backLine, frontLine, UNUSED_FIELD(float, ySin),
                     UNUSED_FIELD(float, xCos), UNUSED_FIELD(float, ampX), UNUSED_FIELD(float, ampY), minPoint,
                     cutRadius, lineWidth, layerName, layerOrder);

void KTCGrandparentsHose::Start() {
    for (auto& line : {frontLine, backLine}) {
        if (!line) continue;
        line->SetEnabled(true);  // in older saved rooms a line may be disabled
        line->SetWorldSpace(true);
        line->SetWidth(lineWidth, lineWidth);
        line->SetSortingLayer(std::string(NameOf(layerName)));
        line->SetSortingOrder(layerOrder);
    }
}

void KTCGrandparentsHose::LateUpdate() {
    if (!IsRoomShown() || !end) return;
    tube.floor = WorldPosition().y + minPoint;
    tube.Hang(WorldPosition(), end->WorldPosition());
    List<Vector3> links(tube.Links().begin(), tube.Links().end());
    // With links 0, 0.4, 0.8 and 1.2 from the tap and a cutRadius of 1, cut ends on 1.2. Both
    // lines include that link, so no gap shows. Without a backLine, the front one draws
    // everything.
    auto cut = links.begin();
    while (backLine && cut + 1 != links.end() && Distance(Vector2(*cut), WorldPosition()) <= cutRadius) ++cut;
    if (backLine) backLine->SetPositions({links.begin(), cut + 1});
    if (!frontLine) return;
    frontLine->SetPositions({cut, links.end()});
    frontLine->SetSortingOrder(end->SortingOrder());
}
