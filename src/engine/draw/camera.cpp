#include "engine/draw/camera.h"

#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/draw/draw_list.h"
#include "engine/draw/gl.h"
#include "engine/draw/graphics_card.h"
#include "engine/draw/painter.h"
#include "engine/draw/screen.h"
#include "engine/scene/frame.h"

DESCRIBE(Camera, orthographicSize, viewport, backgroundColor, clear, depth, cullingMask, target)
    .ContentOnly({"orthographicSize", "viewport", "backgroundColor", "clear", "depth", "cullingMask", "target"});

namespace {

std::vector<Camera*> enabledCameras;
int lastTouchedFrame = 0;
bool hasWaited = true;  // whether the last frame left the picture of a new place to this one; a town's first can't wait
const AtReset startAnew([] {
    lastTouchedFrame = 0;
    hasWaited = true;
});

}  // namespace

void Camera::OnEnable() { enabledCameras.push_back(this); }
void Camera::OnDisable() { std::erase(enabledCameras, this); }

Ref<Camera> Camera::Main() {
    for (auto* camera : enabledCameras)
        if (camera->gameObject->tag == "MainCamera") return camera;
    return nullptr;
}

Rect Camera::Area() const {
    auto [width, height] = target ? Vector2Int{target->width, target->height} : Device::ScreenSize();
    Vector2 targetSize(width, height);
    return {viewport.x * targetSize.x, viewport.y * targetSize.y, viewport.width * targetSize.x,
            viewport.height * targetSize.y};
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
    Vector3 offset = (world - transform->Position()) / orthographicSize;
    Vector2 fromCenter(offset.Dot(transform->Right()) / Aspect(), offset.Dot(transform->Up()));  // -1 to 1
    return area.Center() + fromCenter * area.Size() / 2;
}

// ---- what it sees

static bool hasJumped = false;  // the town's camera is at a new place, where the first picture must be sharp

// Everything but the scene that decides what a camera shows. While it stays equal, the last picture stays right.
struct Camera::Sight {
    Vector4 clipX, clipY;  // turn places in the world into -1 … 1, see Painter::Finish
    Rect view;             // in the world
    Rect area;             // where it draws, in pixels of the target
    float pixelSize;       // in the world
    LayerMask mask;
    Color background;
    CameraClear clear;
    const RenderTexture* target;
    bool operator==(const Sight&) const = default;

    bool IsUpright() const { return clipX.y == 0 && clipY.x == 0; }

    // The pixels that show a part of the world, and one more on each side, because soft edges reach there.
    Rect ToPixels(Rect part) const {
        auto round = [](Vector2 v) { return Vector2(std::round(v.x), std::round(v.y)); };
        Vector2 margin(2, 2);  // rounding may have taken one
        Vector2 from = round((part.Min() - view.Min()) / pixelSize) - margin;
        Vector2 to = round((part.Max() - view.Min()) / pixelSize) + margin;
        return area.Intersection(Rect::MinMax(area.Min() + from, area.Min() + to));
    }

    // The part of the world that these pixels show.
    Rect ToWorld(Rect pixels) const {
        Vector2 from = view.Min() + (pixels.Min() - area.Min()) * pixelSize;
        return view.Intersection(Rect::MinMax(from, from + pixels.Size() * pixelSize));
    }

    // The textures in a part of the world that aren't on the graphics card yet.
    std::vector<Texture2D*> MissingTextures(Rect part) const {
        Painter painter(part, mask, pixelSize);
        DrawList::World().Draw(painter);
        return painter.MissingTextures();
    }

    // Draws all that it sees, or a part of that.
    void Draw(RenderTexture& picture, Rect part) const {
        Painter painter(part, mask, pixelSize);
        DrawList::World().Draw(painter);
        gl::Target bound(picture, area);
        if (part != view) painter.ConfineToView(clipX, clipY);
        if (clear == CameraClear::Color) gl::Clear(background);
        bool canWait = !target && !hasJumped;  // for sharper pictures
        painter.Finish(clipX, clipY, canWait);
    }
};

std::vector<Camera::Sight> Camera::sights;

Camera::Sight Camera::CurrentSight() const {
    Vector3 x = transform->Right() / (orthographicSize * Aspect());
    Vector3 y = transform->Up() / orthographicSize;
    Vector3 position = transform->Position();
    return {.clipX = {x.x, x.y, x.z, -x.Dot(position)},
            .clipY = {y.x, y.y, y.z, -y.Dot(position)},
            .view = View(),
            .area = Area(),
            .pixelSize = 2 * orthographicSize / std::max(Area().height, 1.f),
            .mask = cullingMask,
            .background = backgroundColor,
            .clear = clear,
            .target = target};
}

bool Camera::IsAreaSeen(Rect area, int layer) {
    for (auto& sight : sights)
        if ((layer == kAnyLayer || sight.mask.Has(layer)) && sight.view.Overlaps(area)) return true;
    return false;
}

void Camera::ReadVisiblePictures() const {
    if (!Screen::Picture()) return;
    DrawList::Update();
    GraphicsCard::ReadSoon(CurrentSight().MissingTextures(View()));
}

// ---- one camera

