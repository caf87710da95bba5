#include "core/objects/finger_hold.h"

#include "core/basics/saving.h"
#include "core/game/camera_bounds.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/placement.h"
#include "core/objects/release.h"
#include "core/objects/socket.h"
#include "engine/device/device.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/frame.h"

// ---- touch, tap and lift

void FingerHold::PointerDown(Vector2 position) {
    if (!pointerOffset) {
        pointerOffset = thing.WorldPosition() - position;
        if (thing.draggableOffset != Vector2())
            pointerOffset->y = std::abs(thing.WorldPosition().y - thing.PictureArea().yMin());
    }
    if (position.y < 0 && thing.IsInMenu()) {
        constexpr float kPause = 0.1f;  // seconds
        menuGrowthStart = Time::Now() + kPause;
        return;
    }
    touchStart = Time::Now();
    bool isTappable = thing.OnTapped || thing.Get<StateMachineFSM>();
    if (isTappable && tapDelay > 0 && touchState == TouchState::None) {
        touchState = TouchState::MayTap;  // PointerHold lifts it later
        return;
    }
    if (!isTappable) touchState = TouchState::Lifted;
    Lift(position);
}

bool FingerHold::IsWaiting() const {
    float time = Time::Now() - touchStart;
    switch (touchState) {
        case TouchState::MayTap: return time < tapDelay;
        case TouchState::Lifted: return time < 2 * tapDelay;
        default: return false;
    }
}

void FingerHold::Tap(Vector2 position) {
    thing.OnTapped(&thing, position);
    thing.TellMachine("OnPointerTap");
}

// Moves a person under the finger. Somebody who lay in a bed stands upright now, and would hang beside the finger.
static void MoveUnderFinger(KTDraggableObject& held, Vector2 finger) {
    Bounds bounds = held.Physics()->DraggableCollider()->GetBounds();
    Vector2 middle = bounds.center, half = bounds.extents, away = finger - middle;
    if (std::abs(away.x) < half.x && std::abs(away.y) < half.y) return;
    Vector2 grip(Clamp(away.x, -half.x / 2, half.x / 2), Clamp(away.y, -half.y / 2, half.y / 2));
    held.SetPointerOffset(held.PointerOffset() + away - grip);
}

void FingerHold::Lift(Vector2 position) {
    auto physics = thing.Physics();
    thing.UpdateSorting(0, SpriteLayer::S_DRAGGABLE);
    thing.fall.ForgetLanding();
    isMoving = true;
    thing.BelongToRooms();
    physics->SetSimulated(false);
    physics->DraggableCollider()->SetEnabled(true);  // a machine that closed just now may have switched it off
    pointerDownPosition = position;
    thing.dropSoundVolume = 1;
    startPositionWhenPointerIsDown = thing.WorldPosition();
    offsetAnimationProgress = 0;
    arrowTimer.Restart();
    physics->ResetDefaultValues();
    thing.IgnoreTriggerWhenNotDroppedOnGround = false;

    auto* tag = thing.CurrentSocketTag();
    socketBeforeLift = thing.CurrentSocketParent();
    bool wasTurned = socketBeforeLift && tag && tag->rotate != 0;
    if (socketBeforeLift) {
        thing.Sprites()->SetLocalRotation(thing.defaultRotation);
        thing.SetLocalRotation(0);
        socketBeforeLift->Remove(&thing);
        thing.SetCurrentSocketParent(nullptr);
    }
    thing.fall.StopFallingPast();
    bool wasTilted = thing.IsOnTiltedParent();
    KTUtilities::SetParent(&thing, nullptr);
    if (wasTilted) thing.SetLocalRotation(0);
    if (auto surface = thing.CurrentPlacementParent()) surface->UpdateOrdering();
    thing.SetCurrentPlacementParent(nullptr);
    physics->SetKinematic(true);

    thing.StopFalling();
    thing.pose.ChangeToHeld();
    lastWorldPosition = thing.WorldPosition();
    mouseDelta = {};
    thing.PlaySound(thing.pointerDown.sound, thing.pointerDown.volume);
    thing.OnPointerDown(&thing, position);
    thing.TellMachine("OnPointerDown");
    bool hangsBeside = wasTurned && isMoving && thing.Get<ICharacter>() && thing.draggableOffset == Vector2();
    if (hangsBeside) MoveUnderFinger(thing, position);
}

