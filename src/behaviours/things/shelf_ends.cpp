#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "core/objects/visible_place.h"
#include "core/script.h"

namespace {

// A shelf that pushes things back when they land at its very end.
class KTCPlacementColliderHelper : public KTBehaviour {
    COMPONENT(KTCPlacementColliderHelper, KTBehaviour)
    float offset = 0;
    bool leftSide = false, bothSide = false;

    void Start() override {
        if (auto surface = Get<KTPlacementCollider>()) Listen(surface->OnCollision, &Self::AdjustPosition);
    }

  private:
    void AdjustPosition(const Collision2D& collision) {
        auto thing = collision.otherObject->Get<KTDraggableObject>();
        auto edge = Get<EdgeCollider2D>();
        if (!thing || !edge || edge->Points().size() < 2) return;
        float half = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).width / 2;
        float leftEnd = edge->Points()[0].x;
        float rightEnd = edge->Points()[1].x;
        float x = thing->LocalPosition().x;
        if (half >= std::abs(leftEnd)) return;  // wider than the shelf
        bool isAtLeft = bothSide ? std::abs(x - leftEnd) < std::abs(x - rightEnd) : leftSide;
        float to = isAtLeft ? std::max(x, leftEnd + half + offset) : std::min(x, rightEnd - half - offset);
        if (to == x) return;
        float lift = WorldPosition().y + edge->EdgeRadius() - thing->Physics()->SupportBottom();
        Vector2 landingPlace = thing->WorldPosition();
        thing->SetLocalPosition({to, thing->LocalPosition().y + lift});
        // When it has only moved aside there, from a thing that lies at the end, it stays: or it would go on for ever.
        if (collision.relativeVelocity == Vector2() && IsInsideAnother(*thing)) thing->SetWorldPosition(landingPlace);
        thing->Physics()->SetVelocity({0, thing->Physics()->Velocity().y});  // else it slides out again
    }
};
DESCRIBE(KTCPlacementColliderHelper, offset, leftSide, bothSide);

}  // namespace
