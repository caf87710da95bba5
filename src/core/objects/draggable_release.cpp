#include "core/game/camera_manager.h"
#include "core/game/debug_log.h"
#include "core/game/menu.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/hovering.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "core/persistence/sharing.h"
#include "engine/scene/frame.h"

// How a draggable is let go: tapped, dropped into a socket or on a surface, thrown, or left to fall.

static bool IsSaving() { return KTSharing::Instance()->BeforeSave(); }

static bool IsMenuVisible() { return IMenu::Instance && IMenu::Instance->IsVisible(); }

void KTDraggableObject::PointerUp(Vector2 position) {
    pointerOffset.reset();
    bool isShort = Time::Now() - std::exchange(tapStart, 0) < tapDelay;
    bool isCharacter = Get<ICharacter>();
    if (isCharacter && IsInMenu()) {
        resetScaleAndRotateCorutine = StartRoutine(ResetScaleAndRotation());
        return;
    }
    if (!isMoving) {
        if (isShort) Tap(position);
        return;
    }
    bool wasHeld = offsetAnimationProgress > 0;  // false: the touch was too short for any region to notice it
    if (!wasHeld && gameObject->ActiveInHierarchy()) Sense(position);
    const bool isThrown = mouseDelta.Length() > 0.2f && !IsSaving() && mouseDelta.y > 0;
    if (isMoving && !isCharacter && !isThrown) ReachForPlace(position);
    const bool isHeldOver = isMoving && currentSocketParent && !BelongsToSocket() && TimeHoverSocket() >= 0;
    if (isHeldOver && !isCharacter && !IsSaving()) {
        constexpr float kLong = 60;  // seconds; longer than any script waits for a thing that is held there on purpose
        SetTimeHoverSocket(kLong);
        OnOverSocketHold(this, currentSocketParent);
        if (currentSensitive) currentSensitive->HoldOverRegion(this, this, position);
    }
    if (!isMoving) return;
    isMoving = false;
    Physics()->SetKinematic(false);
    Physics()->SetSimulated(true);
    positionWhenPointerIsUp = WorldPosition();
    pointerUpPosition = position;
    if (gameObject->ActiveInHierarchy()) {
        scaleAndRotateCorutine.Stop();
        if (!resetScaleAndRotateCorutine) resetScaleAndRotateCorutine = StartRoutine(ResetScaleAndRotation());
    }

    IgnoreTriggerWhenNotDroppedOnGround = false;
    bool staysInMenu = isCharacter && IsMenuVisible();
    Ref<KTPlacementCollider> surface = Physics()->PlacementHit();
    if (surface && !surface->Collider()->IsTrigger()) {
        if (!staysInMenu || Physics()->SupportBottom() + 0.1f > 0) LiftOnto(surface);
    } else if (!surface) {
        if (staysInMenu) {
            IgnoreTriggerWhenNotDroppedOnGround = true;
        } else {
            StayInRoom();
            LiftToFloor(true);
            surface = Physics()->PlacementHit();
        }
    }
    bool isAway = !gameObject->ActiveInHierarchy();  // switched off in the hand, it still belongs to the room
    if (surface && (isAway || IsSaving())) KTUtilities::SetParent(this, surface);
    if (surface) surface->UpdateOrdering();
    if (isAway) return;

    if (DropIntoSocket(position)) return;
    currentSocketParent = nullptr;
    SetCurrentSocketTag(nullptr);
    Ref<KTHovering> hovering = As<KTHovering>(currentSensitive);
    LeaveSensitive(position);

    if (isThrown)
        Throw();
    else
        Drop(surface);
    EndRelease(position);
    if (hovering) OnOverHoverExit(this, hovering);
    if (hovering) OnOverHoverUp(this, hovering);
}

void KTDraggableObject::Tap(Vector2 position) {
    OnTapped(this, position);
    TellMachine("OnPointerTap");
}

