/*
 * Turns the touches of a frame into calls to the components of widgets. ReadTouches first notes
 * the front widget under every finger, then starts a press for a new finger or lets FollowTouch
 * update the one it has. A press remembers the object that is pressed and the one that is dragged
 * from the beginning to the end of the touch, wherever the finger goes. Pointers answers other
 * code from the same notes.
 */
#include "engine/ui/pointer.h"

#include "engine/device/touch.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"

namespace {

// The two objects may differ: on a button in a list, the button is pressed and the list is
// dragged.
struct Press {
    Pointer pointer;
    Ref<GameObject> pressed, dragged;  // the objects whose components hear of the finger
    bool isDrag = false;
};
List<Press> presses;
List<std::pair<int, Ref<Graphic>>> widgetsUnderFingers;  // each finger that is down, with the widget under it

// The nearest object with a listener, from the touched one upwards.
template <class Listener>
GameObject* ObjectWith(const Graphic* graphic) {
    for (auto* node = graphic ? graphic->transform : nullptr; node; node = node->Parent())
        if (node->gameObject->Get<Listener>()) return node->gameObject;
    return nullptr;
}

template <class Listener>
void TellListeners(const Ref<GameObject>& object, void (Listener::*hook)(const Pointer&), const Pointer& pointer) {
    if (!object) return;
    for (auto* listener : object->GetAll<Listener>()) {
        // The listener interfaces don't derive from Component, so this casts across to the
        // object's other base.
        auto* component = dynamic_cast<Component*>(listener);
        // Asked right before each call, because an earlier listener may have disabled this one.
        if (component->ActiveAndEnabled())
            RunGuarded(component, "a touch", [&, pointer = pointer] { (listener->*hook)(pointer); });
    }
}

void StartPress(const Touch& touch, const Graphic* graphic) {
    // A finger that goes down beside all widgets gets no press, and none later when it slides onto
    // one.
    if (!graphic) return;
    Pointer pointer{touch.fingerId, touch.position, {}, Canvas::Of(graphic)->ShowingCamera()};
    auto press =
        presses.emplace_back(Press{pointer, ObjectWith<IPointerHandler>(graphic), ObjectWith<IDragHandler>(graphic)});
    TellListeners(press.pressed, &IPointerHandler::OnPointerDown, press.pointer);
    TellListeners(press.dragged, &IDragHandler::OnGrab, press.pointer);
}

void MovePress(Press& press, const Touch& touch) {
    if (touch.phase == TouchPhase::Moved && press.dragged) {
        // When another object is dragged, the first one is no longer pressed: a list scrolls, and its button isn't hit.
        bool isFirstMove = !press.isDrag;
        press.isDrag = true;
        // An object that listens for both stays pressed while it is dragged, and can still be
        // clicked at the end.
        if (isFirstMove && press.pressed != press.dragged) {
            press.pointer.isInside = false;
            // Cleared for good, so that neither later moves nor the lifting reach the first
            // object.
            auto released = std::exchange(press.pressed, nullptr);
            TellListeners(released, &IPointerHandler::OnPointerUp, press.pointer);
        }
        TellListeners(press.dragged, &IDragHandler::OnDrag, press.pointer);
    }
    TellListeners(press.pressed, &IPointerHandler::OnPointerMove, press.pointer);
}

void EndPress(const Press& press, bool cancelled) {
    // A cancelled touch is released and let go like any other, but doesn't click.
    TellListeners(press.pressed, &IPointerHandler::OnPointerUp, press.pointer);
    if (press.pointer.isInside && !cancelled)
        TellListeners(press.pressed, &IPointerHandler::OnPointerClick, press.pointer);
    TellListeners(press.dragged, &IDragHandler::OnLetGo, press.pointer);
}

void FollowTouch(const Touch& touch, const Graphic* graphic) {
    auto press =
        std::ranges::find_if(presses, [&](auto& candidate) { return candidate.pointer.finger == touch.fingerId; });
    if (press == presses.end()) return;
    press->pointer.position = touch.position;
    press->pointer.delta = touch.delta;
    // Worked out anew in each frame: a finger may leave the widget, come back and still click.
    // Objects are compared, not graphics, so a label on a button counts as the button.
    press->pointer.isInside = press->pressed && ObjectWith<IPointerHandler>(graphic) == press->pressed;
    if (touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled) {
        MovePress(*press, touch);
        return;
    }
    // Copied and removed before the listeners run, so the finger has no press any more when they
    // hear of its end.
    auto ended = *press;
    presses.erase(press);
    EndPress(ended, touch.phase == TouchPhase::Cancelled);
}

void ReadTouches() {
    // The notes are complete before the first listener is called, so a listener can ask about any
    // finger of this frame. They have the order of the touches, which the index below relies on.
    widgetsUnderFingers.clear();
    for (auto& touch : Input::Touches())
        widgetsUnderFingers.emplace_back(touch.fingerId, Canvas::FrontGraphicAt(touch.position));
    for (size_t i = 0; i < Input::Touches().size(); ++i) {
        auto& touch = Input::Touches()[i];
        Ref<Graphic> graphic = widgetsUnderFingers[i].second;
        if (touch.phase == TouchPhase::Began)
            StartPress(touch, graphic);
        else
            FollowTouch(touch, graphic);
    }
}

const AtFrame reading(Frame::TouchWidgets, ReadTouches);
const AtReset forgetting([] {
    presses.clear();
    widgetsUnderFingers.clear();
});

}  // namespace

// Unlike IsOverWidget, this gives null for a widget that was destroyed after the notes were made.
Graphic* Pointers::WidgetUnder(int finger) {
    for (auto& [id, graphic] : widgetsUnderFingers)
        if (id == finger) return graphic;
    return nullptr;
}

bool Pointers::IsOverWidget(int finger) {
    for (auto& [id, graphic] : widgetsUnderFingers)
        if (id == finger) return graphic || graphic.WasDestroyed();  // the touch itself may have destroyed it
    return false;
}
