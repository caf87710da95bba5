#include "engine/draw/camera.h"

#include "engine/device/touch.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"
#include "engine/draw/painter.h"
#include "engine/draw/screen.h"
#include "engine/scene/frame.h"

DESCRIBE(Camera, orthographicSize, viewport, backgroundColor, clear, depth, cullingMask, target);

// Everything but the scene that decides what a camera shows. While it stays equal, the last picture stays right.
struct Camera::Sight {
    Vector4 clipX, clipY;
    Rect seen;
    LayerMask mask;
    Rect area;
    Color background;
    CameraClear clear;
    const RenderTexture* target;
    float pixel;  // size of a pixel in the world
    bool operator==(const Sight&) const = default;

    // Turns a part of the world into pixels of the screen. Part turns pixels back.
    Rect OnScreen(Rect part) const {
        Rect whole = Whole(part);
        return {area.x + (whole.x - seen.x) / pixel, area.y + (whole.y - seen.y) / pixel, whole.width / pixel,
                whole.height / pixel};
    }

    Rect Part(Rect pixels) const {
        Vector2 from(seen.x + (pixels.x - area.x) * pixel, seen.y + (pixels.y - area.y) * pixel);
        Vector2 to = from + pixels.Size() * pixel;
        return Rect::MinMax({std::max(from.x, seen.x), std::max(from.y, seen.y)},
                            {std::min(to.x, seen.XMax()), std::min(to.y, seen.YMax())});
    }

    // Textures for that part of the world which aren't on the card yet.
    std::vector<Texture2D*> Missing(Rect part) const {
        Painter painter(part, mask, pixel);
        DrawList::World().Draw(painter);
        return painter.MissingTextures();
    }

    bool IsUpright() const { return clipX.y == 0 && clipY.x == 0; }
    // Enlarges a part of the view to whole pixels, and by one more pixel on each side, because soft edges reach there.
    Rect Whole(Rect part) const {
        auto edge = [&](float at, float from, float way) {
            return from + (std::round((at - from) / pixel) + way) * pixel;
        };
        return Rect::MinMax(
            {std::max(edge(part.x, seen.x, -2), seen.x), std::max(edge(part.y, seen.y, -2), seen.y)},
            {std::min(edge(part.XMax(), seen.x, 2), seen.XMax()), std::min(edge(part.YMax(), seen.y, 2), seen.YMax())});
    }
};

namespace {
constexpr Vector2Int kUsualSize{1280, 720};
Vector2Int screenSize = kUsualSize;
std::vector<Camera*> cameras;  // the enabled ones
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
    Vector2 right = transform->Right() * orthographicSize * Aspect();
    Vector2 up = transform->Up() * orthographicSize;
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
    Vector3 x = transform->Right() / (orthographicSize * Aspect());
    Vector3 y = transform->Up() / orthographicSize;
    Vector3 at = transform->Position();
    return {{x.x, x.y, x.z, -x.Dot(at)},
            {y.x, y.y, y.z, -y.Dot(at)},
            View(),
            cullingMask,
            Area(),
            backgroundColor,
            clear,
            target,
            2 * orthographicSize / std::max(Area().height, 1.f)};
}

// ---------------------------------------------------------------------------------------------------------- drawing

static bool hasJumped = false;  // the town's camera is at a new place, where the first picture must be sharp

// Draws all that the camera sees, or a part of that.
template <class Sight>
static void Paint(const Camera& camera, RenderTexture& picture, const Sight& sight, Rect part) {
    Painter painter(part, sight.mask, sight.pixel);
    painter.isPart = part != sight.seen;
    DrawList::World().Draw(painter);
    gl::Target bound(picture, sight.area);
    if (painter.isPart) painter.Confine(sight.clipX, sight.clipY);
    if (sight.clear == CameraClear::Color) gl::Clear(sight.background);
    painter.Finish(sight.clipX, sight.clipY, !camera.target && !hasJumped);
}

void Camera::Render() {
    auto picture = target ? target : Screen::Picture();
    if (!picture || !picture->framebuffer || orthographicSize <= 0) return;
    onPreRender();
    DrawList::Update();
    auto sight = Look();
    Paint(*this, *picture, sight, sight.seen);
    onPostRender();
}

Ref<Texture2D> Camera::Photograph(int width, int height) {
    auto picture = RenderTexture::Create(width, height);
    auto usualTarget = std::exchange(target, picture);
    auto usualViewport = std::exchange(viewport, {0, 0, 1, 1});
    Render();
    target = usualTarget;
    viewport = usualViewport;
    return picture->Copy();
}

