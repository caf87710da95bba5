#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/rect_transform.h"

class Graphic;

enum class CanvasMode {
    Camera,  // over what a camera sees, and sorted among the things that it shows
    Screen,  // in front of all cameras, and in no photograph; its widgets are nowhere near the things of the world
    World    // where its object stands
};
ENUM(CanvasMode, Camera, Screen, World)

// What widgets stand on: draws the graphics below its object, parents before their children and later siblings over
// earlier ones. It covers the screen and is always as many units high; its width follows from the screen's shape. One
// below another canvas keeps its place and has an order of its own. Switched off it hides its widgets, which go on.
class Canvas : public Renderer {
    COMPONENT(Canvas, Renderer)

    CanvasMode mode = CanvasMode::Camera;
    Ref<Camera> camera;  // for that mode; without one, the main camera
    float height = 720;
    bool touchable = true;  // otherwise fingers reach through it

    static Canvas* Of(const Component* widget);  // the nearest at or above it; null when there is none
    Canvas* Outermost();

    Camera* Eye();                          // through which it is seen
    Graphic* GraphicAt(Vector2 pixels);     // that a finger there would touch; null for none
    static Graphic* AnyAt(Vector2 pixels);  // of all canvases, the one in front

    void Redraw() { Changed(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override;
    Bounds GetBounds() const override;
    void Draw(Painter& painter) const override;

  private:
    friend struct CanvasFrame;
    bool IsShown() const;
    void Place();
    void LieApart();
};
