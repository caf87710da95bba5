#include "core/basics/menu.h"
#include "core/basics/saving.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/hovering.h"
#include "core/objects/placement.h"
#include "core/objects/room_limits.h"
#include "core/objects/socket.h"
#include "engine/scene/frame.h"

// How a draggable is let go: tapped, dropped into a socket, thrown, or dropped where it is.

static bool IsSaving() { return Saving::IsRunning(); }

static bool IsMenuVisible() { return IMenu::Instance && IMenu::Instance->IsVisible(); }

void KTDraggableObject::PointerUp(Vector2 position) {
    bool isTap = !isMoving && MayBeTap();
    touchState = TouchState::None;
    pointerOffset.reset();
    if (Get<ICharacter>() && IsInMenu()) {
        resetScaleAndRotateCorutine = StartRoutine(YResetScaleAndRotation());
        return;
    }
    if (!isMoving) {
        if (isTap) Tap(position);
        return;
    }

    // What is below? Listeners may take the thing out of the finger, and then isMoving is false.
    bool hasSensed = offsetAnimationProgress > 0;  // false when the finger lifts in the frame of the touch
    if (!hasSensed && gameObject->ActiveInHierarchy()) Sense(position);
    bool isThrown = mouseDelta.Length() > 0.2f && mouseDelta.y > 0 && !IsSaving();
    if (isMoving && !isThrown) ReachForPlace(position);
    if (isMoving) EndHover(position);
    if (!isMoving) return;

    LeaveFinger(position);
    Ref<KTPlacementCollider> ground = FindGround();
    bool isAway = !gameObject->ActiveInHierarchy();  // switched off in the hand, it still belongs to the room
    if (ground && (isAway || IsSaving())) KTUtilities::SetParent(this, ground);
    if (ground) ground->UpdateOrdering();
    if (!isAway && !DropIntoSocket(position)) DropBesideSockets(position, ground, isThrown);
}

void KTDraggableObject::Tap(Vector2 position) {
    OnTapped(this, position);
    TellMachine("OnPointerTap");
}

// ------------------------------------------------------------------------------------------------------ what is below

// Whether a thing that is let go beside a place goes there. People and trash cans don't attract things, because a
// finger that slips must not dress anybody or throw anything away.
static bool Attracts(const Ref<ISensitive>& place, KTDraggableObject* thing) {
    if (!place || place->Above<ICharacter>()) return false;
    auto* socket = As<KTSocket>(place);
    return !socket || (socket->socketTag.name != "Miscs\\TrashCan" && socket->CanRecieve(thing));
}

// Small children often let go a little beside their target, so the nearest place that takes the thing gets it. A thing
// that was laid on a table beside a plate stays there, and so does a thing that was hardly moved. People stay, too.
void KTDraggableObject::ReachForPlace(Vector2 position) {
    constexpr float kBeside = 0.5f, kLaid = 0.3f;  // how far away a place may be; how far above its board it lies
    if (Get<ICharacter>() || !gameObject->ActiveInHierarchy() || IsSaving()) return;
    Vector2 from = WorldPosition();
    bool isFull = BelongsToSocket() && !currentSocketParent->CanRecieve(this);
    if (currentSensitive && !isFull) return;
    if (Distance(from, startPositionWhenPointerIsDown) < kBeside) return;
    auto surface = Physics()->PlacementHit();
    bool isLaid = Physics()->SupportBottom() - Physics()->LastBottomPoint() < kLaid;
    if (surface && !surface->IsFloor() && isLaid) return;

    auto wasTakenFrom = [this](ISensitive& place) {  // for example out of a machine
        auto region = place.Get<Collider2D>();
        return cameFrom == &place || region->Contains(pointerDownPosition) ||
               region->Contains(startPositionWhenPointerIsDown);
    };
    constexpr int kDirections = 8;
    for (float distance : {kBeside / 2, kBeside}) {
        for (int i = 0; i < kDirections; ++i) {
            float angle = 2 * kPi * float(i) / kDirections;
            Vector2 shift(distance * std::cos(angle), distance * std::sin(angle));
            SetWorldPosition(from + shift);
            auto place = LookUnder(position + shift).region;
            if (!Attracts(place, this) || wasTakenFrom(*place)) continue;
            Sense(position + shift);                // the thing enters the region,
            if (isMoving) Sense(position + shift);  // and is held over it
            return;
        }
    }
    SetWorldPosition(from);
}

// Some scripts wait until a thing has been held over their socket for some seconds. A child who lets go earlier wants
// the same, so they hear of a long time now.
void KTDraggableObject::EndHover(Vector2 position) {
    bool isOnlyNoticed = currentSocketParent && !BelongsToSocket();
    if (!isOnlyNoticed || TimeHoverSocket() < 0 || Get<ICharacter>() || IsSaving()) return;
    constexpr float kLong = 60;  // seconds; longer than any script waits
    SetTimeHoverSocket(kLong);
    OnOverSocketHold(this, currentSocketParent);
    if (currentSensitive) currentSensitive->HoldOverRegion(this, position);
}

void KTDraggableObject::LeaveFinger(Vector2 position) {
    isMoving = false;
    Physics()->SetKinematic(false);
    Physics()->SetSimulated(true);
    positionWhenPointerIsUp = WorldPosition();
    pointerUpPosition = position;
    if (!gameObject->ActiveInHierarchy()) return;
    scaleAndRotateCorutine.Stop();
    if (!resetScaleAndRotateCorutine) resetScaleAndRotateCorutine = StartRoutine(YResetScaleAndRotation());
}

