#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"

// A finger that went down on a widget.
struct Pointer {
    int finger;
    Vector2 position, delta;  // in pixels of the screen
    Ref<Camera> camera;       // through which it touched the widget
    bool isInside = true;     // still over that widget

    Vector3 WorldPosition() const { return camera->ScreenToWorld(position); }
    // Its place relative to a widget, in the widget's units.
    Vector2 PositionIn(const Transform& widget) const { return widget.InverseTransformPoint(WorldPosition()); }
};

// For components that want to know of fingers on their object's graphic, or on one below it.
struct IPointerHandler {
    virtual ~IPointerHandler() = default;
    virtual void OnPointerDown(const Pointer&) {}
    virtual void OnPointerMove(const Pointer&) {}   // in every frame between
    virtual void OnPointerUp(const Pointer&) {}     // lifted anywhere, or it now drags another object, like a list
    virtual void OnPointerClick(const Pointer&) {}  // lifted over the object where it went down
};
struct IDragHandler {
    virtual ~IDragHandler() = default;
    virtual void OnGrab(const Pointer&) {}   // the finger went down, and may stay where it is
    virtual void OnDrag(const Pointer&) {}   // it moved
    virtual void OnLetGo(const Pointer&) {}  // it was lifted
};

struct Pointers {
    // Whether this finger is over a widget: then the things behind the widget must ignore the finger. Known before the
    // first Update of the frame. False for lifted fingers.
    static bool IsOverWidget(int finger);
    static Graphic* WidgetUnder(int finger);  // the widget; null when there is none
};
