#include "behaviours/food/food_item.h"
#include "core/objects/hovering.h"

namespace {

// A fork. When it is held over a fruit, it picks the fruit up. After a second over the fountain, the fruit is covered
// with chocolate. People eat the fruit from the fork.
class KTCStoresForkForChocolateFruit : public Meal {
    COMPONENT(KTCStoresForkForChocolateFruit, Meal)
    List<Ref<Sprite>> chocolateBlob;  // the looks of a covered fruit
    Ref<AudioClip> dipping;

    void OnOverHoverHold(KTHovering* hover) override {
        Super::OnOverHoverHold(hover);
        constexpr float kMeant = 0.15f;  // seconds; fruits that the fork only passes stay where they are
        if (hover->GetHoverTime(Draggable()) < kMeant) return;
        auto tip = Within<KTSocket>();
        auto fruit = hover->Above<KTDraggableObject>();
        if (hover->hoverTag != kFruitTag || !fruit || fruit->IsMoving() || tip->Count()) return;
        fruit->LeaveSocket();  // otherwise the holder would stay full
        if (!tip->Receive(fruit)) fruit->BeginDrop();
    }

    void OnOverSocketEnter(KTSocket* socket) override {
        auto* tag = Draggable()->ContainsSocketTag(socket->socketTag);
        if (tag && tag->onlyDetectHover) After(1, &Self::ChangeToBlob);  // the fountain, not a hand or a holder
    }

    void OnOverSocketExit(KTSocket*) override { CancelAfter(&Self::ChangeToBlob); }

  protected:
    void Taste(KTHovering* mouth) override {
        if (auto food = Within<KTEFoodItem>()) food->Taste(mouth);
    }

  private:
    static constexpr const char* kFruitTag = "change\\change234";  // of the fruits for the fountain

    void ChangeToBlob() {
        auto fruit = Within<KTSocket>()->FirstChild();
        auto food = GetWithin<KTEFoodItem>(fruit);
        if (!food || food->foodSprites == chocolateBlob) return;
        PlaySoundHere(dipping);
        food->currentState += int(chocolateBlob.size()) - food->StateCount();  // a whole fruit stays whole
        food->ChangeLooks(chocolateBlob);
        fruit->Physics()->UpdateColliders();
    }
};
DESCRIBE(KTCStoresForkForChocolateFruit, chocolateBlob, dipping);

}  // namespace