// Whether a thing that is let go beside a place goes there. People and trash cans don't attract things, because a
// finger that slips must not dress anybody or throw anything away.
static bool Attracts(const Ref<ISensitive>& place, KTDraggableObject* thing) {
    if (!place || place->Above<ICharacter>()) return false;
    auto* socket = As<KTSocket>(place);
    return !socket || (socket->socketTag.name != "Miscs\\TrashCan" && socket->CanRecieve(thing));
}

// Small children often let go a little beside their target, so the nearest place that takes the thing gets it. A thing
// that was laid on a table beside a plate stays there, and so does a thing that was hardly moved.
void KTDraggableObject::ReachForPlace(Vector2 position) {
    constexpr float kBeside = 0.5f, kLaid = 0.3f;  // how far away a place may be; how far above its board it lies
    const Vector2 here = WorldPosition();
    const bool isFull = BelongsToSocket() && !currentSocketParent->CanRecieve(this);
    if ((currentSensitive && !isFull) || !gameObject->ActiveInHierarchy() || IsSaving()) return;
    if (Distance(here, startPositionWhenPointerIsDown) < kBeside) return;
    const auto surface = Physics()->PlacementHit();
    const bool isLaid = Physics()->SupportBottom() - Physics()->LastBottomPoint() < kLaid;
    if (surface && !surface->IsFloor() && isLaid) return;
    auto isLeft = [this](ISensitive& place) {  // the finger took the thing from there, for example out of a machine
        auto region = place.Get<Collider2D>();
        return cameFrom == &place || region->Contains(pointerDownPosition) ||
               region->Contains(startPositionWhenPointerIsDown);
    };
    constexpr int kWays = 8;
    for (float far : {kBeside / 2, kBeside}) {
        for (int i = 0; i < kWays; ++i) {
            const float angle = 2 * kPi * float(i) / kWays;
            const Vector2 way(far * std::cos(angle), far * std::sin(angle));
            SetWorldPosition(here + way);
            const auto place = LookUnder(position + way).region;
            if (!Attracts(place, this) || isLeft(*place)) continue;
            Sense(position + way);                // the thing enters the region,
            if (isMoving) Sense(position + way);  // and is held over it
            return;
        }
    }
    SetWorldPosition(here);
}

void KTDraggableObject::EndRelease(Vector2 position) {
    PlaySound(pointerUp.sound, pointerUp.volume);
    OnPointerUp(this, position);
    TellMachine("OnPointerUp");
}

void KTDraggableObject::LeaveSensitive(Vector2 position) {
    if (currentSensitive) currentSensitive->LeaveRegion(this, this, position);
    if (currentSensitive) currentSensitive->DropOverRegion(this, this, position);
    currentSensitive = nullptr;
}

bool KTDraggableObject::DropIntoSocket(Vector2 position) {
    Ref<KTSocket> socket = currentSocketParent;
    if (!socket || !BelongsToSocket()) return false;
    if (!socket->ActiveAndEnabled()) return false;  // its door has closed meanwhile
    OnOverSocketUp(this, socket);
    OnOverSocketExit(this, socket);
    auto* data = socket ? socket->GetHoverData(this) : nullptr;
    auto* target = data ? As<KTTaggedSensitiveTarget>(data->activeTarget) : nullptr;
    if (auto* tag = target ? ContainsSocketTag(target->tagName) : nullptr) SetCurrentSocketTag(tag);
    if (IsSaving() || !socket) return false;
    auto* parent = transform->Parent();
    if (!socket->Receive(this, CurrentSocketTag())) {
        if (transform->Parent() == parent) return false;
        currentSocketParent = nullptr;  // a script has put it on a pile in there
        SetCurrentSocketTag(nullptr);
    }
    EndRelease(position);
    LeaveSensitive(position);
    return true;
}

void KTDraggableObject::Throw() {
    float force = Clamp(mouseDelta.Length() * 250, 0, 500);  // for the length of a frame
    Physics()->AddForce(mouseDelta.Normalized() * (force * Time::Delta()), ForceMode2D::Impulse);
    StartFalling();
}

