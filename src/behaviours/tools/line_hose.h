#pragma once
#include "behaviours/generic/tube.h"
#include "core/script.h"

// A hose that hangs from its own object, the tap, to a nozzle that is carried about. Pumps have it, too.
class KTCGrandparentsHose : public KTBehaviour {
    COMPONENT(KTCGrandparentsHose, KTBehaviour)

    Ref<KTDraggableObject> end;   // the nozzle
    Ref<LineRenderer> backLine;   // draws what is within cutRadius of the tap, if that shall stay behind
    Ref<LineRenderer> frontLine;  // draws the rest, in front while the nozzle is held
    float minPoint = -10;         // the lowest that it hangs, from the tap
    float cutRadius = 1, lineWidth = 0.5f;
    SpriteLayer layerName = SpriteLayer::S_INTERACTIVE;
    int layerOrder = 0;

    void Start() override;
    void LateUpdate() override;

  private:
    Tube tube;
};
