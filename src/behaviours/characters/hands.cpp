#include "behaviours/characters/hands.h"

#include "core/game/utilities.h"

namespace {

// On a hand that is closed.
class ClosedHand : public KTBehaviour {
    COMPONENT(ClosedHand, KTBehaviour)
    std::vector<Ref<Object>> neededBy;
};
DESCRIBE(ClosedHand)
.NotSaved().NotPlaced("code makes it");

}  // namespace

void OpenHand(const Ref<KTSocket>& hand, bool open, Object* who) {
    if (!hand) return;
    Ref<ClosedHand> closed = hand->Get<ClosedHand>();
    if (!open) {
        if (!closed) closed = hand->gameObject->Add<ClosedHand>();
        std::erase(closed->neededBy, who);
        closed->neededBy.push_back(who);
        hand->DiscardAll();
    } else if (closed) {
        std::erase_if(closed->neededBy, [who](auto& other) { return !other || other == who; });
        if (!closed->neededBy.empty()) return;
        DestroyNow(closed);
    }
    hand->Collider()->SetEnabled(open);
}

void KeepFaceFree(const Ref<KTSocket>& neck, const Ref<KTSocket>& hand) {
    if (!neck || !hand) return;
    hand->OvverideDraggableLocalPosition = [neck, hand](Vector2 place) {
        constexpr float kUsualGrip = -0.3f, kTallestToy = 1.5f, kHalfFace = 0.35f, kChin = 0.1f;
        auto& held = hand->DraggablesList().back();
        auto pictures = held->Sprites();
        if (!pictures) return place;
        auto bounds = KTUtilities::CalculateBoundsFromRenderers(pictures->gameObject);
        if (bounds.height > kTallestToy && place.y != kUsualGrip) return place;

        Vector2 palm = hand->LocalPosition(), pivot = held->WorldPosition();
        float top = bounds.yMax() - pivot.y, belowFace = neck->LocalPosition().y - palm.y - top, onFloor = -palm.y;
        place.y = std::min(place.y, std::max(belowFace, onFloor));
        if (place.y < belowFace + kChin) return place;
        float side = palm.x < 0 ? -1 : 1, inwards = bounds.width / 2 - side * (bounds.x - pivot.x);
        place.x = side * std::max(side * place.x, kHalfFace + inwards - std::abs(palm.x));
        return place;
    };
}
