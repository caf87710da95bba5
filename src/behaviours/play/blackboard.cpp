/*
 * Lets a finger draw on a board, or wipe it, with tools that lie beside it. A tap on a tool, or
 * dragging it onto the board, copies its record to mainChalk. The board's pointer events then move
 * that tool and draw a line from the last place, oldPos, to the new one. Lifting the finger clears
 * oldPos and sends the tool home. The saver at the end turns the texture into PNG data and back.
 */
#include "behaviours/play/blackboard.h"

#include "core/persistence/static_savers.h"
#include "engine/device/background_copy.h"
#include "engine/draw/painter.h"

DESCRIBE(KTEBlackboard, board, mainChalk, drawMaterial, chalkOrder, drawingSound, deleteSound, drawsDots).NotSaved();
DESCRIBE(KTEBlackboard::Chalk, obj, color, scale, isSponge).Ignores({"ogPos"});
DESCRIBE(KTEChalk, board, chalk).NotSaved().Ignores({"soundOnUseOnBlackboard"});

// ---- the board

void KTEBlackboard::Awake() {
    texture = RenderTexture::Create(300, 200);
    texture->name = "blackboard";
    texture->Clear(kBlack);
    if (board) board->SetTexture(texture);
    if (!drawMaterial) drawMaterial = Material::Create();
    acDraw = LoopSound(drawingSound);
    acDelete = LoopSound(deleteSound);
}

void KTEBlackboard::OnPointerDown(Vector2 position) {
    // Set even when no tool is chosen: while a finger is on the board, tools beside it can't be
    // chosen or dragged in.
    isDrawing = true;
    if (drawsDots) OnPointerDrag(position);
}

void KTEBlackboard::OnPointerDrag(Vector2 position) {
    if (!mainChalk.obj) return;
    isDrawing = true;
    Bounds area = Clickable()->EventCollider()->GetBounds();
    Vector2 min = area.Min();
    Vector2 max = area.Max();
    // Keeps tool and line on the board when the finger slides off. The place is then scaled to 0
    // to 1: on a collider from x = 2 to x = 6, a finger at 3 gives (3 - 2) / (6 - 2) = 0.25.
    position = {Clamp(position.x, min.x, max.x), Clamp(position.y, min.y, max.y)};
    mainChalk.obj->Follow(position, chalkOrder);
    Vector2 place((position.x - min.x) / (max.x - min.x), (position.y - min.y) / (max.y - min.y));
    if (oldPos) {
        Scratch(*oldPos, place);
    } else if (drawsDots) {
        // A dot is a very short line: with a scale of 0.002 it reaches 0.0014 to the left and
        // right of the place, and is 0.004 high.
        Vector2 dot(mainChalk.scale * 0.7f, 0);
        Scratch(place - dot, place + dot);
    }
    oldPos = place;
}

void KTEBlackboard::Scratch(Vector2 from, Vector2 to) {
    auto& sound = mainChalk.isSponge ? acDelete : acDraw;
    if (!sound.IsPlaying()) sound.Play();
    DrawLine(from, to, mainChalk.scale, mainChalk.color, !mainChalk.isSponge);
}

void KTEBlackboard::OnPointerUp(Vector2) {
    if (mainChalk.obj && oldPos) mainChalk.obj->GoBack();
    // Else the next stroke would begin with a line from the end of this one.
    oldPos.reset();
    acDraw.Stop();
    acDelete.Stop();
    isDrawing = false;
}

void KTEBlackboard::DrawLine(Vector2 from, Vector2 to, float scale, Color color, bool smooth) {
    List<Vertex> corners;
    auto line = [&](float width, Color color) {
        Vector2 along = to - from;
        // At a right angle to the line: along (0.3, 0) gives (0, -1) times width, so the strip is
        // twice width across.
        Vector2 side = Vector2(along.y, -along.x).Normalized() * width;
        for (Vector2 corner : {from - side, from + side, to - side, to + side})
            corners.push_back({Vector3(corner), {}, Color32(color)});
    };
    line(scale, color);
    if (smooth) line(scale * 1.3f, color.WithAlpha(color.a / 3));  // a faint edge
    texture->Draw(corners, *drawMaterial);
}

