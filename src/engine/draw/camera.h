#pragma once
#include "engine/draw/renderer.h"
#include "engine/scene/layers.h"

// A picture that cameras draw into.
class RenderTexture : public Texture2D {
    ASSET(RenderTexture, Texture2D)
    static Ref<RenderTexture> Create(int width, int height);
    ~RenderTexture() override;
    void Clear(Color color = kClear);
    Ref<Texture2D> Copy() const;  // its present picture
    unsigned framebuffer = 0;
};

enum class CameraClear { Color, Depth, Nothing };
ENUM(CameraClear, Color, Depth, Nothing)

// Looks along z at what stands on the layers of its mask. Cameras draw by depth, lower first.
class Camera : public Component {
    COMPONENT(Camera, Component)

    float orthographicSize = 5;         // half the height that it sees
    Rect viewport{0, 0, 1, 1};          // of the screen
    Color backgroundColor{0.19f, 0.3f, 0.47f, 1};
    CameraClear clear = CameraClear::Color;
    float depth = 0;
    LayerMask cullingMask = LayerMask::All();
    Ref<RenderTexture> target;          // null: the screen
    Event<> onPreRender, onPostRender;  // inside the drawing of this camera

    static Ref<Camera> Main();          // the first active one tagged "MainCamera"
    float Aspect() const;               // width by height, in pixels
    Rect View() const;                  // what it sees, in the world
    // Screen points are pixels from the lower left; viewport points run from 0 to 1.
    Vector3 ScreenToWorld(Vector2 pixels) const;
    Vector2 WorldToScreen(Vector3 world) const;
    Vector3 ViewportToWorld(Vector2 part) const;
    void Render();                      // now, whatever the frame does
    // What it sees at this moment, as a picture.
    Ref<Texture2D> Photograph(int width, int height);

    // For the window, and for tests without one.
    static Vector2Int ScreenSize();
    static void SetScreenSize(Vector2Int pixels);
};
