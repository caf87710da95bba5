// The part of the camera manager that turns fingers into calls on the objects below them.
#include "core/basics/in_front.h"
#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"
#include "core/objects/draggable.h"
#include "core/objects/scenery.h"
#include "engine/ui/pointer.h"

namespace {

constexpr float kSlowing = 8;  // how fast a camera slows down after a finger has lifted, per second

// Calls an object for a finger. An exception in the object stops neither this finger nor the others.
template <class F>
void Tell(IInput* object, F&& call) {
    if (object) RunGuarded(As<Object>(object), "a touch", std::forward<F>(call));
}

const Touch* TouchOf(int fingerId) {
    for (auto& touch : Input::Touches())
        if (touch.fingerId == fingerId) return &touch;
    return nullptr;
}

// Whether a script has closed the object to fingers, or hidden it.
bool IsShut(IInput* object) {
    auto outline = GetFrom<Collider2D>(As<Component>(object));
    return outline && (!outline->ActiveAndEnabled() || outline->IsLocked());
}

// Whether touch moves much farther than another touch. Then the other one may be a resting palm, which trembles, and
// touch slides the room.
bool MovesFarther(const Touch& touch, const Touch& palm) { return touch.delta.Length() > 4 * palm.delta.Length(); }

}  // namespace

void KTCameraManager::HandleUpdate() {
    RoomCamera::HandleUpdate();
    ReleaseLostFingers();
    auto& touches = Input::Touches();
    for (int i = 0; i < int(touches.size()); ++i) {
        auto& touch = touches[i];
        auto world = ScreenToWorld(touch.position);
        switch (touch.phase) {
            case TouchPhase::Began: HandlePointerDown(world, touch.fingerId); break;
            case TouchPhase::Moved:
            case TouchPhase::Stationary: HandlePointerHold(world, touch, i); break;
            case TouchPhase::Ended:
            case TouchPhase::Cancelled: HandlePointerUp(world, touch.fingerId); break;
        }
    }
    HandleScrollAndSlide();
}

// ---- objects in fingers

KTCameraManager::InputData* KTCameraManager::FindHeld(int pointerId) {
    for (auto& held : inputsWithObjects)
        if (held.pointerId == pointerId) return &held;
    return nullptr;
}

void KTCameraManager::Hold(int pointerId, IInput* object, Vector2 position) {
    inputsWithObjects.push_back({pointerId, object, position});
    Tell(object, [&] { object->PointerDown(position); });
}

void KTCameraManager::LetGo(int pointerId, Vector2 position) {
    auto* held = FindHeld(pointerId);
    if (!held || held->isBeingReleased) return;
    held->isBeingReleased = true;
    auto object = held->Input;
    Tell(object, [&] { object->PointerUp(position); });
    std::erase_if(inputsWithObjects,
                  [&](auto& input) { return input.pointerId == pointerId && input.isBeingReleased; });
    std::erase_if(waitingFingers,
                  [&](auto& waiting) { return waiting.pointerId == pointerId || !TouchOf(waiting.pointerId); });
    if (!object || IsScenery(object.get())) return;
    auto waiting = std::ranges::find(waitingFingers, object, &WaitingFinger::object);
    if (waiting == waitingFingers.end()) return;
    int nextFinger = waiting->pointerId;
    waitingFingers.erase(waiting);
    if (IsShut(object.get())) return;  // the first finger has started a machine that mustn't be touched now
    Hold(nextFinger, object, ScreenToWorld(TouchOf(nextFinger)->position));
}

// Releases fingers that the device no longer reports, because they have lifted.
void KTCameraManager::ReleaseLostFingers() {
    auto lost = std::ranges::find_if(inputsWithObjects, [](auto& held) { return !TouchOf(held.pointerId); });
    if (lost != inputsWithObjects.end()) LetGo(lost->pointerId, lost->LastPosition);  // one finger per frame
    std::erase_if(inputsWithoutObjects, [](int id) { return !TouchOf(id); });
}

void KTCameraManager::SetDraggable(IInput* current, KTDraggableObject* toSet, Vector2 position) {
    for (auto& held : std::vector(inputsWithObjects)) {
        if (!current || held.Input.get() != current) continue;
        LetGo(held.pointerId, held.LastPosition);
        toSet->SetWorldPosition(position);
        Hold(held.pointerId, toSet, position);
        return;
    }
}

