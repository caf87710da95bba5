/*
 * Turns finger events into lifting, moving and reporting a held thing. PointerDown lifts it
 * through Lift, or only notes the time when the thing reacts to taps; PointerHold then does the
 * late lift. Once it is lifted, PointerHold moves it by Follow, lets Sense find the region and
 * socket below it, and watches the room arrows. These steps share isMoving, currentSensitive and
 * currentSocketParent. Listeners may end the hold halfway, so isMoving is asked again between
 * steps.
 */
#include "core/basics/menu.h"
#include "core/basics/polygons.h"
#include "core/game/camera_bounds.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/hovering.h"
#include "core/objects/placement.h"
#include "core/objects/room_navigator.h"
#include "core/objects/socket.h"
#include "engine/device/device.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/frame.h"

// How a draggable is picked up, held and dragged.

bool KTDraggableObject::IsInMenu() const { return IMenu::Instance && IMenu::Instance->ContainsObject("", gameObject); }

Rectangle KTDraggableObject::Pictures() {
    return KTUtilities::CalculateBoundsFromRenderers(gameObject, Physics()->customBounds);
}

void KTDraggableObject::PointerDown(Vector2 position) {
    // An offset that is already set is kept, so a late lift from PointerHold doesn't measure
    // again. With the thing at (3, 2) and the finger at (2.5, 2.2) it is (0.5, -0.2), and finger
    // plus offset gives (3, 2) again.
    if (!pointerOffset) {
        pointerOffset = WorldPosition() - position;
        // Puts the lower edge of the pictures at the finger's height, before draggableOffset is
        // added: with the thing at y 2 and the edge at 1.5 this is 0.5.
        if (draggableOffset != Vector2()) pointerOffset->y = std::abs(WorldPosition().y - Pictures().yMin());
    }
    if (position.y < 0 && IsInMenu()) {
        tapTimerInMenu = Time::Now() + 0.1f;
        return;
    }
    bool isTappable = OnTapped || Get<StateMachineFSM>();
    if (!isTappable) {  // lifted now; if a listener takes it out of the finger, the finger takes it back after a while
        touchState = TouchState::MayTap;
        // The start lies in the future, which doubles the wait in MayBeTap. With a tapDelay of 0.2
        // and a touch at 10.0, tapStart is 10.2 and MayBeTap holds until 10.4.
        tapStart = Time::Now() + tapDelay;
    } else if (tapDelay > 0 && touchState == TouchState::None) {
        touchState = TouchState::MayTap;
        tapStart = Time::Now();
        return;  // PointerHold lifts it later
    }
    Lift(position);
}

bool KTDraggableObject::MayBeTap() const {
    return touchState == TouchState::MayTap && Time::Now() - tapStart < tapDelay;
}

// Moves a person under the finger. Somebody who lay in a bed stands upright now, and would hang beside the finger.
static void SwingUnder(KTDraggableObject& held, Vector2 finger) {
    Bounds bounds = held.Physics()->DraggableCollider()->GetBounds();
    Vector2 middle = bounds.center, half = bounds.extents, away = finger - middle;
    if (std::abs(away.x) < half.x && std::abs(away.y) < half.y) return;
    // The finger ends up at most halfway between the middle and the edge. With half = (1, 0.5) and
    // away = (3, 0), grip is (0.5, 0), so the thing moves 2.5 to the right and the finger is 0.5
    // from its middle.
    Vector2 grip(Clamp(away.x, -half.x / 2, half.x / 2), Clamp(away.y, -half.y / 2, half.y / 2));
    held.SetPointerOffset(held.PointerOffset() + away - grip);
}