// The surface below the thing. A thing that was let go inside of a board, or below the floor, is lifted out of it
// first.
Ref<KTPlacementCollider> KTDraggableObject::FindGround() {
    IgnoreTriggerWhenNotDroppedOnGround = false;
    bool staysInMenu = Get<ICharacter>() && IsMenuVisible();
    Ref<KTPlacementCollider> ground = Physics()->PlacementHit();
    if (ground) {
        bool isBoard = !ground->Collider()->IsTrigger();
        bool isAboveMenu = !staysInMenu || Physics()->SupportBottom() + 0.1f > 0;
        if (isBoard && isAboveMenu) LiftOnto(*this, *ground);
        return ground;
    }
    if (staysInMenu) {
        IgnoreTriggerWhenNotDroppedOnGround = true;
        return nullptr;
    }
    KeepInRoom(*this);
    LiftAboveFloor(*this);
    return Physics()->PlacementHit();
}

// -------------------------------------------------------------------------------------------------------- what happens

void KTDraggableObject::EndRelease(Vector2 position) {
    PlaySound(pointerUp.sound, pointerUp.volume);
    OnPointerUp(this, position);
    TellMachine("OnPointerUp");
}

void KTDraggableObject::LeaveSensitive(Vector2 position) {
    if (currentSensitive) currentSensitive->LeaveRegion(this, position);
    if (currentSensitive) currentSensitive->DropOverRegion(this, position);
    currentSensitive = nullptr;
}

// False when there is no socket below, or the socket refuses the thing.
bool KTDraggableObject::DropIntoSocket(Vector2 position) {
    Ref<KTSocket> socket = currentSocketParent;
    if (!socket || !BelongsToSocket()) return false;
    if (!socket->ActiveAndEnabled()) return false;  // its door has closed meanwhile
    OnOverSocketUp(this, socket);
    OnOverSocketExit(this, socket);
    if (IsSaving() || !socket) return false;
    auto* hoverData = socket->GetHoverData(this);
    auto* target = hoverData ? As<KTTaggedSensitiveTarget>(hoverData->activeTarget) : nullptr;
    if (auto* tag = target ? ContainsSocketTag(target->tagName) : nullptr) SetCurrentSocketTag(tag);
    auto* parent = transform->Parent();
    if (!socket->Receive(this, CurrentSocketTag())) {
        bool isOnPile = transform->Parent() != parent;  // a script has put it on a pile in there
        if (!isOnPile) return false;
        ForgetSocket();
    }
    EndRelease(position);
    LeaveSensitive(position);
    return true;
}

void KTDraggableObject::DropBesideSockets(Vector2 position, const Ref<KTPlacementCollider>& ground, bool isThrown) {
    ForgetSocket();
    Ref<KTHovering> hovering = As<KTHovering>(currentSensitive);
    LeaveSensitive(position);
    if (isThrown)
        Throw();
    else
        Drop(ground);
    EndRelease(position);
    if (hovering) OnOverHoverExit(this, hovering);
    if (hovering) OnOverHoverUp(this, hovering);
}

void KTDraggableObject::Throw() {
    float force = Clamp(mouseDelta.Length() * 250, 0, 500);  // for the length of a frame
    Physics()->AddForce(mouseDelta.Normalized() * (force * Time::Delta()), ForceMode2D::Impulse);
    StartFalling();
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

// Leaves the thing on the surface, if it stands there already. Otherwise it falls.
void KTDraggableObject::Drop(Ref<KTPlacementCollider> surface) {
    bool fallsToSomebody = !IsSaving() && FallTowardsDraggable(surface);
    if (!fallsToSomebody && surface) {
        Physics()->SetKinematic(surface->IsRayOriginPointOverlapedCollHit());
        if (Physics()->Kinematic()) OnGroundPlaced(this, surface->Collider());
    }
    bool isPlaced = Physics()->Kinematic();
    if (!isPlaced) IgnoreTriggerWhenNotDroppedOnGround = true;
    if (IsSaving()) {
        if (surface) {
            KTUtilities::SetParent(this, surface);
            surface->UpdateOrdering();
        }
    } else {
        bool hasFingerMoved = pointerDownPosition != pointerUpPosition;
        Rect view = KTCameraManager::Instance()->GameCamera()->View();
        if (!hasFingerMoved && view.Contains(startPositionWhenPointerIsDown))
            resetOffsetCorutine =
                StartRoutine(Glide(positionWhenPointerIsUp, startPositionWhenPointerIsDown, isPlaced));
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
    Ref<KTDraggableObject> receiver = GetAbove<KTDraggableObject>(input);
    while (receiver && receiver->HaveASocketParent()) {  // a hat hangs above its wearer's feet, so the wearer counts
        auto wearer = receiver->CurrentSocketParent()->Above<KTDraggableObject>();
        if (!wearer) break;
        receiver = wearer;
    }
    if (!receiver || receiver->IsInMenu()) return false;
    float bottom = Physics()->SupportBottom();
    float receiverBottom = receiver->Physics()->SupportBottom();
    if (receiverBottom >= bottom) return false;
    auto expectedSurface = Physics()->PlacementHit(receiverBottom - bottom);
    expectedHeight = Physics()->LastBottomPoint();
    if (expectedSurface) expectedSurface->UpdateOrdering();
    if (!IgnoreHeightInterval(bottom, receiverBottom, receiver)) return false;
    surface = Physics()->PlacementHit(receiverBottom - bottom, collidersListOverDragables);
    return true;
}