void KTCameraManager::SetDraggable(int pointerId, KTDraggableObject* toSet) {
    auto* touch = TouchOf(pointerId);
    if (!touch) {
        LogError("Could not get pointer " + std::to_string(pointerId) + " position!");
        return;
    }
    if (auto* held = FindHeld(pointerId)) LetGo(pointerId, held->LastPosition);
    Hold(pointerId, toSet, ScreenToWorld(touch->position));
}

void KTCameraManager::DropDraggable(KTDraggableObject* object) {
    if (!object || object->Holder()) return;
    for (auto& held : std::vector(inputsWithObjects)) {
        if (held.Input.get() != object) continue;
        LetGo(held.pointerId, held.LastPosition);
        return;
    }
}

void KTCameraManager::DropAllObjects() {
    waitingFingers.clear();  // otherwise a waiting finger would take an object that is let go below
    for (auto& held : std::vector(inputsWithObjects)) {
        LetGo(held.pointerId, held.LastPosition);
        auto* thing = As<KTDraggableObject>(held.Input);
        if (thing && !thing->transform->Parent()) Tell(thing, [&] { thing->BeginDrop(); });
        // The town may be saved next, so pictures must not keep the size and rotation that they have in a finger. In a
        // socket they may have a size of their own.
        if (thing && !thing->Holder()) thing->ResetPictures();
    }
    inputsWithoutObjects.clear();
}

List<IInput*> KTCameraManager::GetCurrentObjects() const {
    List<IInput*> objects;
    for (auto& held : inputsWithObjects)
        if (held.Input) objects.push_back(held.Input);
    return objects;
}

// ---- down, hold, up

void KTCameraManager::HandlePointerDown(Vector2 world, int pointerId) {
    onPointerDown(world);
    bool isReady = KTGameManager::GameStarted() && !KTGameManager::Instance()->IsRestoring();
    if (Pointers::IsOverWidget(pointerId) || !isReady) return;
    if (auto* left = FindHeld(pointerId)) LetGo(pointerId, left->LastPosition);
    if (auto* object = GetObjectAtPosition(world)) {
        if (std::ranges::count(GetCurrentObjects(), object) == 0) {
            Hold(pointerId, object, world);
            return;
        }
        // An object that is dragged, pulled or drawn on belongs to its first finger. When that finger lifts, the next
        // one gets the object. On scenery, the next finger slides the room, or taps the scenery when it lifts.
        if (As<KTClickableObject>(object)) waitingFingers.push_back({pointerId, object});
        if (IsScenery(object)) inputsWithoutObjects.push_back(pointerId);
        return;
    }
    inputsWithoutObjects.push_back(pointerId);
    if (world.y > kMenuLine) onPointerDownUnderMenu(world);
}

void KTCameraManager::HandlePointerHold(Vector2 world, const Touch& touch, int pointerIndex) {
    auto* held = FindHeld(touch.fingerId);
    bool hasMoved = touch.phase == TouchPhase::Moved;
    if (!held) {
        auto waitsForScenery = [&](auto& waiting) {
            return waiting.pointerId == touch.fingerId && IsScenery(waiting.object.get());
        };
        if (hasMoved) std::erase_if(waitingFingers, waitsForScenery);
        return;
    }
    held->LastPosition = world;
    auto object = held->Input;
    auto* component = As<Component>(object);
    if (component && !component->gameObject->ActiveInHierarchy() && As<KTDraggableObject>(component)) {
        LetGo(touch.fingerId, world);
        return;
    }
    if (!component || !component->gameObject->ActiveInHierarchy()) {
        std::erase_if(inputsWithObjects, [&](auto& input) { return input.pointerId == touch.fingerId; });
        return;
    }

    bool wantsFinger = true;
    Tell(object, [&] {
        // The movement is converted like a position on the screen, not like a distance. So any movement looks large to
        // the object.
        if (hasMoved) object->PointerDrag(world, ScreenToWorld(touch.delta));
        // A listener of the drag may have taken the object out of the finger. Then the finger must not lift it again.
        held = FindHeld(touch.fingerId);
        if (held && held->Input == object) wantsFinger = object->PointerHold(world, kHeld + pointerIndex);
    });
    if (wantsFinger || !hasMoved) return;
    if (world.y <= kMenuLine) {
        onUnderMoved(-touch.delta);
        return;
    }
    bool isPalm = std::ranges::any_of(Input::Touches(), [&](auto& finger) {
        auto* heldByFinger = FindHeld(finger.fingerId);
        return MovesFarther(finger, touch) && (!heldByFinger || IsScenery(heldByFinger->Input.get()));
    });
    if (isPalm) return;
    LerpDelta = Lerp(LerpDelta, -touch.delta.x, Time::Delta() * 16);
    Slide(-touch.delta);
}

