#include "core/game/utilities.h"
#include "core/script.h"

namespace {

// The cleaning robot, which moves in its room. It is always drawn in front of things that stand higher.
class KTCMallUpdateOrder : public KTBehaviour {
    COMPONENT(KTCMallUpdateOrder, KTBehaviour)
    void Update() override {
        if (auto thing = Get<KTDraggableObject>())
            thing->SetSortingOrder(KTUtilities::GetOrderByY(thing->Physics()->SupportBottom()));
        else if (auto picture = Get<SpriteRenderer>())
            KTUtilities::QuickSort(Get<SortingGroup>(), KTUtilities::GetOrderByY(picture->GetBounds().Min().y));
    }
};
DESCRIBE(KTCMallUpdateOrder).NotSaved().Needs<SortingGroup>();

}  // namespace
