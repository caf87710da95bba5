#pragma once
#include "core/script.h"
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"

class KTEChalk;

// A board to draw on with a finger. The chalk or sponge that was tapped last follows the finger.
class KTEBlackboard : public KTInteractive {
    COMPONENT(KTEBlackboard, KTInteractive)
    struct Chalk {
        RECORD(Chalk)
        Ref<KTEChalk> obj;  // the thing; null: nothing is drawn
        Color color = kWhite;
        float scale = 0.002f;  // half the width of a line; the board is 1 wide and 1 high
        bool isSponge = false;
    };
    Ref<RawImage> board;  // as large as the board's collider
    Chalk mainChalk;      // draws now
    Ref<Material> drawMaterial;
    int chalkOrder = 31;  // sorting order of the tool while it draws
    Ref<AudioClip> drawingSound, deleteSound;
    bool drawsDots = false;  // a tap draws a dot, else only a movement draws

    bool isDrawing = false;

    void Awake() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerDrag(Vector2 position) override;
    void OnPointerUp(Vector2) override;
    void DrawLine(Vector2 from, Vector2 to, float scale, Color color, bool smooth);  // places from 0 to 1

    const Ref<RenderTexture>& Picture() const { return texture; }

  private:
    void Scratch(Vector2 from, Vector2 to);  // with its sound
    Ref<RenderTexture> texture;
    std::optional<Vector2> oldPos;
    OwnSound acDraw, acDelete;
};

// A piece of chalk, or the sponge, at its place beside the board. A tap chooses it for drawing.
class KTEChalk : public KTInteractive {
    COMPONENT(KTEChalk, KTInteractive)
    Ref<KTEBlackboard> board;
    KTEBlackboard::Chalk chalk;  // its obj is this object

    void Start() override;
    void OnPointerDrag(Vector2 position) override;  // a finger drags it right to the board
    void OnPointerUp(Vector2 position) override;
    void BeforeSave() override;  // else the next start would find it beside its place
    void Follow(Vector2 position, int drawnAt);
    void GoBack();

  private:
    Ref<SpriteRenderer> Sprite() const { return Within<SpriteRenderer>(); }
    Routine YGoBack();
    Routine Animate();  // a hop and a wiggle

    Vector2 home;
    float tiltAtHome = 0;    // degrees
    int order = 0;           // its sorting order there
    bool isDragged = false;  // a finger has dragged it from its place, and draws
};