void KTDraggableObject::StartFalling() {
    isLanding = true;
    fallingCorutine.Stop();
    fallingCorutine = StartRoutine(Falling());
}

// Raises the board's OnCollision for a thing that was set down on the board, because that thing doesn't fall onto it.
static void TouchGently(KTDraggableObject* thing, const Ref<KTPlacementCollider>& surface) {
    auto* physics = thing->Physics().get();
    if (!surface || thing->transform->Parent() != surface->transform || thing->IsMoving() || !physics->Kinematic())
        return;
    surface->OnCollision(surface.get(), {physics->SupportCollider().get(),
                                         surface->Collider().get(),
                                         physics->Body2D().get(),
                                         thing->gameObject,
                                         {},
                                         {},
                                         {}});
}

void KTDraggableObject::Drop(Ref<KTPlacementCollider> surface) {
    bool isOverDraggable = !IsSaving() && FallTowardsDraggable(surface);
    if (!isOverDraggable && surface) {
        Physics()->SetKinematic(surface->IsRayOriginPointOverlapedCollHit());
        if (Physics()->Kinematic()) OnGroundPlaced(this, surface->Collider());
    }
    bool isPlaced = Physics()->Kinematic();
    if (!isPlaced) IgnoreTriggerWhenNotDroppedOnGround = true;
    if (!IsSaving()) {
        bool isSameView = KTCameraManager::Instance()->GameCamera()->View().Contains(startPositionWhenPointerIsDown);
        if (pointerDownPosition == pointerUpPosition && isSameView)
            resetOffsetCorutine =
                StartRoutine(Glide(positionWhenPointerIsUp, startPositionWhenPointerIsDown, isPlaced));
    } else if (surface) {
        KTUtilities::SetParent(this, surface);
        surface->UpdateOrdering();
    }
    if (!isPlaced) {
        StartFalling();
        return;
    }
    KTUtilities::SetParent(this, surface);
    surface->UpdateOrdering();
    if (!surface->Collider()->IsTrigger()) After(0, [this, surface] { TouchGently(this, surface); });
    if (!resetOffsetCorutine) ComeIntoReach(surface);
}

// When the thing is dropped over another draggable that stands lower, it falls past the surfaces between them. surface
// becomes the one on which it will land.
bool KTDraggableObject::FallTowardsDraggable(Ref<KTPlacementCollider>& surface) {
    auto* input = As<Component>(Physics()->IsOverIInput(pointerUpPosition));
    Ref<KTDraggableObject> other = GetAbove<KTDraggableObject>(input);
    while (other && other->HaveASocketParent()) {  // a hat hangs above its wearer's feet, so the wearer counts
        auto wearer = other->CurrentSocketParent()->Above<KTDraggableObject>();
        if (!wearer) break;
        other = wearer;
    }
    if (!other || other->IsInMenu()) return false;
    float bottom = Physics()->SupportBottom();
    float otherBottom = other->Physics()->SupportBottom();
    if (otherBottom >= bottom) return false;
    auto expected = Physics()->PlacementHit(otherBottom - bottom);
    expectedHeight = Physics()->LastBottomPoint();
    if (expected) expected->UpdateOrdering();
    if (!IgnoreHeightInterval(bottom, otherBottom, other)) return false;
    surface = Physics()->PlacementHit(otherBottom - bottom, collidersListOverDragables);
    return true;
}