void Camera::Render() {
    auto picture = target ? target : Screen::Picture();
    if (!picture || !picture->Framebuffer() || orthographicSize <= 0) return;
    onPreRender();
    DrawList::Update();
    auto sight = CurrentSight();
    sight.Draw(*picture, sight.view);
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

// ---- all cameras, every frame

// Cameras that draw to the screen come last, because they may show what others have drawn.
std::vector<Ref<Camera>> Camera::InDrawingOrder() {
    std::vector<Ref<Camera>> cameras(enabledCameras.begin(), enabledCameras.end());
    std::ranges::stable_sort(cameras, {}, [](auto& camera) { return std::pair(!camera->target, camera->depth); });
    return cameras;
}

// Notes what the cameras see now. True when that has changed since the last frame.
bool Camera::UpdateSights(const std::vector<Ref<Camera>>& cameras) {
    std::vector<Sight> newSights;
    for (auto& camera : cameras) newSights.push_back(camera->CurrentSight());
    // The first camera that draws to the screen shows the town. Later ones draw the buttons.
    auto isOnScreen = [](const Sight& sight) { return !sight.target; };
    auto town = std::ranges::find_if(newSights, isOnScreen);
    auto townBefore = std::ranges::find_if(sights, isOnScreen);
    hasJumped = town != newSights.end() && townBefore != sights.end() && !town->view.Overlaps(townBefore->view);
    bool hasChanged = newSights != sights;
    sights = std::move(newSights);
    return hasChanged;
}

// Whether somebody has touched the screen in the last seconds.
static bool IsWatched() {
    constexpr int kWatchedFrames = 240;
    if (!Input::Touches().empty()) lastTouchedFrame = Time::FrameCount();
    return Time::FrameCount() < lastTouchedFrame + kWatchedFrames;
}

static bool hasNewView = false;  // since the last ReadNearbyPictures

// After the view has changed, lets the pictures around it be read, so that the game doesn't stop when the camera gets
// there.
void Camera::ReadNearbyPictures() {
    constexpr int kFramesBetweenReadings = 15;
    if (!hasNewView || Time::FrameCount() % kFramesBetweenReadings) return;
    hasNewView = false;
    std::vector<Texture2D*> wanted;
    for (auto& sight : sights) {
        Rect view = sight.view;
        Rect around{view.x - view.width, view.y - view.height, 3 * view.width, 3 * view.height};
        auto missing = sight.MissingTextures(around);
        wanted.insert(wanted.end(), missing.begin(), missing.end());
    }
    GraphicsCard::ReadAhead(wanted);
    GraphicsCard::RemoveIdlePictures();
}

void Camera::DrawFrame() {
    auto cameras = InDrawingOrder();
    bool hasNewSight = UpdateSights(cameras);
    auto picture = Screen::Picture();
    if (!picture || cameras.empty()) return;  // between two scenes the last picture stays
    bool isWatched = IsWatched();
    float unnoticedPixels = isWatched ? 0.25f : 1;
    DrawList::unnoticedDistance = sights.empty() ? 0 : unnoticedPixels * sights[0].pixelSize;
    DrawList::Update();
    GraphicsCard::ContinueReading();
    ReadNearbyPictures();

    // The people and buttons of a new place come only during the first frame there, so the next one shows it.
    bool waits = hasJumped && !hasWaited;
    hasJumped |= hasWaited;
    hasWaited = waits;
    if (waits) {
        if (auto town = Main()) town->ReadVisiblePictures();
        DrawList::RedrawAll();
        return;
    }

    const auto& toRedraw = DrawList::AreaToRedraw();
    auto hasListener = [](auto& camera) { return camera->onPreRender || camera->onPostRender; };  // they may draw, too
    bool redrawsAll = toRedraw.isEverything || hasNewSight || std::ranges::any_of(cameras, hasListener);
    // When nobody is watching, small changes are drawn only in every other frame.
    static bool hasDrawn = false;  // in the last frame
    bool canSkip = hasDrawn && !isWatched;
    hasDrawn = redrawsAll || (!toRedraw.parts.empty() && !canSkip);
    if (!hasDrawn) return;  // the last picture is still right, or good enough for another frame

    if (redrawsAll || !CanDrawParts())
        DrawAll(cameras, *picture);
    else
        DrawParts(toRedraw.parts, *picture);
    DrawList::FinishRedraw();
    Screen::Show();
}

void Camera::DrawAll(const std::vector<Ref<Camera>>& cameras, RenderTexture& picture) {
    hasNewView = true;
    auto clearsScreen = [](auto& camera) { return !camera->target && camera->clear == CameraClear::Color; };
    if (std::ranges::none_of(cameras, clearsScreen)) picture.Clear(kBlack);
    for (auto& camera : cameras)
        if (camera) camera->Render();  // one that drew before may have destroyed it
}

// A part of the screen can be drawn alone when the first camera clears it, and all cameras draw upright to the screen.
bool Camera::CanDrawParts() {
    return !sights.empty() && sights[0].clear == CameraClear::Color &&
           std::ranges::all_of(sights, [](auto& sight) { return !sight.target && sight.IsUpright(); });
}

// Draws only what has changed: all cameras draw the pixels anew that show one of these parts of the world.
void Camera::DrawParts(const std::vector<Rect>& changedParts, RenderTexture& picture) {
    std::vector<Rect> changedPixels;
    for (Rect part : changedParts) {
        for (auto& sight : sights) {
            if (!sight.view.Overlaps(part)) continue;
            Rect pixels = sight.ToPixels(part);
            if (std::ranges::count(changedPixels, pixels) == 0) changedPixels.push_back(pixels);
        }
    }
    for (Rect pixels : changedPixels) {
        for (auto& sight : sights) {
            Rect part = sight.ToWorld(pixels);
            if (part.width > 0 && part.height > 0) sight.Draw(picture, part);
        }
    }
}

const AtFrame Camera::drawing(Frame::DrawPicture, DrawFrame);