// ---- chalk and sponge

void KTEChalk::Start() {
    chalk.obj = this;
    home = LocalPosition();
    tiltAtHome = LocalRotation();
    order = Sprite()->SortingOrder();
    auto touched = Get<KTClickableObject>() ? nullptr : Within<KTClickableObject>();
    if (!touched) return;  // a finger touches the chalk itself, not one of its parts
    Listen(touched->OnPointerDrag, &Self::OnPointerDrag);
    Listen(touched->OnPointerUp, &Self::OnPointerUp);
}

void KTEChalk::OnPointerDrag(Vector2 position) {
    if (!board) return;
    // Drawing begins only when the finger is inside the board's collider and no other stroke is
    // running. From then on isDragged lets it continue outside, where the board clamps it.
    if (board->isDrawing ? !isDragged : !board->Clickable()->EventCollider()->Contains(position)) return;
    isDragged = true;
    board->mainChalk = chalk;
    board->OnPointerDrag(position);
}

void KTEChalk::OnPointerUp(Vector2 position) {
    if (isDragged) {
        isDragged = false;
        board->OnPointerUp(position);
        return;
    }
    if (board && board->isDrawing) return;
    if (board) board->mainChalk = chalk;
    // A flight home may still be running, and it would set the position in the same frames as the
    // hop.
    StopAllRoutines();
    StartRoutine(Animate());
}

void KTEChalk::Follow(Vector2 position, int drawnAt) {
    StopAllRoutines();
    SetWorldPosition(position);
    SetLocalRotation(chalk.isSponge ? 0 : 30);
    Sprite()->SetSortingOrder(drawnAt);
}

void KTEChalk::BeforeSave() {
    SetLocalPosition(home);
    SetLocalRotation(tiltAtHome);
    Sprite()->SetSortingOrder(order);
}

void KTEChalk::GoBack() {
    StopAllRoutines();
    StartRoutine(YGoBack());
}

Routine KTEChalk::YGoBack() {
    Vector2 from = LocalPosition();
    float tilt = LocalRotation();
    co_await Over(0.2f, [=, this](float part) {
        SetLocalPosition(Lerp(from, home, part));
        SetLocalRotation(LerpAngle(tilt, tiltAtHome, part));
    });
    // Only after the flight, so that the tool keeps its drawing order on the way.
    Sprite()->SetSortingOrder(order);
}

Routine KTEChalk::Animate() {
    co_await Over(0.3f, [this](float part) {
        // At part 0.25 it is 0.075 up and turned by 20 degrees, at 0.5 it is 0.15 up with its
        // usual tilt, and at 1 it is home again.
        SetLocalPosition(home + Vector2(0, 0.15f * (1 - std::abs(2 * part - 1))));
        SetLocalRotation(tiltAtHome + 20 * std::sin(2 * kPi * part));
    });
}

namespace {

// Saves the drawing of the KTEBlackboard on the same object.
class BlackboardSaver : public StaticSaverBase {
    COMPONENT(BlackboardSaver, StaticSaverBase)
    bool FollowsContent() const override { return false; }
    std::string GetData() override {
        auto png = Get<KTEBlackboard>()->Picture()->EncodePng();
        // PNG data can contain zero bytes, so the string takes the whole range.
        return std::string(png.begin(), png.end());
    }

    void SetData(const std::string& data) override {
        auto drawing = Texture2D::Decode({reinterpret_cast<const uint8_t*>(data.data()), data.size()});
        if (drawing) Get<KTEBlackboard>()->Picture()->Blit(drawing);
    }
};
DESCRIBE(BlackboardSaver);

// Drawings are only in the graphics card, which a copy of the town can't use. So they are fetched before.
const AtCopy fetchDrawings(
    [] {
        // An inactive board may not have run Awake yet, and then it has no texture to fetch.
        for (auto* board : GameObject::FindAll<KTEBlackboard>(Inactive::Include))
            if (board->Picture()) board->Picture()->Pixels();
    },
    nullptr);

}  // namespace