void KTDraggableObject::Lift(Vector2 position) {
    UpdateSorting(0, SpriteLayer::S_DRAGGABLE);
    isOnCollision = false;
    isMoving = true;
    belongsToRooms = true;
    Physics()->SetSimulated(false);
    Physics()->DraggableCollider()->SetEnabled(true);  // a machine that closed just now may have switched it off
    pointerDownPosition = position;
    dropSoundVolume = 1;
    startPositionWhenPointerIsDown = WorldPosition();
    offsetAnimationProgress = 0;
    isCarriedIn = isLanding = false;
    Physics()->ResetDefaultValues();
    IgnoreTriggerWhenNotDroppedOnGround = false;

    // Must be read before the socket is forgotten below; SwingUnder depends on it at the end.
    bool wasTurned = currentSocketParent && currentSocketTag && currentSocketTag->rotate != 0;
    cameFrom = currentSocketParent;
    if (Ref<KTSocket> socket = currentSocketParent) {
        Sprites()->SetLocalRotation(defaultRotation);
        SetLocalRotation(0);
        socket->Remove(this);
        currentSocketParent = nullptr;
    }
    StopFallingPast();
    auto* ground = transform->Parent();
    // Measured while the thing still has its parent. DeltaAngle goes the short way round: 359.95
    // degrees counts as -0.05 and is level, 350 counts as -10 and is tilted.
    bool isTilted = ground && std::abs(DeltaAngle(0, ground->Euler().z)) > 0.1f;
    KTUtilities::SetParent(this, nullptr);
    if (isTilted) SetLocalRotation(0);
    if (currentPlacementParent) currentPlacementParent->UpdateOrdering();
    currentPlacementParent = nullptr;
    Physics()->SetKinematic(true);

    StopFalling();
    resetScaleAndRotateCorutine.Stop();
    if (!scaleAndRotateCorutine) scaleAndRotateCorutine = StartRoutine(YScaleAndRotate());
    // Without this, the first Follow would count the way since the last hold as finger movement.
    lastWorldPosition = WorldPosition();
    mouseDelta = {};
    PlaySound(pointerDown.sound, pointerDown.volume);
    OnPointerDown(this, position);
    TellMachine("OnPointerDown");
    if (wasTurned && isMoving && Get<ICharacter>() && draggableOffset == Vector2()) SwingUnder(*this, position);
}

bool KTDraggableObject::PointerHold(Vector2 position, int pointerIndex) {
    if (position.y < 0 && IsInMenu()) {
        GrowInMenu();
        return false;
    }
    if (!isMoving) {
        if (MayBeTap()) return true;
        if (Physics()->DraggableCollider()->IsLocked()) return true;  // another finger has closed a lid or door on it
        // Read before the next two calls, because PointerDown may set touchState anew.
        bool isDragged = touchState == TouchState::Lifts;
        IgnoreThisTap();
        PointerDown(position);
        if (!isMoving) return true;                // a listener has taken it out of the finger
        if (isDragged) IgnoreSamePositionCheck();  // even when the whole drag happened in one frame
    }
    Vector2 target = Follow(position);
    UpdateSorting(pointerIndex + bonusOrderWhenHeld, SpriteLayer::S_DRAGGABLE);

    Sense(position);
    if (isMoving) UpdateRoomArrow(position, target);
    if (isMoving) OnPointerHold(this, position);
    return true;
}

// Tells the region and the socket under the held thing that the thing is there.
void KTDraggableObject::Sense(Vector2 position) {
    auto [region, input] = LookUnder(position);
    // Copied before UpdateRegion calls listeners. UpdateSocket compares it with
    // currentSocketParent to see whether one of them has chosen another socket.
    Ref<KTSocket> socketBefore = currentSocketParent;
    UpdateRegion(region, position);
    if (isMoving) UpdateSocket(As<KTSocket>(region), socketBefore, position);
    if (isMoving) currentInput = input;
}

void KTDraggableObject::GrowInMenu() {
    // PointerDown sets the timer 0.1 seconds ahead, so a short touch doesn't grow the thing. After
    // that it grows for another 0.1 seconds: at t = 0.05 the scale is 1.03. The first call beyond
    // that clears the timer and is the last to set the scale.
    if (tapTimerInMenu <= 0 || tapTimerInMenu >= Time::Now()) return;
    float t = Time::Now() - tapTimerInMenu;
    if (t > 0.1f) tapTimerInMenu = 0;
    Sprites()->SetScale(Lerp(Vector2(1, 1), Vector2(1.06f, 1.06f), t * 10));
}

