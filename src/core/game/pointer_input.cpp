// The part of the camera manager that turns fingers into calls on the objects below them.
#include "core/game/camera_manager.h"
#include "core/game/game_manager.h"
#include "core/game/menu.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"
#include "core/objects/socket.h"
#include "engine/scene/census.h"
#include "engine/ui/pointer.h"

namespace {

constexpr int kHeldOrder = 32001;  // held objects are drawn in front, later fingers before earlier ones
constexpr int kTakesNext = 12345;  // an object of this order takes the next finger, whatever is in front of it
constexpr float kMenuLine = 0;     // height in the world: rooms above, the menu strip below
constexpr float kSlowing = 8;      // how fast a camera slows down after a finger has lifted, per second

// Calls an object for a finger. An exception in the object stops neither this finger nor the others.
template <class F>
void Tell(IInput* object, F&& call) {
    if (object) Guarded(As<Object>(object), "a touch", std::forward<F>(call));
}

// Whether the object can only be tapped. Any number of fingers may tap it at the same time.
bool IsScenery(auto* object) {
    auto* clickable = As<KTClickableObject>(object);
    return clickable && clickable->actAsBackground;
}

// Whether no script listens to taps on the object. Then it only knocks and wobbles.
bool IsPlain(auto* object) {
    auto* clickable = As<KTClickableObject>(object);
    return clickable && clickable->actAsBackground && !clickable->OnPointerDown && !clickable->OnPointerUp;
}

const Touch* TouchOf(int fingerId) {
    for (auto& touch : Input::Touches())
        if (touch.fingerId == fingerId) return &touch;
    return nullptr;
}

// Whether touch moves much farther than other. Then other may be a resting palm, which trembles, and touch slides the
// room.
bool MovesFarther(const Touch& touch, const Touch& other) { return touch.delta.Length() > 4 * other.delta.Length(); }

}  // namespace

