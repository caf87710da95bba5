#include "engine/animate/tween.h"
#include "engine/ui/scroll_rect.h"

namespace {

// Scrolls the view beside it until an item stands in the middle of the viewport.
class ScrollRectEnsureVisible : public Component {
    COMPONENT(ScrollRectEnsureVisible, Component)
    Ref<RectTransform> Viewport;

    void CenterOnItem(Ref<RectTransform> target, float time, std::function<void()> then = {}) {
        auto view = Get<ScrollRect>();
        if (!target) return;
        Vector2 way = Middle(Viewport ? Viewport.get() : view->Viewport()) - Middle(target);
        Vector2 hidden = view->Content()->WorldRect().Size() - view->Viewport()->WorldRect().Size();
        Vector2 to = view->NormalizedPosition();
        bool isFree = view->Movement() == ScrollRect::MovementType::Unrestricted;
        auto step = [&](float place, float way, float hidden) {
            if (hidden <= 0) return place;
            return isFree ? place - way / hidden : Clamp01(place - way / hidden);
        };
        if (view->IsHorizontal()) to.x = step(to.x, way.x, hidden.x);
        if (view->IsVertical()) to.y = step(to.y, way.y, hidden.y);
        view->StopMovement();
        Tween::Stop(this);
        if (time <= 0) {
            view->SetNormalizedPosition(to);
            return;
        }
        auto show = [view](Vector3 place) { view->SetNormalizedPosition(place); };
        auto motion =
            Tween::Value(this, Vector3(view->NormalizedPosition()), Vector3(to), time, show).Ease(Ease::InSine);
        if (then) motion.Then(this, std::move(then));
    }

    void Show(std::string item) {
        CenterOnItem(As<RectTransform>(Get<ScrollRect>()->Content()->FindChild(item)), 0.6f);
    }

  private:
    static Vector2 Middle(const RectTransform* rect) {
        Rect world = rect->WorldRect();
        return {world.x + world.width / 2, world.y + world.height / 2};
    }
};
DESCRIBE(ScrollRectEnsureVisible, Viewport)
.NotSaved();
METHODS(ScrollRectEnsureVisible, Show);

}  // namespace
