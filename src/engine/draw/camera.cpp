#include "engine/draw/camera.h"

#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"
#include "engine/draw/painter.h"
#include "engine/draw/screen.h"
#include "engine/scene/frame.h"

DESCRIBE(Camera, orthographicSize, viewport, backgroundColor, clear, depth, cullingMask, target);

// All that decides what a camera shows of the same scene.
struct Camera::Sight {
    Vector4 clipX, clipY;
    Rect seen;
    LayerMask mask;
    Rect area;
    Color background;
    CameraClear clear;
    const RenderTexture* target;
    bool operator==(const Sight&) const = default;
};

namespace {
constexpr Vector2Int kUsualSize{1280, 720};
Vector2Int screenSize = kUsualSize;
std::vector<Camera*> cameras;  // that are on
const AtReset usualSize([] { screenSize = kUsualSize; });
}  // namespace

Vector2Int Camera::ScreenSize() { return screenSize; }
void Camera::SetScreenSize(Vector2Int pixels) { screenSize = {std::max(pixels.x, 1), std::max(pixels.y, 1)}; }

void Camera::OnEnable() { cameras.push_back(this); }
void Camera::OnDisable() { std::erase(cameras, this); }

Ref<Camera> Camera::Main() {
    for (auto* camera : cameras)
        if (camera->gameObject->tag == "MainCamera") return camera;
    return nullptr;
}

Rect Camera::Area() const {
    Vector2 whole = target ? Vector2(target->width, target->height) : Vector2(screenSize.x, screenSize.y);
    return {viewport.x * whole.x, viewport.y * whole.y, viewport.width * whole.x, viewport.height * whole.y};
}

float Camera::Aspect() const {
    Rect area = Area();
    return area.height > 0 ? area.width / area.height : 1;
}

Rect Camera::View() const {
    Vector2 right = transform->Right() * orthographicSize * Aspect(), up = transform->Up() * orthographicSize;
    Vector2 half(std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y));
    Vector2 center = transform->Position();
    return Rect::MinMax(center - half, center + half);
}

Vector3 Camera::ViewportToWorld(Vector2 part) const {
    return transform->Position() + transform->Right() * (part.x * 2 - 1) * orthographicSize * Aspect() +
           transform->Up() * (part.y * 2 - 1) * orthographicSize;
}

Vector3 Camera::ScreenToWorld(Vector2 pixels) const {
    Rect area = Area();
    return ViewportToWorld({(pixels.x - area.x) / area.width, (pixels.y - area.y) / area.height});
}

Vector2 Camera::WorldToScreen(Vector3 world) const {
    Rect area = Area();
    Vector3 away = (world - transform->Position()) / orthographicSize;
    return area.Center() +
           Vector2(away.Dot(transform->Right()) / Aspect(), away.Dot(transform->Up())) * area.Size() / 2;
}

Camera::Sight Camera::Look() const {
    Vector3 x = transform->Right() / (orthographicSize * Aspect()), y = transform->Up() / orthographicSize;
    Vector3 at = transform->Position();
    return {{x.x, x.y, x.z, -x.Dot(at)},
            {y.x, y.y, y.z, -y.Dot(at)},
            View(),
            cullingMask,
            Area(),
            backgroundColor,
            clear,
            target};
}

// ---------------------------------------------------------------------------------------------------------- drawing

void Camera::Render() {
    auto picture = target ? target : Screen::Picture();
    if (!picture || !picture->framebuffer || orthographicSize <= 0) return;
    onPreRender();
    DrawList::Update();
    auto sight = Look();
    Painter painter(sight.seen, sight.mask, 2 * orthographicSize / std::max(sight.area.height, 1.f));
    DrawList::World().Draw(painter);
    {
        gl::Target bound(*picture, sight.area);
        if (clear == CameraClear::Color) gl::Clear(backgroundColor);
        painter.Finish(sight.clipX, sight.clipY);
    }
    onPostRender();
}

Ref<Texture2D> Camera::Photograph(int width, int height) {
    auto picture = RenderTexture::Create(width, height);
    auto usualTarget = std::exchange(target, picture);
    auto usualViewport = std::exchange(viewport, {0, 0, 1, 1});
    Render();
    target = usualTarget, viewport = usualViewport;
    return picture->Copy();
}

bool Camera::Sees(Rect area, int layer) {
    for (auto& sight : sights)
        if ((layer < 0 || sight.mask.Has(layer)) && sight.seen.Overlaps(area)) return true;
    return false;
}

// Has the pictures read that lie around what is seen, so that nothing halts when the camera gets there.
void Camera::LookAhead() {
    std::vector<Texture2D*> wanted;
    for (auto& [clipX, clipY, seen, mask, area, background, clear, target] : sights) {
        Painter painter({seen.x - seen.width, seen.y - seen.height, 3 * seen.width, 3 * seen.height}, mask, 1);
        DrawList::World().Draw(painter);
        auto missing = painter.MissingTextures();
        wanted.insert(wanted.end(), missing.begin(), missing.end());
    }
    Texture2D::ReadAhead(wanted);
}

void Camera::DrawFrame() {
    std::vector<Ref<Camera>> order(cameras.begin(), cameras.end());
    std::stable_sort(order.begin(), order.end(), [](auto& a, auto& b) {
        bool toScreenA = !a->target, toScreenB = !b->target;  // which may show what the others draw
        return toScreenA != toScreenB ? toScreenB : a->depth < b->depth;
    });
    std::vector<Sight> now;
    bool heard = false;
    for (auto& camera : order) {
        now.push_back(camera->Look());
        heard = heard || camera->onPreRender || camera->onPostRender;
    }
    bool moved = now != sights;
    sights = std::move(now);
    auto picture = Screen::Picture();
    if (!picture) return;
    DrawList::Update();
    Texture2D::ContinueReading();
    static bool changedLately = false;
    if (changedLately && Time::Frame() % 15 == 0) LookAhead(), Texture2D::MakeRoom(), changedLately = false;
    if (!DrawList::IsStale() && !moved && !heard) return;  // the last picture still holds
    changedLately = true;
    bool cleared = std::any_of(order.begin(), order.end(),
                               [](auto& camera) { return !camera->target && camera->clear == CameraClear::Color; });
    if (!cleared) picture->Clear(kBlack);
    for (auto& camera : order)
        if (camera) camera->Render();
    DrawList::SetStale(false);
    Screen::Show();
}

std::vector<Camera::Sight> Camera::sights;
const AtFrame Camera::drawing(Frame::Draw, 0, DrawFrame);