// The camera doesn't move while a finger may still tap its object. If the finger has swiped instead, the camera then
// coasts as far as the swipe went.
void KTCameraManager::HandlePointerUp(Vector2 world, int pointerId) {
    onPointerUp(world);
    auto waiting = std::ranges::find(waitingFingers, pointerId, &WaitingFinger::pointerId);
    IInput* tapped = waiting != waitingFingers.end() ? waiting->object.get() : nullptr;
    if (IsScenery(tapped) && GetObjectAtPosition(world) == tapped) Hold(pointerId, tapped, world);
    auto* held = FindHeld(pointerId);
    auto* button = held ? As<KTClickableObject>(held->Input) : nullptr;
    Vector2 swipe = button ? button->Swipe(world) : Vector2();
    if (swipe.x != 0 && world.y > kMenuLine) {
        constexpr float kCoasting = 1 / (kSlowing * Time::kFrame) - 1;  // distance, divided by the first speed
        LerpDelta = (GameCamera()->WorldToScreen(world - swipe).x - GameCamera()->WorldToScreen(world).x) / kCoasting;
    }
    LetGo(pointerId, world);
    std::erase(inputsWithoutObjects, pointerId);
}

// The camera scrolls while a finger carries a thing to the edge of the screen, but stops after a room change. Otherwise
// it follows the oldest free finger that moves (a palm may rest beside it), and coasts when there is no free finger.
void KTCameraManager::HandleScrollAndSlide() {
    bool isAtEdge = false;
    for (auto& touch : Input::Touches()) {
        auto* held = FindHeld(touch.fingerId);
        if (!held) continue;
        bool carries = !IsScenery(held->Input.get());
        isAtEdge = isAtEdge || (carries && DepthAtEdge(touch.position.x) != 0);
        if (!isScrollLocked && carries) Scroll(touch.position);
        onPointerStay(touch.position);
    }
    isScrollLocked = isScrollLocked && isAtEdge;

    LerpDelta = Lerp(LerpDelta, 0, Time::Delta() * kSlowing);
    if (std::abs(LerpDelta) < 0.05f) LerpDelta = 0;
    auto& freeFingers = inputsWithoutObjects;
    if (freeFingers.empty()) {
        Slide({LerpDelta, 0});
        return;
    }

    auto* touch = TouchOf(freeFingers[0]);
    if (!touch) return;
    for (int& finger : freeFingers) {
        auto* fingerTouch = TouchOf(finger);
        if (!fingerTouch || !MovesFarther(*fingerTouch, *touch)) continue;
        touch = fingerTouch;
        std::swap(freeFingers[0], finger);
    }
    float ratio = touch->deltaTime > 0 ? Time::Delta() / touch->deltaTime : 1;
    Vector2 delta = touch->delta * ratio;
    constexpr float kRest = 0.3f;  // seconds of rest, after which the camera may coast below the finger
    bool rests = touch->phase == TouchPhase::Stationary && touch->deltaTime > kRest;
    bool isAboveMenu = ScreenToWorld(touch->position).y > kMenuLine;
    if (isAboveMenu && !rests) {
        LerpDelta = Lerp(LerpDelta, -delta.x, Time::Delta() * 16);
        Slide(-delta);
    } else {
        Slide({LerpDelta, 0});
        if (!isAboveMenu) onUnderMoved(-delta);
    }
    if (inputsWithObjects.empty()) onPointerStay(touch->position);
}
