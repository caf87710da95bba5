/*
 * Fits canvases to their cameras, draws the graphics below them and finds the one under a finger.
 * OnEnable and OnDisable keep the shared list of enabled canvases; the frame step places those in
 * it, and FrontGraphicAt searches a sorted copy. An outermost canvas is fitted to its camera
 * unless its mode is World, and nested ones move along as part of its hierarchy. Drawing and hit
 * testing walk the same tree in opposite orders, and both stop at a child with its own canvas.
 */
#include "engine/ui/canvas.h"

#include "engine/draw/painter.h"
#include "engine/scene/frame.h"
#include "engine/ui/graphic.h"

DESCRIBE(Canvas, mode, camera, height, leastWidth, touchable).Needs<RectTransform>();

namespace {

List<Canvas*> enabledCanvases;  // the enabled ones

// Canvases of the mode Screen lie far from everything else. Each has its own camera, which sees only this canvas.
constexpr float kFarBelow = -10000, kApart = 4000;

// Tries heights from -10000 downwards in steps of 4000 and takes the first that has no other
// enabled canvas within 2000: with one at -10000, the newcomer gets -14000. The newcomer itself is
// left out, since FollowCamera may ask for a place when it is already in the list.
Vector3 FreePlace(const Canvas& newcomer) {
    for (float y = kFarBelow;; y -= kApart) {
        auto isHere = [&](auto* canvas) {
            return canvas != &newcomer && std::abs(canvas->transform->Position().y - y) < kApart / 2;
        };
        if (std::ranges::none_of(enabledCanvases, isHere)) return {0, y};
    }
}

}  // namespace

struct CanvasFrame {
    static void PlaceAll() {
        for (auto* canvas : enabledCanvases) canvas->FollowCamera();
    }

    static const AtFrame placing;
};
const AtFrame CanvasFrame::placing(Frame::PlaceCanvases, PlaceAll);

Canvas* Canvas::Of(const Component* widget) {
    for (auto* node = widget->transform; node; node = node->Parent()) {
        for (auto* component : node->gameObject->Components())
            if (&component->GetType() == &TypeOf<Canvas>()) return static_cast<Canvas*>(component);
    }
    return nullptr;
}

Canvas* Canvas::Outermost() {
    auto* canvas = this;
    // The search goes on from the parent, because Of would find this same canvas again and the
    // loop would not end.
    while (auto parent = canvas->transform->Parent()) {
        auto* above = Of(parent);
        if (!above) break;
        canvas = above;
    }
    return canvas;
}

// The outermost canvas decides; the mode and camera of a nested one do not count. The result is
// null while a Screen canvas has no camera yet, so callers must check it.
Camera* Canvas::ShowingCamera() {
    auto* canvas = Outermost();
    if (canvas->mode == CanvasMode::Screen) return canvas->Get<Camera>();
    return canvas->mode == CanvasMode::Camera && canvas->camera ? canvas->camera : Camera::Main();
}

// Whether it and all canvases above it are enabled.
bool Canvas::IsShown() const {
    auto above = gameObject->AllAbove<Canvas>();
    return std::ranges::all_of(above, [](auto* canvas) { return canvas->Enabled(); });
}

void Canvas::OnEnable() {
    if (mode == CanvasMode::Screen) MoveFarAway();
    enabledCanvases.push_back(this);
    FollowCamera();
    Super::OnEnable();
}

void Canvas::OnDisable() {
    Super::OnDisable();
    std::erase(enabledCanvases, this);
}

void Canvas::OnFieldsRead() {
    Super::OnFieldsRead();
    if (ActiveAndEnabled()) FollowCamera();
}

void Canvas::MoveFarAway() {
    if (Outermost() != this) return;
    transform->SetPosition(FreePlace(*this));
    auto eye = Get<Camera>();
    if (!eye) eye = gameObject->Add<Camera>();
    eye->clear = CameraClear::Nothing;
    eye->depth = 100 + float(SortingOrder());
    // FollowCamera scales by this: a height of 720 gives 360, and so a scale of 1 unless
    // leastWidth makes the canvas taller.
    eye->orthographicSize = height / 2;
}