// ---- carry

bool FingerHold::PointerHold(Vector2 position, int pointerIndex) {
    if (position.y < 0 && thing.IsInMenu()) {
        GrowInMenu();
        return false;
    }
    if (!isMoving) {
        if (IsWaiting()) return true;
        if (thing.Physics()->DraggableCollider()->IsLocked()) return true;  // another finger has closed a lid on it
        bool isDragged = touchState == TouchState::Lifts;
        LiftSoon();
        PointerDown(position);
        if (!isMoving) return true;                      // a listener has taken it out of the finger
        if (isDragged) thing.IgnoreSamePositionCheck();  // even when the whole drag happened in one frame
    }
    Vector2 target = FollowFinger(position);
    thing.UpdateSorting(pointerIndex + thing.bonusOrderWhenHeld, SpriteLayer::S_DRAGGABLE);

    hover.Update(position);
    if (isMoving) arrowTimer.Update(thing, position, target);
    if (isMoving) thing.OnPointerHold(&thing, position);
    return true;
}

void FingerHold::GrowInMenu() {
    if (!menuGrowthStart || *menuGrowthStart >= Time::Now()) return;
    constexpr float kSeconds = 0.1f, kSize = 1.06f;
    float progress = (Time::Now() - *menuGrowthStart) / kSeconds;
    if (progress > 1) menuGrowthStart.reset();
    thing.Sprites()->SetScale(Lerp(Vector2(1, 1), Vector2(kSize, kSize), progress));
}

// Moves the thing with the finger, but not out of the view. Answers where it would be without that limit.
Vector2 FingerHold::FollowFinger(Vector2 position) {
    float unitsPerOffset = 2 / (Device::ScreenSize().y / Device::DotsPerInch());
    Vector2 offset = thing.draggableOffset * (unitsPerOffset * offsetAnimationProgress);
    Vector2 target = position + thing.PointerOffset() + offset;
    offsetAnimationProgress = NextProgress(offsetAnimationProgress);
    if (thing.lockPosition) return target;

    const Rectangle& view = KTCameraBounds::Instance()->Rect();
    Rectangle pictures = thing.PictureArea();
    float middle = thing.WorldPosition().x;
    float minX = view.xMin() + (middle - pictures.xMin());
    float maxX = view.xMax() - (pictures.xMax() - middle);
    thing.SetWorldPosition({Clamp(target.x, minX, maxX), target.y});
    mouseDelta = Lerp(mouseDelta, thing.WorldPosition() - lastWorldPosition, Time::Delta() * 30);
    lastWorldPosition = thing.WorldPosition();
    return target;
}

void FingerHold::PointerDrag(Vector2 position, Vector2 delta) {
    if (position.y < 0 && thing.IsInMenu()) return;
    if (delta.Length() > 0.035f) LiftSoon();
    thing.OnPointerDrag(&thing, position);
    hover.Drag(position);
}

// ---- let go

static Release::Manner FindManner(Vector2 movement) {
    if (Saving::IsPreparingSave()) return Release::Manner::PutDown;
    bool isThrown = movement.Length() > 0.2f && movement.y > 0;
    return isThrown ? Release::Manner::Throw : Release::Manner::Drop;
}

void FingerHold::PointerUp(Vector2 position) {
    bool isTap = !isMoving && touchState == TouchState::MayTap && IsWaiting();
    touchState = TouchState::None;
    pointerOffset.reset();
    if (thing.Get<ICharacter>() && thing.IsInMenu()) {
        thing.pose.ChangeToNormal();
        return;
    }
    if (!isMoving) {
        if (isTap) Tap(position);
        return;
    }

    bool hasHovered = offsetAnimationProgress > 0;  // false when the finger lifts in the frame of the touch
    if (!hasHovered && thing.gameObject->ActiveInHierarchy()) hover.Update(position);
    using enum Release::Manner;
    auto manner = FindManner(mouseDelta);
    if (isMoving && manner == Drop) EnterRegionBeside(position);
    if (isMoving && manner != PutDown) CompleteHover(position);
    if (!isMoving) return;
    EndLift(position);
    Release(thing, position, manner).Finish();
}

