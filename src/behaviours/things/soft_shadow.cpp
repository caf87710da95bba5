#include "core/objects/interactive.h"
#include "core/objects/placement.h"
#include "engine/draw/painter.h"

namespace {

// The soft shadow below a thing, as wide as its pictures. It is seen while the thing stands on some surface.
class SoftShadow : public Renderer {
    COMPONENT(SoftShadow, Renderer)
    Ref<Sprite> sprite;

    Rect Area() const {
        auto physics = Get<KTPhysics>();
        Bounds body = physics->DraggableCollider()->GetBounds();
        float width = body.Size().x * 0.95f;
        float height = width / 5;
        float middle = (body.center.x - transform->Position().x) * (transform->LossyScale().x < 0 ? -1 : 1);
        float feet = physics->SupportBottom() - transform->Position().y;  // of a helmet: its lower edge
        return {middle - width / 2, feet - height / 2, width, height};
    }

    Bounds GetBounds() const override { return BoundsOf(Area()); }
    void Draw(Painter& painter) const override {
        auto thing = Get<KTDraggableObject>();
        auto parent = transform->Parent();
        bool floats = thing->Physics()->Body2D()->GravityScale() < 0;
        bool stands =
            parent && parent->Get<KTPlacementCollider>() && !thing->IsMoving() && !thing->IsFalling() && !floats;
        if (!stands || !sprite || !thing->Sprites()->Active()) return;
        painter.AddSprite(*sprite, Area(), transform->ToWorld(), Color32(kWhite));
    }
};
DESCRIBE(SoftShadow, sprite);

}  // namespace
