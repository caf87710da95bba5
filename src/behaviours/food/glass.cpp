#include "core/script.h"
#include "engine/draw/mesh.h"
#include "engine/object/unused_fields.h"

namespace {

// A glass with a drink whose surface tilts when the glass is moved.
class KTEGlass : public KTInteractive {
    COMPONENT(KTEGlass, KTInteractive)
    Color color;
    float scale = 0.3f;  // how full it is
    Ref<MeshFilter> filter;
    Ref<MeshRenderer> meshrender;
    Ref<SpriteRenderer> sprite;                                                     // the glass
    float widthTop = 0.5f, widthBottom = 0.5f, heightTop = 0.5f, heightBot = 0.5f;  // inside: half widths; heights
    float shake = 0;  // how far one side of the surface rises, and the other one sinks

    void Start() override {
        shake = 0;  // it may have been saved while the surface was tilted
        DrawWater();
    }

    void OnPointerHold(Vector2) override {
        constexpr float kTilt = 0.08f;
        float moved = WorldPosition().x - lastX;
        lastX = WorldPosition().x;
        if (moved == 0)
            TiltSurface(0);
        else
            TiltSurface(moved > 0 ? -kTilt : kTilt);
    }

    void OnPointerDown(Vector2) override { lastX = WorldPosition().x; }
    void OnPointerUp(Vector2) override { TiltSurface(0); }

  private:
    void TiltSurface(float newShake) {
        if (newShake == target) return;
        target = newShake;
        easing.Stop();
        easing = StartRoutine(Over(0.2f, [this, from = shake, newShake](float part) {
            shake = Lerp(from, newShake, part);
            DrawWater();
        }));
    }

    void DrawWater() {
        Vector3 lowRight(widthBottom, heightBot), lowLeft(-widthBottom, heightBot);
        Vector3 right = Lerp(lowRight, {widthTop, heightTop + shake, 0}, scale);
        Vector3 left = Lerp(lowLeft, {-widthTop, heightTop - shake, 0}, scale);
        auto water = Make<Mesh>();
        water->vertices = {lowLeft, lowRight, left, right};
        water->uv = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
        water->colors.assign(4, color);
        water->Triangles() = {0, 2, 1, 2, 3, 1};
        if (filter) filter->SetMesh(water);
        if (!meshrender || !sprite) return;
        meshrender->SetSortingLayer(sprite->SortingLayer());
        meshrender->SetSortingOrder(sprite->SortingOrder());
    }

    float lastX = 0;
    float target = 0;  // for `shake`
    RoutineHandle easing;
};
DESCRIBE_WITH_UNUSED(KTEGlass, UNUSED_FIELD(Ref<Material>, mat), color, scale, filter, meshrender, sprite, widthTop,
                     widthBottom, heightTop, heightBot, shake);

}  // namespace