void Canvas::FollowCamera() {
    if (Outermost() != this || mode == CanvasMode::World) return;
    // The mode may have become Screen after OnEnable, and then the canvas has neither its place
    // nor its camera yet.
    if (mode == CanvasMode::Screen && !Get<Camera>()) MoveFarAway();
    auto* eye = ShowingCamera();
    // With a height of 0 and no leastWidth, the scale below would be a division by 0.
    if (!eye || height <= 0) return;
    auto* rect = static_cast<RectTransform*>(transform);
    Vector3 middle = eye->transform->Position();
    // On a narrow screen the canvas grows in height until leastWidth fits. With height 720,
    // leastWidth 1280 and an aspect of 4:3 it becomes 960 high and 1280 wide, and an
    // orthographicSize of 360 gives the scale 720 / 960 = 0.75.
    float wholeHeight = std::max(height, leastWidth / eye->Aspect());
    float scale = eye->orthographicSize * 2 / wholeHeight;
    // Its own z stays, because FrontGraphicAt uses it to order canvases that are otherwise equal.
    rect->SetPosition({middle.x, middle.y, transform->Position().z});
    rect->SetRotation(eye->transform->Rotation());
    rect->SetLocalScale({scale, scale, scale});
    rect->SetSize({wholeHeight * eye->Aspect(), wholeHeight});
}

// ---- what is on it

namespace {

bool HasOwnCanvas(Transform* transform) { return transform->gameObject->Get<Canvas>(); }

// viewport: the nearest rectangle around it that clips. The loops use indices, because SetCulled calls listeners, and
// these may change the components and children.
void DrawBelow(Transform* transform, Painter& painter, const RectTransform* viewport) {
    Rect outerClip = painter.Clip();
    if (auto* rect = As<RectTransform>(transform); rect && rect->clips) {
        painter.NarrowClip(rect->WorldRect());
        viewport = rect;
    }
    auto& components = transform->gameObject->Components();
    for (size_t i = 0; i < components.size(); ++i) {
        auto* graphic = components[i]->Enabled() ? As<Graphic>(components[i]) : nullptr;
        if (!graphic) continue;
        Rect area = graphic->GetRectTransform().WorldRect();
        // Culling goes by the nearest clipping rectangle alone, and is reported before the test of
        // the whole clip. A graphic that is merely outside the painter's clip is skipped without
        // counting as culled.
        graphic->SetCulled(viewport && !viewport->WorldRect().Overlaps(area));
        if (!painter.Clip().Overlaps(area)) continue;
        painter.SetMaterial(graphic->GetMaterial());
        RunGuarded(graphic, "Draw", [&] { graphic->Draw(painter); });
    }
    for (int i = 0; i < transform->ChildCount(); ++i) {
        auto* child = transform->Child(i);
        if (child->gameObject->ActiveSelf() && !HasOwnCanvas(child)) DrawBelow(child, painter, viewport);
    }
    // Siblings drawn after this object must not inherit its narrower clip.
    painter.SetClip(outerClip);
}

// The graphic in front at this point, of the object and all below it.
Graphic* GraphicBelow(Transform* transform, Vector2 point) {
    auto* rect = As<RectTransform>(transform);
    if (rect && rect->clips && !rect->Contains(point)) return nullptr;
    auto children = transform->Children();
    // Goes backwards through the drawing order: last child first, and the object's own graphics
    // after all children, so the first hit is the one drawn on top.
    for (size_t i = children.size(); i-- > 0;) {
        if (!children[i]->gameObject->ActiveSelf() || HasOwnCanvas(children[i])) continue;
        if (auto* graphic = GraphicBelow(children[i], point)) return graphic;
    }
    auto& components = transform->gameObject->Components();
    for (size_t i = components.size(); i-- > 0;) {
        auto* graphic = components[i]->Enabled() ? As<Graphic>(components[i]) : nullptr;
        if (graphic && graphic->raycastTarget && rect->Contains(point)) return graphic;
    }
    return nullptr;
}

}  // namespace

Bounds Canvas::GetBounds() const {
    Rect area = static_cast<RectTransform*>(transform)->WorldRect();
    return Bounds::MinMax(Vector3(area.Min()), Vector3(area.Max()));
}

void Canvas::Draw(Painter& painter) const {
    if (IsShown()) DrawBelow(transform, painter, nullptr);
}

Graphic* Canvas::GraphicAt(Vector2 pixels) {
    auto* eye = ShowingCamera();
    return eye && touchable && IsShown() ? GraphicBelow(transform, eye->ScreenToWorld(pixels)) : nullptr;
}

Graphic* Canvas::FrontGraphicAt(Vector2 pixels) {
    auto order = enabledCanvases;
    // The tuples compare camera depth first, then layer, order in the layer and smaller z. Full
    // ties stay in the order of enabling. A canvas without a hit lets the search go on to the next
    // one.
    std::stable_sort(order.begin(), order.end(), [](auto* a, auto* b) {
        auto place = [](Canvas* canvas) {
            auto* eye = canvas->ShowingCamera();
            return std::tuple(eye ? eye->depth : 0, SortingLayers::Rank(canvas->SortingLayer()), canvas->SortingOrder(),
                              -canvas->transform->Position().z);
        };
        return place(a) > place(b);
    });
    for (auto* canvas : order)
        if (auto* graphic = canvas->GraphicAt(pixels)) return graphic;
    return nullptr;
}