void KTCameraManager::HandleUpdate() {
    if (currentRoom && croppedFor != Camera::ScreenSize()) SetToDefaultPosition(*currentRoom);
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

KTCameraManager::InputData* KTCameraManager::Held(int pointerId) {
    for (auto& held : inputsWithObjects)
        if (held.pointerId == pointerId) return &held;
    return nullptr;
}

void KTCameraManager::Hold(int pointerId, IInput* object, Vector2 position) {
    inputsWithObjects.push_back({pointerId, object, position});
    Tell(object, [&] { object->PointerDown(position); });
}

void KTCameraManager::LetGo(int pointerId, Vector2 position) {
    auto* held = Held(pointerId);
    if (!held || std::exchange(held->letGo, true)) return;
    auto object = held->Input;
    Tell(object, [&] { object->PointerUp(position); });
    std::erase_if(inputsWithObjects, [&](auto& other) { return other.pointerId == pointerId && other.letGo; });
    std::erase_if(inputsThatWait, [&](auto& waiting) { return waiting.first == pointerId || !TouchOf(waiting.first); });
    auto next = std::ranges::find_if(
        inputsThatWait, [&](auto& waiting) { return object && waiting.second == object && !IsScenery(object.get()); });
    if (next == inputsThatWait.end()) return;
    int finger = next->first;
    inputsThatWait.erase(next);
    Hold(finger, object, ScreenToWorld(TouchOf(finger)->position));
}

// Releases fingers that the device no longer reports, because they have lifted.
void KTCameraManager::ReleaseLostFingers() {
    auto lost = std::find_if(inputsWithObjects.begin(), inputsWithObjects.end(),
                             [](auto& held) { return !TouchOf(held.pointerId); });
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
    if (auto* held = Held(pointerId)) LetGo(pointerId, held->LastPosition);
    Hold(pointerId, toSet, ScreenToWorld(touch->position));
}

void KTCameraManager::DropDraggable(KTDraggableObject* object) {
    if (object->HaveASocketParent()) return;
    for (auto& held : std::vector(inputsWithObjects)) {
        if (held.Input.get() == object) {
            LetGo(held.pointerId, held.LastPosition);
            return;
        }
    }
}

void KTCameraManager::DropAllObjects() {
    inputsThatWait.clear();  // otherwise a waiting finger would take an object that is let go below
    for (auto& held : std::vector(inputsWithObjects)) {
        LetGo(held.pointerId, held.LastPosition);
        auto* draggable = As<KTDraggableObject>(held.Input);
        if (draggable && !draggable->transform->Parent()) Tell(draggable, [&] { draggable->BeginDrop(); });
        // The town may be saved next, so pictures must not keep the size and rotation that they have in a finger.
        if (auto pictures = draggable ? draggable->Sprites() : nullptr) {
            pictures->SetScale({1, 1});
            pictures->SetLocalRotation(draggable->defaultRotation);
        }
    }
    inputsWithoutObjects.clear();
}

std::vector<IInput*> KTCameraManager::GetCurrentObjects() const {
    std::vector<IInput*> objects;
    for (auto& held : inputsWithObjects)
        if (held.Input) objects.push_back(held.Input);
    return objects;
}

// ---- down, hold, up

void KTCameraManager::HandlePointerDown(Vector2 world, int pointerId) {
    onPointerDown(world);
    bool isReady = KTGameManager::GameStarted() && !KTGameManager::Instance()->IsRestoring();
    if (Pointers::IsOverWidget(pointerId) || !isReady) return;
    if (auto* left = Held(pointerId)) LetGo(pointerId, left->LastPosition);
    if (auto* object = GetObjectAtPosition(world)) {
        if (std::ranges::count(GetCurrentObjects(), object) == 0) {
            Hold(pointerId, object, world);
            return;
        }
        // An object that is dragged, pulled or drawn on belongs to its first finger. When that finger lifts, the next
        // one gets the object. On scenery, the next finger slides the room, or taps the scenery when it lifts.
        if (As<KTClickableObject>(object)) inputsThatWait.emplace_back(pointerId, object);
        if (IsScenery(object)) inputsWithoutObjects.push_back(pointerId);
        return;
    }
    inputsWithoutObjects.push_back(pointerId);
    if (world.y > kMenuLine) onPointerDownUnderMenu(world);
}

constexpr float kFinger = 0.3f, kSmall = 1;  // reach beside a finger; size from which a thing is easy to hit

// The nearest thing beside a finger, because a finger is thicker than a cookie or a button. Things that are larger than
// small don't count.
template <class T, class F>
static T* NearestBeside(Vector2 position, LayerMask layer, F&& isWanted, float reach = kFinger, float small = kSmall) {
    T* nearest = nullptr;
    float least = reach;
    for (auto* collider : Physics2D::OverlapCircleAll(position, reach, layer)) {
        auto thing = collider->IsTrigger() ? collider->Get<T>() : nullptr;
        Bounds bounds = collider->GetBounds();
        if (!thing || std::min(bounds.Size().x, bounds.Size().y) > small) continue;
        Vector2 edge = bounds.Nearest(position);
        Vector2 middle = bounds.center;
        float distance = Distance(edge, position);
        if (distance < least && isWanted(*thing, Lerp(edge, middle, 0.1f))) {
            nearest = thing;
            least = distance;
        }
    }
    return nearest;
}

IInput* KTCameraManager::GetObjectAtPosition(Vector2 position) {
    auto* hit = GetExactlyAt(position);
    if (hit && !IsScenery(hit)) return hit;
    const bool answers = hit && !IsPlain(hit);  // a door or a lid: a finger must hit things behind it exactly
    auto isSeen = [&](IInput& small, Vector2 edge) { return GetExactlyAt(edge) == &small; };
    auto* thing = NearestBeside<KTDraggableObject>(position, interactiveLayer, [&](auto& thing, Vector2 edge) {
        return !(answers && thing.HaveASocketParent()) && isSeen(thing, edge);
    });
    if (thing) return thing;
    if (answers) return hit;
    auto* button = NearestBeside<KTClickableObject>(position, interactiveLayer, [&](auto& button, Vector2 edge) {
        return !IsPlain(&button) && isSeen(button, edge);
    });
    if (button || hit || position.y > kMenuLine) return button ? button : hit;
    // A finger between two people of the menu strip takes the nearer one. A sideways movement still slides the strip.
    constexpr float kGap = 0.7f, kAnySize = 100;
    auto isInMenu = [](auto& who, Vector2) {
        return IMenu::Instance && IMenu::Instance->ContainsObject("", who.gameObject);
    };
    return NearestBeside<KTDraggableObject>(position, interactiveLayer, isInMenu, kGap, kAnySize);
}

namespace {

using Thing = IRequireOrderAndLayerUpdate;

// A finger on the middle of a person takes the person, even if a large thing in the person's hand covers that place.
Thing* HolderAt(Vector2 position, Thing* front) {
    using Tag = KTTagsDefinitions::DefaultSocketTags;
    auto* held = As<KTDraggableObject>(front);
    auto hand = held ? held->CurrentSocketParent() : nullptr;
    if (!hand || !(hand->HasTag(Tag::CharLeftHand) || hand->HasTag(Tag::CharRightHand))) return front;
    auto holder = hand->DraggableParent();
    if (!holder || !holder->Get<ICharacter>()) return front;
    const float middle = holder->WorldPosition().x;
    const float reach = std::abs(hand->WorldPosition().x - middle) / 2;
    const bool isMiddle = std::abs(position.x - middle) < reach;
    return isMiddle && holder->Physics()->DraggableCollider()->Contains(position) ? holder.get() : front;
}

// Whether a is drawn in front of b. With equal orders, the later one in the hierarchy is in front.
bool IsInFront(Thing* a, Thing* b) {
    auto own = a->SortingGroup(), other = b->SortingGroup();  // makes missing groups, which AllAbove needs
    if (a->transform->IsBelow(b->transform) || b->transform->IsBelow(a->transform))
        return KTUtilities::IsAInFront(own, other);
    auto groupsA = a->gameObject->AllAbove<SortingGroup>(Inactive::Skip);
    auto groupsB = b->gameObject->AllAbove<SortingGroup>(Inactive::Skip);
    while (groupsA.size() > 1 && groupsB.size() > 1 && groupsA.back() == groupsB.back()) {
        groupsA.pop_back();
        groupsB.pop_back();
    }
    auto* outerA = groupsA.back();
    auto* outerB = groupsB.back();
    if (KTUtilities::IsAInFront(outerA, outerB)) return true;
    return !KTUtilities::IsAInFront(outerB, outerA) && Census::IsBefore(outerB, outerA);
}

bool Covers(const SpriteRenderer& picture, Vector2 place) {
    auto sprite = picture.GetSprite();
    if (!picture.Enabled() || !sprite || picture.GetColor().a < 0.1f) return false;
    const Bounds bounds = picture.GetBounds();
    if (!Rect::MinMax(bounds.Min(), bounds.Max()).Contains(place)) return false;
    Vector2 size = picture.Size();
    Vector2 own = sprite->Size();
    Vector2 local = picture.transform->InverseTransformPoint(place);
    if (size.x <= 0 || size.y <= 0) return false;
    local.x *= (picture.FlipX() ? -own.x : own.x) / size.x;
    local.y *= (picture.FlipY() ? -own.y : own.y) / size.y;
    auto& outline = sprite->Outline();
    for (size_t i = 0; i < outline.size(); ++i) {
        Vector2 from = outline[i];
        Vector2 side = outline[(i + 1) % outline.size()] - from;
        Vector2 to = local - from;
        if (side.x * to.y < side.y * to.x) return false;
    }
    return !outline.empty();
}

// Whether the thing's pictures cover the place. A thing without its own pictures counts as visible everywhere.
bool IsSeenAt(Thing* thing, Vector2 place) {
    bool hasPicture = false;
    bool isSeen = thing->gameObject->EachBelow<SpriteRenderer>(Inactive::Skip, [&](auto* picture) {
        if (picture->template Above<Thing>() != thing) return false;
        hasPicture = true;
        return Covers(*picture, place);
    });
    return isSeen || !hasPicture;
}

bool IsSolidAt(Thing* thing, Vector2 place) {
    return thing->gameObject->EachBelow<SpriteRenderer>(Inactive::Skip, [&](auto* picture) {
        return picture->template Above<Thing>() == thing && picture->IsSolidAt(place);
    });
}

// All things that take a finger at position, the front one first. A person also counts when only the hair is there,
// because hair reaches beyond the person's collider.
std::vector<Thing*> TakersAt(Vector2 position, LayerMask layer) {
    std::vector<Thing*> met;
    auto add = [&](Thing* taker) {
        if (std::ranges::find(met, taker) != met.end()) return;
        met.insert(std::ranges::find_if(met, [&](auto* other) { return IsInFront(taker, other); }), taker);
    };
    for (auto* collider : Physics2D::OverlapPointAll(position, layer)) {
        if (!collider->IsTrigger()) continue;
        Thing* taker = collider->Get<Thing>();
        if (!taker && collider->Body()) taker = collider->Body()->Get<Thing>();
        if (!taker || !taker->Enabled() || !As<IInput>(taker)) continue;
        if (taker->SortingOrder() == kTakesNext) return {taker};
        add(taker);
    }
    constexpr float kHair = 0.8f;
    for (auto* collider : Physics2D::OverlapCircleAll(position, kHair, layer)) {
        auto person = collider->IsTrigger() ? collider->Get<KTDraggableObject>() : nullptr;
        if (person && person->Enabled() && person->Get<ICharacter>() && IsSolidAt(person, position)) add(person);
    }
    return met;
}

}  // namespace

// The front object at position. If only an empty edge of it is there, and another thing is visible at position, the
// other thing counts. Objects that react to taps keep their whole area.
IInput* KTCameraManager::GetExactlyAt(Vector2 position) {
    const auto met = TakersAt(position, interactiveLayer);
    if (met.empty()) return nullptr;
    auto* taker = met.front();
    const bool isThing = As<KTDraggableObject>(taker);
    if (met.size() > 1 && (isThing || IsPlain(taker))) {
        auto seen = std::ranges::find_if(met, [&](auto* thing) { return IsSeenAt(thing, position); });
        if (seen != met.end() && (!isThing || As<KTDraggableObject>(*seen))) taker = *seen;
    }
    return As<IInput>(HolderAt(position, taker));
}

void KTCameraManager::HandlePointerHold(Vector2 world, const Touch& touch, int pointerIndex) {
    auto* held = Held(touch.fingerId);
    bool moved = touch.phase == TouchPhase::Moved, taken = true;
    if (!held && moved)
        std::erase_if(inputsThatWait, [&](auto& waiting) {
            return waiting.first == touch.fingerId && IsScenery(waiting.second.get());
        });
    if (!held) return;
    held->LastPosition = world;
    auto object = held->Input;
    auto* component = As<Component>(object);
    if (component && !component->gameObject->ActiveInHierarchy() && As<KTDraggableObject>(component)) {
        LetGo(touch.fingerId, world);
        return;
    }
    if (!component || !component->gameObject->ActiveInHierarchy()) {
        std::erase_if(inputsWithObjects, [&](auto& other) { return other.pointerId == touch.fingerId; });
        return;
    }

    Tell(object, [&] {
        // The movement is converted like a position on the screen, not like a distance. So any movement looks large to
        // the object.
        if (moved) object->PointerDrag(world, ScreenToWorld(touch.delta));
        // A listener of the drag may have taken the object out of the finger. Then the finger must not lift it again.
        held = Held(touch.fingerId);
        if (held && held->Input == object) taken = object->PointerHold(world, pointerIndex + kHeldOrder);
    });
    if (taken || !moved) return;
    if (world.y <= kMenuLine) {
        onUnderMoved(-touch.delta);
        return;
    }
    const bool isPalm = std::ranges::any_of(Input::Touches(), [&](auto& other) {
        auto* held = Held(other.fingerId);
        return MovesFarther(other, touch) && (!held || IsScenery(held->Input.get()));
    });
    if (isPalm) return;
    LerpDelta = Lerp(LerpDelta, -touch.delta.x, Time::Delta() * 16);
    Slide(-touch.delta);
}

// The camera doesn't move while a finger may still tap its object. If the finger has swiped instead, the camera then
// coasts as far as the swipe went.
void KTCameraManager::HandlePointerUp(Vector2 world, int pointerId) {
    onPointerUp(world);
    auto waiting = std::ranges::find(inputsThatWait, pointerId, &std::pair<int, Ref<IInput>>::first);
    IInput* tapped = waiting != inputsThatWait.end() ? waiting->second.get() : nullptr;
    if (IsScenery(tapped) && GetObjectAtPosition(world) == tapped) Hold(pointerId, tapped, world);
    auto* held = Held(pointerId);
    auto* button = held ? As<KTClickableObject>(held->Input) : nullptr;
    if (const Vector2 way = button ? button->Swipe(world) : Vector2(); way.x != 0 && world.y > kMenuLine) {
        constexpr float kCoasting = 1 / (kSlowing * Time::kFrame) - 1;  // distance, divided by the first speed
        LerpDelta = (GameCamera()->WorldToScreen(world - way).x - GameCamera()->WorldToScreen(world).x) / kCoasting;
    }
    LetGo(pointerId, world);
    std::erase(inputsWithoutObjects, pointerId);
}

// The camera scrolls while a finger carries a thing to the edge of the screen, but stops after a room change. Otherwise
// it follows the oldest free finger that moves (a palm may rest beside it), and coasts when there is no free finger.
void KTCameraManager::HandleScrollAndSlide() {
    bool isAtEdge = false;
    for (auto& touch : Input::Touches()) {
        auto* held = Held(touch.fingerId);
        if (!held) continue;
        const bool carries = !IsScenery(held->Input.get());
        isAtEdge = isAtEdge || (carries && DepthAtEdge(touch.position.x) != 0);
        if (!hasJustArrived && carries) Scroll(touch.position);
        onPointerStay(touch.position);
    }
    hasJustArrived = hasJustArrived && isAtEdge;

    LerpDelta = Lerp(LerpDelta, 0, Time::Delta() * kSlowing);
    if (std::abs(LerpDelta) < 0.05f) LerpDelta = 0;
    auto& free = inputsWithoutObjects;
    if (free.empty()) {
        Slide({LerpDelta, 0});
        return;
    }

    auto* touch = TouchOf(free[0]);
    if (!touch) return;
    for (int& other : free) {
        if (auto* next = TouchOf(other); next && MovesFarther(*next, *touch)) {
            touch = next;
            std::swap(free[0], other);
        }
    }
    float ratio = touch->deltaTime > 0 ? Time::Delta() / touch->deltaTime : 1;
    auto delta = touch->delta * ratio;
    constexpr float kRest = 0.3f;  // seconds of rest, after which the camera may coast below the finger
    const bool rests = touch->phase == TouchPhase::Stationary && touch->deltaTime > kRest;
    const bool isAbove = ScreenToWorld(touch->position).y > kMenuLine;
    if (isAbove && !rests) {
        LerpDelta = Lerp(LerpDelta, -delta.x, Time::Delta() * 16);
        Slide(-delta);
    } else {
        Slide({LerpDelta, 0});
        if (!isAbove) onUnderMoved(-delta);
    }
    if (inputsWithObjects.empty()) onPointerStay(touch->position);
}
