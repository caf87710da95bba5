#include "engine/animate/tween.h"
#include "engine/ui/scroll_rect.h"

namespace {

// Scrolls the view beside it until an item stands in the middle of the viewport.
class ScrollRectEnsureVisible : public Component {
    COMPONENT(ScrollRectEnsureVisible, Component)
    Ref<RectTransform> Viewport;

    void CenterOnItem(Ref<RectTransform> target, float time, std::function<void()> then = {}) {
        if (target) ScrollToPosition(PositionFor(*Get<ScrollRect>(), target), time, std::move(then));
    }

    // From 0, 0 to 1, 1: the normalized position of the view.
    void ScrollToPosition(Vector2 to, float time, std::function<void()> then = {}) {
        auto view = Get<ScrollRect>();
        view->StopMovement();
        Tween::Stop(this);
        if (time <= 0) {
            view->SetNormalizedPosition(to);
            return;
        }
        auto show = [view](Vector3 position) { view->SetNormalizedPosition(position); };
        auto motion =
            Tween::Value(this, Vector3(view->NormalizedPosition()), Vector3(to), time, show).Ease(Ease::InSine);
        if (then) motion.Then(this, std::move(then));
    }

    void Show(std::string item) {
        CenterOnItem(As<RectTransform>(Get<ScrollRect>()->GetContent()->FindChild(item)), kSeconds);
    }

    static constexpr float kSeconds = 0.6f;  // of a motion that content begins

  private:
    // The normalized position of the view with the target in the middle. It goes from 0 to 1 while the hidden part of
    // the content passes the viewport.
    Vector2 PositionFor(const ScrollRect& view, const RectTransform* target) const {
        Vector2 distance = Middle(Viewport ? Viewport.get() : view.Viewport()) - Middle(target);
        Vector2 hiddenSize = view.GetContent()->WorldRect().Size() - view.Viewport()->WorldRect().Size();
        bool isFree = view.Movement() == ScrollRect::MovementType::Unrestricted;
        auto moved = [&](float position, float way, float hidden) {
            if (hidden <= 0) return position;
            position -= way / hidden;
            return isFree ? position : Clamp01(position);
        };
        Vector2 to = view.NormalizedPosition();
        if (view.IsHorizontal()) to.x = moved(to.x, distance.x, hiddenSize.x);
        if (view.IsVertical()) to.y = moved(to.y, distance.y, hiddenSize.y);
        return to;
    }

    static Vector2 Middle(const RectTransform* rect) {
        Rect world = rect->WorldRect();
        return {world.x + world.width / 2, world.y + world.height / 2};
    }
};
DESCRIBE(ScrollRectEnsureVisible, Viewport).NotSaved();
METHODS(ScrollRectEnsureVisible, Show);
METHOD_AS(ScrollRectEnsureVisible, CenterOnItem, [](ScrollRectEnsureVisible& view, Ref<RectTransform> item) {
    view.CenterOnItem(item, ScrollRectEnsureVisible::kSeconds);
});
METHOD_AS(ScrollRectEnsureVisible, ScrollToPosition, [](ScrollRectEnsureVisible& view, float position) {
    view.ScrollToPosition({position, position}, ScrollRectEnsureVisible::kSeconds);
});

}  // namespace
