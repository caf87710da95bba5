#pragma once
#include "behaviours/motion/tube.h"
#include "core/script.h"

// A hose that hangs from this object, the tap, to a nozzle. Fingers carry the nozzle about. Pumps have such a hose,
// too. For new places, take a KTEHose.
class KTCGrandparentsHose : public KTBehaviour {
    COMPONENT(KTCGrandparentsHose, KTBehaviour)

    Ref<KTDraggableObject> end;   // the nozzle
    Ref<LineRenderer> backLine;   // draws the part within cutRadius of the tap, behind other things; may be null
    Ref<LineRenderer> frontLine;  // draws the rest, with the nozzle's sorting order
    float minPoint = -10;         // height of the lowest point, from the tap
    float cutRadius = 1, lineWidth = 0.5f;
    SpriteLayer layerName = SpriteLayer::S_INTERACTIVE;
    int layerOrder = 0;

    void Start() override;
    void LateUpdate() override;

  private:
    Tube tube;
};
