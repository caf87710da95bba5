#include "core/persistence/static_savers.h"
#include "core/script.h"
#include "engine/draw/camera.h"
#include "engine/draw/painter.h"
#include "engine/ui/graphic.h"

namespace {

class KTEChalk;

// A board to draw on with a finger. The tool that was tapped last follows it.
class KTEBlackboard : public KTInteractive {
    COMPONENT(KTEBlackboard, KTInteractive)
    Ref<RawImage> board;  // as large as its own collider
    Ref<KTEChalk> mainChalk;
    Ref<Material> drawMaterial;
    int chalkOrder = 31;  // of the tool while it draws
    Ref<AudioClip> drawingSound, deleteSound;

    bool isDrawing = false;

    void Awake() override;
    void OnPointerDown(Object*, Vector2) override { isDrawing = true; }
    void OnPointerDrag(Object*, Vector2 position) override;
    void OnPointerUp(Object*, Vector2) override;
    void DrawLine(Vector2 from, Vector2 to, float scale, Color color, bool smooth);  // places from 0 to 1

    const Ref<RenderTexture>& Picture() const { return texture; }

  private:
    Ref<RenderTexture> texture;
    std::optional<Vector2> oldPos;
    OwnSound acDraw, acDelete;
};
DESCRIBE(KTEBlackboard, board, mainChalk, drawMaterial, chalkOrder, drawingSound, deleteSound)
.NotSaved();

// A piece of chalk, or the sponge, at its place beside the board. A tap takes it.
class KTEChalk : public KTInteractive {
    COMPONENT(KTEChalk, KTInteractive)
    Ref<KTEBlackboard> board;
    Color color = kWhite;
    float scale = 0.002f;  // half the width of a line; the board is 1 wide and 1 high
    bool isSponge = false;

    void Start() override {
        ogPos = LocalPosition();
        order = Sprite()->SortingOrder();
    }
    void OnPointerUp(Object*, Vector2) override {
        if (board->isDrawing) return;
        board->mainChalk = this;
        StopAllRoutines();
        StartRoutine(Animate());
    }
    void Follow(Vector2 position, int drawnAt) {
        StopAllRoutines();
        SetWorldPosition(position);
        SetLocalRotation(isSponge ? 0 : 30);
        Sprite()->SetSortingOrder(drawnAt);
    }
    void GoBack() {
        StopAllRoutines();
        StartRoutine(YGoBack());
    }

  private:
    Ref<SpriteRenderer> Sprite() const { return Below<SpriteRenderer>(); }
    Routine YGoBack() {
        Vector2 from = LocalPosition();
        float tilt = LocalRotation();
        for (float t = 0; t < 1;) {
            t = std::min(t + Time::Delta() * 5, 1.f);
            SetLocalPosition(Lerp(from, ogPos, t));
            SetLocalRotation(Lerp(tilt, 0, t));
            co_await NextFrame();
        }
        Sprite()->SetSortingOrder(order);
    }
    Routine Animate() {  // a hop and a wiggle
        for (float t = 0; t < 0.3f; t += Time::Delta()) {
            SetLocalPosition(ogPos + Vector2(0, 0.15f - std::abs(t - 0.15f)));
            SetLocalRotation(20 * std::sin(t / 0.3f * 2 * kPi));
            co_await NextFrame();
        }
        SetLocalPosition(ogPos);
        SetLocalRotation(0);
    }
    Vector2 ogPos;
    int order = 0;
};
DESCRIBE(KTEChalk, board, color, scale, isSponge)
.NotSaved();

void KTEBlackboard::Awake() {
    texture = RenderTexture::Create(300, 200);
    texture->name = "blackboard";
    texture->Clear(kBlack);
    board->SetTexture(texture);
    if (!drawMaterial) drawMaterial = Material::Create();
    acDraw = LoopSound(drawingSound);
    acDelete = LoopSound(deleteSound);
}
void KTEBlackboard::OnPointerDrag(Object*, Vector2 position) {
    if (!mainChalk) return;
    isDrawing = true;
    Bounds area = Clickable()->EventCollider()->GetBounds();
    Vector2 min = area.Min(), max = area.Max();
    position = {Clamp(position.x, min.x, max.x), Clamp(position.y, min.y, max.y)};
    mainChalk->Follow(position, chalkOrder);
    Vector2 place((position.x - min.x) / (max.x - min.x), (position.y - min.y) / (max.y - min.y));
    if (oldPos) {
        auto& scratching = mainChalk->isSponge ? acDelete : acDraw;
        if (!scratching.IsPlaying()) scratching.Play();
        DrawLine(*oldPos, place, mainChalk->scale, mainChalk->color, !mainChalk->isSponge);
    }
    oldPos = place;
}
void KTEBlackboard::OnPointerUp(Object*, Vector2) {
    if (mainChalk && oldPos) mainChalk->GoBack();
    oldPos.reset();
    acDraw.Stop(), acDelete.Stop();
    isDrawing = false;
}
void KTEBlackboard::DrawLine(Vector2 from, Vector2 to, float scale, Color color, bool smooth) {
    std::vector<Vertex> corners;
    auto line = [&](float width, Color color) {
        Vector2 way = to - from, side = Vector2(way.y, -way.x).Normalized() * width;
        for (Vector2 corner : {from - side, from + side, to - side, to + side})
            corners.push_back({Vector3(corner), {}, Color32(color)});
    };
    line(scale, color);
    if (smooth) line(scale * 1.3f, color.WithAlpha(color.a / 3));  // a faint edge
    texture->Draw(corners, *drawMaterial);
}

// Keeps what was drawn on the board beside it.
class BlackboardSaver : public StaticSaverBase {
    COMPONENT(BlackboardSaver, StaticSaverBase)
    std::string GetData() override {
        auto png = Get<KTEBlackboard>()->Picture()->EncodePng();
        return std::string(png.begin(), png.end());
    }
    void SetData(const std::string& data) override {
        auto drawing = Texture2D::Decode({reinterpret_cast<const uint8_t*>(data.data()), data.size()});
        if (drawing) Get<KTEBlackboard>()->Picture()->Blit(drawing);
    }
};
DESCRIBE(BlackboardSaver);

}  // namespace
