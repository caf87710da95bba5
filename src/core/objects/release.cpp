#include "core/objects/release.h"

#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/draggable.h"
#include "core/objects/hovering.h"
#include "core/objects/placement.h"
#include "core/objects/room_limits.h"
#include "core/objects/sensitive_targets.h"
#include "core/objects/socket.h"
#include "engine/scene/frame.h"

void Release::Finish() {
    FindLanding();
    bool isSwitchedOff = !thing.gameObject->ActiveInHierarchy();  // in the hand; it still belongs to the room
    if (auto& surface = landing.surface) {
        if (isSwitchedOff || manner == Manner::PutDown) KTUtilities::SetParent(&thing, surface);
        surface->UpdateOrdering();
    }
    if (isSwitchedOff || EnterSocket()) return;

    thing.ForgetSocket();
    auto& hover = thing.finger.hover;
    Ref<KTHovering> hovering = As<KTHovering>(hover.currentSensitive);
    hover.Drop(finger);
    switch (manner) {
        case Manner::Drop: Drop(); break;
        case Manner::Throw: Throw(); break;
        case Manner::PutDown:
            StandOnSurface();
            Settle();
            break;
    }
    EndRelease();
    if (hovering) thing.OnOverHoverExit(&thing, hovering);
    if (hovering) thing.OnOverHoverUp(&thing, hovering);
}

// The surface below the thing. A thing that was let go inside of a board, or below the floor, is lifted out of it
// first.
void Release::FindLanding() {
    thing.IgnoreTriggerWhenNotDroppedOnGround = false;
    bool staysInMenu = thing.MayStayInMenu();
    landing = thing.Physics()->PlacementHit();
    if (landing.surface) {
        bool isBoard = !landing.surface->Collider()->IsTrigger();
        bool isAboveMenu = !staysInMenu || thing.Physics()->SupportBottom() + 0.1f > 0;
        if (isBoard && isAboveMenu) LiftOnto(thing, *landing.surface);
    } else if (staysInMenu) {
        thing.IgnoreTriggerWhenNotDroppedOnGround = true;
    } else {
        KeepInRoom(thing);
        LiftAboveFloor(thing);
        landing = thing.Physics()->PlacementHit();
    }
}

// False when there is no socket below, or the socket refuses the thing.
bool Release::EnterSocket() {
    Ref<KTSocket> socket = thing.CurrentSocketParent();
    if (!socket || !thing.SocketTakesIt()) return false;
    if (!socket->ActiveAndEnabled()) return false;  // its door has closed meanwhile
    thing.OnOverSocketUp(&thing, socket);
    thing.OnOverSocketExit(&thing, socket);
    if (manner == Manner::PutDown || !socket) return false;
    auto* hoverData = socket->GetHoverData(&thing);
    auto* target = hoverData ? As<KTTaggedSensitiveTarget>(hoverData->activeTarget) : nullptr;
    if (auto* tag = target ? thing.ContainsSocketTag(target->tagName) : nullptr) thing.SetCurrentSocketTag(tag);
    auto parent = thing.transform->Parent();
    if (!socket->Receive(&thing, thing.CurrentSocketTag())) {
        bool isOnPile = thing.transform->Parent() != parent;  // a script has put it on a pile in there
        if (!isOnPile) return false;
        thing.ForgetSocket();
    }
    EndRelease();
    thing.finger.hover.Drop(finger);
    return true;
}

void Release::EndRelease() {
    thing.PlaySound(thing.pointerUp.sound, thing.pointerUp.volume);
    thing.OnPointerUp(&thing, finger);
    thing.TellMachine("OnPointerUp");
}

void Release::Throw() {
    Vector2 movement = thing.finger.mouseDelta;
    constexpr float kForce = 250, kMostForce = 500;  // for a movement of one unit per frame; for any movement
    float force = std::min(movement.Length() * kForce, kMostForce);
    thing.Physics()->AddForce(movement.Normalized() * (force * Time::Delta()), ForceMode2D::Impulse);
    thing.StartFalling();
}

void Release::Drop() {
    if (!FallTowardsSomebody()) StandOnSurface();
    auto& touch = thing.finger;
    Rect view = KTCameraManager::Instance()->GameCamera()->View();
    if (!touch.HasFingerMoved() && view.Contains(touch.startPositionWhenPointerIsDown))
        thing.fall.StartGliding(touch.positionWhenPointerIsUp, touch.startPositionWhenPointerIsDown);
    Settle();
}

// When the thing is dropped over another draggable that stands lower, it falls past the surfaces between them.
bool Release::FallTowardsSomebody() {
    auto* input = As<Component>(thing.Physics()->IsOverIInput(finger));
    Ref<KTDraggableObject> receiver = GetAbove<KTDraggableObject>(input);
    while (receiver && receiver->Holder()) {  // a hat hangs above its wearer's feet, so the wearer counts
        auto wearer = receiver->Holder()->DraggableParent();
        if (!wearer) break;
        receiver = wearer;
    }
    if (!receiver || receiver->IsInMenu()) return false;
    float bottom = thing.Physics()->SupportBottom();
    float receiverBottom = receiver->Physics()->SupportBottom();
    if (receiverBottom >= bottom) return false;
    if (auto surface = thing.fall.ExpectLanding(receiverBottom - bottom)) surface->UpdateOrdering();
    return thing.IgnoreHeightInterval(bottom, receiverBottom, receiver);
}

// A thing that stands on the surface already stays there. Otherwise it will fall.
void Release::StandOnSurface() {
    if (!landing.surface) return;
    thing.Physics()->SetKinematic(landing.isInside);
    if (landing.isInside) thing.OnGroundPlaced(&thing, landing.surface->Collider());
}

// Raises the board's OnCollision for a thing that was set down on the board, because that thing doesn't fall onto it.
static void RaiseCollision(KTDraggableObject* thing, const Ref<KTPlacementCollider>& surface) {
    auto* physics = thing->Physics().get();
    if (!surface || thing->transform->Parent() != surface->transform || thing->IsMoving() || !physics->Kinematic())
        return;
    surface->OnCollision(surface.get(), {.other = physics->SupportCollider().get(),
                                         .ownCollider = surface->Collider().get(),
                                         .otherBody = physics->Body2D().get(),
                                         .otherObject = thing->gameObject});
}

void Release::Settle() {
    if (!thing.Physics()->Kinematic()) {
        thing.IgnoreTriggerWhenNotDroppedOnGround = true;
        thing.StartFalling();
        return;
    }
    auto surface = landing.surface;
    KTUtilities::SetParent(&thing, surface);
    surface->UpdateOrdering();
    if (!surface->Collider()->IsTrigger())
        thing.After(0, [thing = &thing, surface] { RaiseCollision(thing, surface); });
    if (!thing.IsGliding()) thing.fall.ComeIntoReach(surface);
}
