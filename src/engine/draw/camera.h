#pragma once
#include "engine/draw/render_texture.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/scene/frame.h"
#include "engine/scene/layers.h"

enum class CameraClear { Color, Depth, Nothing };

// Shows the scene. It looks along z at the things on the layers of cullingMask. Cameras with a lower depth draw first.
class Camera : public Component {
    COMPONENT(Camera, Component)

    float orthographicSize = 5;  // half the height of its view, in world units
    Rect viewport{0, 0, 1, 1};   // its part of the screen or target, 0 to 1
    Color backgroundColor{0.19f, 0.3f, 0.47f, 1};
    CameraClear clear = CameraClear::Color;
    float depth = 0;
    LayerMask cullingMask = LayerMask::All();
    Ref<RenderTexture> target;          // null: the screen
    Event<> onPreRender, onPostRender;  // inside the drawing of this camera: before it clears, and after all is drawn

    static Ref<Camera> Main();  // the first active one tagged "MainCamera"
    float Aspect() const;       // its width divided by its height
    Rect View() const;          // what it sees, in the world
    // Screen points are pixels from the lower left; viewport points run from 0 to 1.
    Vector3 ScreenToWorld(Vector2 pixels) const;
    Vector2 WorldToScreen(Vector3 world) const;
    Vector3 ViewportToWorld(Vector2 part) const;
    void Render();  // at once, without waiting for the frame's drawing
    // Begins to read the pictures in its view, so that they are ready when the thing that hides the view goes away.
    void ReadVisiblePictures() const;
    // What it sees at this moment, as a picture.
    Ref<Texture2D> Photograph(int width, int height);

    // Whether any camera saw that part of the world, and that layer, in the last frame.
    static bool IsAreaSeen(Rect area, int layer = kAnyLayer);
    static constexpr int kAnyLayer = -1;

    void OnEnable() override;
    void OnDisable() override;

  private:
    struct Sight;
    static std::vector<Sight> sights;  // of all enabled cameras, in drawing order
    Sight CurrentSight() const;
    Rect Area() const;  // where it draws, in pixels of the target

    static const AtFrame drawing;
    static void DrawFrame();
    static std::vector<Ref<Camera>> InDrawingOrder();
    static bool UpdateSights(const std::vector<Ref<Camera>>& cameras);
    static void ReadNearbyPictures();
    static void DrawAll(const std::vector<Ref<Camera>>& cameras, RenderTexture& picture);
    static bool CanDrawParts();
    static void DrawParts(const std::vector<Rect>& changedParts, RenderTexture& picture);
};