bool Camera::Sees(Rect area, int layer) {
    for (auto& sight : sights)
        if ((layer < 0 || sight.mask.Has(layer)) && sight.seen.Overlaps(area)) return true;
    return false;
}

// Lets the pictures around the view be read, so that the game doesn't stop when the camera gets there.
void Camera::LookAhead() {
    std::vector<Texture2D*> wanted;
    for (auto& sight : sights) {
        Rect seen = sight.seen;
        auto missing = sight.Missing({seen.x - seen.width, seen.y - seen.height, 3 * seen.width, 3 * seen.height});
        wanted.insert(wanted.end(), missing.begin(), missing.end());
    }
    Texture2D::ReadAhead(wanted);
}

void Camera::ReadAhead() const {
    if (!Screen::Picture()) return;
    DrawList::Update();
    gl::ReadBeside(Look().Missing(View()));
}

// Whether somebody has touched the screen in the last seconds.
static bool IsWatched() {
    constexpr int kLately = 240;  // frames
    static int touchedAt = 0;
    if (!Input::Touches().empty() || touchedAt > Time::Frame()) touchedAt = Time::Frame();
    return Time::Frame() < touchedAt + kLately;
}

void Camera::DrawFrame() {
    std::vector<Ref<Camera>> order(cameras.begin(), cameras.end());
    std::stable_sort(order.begin(), order.end(), [](auto& a, auto& b) {
        bool toScreenA = !a->target, toScreenB = !b->target;  // they come last: they may show what others draw
        return toScreenA != toScreenB ? toScreenB : a->depth < b->depth;
    });
    std::vector<Sight> now;
    bool heard = false;
    for (auto& camera : order) {
        now.push_back(camera->Look());
        heard = heard || camera->onPreRender || camera->onPostRender;
    }
    bool moved = now != sights;
    auto isTown = [](const Sight& sight) { return !sight.target; };  // the first one; later ones draw the buttons
    auto is = std::ranges::find_if(now, isTown), was = std::ranges::find_if(sights, isTown);
    hasJumped = is != now.end() && was != sights.end() && !is->seen.Overlaps(was->seen);
    sights = std::move(now);
    auto picture = Screen::Picture();
    if (!picture) return;
    constexpr float kUnseen = 0.25f, kUnnoticed = 1;  // pixels by which a thing may be beside its place
    const bool isWatched = IsWatched();
    DrawList::tolerance = sights.empty() ? 0 : sights[0].pixel * (isWatched ? kUnseen : kUnnoticed);
    DrawList::Update();
    Texture2D::ContinueReading();
    static bool changedLately = false;
    if (changedLately && Time::Frame() % 15 == 0) {
        LookAhead();
        Texture2D::MakeRoom();
        changedLately = false;
    }
    auto& stale = DrawList::GetStale();
    static bool isNew = false;
    const bool wasNew = std::exchange(isNew, false);
    if (!stale.all && !moved && !heard && (stale.parts.empty() || (wasNew && !isWatched)))
        return;  // the last picture is still right, or good enough for another frame
    isNew = true;
    bool canBePart = !stale.all && !moved && !heard && !order.empty() && order[0]->clear == CameraClear::Color &&
                     std::all_of(sights.begin(), sights.end(), [](auto& s) { return !s.target && s.IsUpright(); });
    if (canBePart) {
        std::vector<Rect> onScreen;  // the parts in pixels, which all cameras draw anew
        for (Rect part : std::exchange(stale.parts, {})) {
            for (auto& seer : sights) {
                if (Rect there = seer.OnScreen(part);
                    seer.seen.Overlaps(part) && std::find(onScreen.begin(), onScreen.end(), there) == onScreen.end())
                    onScreen.push_back(there);
            }
        }
        for (Rect part : onScreen) {
            for (size_t i = 0; i < order.size(); ++i) {
                if (Rect there = sights[i].Part(part); there.width > 0 && there.height > 0)
                    Paint(*order[i], *picture, sights[i], there);
            }
        }
        stale = {false, {}};
        Screen::Show();
        return;
    }
    changedLately = true;
    bool cleared = std::any_of(order.begin(), order.end(),
                               [](auto& camera) { return !camera->target && camera->clear == CameraClear::Color; });
    if (!cleared) picture->Clear(kBlack);
    for (auto& camera : order)
        if (camera) camera->Render();
    stale = {false, {}};
    Screen::Show();
}

std::vector<Camera::Sight> Camera::sights;
const AtFrame Camera::drawing(Frame::Draw, 0, DrawFrame);
