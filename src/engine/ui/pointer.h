#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"

// A finger that went down on a widget.
struct Pointer {
    int finger;
    Vector2 position, delta;  // in pixels of the screen
    Ref<Camera> camera;       // through which it touched the widget
    bool isInside = true;     // still over that widget

    Vector3 World() const { return camera->ScreenToWorld(position); }
    // In the measures of a widget.
    Vector2 In(const Transform& widget) const { return widget.InverseTransformPoint(World()); }
};

// For components that want to know of fingers on their object's graphic, or on one below it.
struct IPointerHandler {
    virtual ~IPointerHandler() = default;
    virtual void OnPointerDown(const Pointer&) {}
    virtual void OnPointerMove(const Pointer&) {}   // in every frame between
    virtual void OnPointerUp(const Pointer&) {}     // wherever the finger is by then, or when somebody else drags it
    virtual void OnPointerClick(const Pointer&) {}  // lifted where it went down
};
struct IDragHandler {
    virtual ~IDragHandler() = default;
    virtual void OnGrab(const Pointer&) {}   // the finger went down, and may stay where it is
    virtual void OnDrag(const Pointer&) {}   // it moved
    virtual void OnLetGo(const Pointer&) {}  // it was lifted
};

struct Pointers {
    // Whether this finger is over a widget: then it isn't meant for what lies behind. Known before any update of the
    // frame; false for fingers that are up.
    static bool IsOverWidget(int finger);
    static Graphic* Under(int finger);  // the widget; null when there is none
};
