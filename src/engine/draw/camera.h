#pragma once
#include "engine/draw/renderer.h"
#include "engine/scene/frame.h"

struct Vertex;

// A picture that cameras draw into.
class RenderTexture : public Texture2D {
    ASSET(RenderTexture, Texture2D)
    static Ref<RenderTexture> Create(int width, int height);
    ~RenderTexture() override;
    void Clear(Color color = kClear);
    Ref<Texture2D> Copy() const;  // its present picture
    // Adds quads (see Painter::Quads) to the picture, at once. Their places run from 0 to 1 over all of it.
    void Draw(std::span<const Vertex> corners, const Material& material);
    // Puts a whole picture over all of this one, or over a part (0 to 1), through a material if there is one.
    void Blit(Ref<Texture2D> source, const Material* material = nullptr, Rect part = {0, 0, 1, 1});
    void EndDrawing();  // for good: only the picture stays in memory
    unsigned framebuffer = 0;

  private:
    unsigned stencil = 0;
};

enum class CameraClear { Color, Depth, Nothing };
ENUM(CameraClear, Color, Depth, Nothing)

// Looks along z at what stands on the layers of its mask. Cameras draw by depth, lower first.
class Camera : public Component {
    COMPONENT(Camera, Component)

    float orthographicSize = 5;  // half the height that it sees
    Rect viewport{0, 0, 1, 1};   // of the screen
    Color backgroundColor{0.19f, 0.3f, 0.47f, 1};
    CameraClear clear = CameraClear::Color;
    float depth = 0;
    LayerMask cullingMask = LayerMask::All();
    Ref<RenderTexture> target;          // null: the screen
    Event<> onPreRender, onPostRender;  // inside the drawing of this camera: before it clears, and after all is drawn

    static Ref<Camera> Main();  // the first active one tagged "MainCamera"
    float Aspect() const;       // width by height, in pixels
    Rect View() const;          // what it sees, in the world
    // Screen points are pixels from the lower left; viewport points run from 0 to 1.
    Vector3 ScreenToWorld(Vector2 pixels) const;
    Vector2 WorldToScreen(Vector3 world) const;
    Vector3 ViewportToWorld(Vector2 part) const;
    void Render();  // now, whatever the frame does
    // Begins to read the pictures that it sees, although something is about to hide them for a while.
    void ReadAhead() const;
    // What it sees at this moment, as a picture.
    Ref<Texture2D> Photograph(int width, int height);

    // Whether any camera saw that part of the world in the last frame, and that layer (-1: whichever).
    static bool Sees(Rect area, int layer);

    // For the window, and for tests without one.
    static Vector2Int ScreenSize();
    static void SetScreenSize(Vector2Int pixels);

    void OnEnable() override;
    void OnDisable() override;

  private:
    struct Sight;
    static std::vector<Sight> sights;  // of the last frame
    static void DrawFrame();
    static void LookAhead();
    static const AtFrame drawing;
    Rect Area() const;  // pixels of the target
    Sight Look() const;
};
