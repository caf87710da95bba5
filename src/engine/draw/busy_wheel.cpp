#include <optional>

#include "engine/draw/gl.h"
#include "engine/draw/painter.h"
#include "engine/draw/screen.h"
#include "engine/scene/scene.h"

namespace {

// The wheel in the last picture. It is still known while its scene gives way to another one.
struct Wheel {
    Ref<Sprite> picture, background;
    Vector2 place;     // from the middle of the screen, as all else in world units
    float halfScreen;  // half the height of the screen
    int frame;         // in which the wheel was seen
};
std::optional<Wheel> wheel;
constexpr double kTurnPause = 0.1;  // seconds between two turns
double nextTurn = 0;                // in seconds since the program's start
const AtReset forgetWheel([] { wheel.reset(); });
const AtFrame ending(Frame::DrawPicture, [] {
    if (wheel && wheel->frame < Time::FrameCount()) wheel.reset();  // this picture is the first without it
});

Quaternion Turn() {
    constexpr double kDegreesPerSecond = 100;
    return Quaternion::About({0, 0, 1}, float(std::fmod(kDegreesPerSecond * Time::SinceStartup(), 360)));
}

void Draw(RenderTexture& screen) {
    float width = float(screen.width), height = float(screen.height);
    float halfHeight = wheel->halfScreen, halfWidth = halfHeight * width / height;
    Rect area = wheel->picture->LocalRect();
    Rect part = Rect::MinMax(area.Min() + wheel->place, area.Max() + wheel->place);
    Painter painter(part, LayerMask::All(), 2 * halfHeight / height);
    painter.SetMaterial(nullptr);
    painter.AddSprite(*wheel->background, wheel->background->LocalRect(), {}, kWhite);
    painter.AddSprite(*wheel->picture, area, Matrix::Of(wheel->place, Turn(), {1, 1, 1}), kWhite);
    gl::Target bound(screen, {0, 0, width, height});
    Vector4 clipX{1 / halfWidth, 0, 0, 0}, clipY{0, 1 / halfHeight, 0, 0};
    painter.ConfineToView(clipX, clipY);
    painter.Finish(clipX, clipY, true);
}

// Turns its picture, which lies on a larger one that hides the town. It also turns in work that takes longer than a
// frame: see StayAlive.
class BusyWheel : public Component {
    COMPONENT(BusyWheel, Component)
    void OnEnable() override { Update(); }
    void Update() override {
        transform->SetLocalRotation(Turn());
        auto picture = Get<SpriteRenderer>();
        auto background = GetFrom<SpriteRenderer>(transform->Parent());
        auto camera = Camera::Main();
        if (!picture || !picture->GetSprite() || !background || !background->GetSprite() || !camera) return;
        wheel = {picture->GetSprite(), background->GetSprite(), transform->LocalPosition(), camera->orthographicSize,
                 Time::FrameCount()};
        nextTurn = std::max(nextTurn, Time::SinceStartup() + kTurnPause);
    }
    void OnDisable() override {
        if (gameObject->GetScene()->IsAwake()) wheel.reset();  // otherwise another scene is about to begin
    }
};
DESCRIBE(BusyWheel).NotSaved();

}  // namespace

void StayAlive() {
    double start = Time::SinceStartup();
    if (!wheel || start < nextTurn) return;
    auto screen = Screen::IsMinimised() ? nullptr : Screen::Picture();
    if (screen) {
        Draw(*screen);
        Screen::ShowNow();
    }
    // A picture may take a second when other windows cover this one. The town would never be saved if each hook waited
    // for that.
    double end = Time::SinceStartup();
    nextTurn = end + std::max(kTurnPause, 5 * (end - start));
}