// Moves the thing with the finger, but not out of the view. Answers where it would be without that limit.
Vector2 KTDraggableObject::Follow(Vector2 position) {
    // Two divided by the screen's height in inches: 1600 pixels at 400 dots per inch are 4 inches,
    // which gives 0.5 for each unit of draggableOffset. A screen twice as high gives 0.25.
    float unitsPerOffset = 2 / (Camera::ScreenSize().y / Device::DotsPerInch());
    Vector2 target = position + PointerOffset() + draggableOffset * (unitsPerOffset * offsetAnimationProgress);
    // Raised only after its use, so the thing starts without the offset and slides into it within
    // a tenth of a second.
    offsetAnimationProgress = std::min(offsetAnimationProgress + Time::Delta() * 10, 1.f);
    if (lockPosition) return target;

    const Rectangle& view = KTCameraBounds::Instance()->Rect();
    Rectangle pictures = Pictures();
    float middle = WorldPosition().x;
    // The limits hold for the pictures, which need not be centred on the position. In a view from
    // -5 to 5, a thing at 0 with pictures from -1 to 2 may move between -4 and 3. The height is
    // not limited.
    float minX = view.xMin() + (middle - pictures.xMin());
    float maxX = view.xMax() - (pictures.xMax() - middle);
    SetWorldPosition({Clamp(target.x, minX, maxX), target.y});
    mouseDelta = Lerp(mouseDelta, WorldPosition() - lastWorldPosition, Time::Delta() * 30);
    lastWorldPosition = WorldPosition();
    return target;
}

// Decides between a region and the inputs that lie at the same place. Sets the one that doesn't count to null.
static void KeepRegionOrInput(Ref<ISensitive>& region, std::vector<IRequireOrderAndLayerUpdate*>& inputs,
                              IRequireOrderAndLayerUpdate*& input) {
    // The first candidate that lies inside the region's object decides, and the others are not
    // looked at. When there is none, the sorting groups of the region and the foremost input
    // decide.
    for (auto* candidate : inputs) {
        if (!Physics2DExtensions::IsInsideGameObject(region->gameObject, candidate->gameObject)) continue;
        auto* item = As<KTDraggableObject>(candidate);
        auto* parent = region->transform->Parent();
        bool isInSocket = item && item->HaveASocketParent();
        if (candidate->transform->IsBelow(region->transform) || isInSocket) {
            input = nullptr;
        } else {
            input = candidate;
            // Both stay when the input hangs below the region's own parent, as two parts of one
            // object do. Otherwise the input alone counts.
            if (!parent || input->transform == parent || !input->transform->IsBelow(parent)) region = nullptr;
        }
        return;
    }
    if (KTUtilities::IsAInFront(region->SortingGroup(), input->SortingGroup())) input = nullptr;
}

KTDraggableObject::Under KTDraggableObject::LookUnder(Vector2 position) {
    Ref<ISensitive> region = Physics()->GetSensitiveUnderMe(this, position);
    auto inputs = Physics()->IsOverIInputs(position);
    if (region)
        std::erase_if(inputs, [&](auto* input) {
            return !KTUtilities::IsAInFront(input->SortingGroup(), region->SortingGroup());
        });
    auto* input = inputs.empty() ? nullptr : inputs.front();
    if (region && input) KeepRegionOrInput(region, inputs, input);

    auto* socket = As<KTSocket>(region);
    auto* hovering = As<KTHovering>(region);
    // Checked last on purpose: a region without a matching tag has already removed the inputs
    // behind it, so the thing can't reach through it.
    bool lacksTag =
        (socket && !ContainsSocketTag(socket->socketTag)) || (hovering && !ContainsHoverTag(hovering->hoverTag));
    if (lacksTag) region = nullptr;
    return {region, As<IInput>(input)};
}