// Whether a thing that is let go beside a region goes there. People and trash cans don't attract things, because a
// finger that slips must not dress anybody or throw anything away.
static bool Attracts(const Ref<ISensitive>& region, KTDraggableObject* thing) {
    if (!region || region->Above<ICharacter>()) return false;
    auto* socket = As<KTSocket>(region);
    return !socket || (socket->socketTag.name != "Miscs\\TrashCan" && socket->CanRecieve(thing));
}

// Small children often let go a little beside their target, so the nearest region that takes the thing gets it. A thing
// that was laid on a table beside a plate stays there, and so does a thing that was hardly moved. People stay, too.
void FingerHold::EnterRegionBeside(Vector2 position) {
    constexpr float kBeside = 0.5f, kLaid = 0.3f;  // how far away a region may be; how far above its board it lies
    if (thing.Get<ICharacter>() || !thing.gameObject->ActiveInHierarchy()) return;
    Vector2 releasePosition = thing.WorldPosition();
    bool isFull = thing.SocketTakesIt() && !thing.CurrentSocketParent()->CanRecieve(&thing);
    if (hover.currentSensitive && !isFull) return;
    if (Distance(releasePosition, startPositionWhenPointerIsDown) < kBeside) return;
    Landing landing = thing.Physics()->PlacementHit();
    bool isLaid = thing.Physics()->SupportBottom() - landing.bottom < kLaid;
    if (landing.surface && !landing.surface->IsFloor() && isLaid) return;

    auto wasTakenFrom = [&](ISensitive& region) {  // for example out of a machine
        auto area = region.Get<Collider2D>();
        return socketBeforeLift == &region || (pointerDownPosition && area->Contains(*pointerDownPosition)) ||
               area->Contains(startPositionWhenPointerIsDown);
    };
    constexpr int kDirections = 8;
    for (float distance : {kBeside / 2, kBeside}) {
        for (int i = 0; i < kDirections; ++i) {
            float angle = 2 * kPi * float(i) / kDirections;
            Vector2 shift(distance * std::cos(angle), distance * std::sin(angle));
            thing.SetWorldPosition(releasePosition + shift);
            auto region = hover.FindHovered(position + shift).region;
            if (!Attracts(region, &thing) || wasTakenFrom(*region)) continue;
            hover.Update(position + shift);                // the thing enters the region,
            if (isMoving) hover.Update(position + shift);  // and is held over it
            return;
        }
    }
    thing.SetWorldPosition(releasePosition);
}

// Some scripts wait until a thing has been held over their socket for some seconds. A child who lets go earlier wants
// the same, so they hear of a long time now.
void FingerHold::CompleteHover(Vector2 position) {
    Ref<KTSocket> socket = thing.CurrentSocketParent();
    bool isOnlyNoticed = socket && !thing.SocketTakesIt();
    if (!isOnlyNoticed || thing.TimeHoverSocket() < 0 || thing.Get<ICharacter>()) return;
    constexpr float kLong = 60;  // longer than any script waits
    thing.SetTimeHoverSocket(kLong);
    thing.OnOverSocketHold(&thing, socket);
    if (hover.currentSensitive) hover.currentSensitive->HoldOverRegion(&thing, position);
}

void FingerHold::EndLift(Vector2 position) {
    isMoving = false;
    thing.Physics()->SetKinematic(false);
    thing.Physics()->SetSimulated(true);
    positionWhenPointerIsUp = thing.WorldPosition();
    pointerUpPosition = position;
    if (thing.gameObject->ActiveInHierarchy()) thing.pose.ChangeToNormal();
}

bool FingerHold::HasPutThingHere() const {
    bool wasInAir = positionWhenPointerIsUp == Vector2();  // let go before the town was closed
    bool isStillHere = std::abs(thing.WorldPosition().x - positionWhenPointerIsUp.x) < 0.2f;  // it may slide a little
    return HasFingerMoved() && (wasInAir || isStillHere);
}
