#include <map>

#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "core/objects/camera_manager.h"
#include "core/objects/hovering.h"
#include "core/persistence/static_savers.h"
#include "engine/draw/line.h"
#include "engine/draw/screen.h"

namespace {

// A wall for spray cans. Each can has its own picture, which appears where the can passes. A finger rubs it off again.
class KTCStreetGraffitiDraw : public KTInteractive {
    COMPONENT(KTCStreetGraffitiDraw, KTInteractive)
    static constexpr int TextureWidth = 460, TextureHeight = 370;
    List<Ref<Sprite>> graffityTextures;  // each as large as the wall; the index is the can's number
    Ref<SpriteRenderer> wall;            // shows what was sprayed; a new one at this place, unless set
    // The stamps of a can and of a finger: the clearer a pixel, the less it changes. Their lower left corner is at the
    // finger. Without them, a spot is round and around the finger.
    Ref<Texture2D> brushTexture, eraserTexture;
    float brushSize = 42;      // radius of a round spot, in pixels
    int updateEveryXDrag = 1;  // how many drags it takes until the drawing is shown
    Ref<AudioClip> spraySound;

    void Start() override {
        spraying = LoopSound(spraySound, 0.5f);
        auto hover = Get<KTHovering>();
        Listen(hover->OnDraggableEnterRegion, &Self::DraggableEntered);
        Listen(hover->OnDragOverRegion, &Self::DraggableDrag);
        Listen(hover->OnDraggableLeaveRegion, &Self::DraggableLeft);
        GetTexture2D();
    }

    void OnPointerDown(Vector2) override { rubbingEnd.reset(); }
    void OnPointerDrag(Vector2 position) override { UpdateTexture(position, nullptr, rubbingEnd); }

    const Ref<Texture2D>& GetTexture2D() {
        if (!drawing)
            SetTexture(Texture2D::FromPixels(TextureWidth, TextureHeight,
                                             List<uint8_t>(TextureWidth * TextureHeight * 4), "graffiti"));
        return drawing;
    }

    void SetTexture(const Ref<Texture2D>& texture) {
        drawing = texture;
        Rect all{0, 0, float(TextureWidth), float(TextureHeight)};
        if (!wall) {  // the object is at the lower left corner of the drawing
            auto* picture = GameObject::Create("Drawing", transform);
            picture->hideFlags |= GameObject::DontSave;
            wall = picture->Add<SpriteRenderer>();
            if (auto group = Get<SortingGroup>()) {
                wall->SetSortingLayer(group->SortingLayer());
                wall->SetSortingOrder(group->SortingOrder());
            }
            pivot = {0, 0};
        }
        wall->SetSprite(Sprite::Create(texture, all, pivot));
    }

  private:
    static bool IsCan(const Object* thing) { return NameContains(thing, "graffitispray", Letters::AnyCase); }
    void DraggableEntered(KTDraggableObject* can) {
        if (!IsCan(can)) return;
        dragsSinceUpdate = 0;
        strokeEnds[can].reset();
        spraying.Play();
    }

    void DraggableDrag(KTDraggableObject* can, Vector2 position) {
        auto number = can->Get<KTEDataHolder>();
        if (IsCan(can) && !number) LogErrorOnce("Detected grafitty but without data holder!!");
        if (!IsCan(can) || !number || number->ints < 0 || number->ints >= int(graffityTextures.size())) return;
        UpdateTexture(position, graffityTextures[number->ints], strokeEnds[can]);
    }

    void DraggableLeft(KTDraggableObject* can) {
        strokeEnds.erase(can);
        if (strokeEnds.empty()) spraying.Stop();
    }

    // Sprays a part of the picture, or rubs off if picture is null. strokeEnd is where the stroke has come, in pixels.
    void UpdateTexture(Vector2 position, const Ref<Sprite>& picture, std::optional<Vector2>& strokeEnd) {
        auto box = Get<Collider2D>();
        if (!box) {
            LogErrorOnce("No box collider on KTCStreetGraffitiDraw");
            return;
        }
        Bounds area = box->GetBounds();
        Vector2 corner = pivot == Vector2() ? WorldPosition() : Vector2(area.Min());
        Vector2 part = (position - corner) * Vector2(1 / area.Size().x, 1 / area.Size().y);
        Vector2 spot = Vector2(Clamp01(part.x), Clamp01(part.y)) * Vector2(TextureWidth, TextureHeight);
        Vector2 from = strokeEnd.value_or(spot);
        int steps = 1 + int(Distance(from, spot) / brushSize * 2);
        for (int i = 1; i <= steps; ++i) Stamp(Lerp(from, spot, float(i) / float(steps)), picture);
        strokeEnd = spot;
        if (++dragsSinceUpdate < updateEveryXDrag) return;
        dragsSinceUpdate = 0;
        GetTexture2D()->Apply();
    }

    // How much a stamp changes the pixel that is so far from the stamp's middle. 0 to 1.
    float StampAt(const Ref<Texture2D>& stamp, Vector2 offset) const {
        if (!stamp) return Clamp01(1.6f * (1 - offset.Length() / brushSize));
        int x = int(offset.x) + stamp->width / 2, y = int(offset.y) + stamp->height / 2;
        bool isInside = x >= 0 && y >= 0 && x < stamp->width && y < stamp->height;
        return isInside ? Color(stamp->PixelAt(x, y)).a : 0;
    }

