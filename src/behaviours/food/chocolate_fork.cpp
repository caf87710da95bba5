#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/hovering.h"

namespace {

// A fork. When it is held over a fruit, it picks the fruit up. After a second over a fountain, the fruit is covered
// with chocolate. People eat the fruit from the fork.
class KTCStoresForkForChocolateFruit : public Meal {
    COMPONENT(KTCStoresForkForChocolateFruit, Meal)
    List<Ref<Sprite>> chocolateBlob;  // the looks of a covered fruit
    Ref<AudioClip> dipping;
    List<SensitiveType> fountains;  // tags of the sockets with chocolate; empty: all that the fork fits have some

    void OnOverHoverHold(KTHovering* hover) override {
        Super::OnOverHoverHold(hover);
        constexpr float kLeastHoverSeconds = 0.15f;  // fruits that the fork only passes stay where they are
        if (hover->GetHoverTime(Draggable()) < kLeastHoverSeconds) return;
        auto tip = Within<KTSocket>();
        auto fruit = hover->Above<KTDraggableObject>();
        if (hover->hoverTag != kFountainFruitTag || !fruit || fruit->IsMoving() || tip->Count()) return;
        fruit->LeaveSocket();  // otherwise the holder would stay full
        if (!tip->Receive(fruit)) fruit->BeginDrop();
    }

    void OnOverSocketEnter(KTSocket* socket) override {
        if (fountains.empty() || IsListed(fountains, socket)) After(1, &Self::ChangeToBlob);
    }

    void OnOverSocketExit(KTSocket*) override { CancelAfter(&Self::ChangeToBlob); }

  protected:
    void Taste(KTHovering* mouth) override {
        if (auto food = Within<KTEFoodItem>()) food->Taste(mouth);
    }

  private:
    static constexpr const char* kFountainFruitTag = "change\\change234";

    void ChangeToBlob() {
        auto fruit = Within<KTSocket>()->FirstChild();
        auto food = GetWithin<KTEFoodItem>(fruit);
        if (!food || chocolateBlob.empty() || food->foodSprites == chocolateBlob) return;
        PlaySoundHere(dipping);
        food->currentState += int(chocolateBlob.size()) - food->StateCount();  // a whole fruit stays whole
        food->ChangeLooks(chocolateBlob);
        fruit->Physics()->UpdateColliders();
    }
};
DESCRIBE(KTCStoresForkForChocolateFruit, chocolateBlob, dipping, fountains).ContentOnly({"fountains"});

}  // namespace
