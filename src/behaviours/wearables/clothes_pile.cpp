/*
 * Stacks the outfits in one socket as a neat pile. A thing without KTEClothing is neither refused
 * nor stacked. When an outfit arrives or a thing leaves, Rearrange places the whole pile anew from
 * the bottom up.
 */
#include "behaviours/wearables/clothing.h"
#include "core/script.h"

namespace {

// A socket for a neat pile of folded clothes. The pile has at most maxNum - 1 pieces.
class KTCStackClothes : public KTResponse {
    COMPONENT(KTCStackClothes, KTResponse)
    float offsetY = 0.1388f;  // from one to the next
    int maxNum = 0;

    bool Refuses(KTDraggableObject* thing) override {
        // The newcomer counts too: with maxNum 4 and three pieces here, 3 + 1 >= 4 refuses the
        // fourth.
        return thing->Get<KTEClothing>() && int(Pile().size()) + 1 >= maxNum;
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        if (!thing->Get<KTEClothing>()) return;
        // Rearrange measures this collider, so it is updated first.
        thing->Physics()->UpdateColliders();
        Rearrange();
    }

    void OnRemovedObject(KTDraggableObject*) override { Rearrange(); }

  private:
    static constexpr float kHeightAboveGround = 0.035f;

    List<KTDraggableObject*> Pile() {
        List<KTDraggableObject*> pile;
        for (auto& thing : Socket()->DraggablesList())
            if (thing && thing->Get<KTEClothing>()) pile.push_back(thing);
        return pile;
    }

    void Rearrange() {
        auto pile = Pile();
        if (int(pile.size()) >= maxNum) return;
        auto edges = [](KTDraggableObject* thing) { return thing->Physics()->DraggableCollider()->GetBounds(); };
        for (size_t i = 0; i < pile.size(); ++i) {
            float above = pile[i]->WorldPosition().y - edges(pile[i]).Min().y;
            pile[i]->SetLocalPosition({0, kHeightAboveGround + (Socket()->CalcFromBase ? above : 0)});
            // The lower edge comes offsetY above the top of the piece below, which this loop has
            // already placed.
            if (i > 0) pile[i]->SetWorldPositionY(edges(pile[i - 1]).Max().y + above + offsetY);
            // With maxNum 5, four pieces get -7 to -4, so upper ones are in front.
            pile[i]->SetSortingOrder(int(i) - maxNum - 2);  // the pile lies behind other things
        }
    }
};
DESCRIBE(KTCStackClothes, offsetY, maxNum);

}  // namespace