    void Stamp(Vector2 middle, const Ref<Sprite>& picture) {
        auto texture = GetTexture2D();
        auto& stamp = picture ? brushTexture : eraserTexture;
        Vector2 half = stamp ? Vector2(float(stamp->width), float(stamp->height)) / 2 : Vector2(brushSize, brushSize);
        if (stamp) middle += half;
        int left = std::max(int(middle.x - half.x), 0);
        int right = std::min(int(middle.x + half.x), TextureWidth - 1);
        int low = std::max(int(middle.y - half.y), 0);
        int high = std::min(int(middle.y + half.y), TextureHeight - 1);
        for (int y = low; y <= high; ++y) {
            for (int x = left; x <= right; ++x) {
                float part = StampAt(stamp, Vector2(float(x), float(y)) - middle);
                if (part == 0) continue;
                Color before(texture->PixelAt(x, y));
                Color to = picture ? ColorAt(picture, x, y) : kClear;
                if (picture) {
                    part *= to.a;
                    to.a = std::max(to.a, before.a);  // the wall doesn't show through other paint
                }
                if (before.a == 0) before = to.WithAlpha(0);  // a clear pixel has no colour to mix
                if (to.a == 0) to = before.WithAlpha(0);
                texture->SetPixel(x, y, Color32(Lerp(before, to, part)));
            }
        }
    }

    static Color ColorAt(const Ref<Sprite>& picture, int x, int y) {
        Rect area = picture->rect;
        return Color(picture->texture->PixelAt(int(area.x + float(x) / TextureWidth * area.width),
                                               int(area.y + float(y) / TextureHeight * area.height)));
    }

    Ref<Texture2D> drawing;
    Vector2 pivot{0.5f, 0.5f};                                              // of the drawing on the wall
    int dragsSinceUpdate = 0;                                               // of the drawing
    std::map<const KTDraggableObject*, std::optional<Vector2>> strokeEnds;  // by their spray cans
    std::optional<Vector2> rubbingEnd;                                      // of the finger's stroke
    OwnSound spraying;
};
DESCRIBE(KTCStreetGraffitiDraw, graffityTextures, wall, brushTexture, eraserTexture, brushSize, updateEveryXDrag,
         spraySound)
    .NotSaved();

// Saves the drawing of the graffiti wall on the same object.
class GraffitiSaver : public StaticSaverBase {
    COMPONENT(GraffitiSaver, StaticSaverBase)
    bool FollowsContent() const override { return false; }
    std::string GetData() override {
        auto png = Get<KTCStreetGraffitiDraw>()->GetTexture2D()->EncodePng();
        return std::string(png.begin(), png.end());
    }

    void SetData(const std::string& data) override {
        using Wall = KTCStreetGraffitiDraw;
        auto drawing = Texture2D::Decode({reinterpret_cast<const uint8_t*>(data.data()), data.size()});
        if (drawing && drawing->width == Wall::TextureWidth && drawing->height == Wall::TextureHeight)
            Get<Wall>()->SetTexture(drawing);
    }
};
DESCRIBE(GraffitiSaver);

// A line of light that follows the finger.
class KTCStreetGraffityEraser : public KTInteractive {
    COMPONENT(KTCStreetGraffityEraser, KTInteractive)
    Ref<LineRenderer> lineRend;
    bool isBoard = false;  // true: each touch begins a new line, and no line leaves the board

    void OnPointerDown(Vector2) override {
        if (lineRend && isBoard) lineRend->SetPositions({});
    }

    void OnPointerDrag(Vector2 position) override {
        constexpr float kStep = 0.1f;
        if (!lineRend || (isBoard && !Get<Collider2D>()->Contains(position))) return;
        auto points = lineRend->Positions();
        if (!points.empty() && Distance(points.back(), position) <= kStep) return;
        points.push_back(position);
        lineRend->SetPositions(std::move(points));
    }
};
DESCRIBE(KTCStreetGraffityEraser, lineRend, isBoard).NotSaved();

// Remembers the colour that the last tapped point has on the screen.
class KTCStreetGetColor : public KTInteractive {
    COMPONENT(KTCStreetGetColor, KTInteractive)
    Color resultColor = kWhite;
    void OnPointerDown(Vector2 position) override { StartRoutine(CalculateColor(position)); }

  private:
    Routine CalculateColor(Vector2 position) {
        co_await FrameEnd();
        resultColor = Color(Screen::PixelAt(KTCameraManager::Instance()->GameCamera()->WorldToScreen(position)));
    }
};
DESCRIBE(KTCStreetGetColor, resultColor).NotSaved();

// A tap plays a puff in the colour of the tapped point.
class KTCStreetOnClickChangePSColor : public KTInteractive {
    COMPONENT(KTCStreetOnClickChangePSColor, KTInteractive)
    bool playsAtFinger = false;  // else at its own place

    void OnPointerDown(Vector2 position) override {
        After(0.1f, [this, position] {
            Effect puff = Get<KTEInstantiateParticleSystem>();
            puff.SetColor(Get<KTCStreetGetColor>()->resultColor.WithAlpha(1));
            if (playsAtFinger)
                puff.PlayAt(position);
            else
                puff.Play();
        });
    }
};
DESCRIBE(KTCStreetOnClickChangePSColor, playsAtFinger).NotSaved();

}  // namespace
