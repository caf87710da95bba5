#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/effect.h"

namespace {

// A dish with a lid. While the lid is on, nothing can be put in.
class KTEDish : public KTBehaviour {
    COMPONENT(KTEDish, KTBehaviour)
    Ref<KTSocket> cap, food;
    Effect particle;  // a puff in the colour of the food that is put in

    void Start() override {
        if (cap) {
            Listen(cap->OnReceivedObject, &Self::HandleCapChanged);
            Listen(cap->OnRemovedObject, &Self::HandleCapChanged);
            Listen(cap->OnGrownBack, &Self::HandleCapChanged);
            HandleCapChanged();
        }
        if (food && particle) Listen(food->OnReceivedObject, &Self::Food_OnReceivedObject);
    }

  private:
    void HandleCapChanged() {
        if (food) food->SetCollider(!cap->FirstPresent());
    }

    void Food_OnReceivedObject(KTDraggableObject* thing) {
        if (auto eaten = thing->Get<KTEFoodItem>()) particle.SetColor(eaten->eatParticleColor);
        particle.Play();
    }
};
DESCRIBE(KTEDish, cap, food, particle);

}  // namespace
