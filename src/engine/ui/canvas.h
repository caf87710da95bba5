#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/rect_transform.h"

class Graphic;

enum class CanvasMode {
    Camera,  // over what a camera sees, and sorted among the things that it shows
    Screen,  // in front of all cameras, and in no photograph; its widgets stand far away from the things of the world
    World    // where its object stands
};

// The surface that widgets stand on. It draws the graphics below its object, parents before their children and later
// siblings over earlier ones. It covers the screen: its height in units is fixed, its width follows the screen's shape.
// A canvas below another one keeps its own place and order. While disabled, it hides its widgets, but they go on.
class Canvas : public Renderer {
    COMPONENT(Canvas, Renderer)

    CanvasMode mode = CanvasMode::Camera;
    Ref<Camera> camera;  // for CanvasMode::Camera; null: the main camera
    float height = 720;
    float leastWidth = 0;   // on a narrower screen, all that stands on the canvas becomes smaller
    bool touchable = true;  // otherwise fingers reach through it

    static Canvas* Of(const Component* widget);  // the nearest at or above it; null when there is none
    Canvas* Outermost();

    Camera* ShowingCamera();
    Graphic* GraphicAt(Vector2 pixels);              // the one that a finger there would touch; null: none
    static Graphic* FrontGraphicAt(Vector2 pixels);  // the same, on the canvas that is in front

    void Redraw() { Changed(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override;
    Bounds GetBounds() const override;
    void Draw(Painter& painter) const override;

  private:
    friend struct CanvasFrame;
    bool IsShown() const;
    void FollowCamera();
    void MoveFarAway();
};