void KTDraggableObject::UpdateRegion(const Ref<ISensitive>& region, Vector2 position) {
    Ref<KTHovering> hovering = As<KTHovering>(region);
    if (region == currentSensitive) {
        if (region) region->HoldOverRegion(this, position);
        if (hovering && isMoving) OnOverHoverHold(this, hovering);
        return;
    }
    Ref<ISensitive> regionBefore = currentSensitive;
    Ref<KTHovering> hoveringBefore = As<KTHovering>(regionBefore);
    // Cleared before the listeners hear of the exit, so that none of them finds the old region
    // still current. When one of them ends the hold, no new region is entered.
    currentSensitive = nullptr;
    if (regionBefore) regionBefore->LeaveRegion(this, position);
    if (hoveringBefore) OnOverHoverExit(this, hoveringBefore);
    if (!region || !isMoving) return;
    currentSensitive = region;
    region->EnterRegion(this, position);
    if (hovering && isMoving) OnOverHoverEnter(this, hovering);
}

// A thing that is held over a room's arrow for long enough goes into that room. If the finger is over an arrow there,
// too, that arrow only counts after the finger has left it.
void KTDraggableObject::UpdateRoomArrow(Vector2 position, Vector2 target) {
    auto* input = As<Component>(Physics()->IsOverIInput(position, KTPhysics::SweepType::RaycastFromMouse));
    Ref<KTRoomNavigator> navigator = GetFrom<KTRoomNavigator>(input);
    if (!navigator) isCarriedIn = false;
    if (navigator != lastNavigator) {
        timeOverNavigator = 0;
        lastNavigator = navigator;
        return;
    }
    if (!navigator || isCarriedIn) return;
    timeOverNavigator += Time::Delta();
    if (timeOverNavigator <= ChangeRoomTime) return;
    timeOverNavigator = 0;
    if (navigator->ignoreAutomaticRoomChange || roomIgnoreInterogations.Invoke(&navigator->goToRoom)) return;
    auto& camera = KTCameraBounds::Instance();
    float before = camera->WorldPosition().x;
    isCarriedIn = true;
    navigator->ChangeRoom(false, true);
    // Starts from the target without the view's limit and adds the camera's way: when the camera
    // goes from 0 to 20, a target at 4 becomes 24, still under the finger.
    if (isMoving) SetWorldPosition(target + Vector2(camera->WorldPosition().x - before, 0));
}

// Decides which socket would take the thing if the finger let it go now. Listeners may change currentSocketParent.
void KTDraggableObject::UpdateSocket(Ref<KTSocket> socket, const Ref<KTSocket>& socketBefore, Vector2 position) {
    if (socket && socketIgnoreInterogations.Invoke(socket)) socket = nullptr;
    if (socket) {
        socket->RemoveNulls();
        if (!socket->IsFitting(Physics())) socket = nullptr;
    }
    if (socket && socket == socketBefore) {
        OnOverSocketHold(this, socket);
        socket->HoldOverRegion(this, position);
    } else {
        if (socketBefore) {
            OnOverSocketExit(this, socketBefore);
            socketBefore->LeaveRegion(this, position);
        }
        if (socket)
            OnOverSocketEnter(this, socket);
        else if (currentSocketParent == socketBefore)
            currentSocketParent = nullptr;
    }
    if (!isMoving) return;
    SetCurrentSocketTag(socket ? ContainsSocketTag(socket->socketTag) : nullptr);
    if (!currentSocketTag) {
        if (socketBefore) socketBefore->LeaveRegion(this, position);
        socket = nullptr;
    }
    // Holds only when no listener has interfered. On the way from one socket to the next,
    // currentSocketParent is still the old one and is replaced here; a socket that a listener has
    // set stays.
    if (currentSocketParent == socketBefore) currentSocketParent = socket;
}

void KTDraggableObject::PointerDrag(Vector2 position, Vector2 delta) {
    if (position.y < 0 && IsInMenu()) return;
    // A trembling finger may still tap: a delta of (0.03, 0.01) is about 0.032 long and changes
    // nothing, (0.03, 0.03) is about 0.042 and ends the tap.
    if (delta.Length() > 0.035f) IgnoreThisTap();
    OnPointerDrag(this, position);
    if (currentSensitive) currentSensitive->DragOverRegion(this, position);
    if (currentSocketParent) OnOverSocketDrag(this, currentSocketParent);
    if (Ref<KTHovering> hovering = As<KTHovering>(currentSensitive)) OnOverHoverDrag(this, hovering);
}