void KTDraggableObject::BeginDrop() {
    StopFallingPast();  // it may be falling already
    Ref<KTPlacementCollider> surface = Physics()->PlacementHit();
    if (!surface && !(Get<ICharacter>() && IsMenuVisible())) {
        LiftToFloor(false);
        surface = Physics()->PlacementHit();
    }
    SetSortingOrder(KTUtilities::GetOrderByY(Physics()->getLowestPoint().y));
    if (surface) {
        KTUtilities::SetParent(this, surface);
        surface->UpdateOrdering();
    }
    IgnoreTriggerWhenNotDroppedOnGround = true;
    isOnCollision = false;
    // A thing on a floor stands already. If it fell, it would go through the floor.
    Physics()->SetKinematic(surface && surface->IsRayOriginPointOverlapedCollHit());
    if (Physics()->Kinematic()) {
        const Vector2 from = WorldPosition();
        const Vector2 beside = PlaceBeside(*surface);
        SetWorldPosition(beside);
        return beside.y != from.y ? BeginDrop() : void();  // it has come down to other ground
    }
    if (gameObject->ActiveInHierarchy())
        StartFalling();
    else
        KTCDebugLogDisplayer::OwnPrinter("You are discarding an inactive object " + Describe(), this);
}

void KTDraggableObject::ResetToInitialPosition(bool toSocket) {
    if (!IsAlive() || !Enabled() || !Physics()) return;
    StopFalling();
    SetWorldPosition({startXPos, startYPos});
    Physics()->DraggableCollider()->SetEnabled(true);
    Physics()->SupportCollider()->SetEnabled(true);
    if (!toSocket || !ReturnToStartSocket()) FallFromStart();
}

// The thing's home board, when it is behind a shut door and switched off, so that things fall past it. Otherwise null.
static KTPlacementCollider* ShutHomeOf(KTDraggableObject* thing) {
    constexpr float kNear = 0.2f;  // the board may have driven away
    const Vector2 feet(thing->WorldPosition().x, thing->Physics()->SupportBottom());
    for (auto* board : GameObject::FindAll<KTPlacementCollider>(Inactive::Include)) {
        if (board->IsFloor() || !board->gameObject->IsHomeOf(*thing->gameObject)) continue;
        const Bounds bounds = board->Collider()->GetBounds();
        const bool isAbove = bounds.Min().x < feet.x && feet.x < bounds.Max().x;
        const bool isThere = isAbove && std::abs(bounds.Max().y - feet.y) < kNear;
        return isThere && !board->Collider()->ActiveAndEnabled() ? board : nullptr;
    }
    return nullptr;
}

void KTDraggableObject::FallFromStart() {
    dropSoundVolume = 0;
    if (auto* board = ShutHomeOf(this)) {
        KTUtilities::SetParent(this, board);
        Physics()->SetKinematic(true);
        board->UpdateOrdering();
    } else {
        BeginDrop();
    }
    SetLocalRotation(0);
}

// False when the thing has no home socket, or when the socket would have to throw out another thing. When the socket
// refuses the thing, the thing falls, and the answer is true.
bool KTDraggableObject::ReturnToStartSocket() {
    if (startSocket == -1) return false;
    auto isStart = [&](KTIdentifier* identifier) { return identifier->ID == startSocket; };
    auto identifier = KTUtilities::FindComponent<KTIdentifier>(isStart);
    auto socket = GetFrom<KTSocket>(identifier);
    auto* tag = socket ? ContainsSocketTag(socket->socketTag) : nullptr;
    if (!tag || (socket->DiscardLastItem && socket->Count() > 0)) return false;
    transform->SetLocalScale({1, 1, 1});
    Vector2 pictureScale = Sprites()->Scale();
    Sprites()->SetScale({1, 1});
    auto* parent = transform->Parent();
    const Vector2 start = WorldPosition();
    const Bounds region = socket->Collider()->GetBounds();  // the socket may have been carried elsewhere
    SetWorldPosition(region.Nearest(start));
    ScopedBool always(socket->RemoveIfDraggableIsBigger, false);  // a thing that began there fits
    if (!socket->Receive(this, tag, false, nullptr, true) && transform->Parent() == parent) {
        SetWorldPosition(start);
        FallFromStart();
    }
    const Vector3 size = transform->LocalScale();  // some sockets mirror their things
    transform->SetLocalScale({std::copysign(1.f, size.x), std::copysign(1.f, size.y), 1});
    if (Sprites()->Scale() == Vector2(1, 1)) Sprites()->SetScale(pictureScale);  // or else the socket has resized it
    return true;
}
