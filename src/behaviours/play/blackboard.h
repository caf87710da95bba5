#pragma once
#include "core/script.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"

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
    void OnPointerDown(Object* sender, Vector2 position) override { OnPointerDrag(sender, position); }  // a dot
    void OnPointerDrag(Object*, Vector2 position) override;
    void OnPointerUp(Object*, Vector2) override;
    void DrawLine(Vector2 from, Vector2 to, float scale, Color color, bool smooth);  // places from 0 to 1

    const Ref<RenderTexture>& Picture() const { return texture; }

  private:
    Ref<RenderTexture> texture;
    std::optional<Vector2> oldPos;
    OwnSound acDraw, acDelete;
};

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
