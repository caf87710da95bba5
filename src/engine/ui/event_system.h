#pragma once
#include "engine/draw/camera.h"

// What a finger does to a widget of the interface.
struct PointerEventData {
    int pointerId = -1;
    Vector2 position;              // pixels
    Ref<Camera> pressEventCamera;  // through which the widget was pressed; null: it lies on the screen itself
};

// A component of a widget implements what it wants to hear.
struct IPointerHandler {
    virtual ~IPointerHandler() = default;
    virtual void OnPointerDown(const PointerEventData&) {}
    virtual void OnPointerUp(const PointerEventData&) {}
    virtual void OnPointerExit(const PointerEventData&) {}
    virtual void OnPointerClick(const PointerEventData&) {}
};

// Widgets take a finger before the world does.
struct EventSystem {
    static bool IsPointerOver(int fingerId);
    static void SetHitTest(bool (*isOverWidget)(int fingerId));  // by whoever draws the widgets
};
