#include "core/script.h"
#include "engine/math/random.h"

namespace {

// A scale, whose pointer swings out when something is put on it.
class KTEWeight : public KTResponse {
    COMPONENT(KTEWeight, KTResponse)
    RComponent rotateThis;  // the pointer's Transform

    void OnReceivedObject(KTDraggableObject*) override {
        bool wasThere = isQuiet && Pointer()->LocalEuler().z != 0;  // already before a restart
        if (!wasThere) Point(Random::Range(-30, 50));
    }

    void OnRemovedObject(KTDraggableObject*) override { Point(0); }
    void Point(float degrees) { Pointer()->SetLocalEuler({0, 0, degrees}); }

  private:
    Ref<Transform> Pointer() const { return rotateThis.GetTarget<Transform>(); }
};
DESCRIBE(KTEWeight, rotateThis).NotSaved();

}  // namespace
