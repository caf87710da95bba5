/*
 * Packs a thing into a box and lets it out again, with the lid as an animation between closed and
 * open. A thing that the open box receives goes through YPutInBag, which shrinks it and then shuts
 * the lid. A tap plays the lid animation, and when that reaches its end, YGetFromBag throws out
 * what the socket holds. Both routines share the handle `packingOrUnpacking`, which keeps taps
 * away meanwhile, and `leaving` marks a thing in mid-jump so that a save can finish the jump
 * early.
 */
#include "behaviours/containers/gift_box.h"

#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/containers/bag.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"

DESCRIBE(KTEMallGiftBox, socket, anim, click, putSound, getSound, part);

void KTEMallGiftBox::Start() {
    socket->draggableIgnoreInterogations.Add(this, &Self::HandleIgnore);
    Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    Listen(click->OnPointerDown, &Self::HandleClick);
    Listen(Get<KTDraggableObject>()->OnTapped, &Self::HandleTap);
    Listen(anim->onEndAnimReached, &Self::HandleEnd);
    Listen(Get<KTDraggableObject>()->OnDestroyEvent, &Self::HandleDestroy);
    PutAtStart(anim);
    EnableClick(true);
    socket->Start();  // finds its things now
    // What stands on the lid can be touched, and stays there.
    for (auto& kept : socket->DraggablesList())
        if (!kept->Physics()->DraggableCollider()->Enabled()) PutBelowLid(kept);
}

bool KTEMallGiftBox::HandleIgnore(KTDraggableObject* thing) { return Packing::IsRefused(thing); }

void KTEMallGiftBox::EnableClick(bool enabled) {
    isClickable = enabled;
    click->SetCollider(enabled);
    if (anim->objects.empty()) return;
    for (auto& lid : {anim->objects.front(), anim->objects.back()})
        if (auto area = GetFrom<BoxCollider2D>(lid)) area->SetEnabled(enabled);
}

// Cancelling the earlier timer makes the second count from the latest call: after calls at 0 and
// 0.6, taps work again at 1.6.
void KTEMallGiftBox::IgnoreTaps() {
    EnableClick(false);
    CancelAllAfter();
    After(1, [this] { EnableClick(true); });
}

void KTEMallGiftBox::HandleClick() {
    auto holder = GetAbove<KTECharacterController>(transform->Parent());
    if (packingOrUnpacking || (holder && holder->IsInMenu())) return;
    IgnoreTaps();
    anim->PlayAnimation();
}

// A tap on the box beside the lid counts, too.
void KTEMallGiftBox::HandleTap() {
    // Taps on the box itself don't pass through the colliders that EnableClick switches, so the
    // flag has to hold them back.
    if (isClickable) HandleClick();
}

void KTEMallGiftBox::HandleEnd() {
    if (auto kept = socket->FirstChild()) packingOrUnpacking = StartRoutine(YGetFromBag(kept));
}

void KTEMallGiftBox::HandleRecieve(KTDraggableObject* thing) {
    // The box stands in for its content: while it holds a thing that can't be destroyed, it can't
    // be either. YGetFromBag lifts this again.
    Get<KTDraggableObject>()->canBeDestroyed = thing->canBeDestroyed;
    if (IsOpen()) packingOrUnpacking = StartRoutine(YPutInBag(thing));
}

void KTEMallGiftBox::PutBelowLid(KTDraggableObject* thing) {
    thing->Physics()->DraggableCollider()->SetEnabled(false);
    thing->SetWorldPosition(socket->WorldPosition());
    thing->Sprites()->SetScale({0.1f, 0.1f});
}

// Closing comes first, so that HandleRecieve doesn't find the box open and start YPutInBag.
void KTEMallGiftBox::Pack(KTDraggableObject* thing) {
    PutAtStart(anim);  // the box may have been opened before
    if (socket->Receive(thing)) PutBelowLid(thing);
}

Routine KTEMallGiftBox::YPutInBag(Ref<KTDraggableObject> thing) {
    PlaySoundHere(putSound);
    thing->Physics()->DraggableCollider()->SetEnabled(false);
    thing->SetSortingOrder(socket->SortingOrder() + 1);
    // First the thing rises above the box. It moves along with the box, which a finger may carry away.
    for (bool sinks : {false, true}) {
        Vector2 from = thing->LocalPosition(), to(0, sinks ? 0 : 1.5f);
        for (float part = 0; part < 1 && thing && socket->Contains(thing);) {
            // Each of the two moves takes a sixth of a second: at 60 frames per second, part grows
            // by 0.1 a frame.
            part = std::min(part + Time::Delta() * 6, 1.f);
            thing->SetLocalPosition(Lerp(from, to, part));
            float size = sinks ? Lerp(1, 0.1f, part) : 1;
            thing->Sprites()->SetScale({size, size});
            co_await NextFrame();
        }
    }
    IgnoreTaps();
    anim->PlayAnimation();
}

Routine KTEMallGiftBox::YGetFromBag(Ref<KTDraggableObject> thing) {
    PlaySoundHere(getSound);
    part.Play();
    auto box = Get<KTDraggableObject>();
    thing->Sprites()->SetScale({1, 1});
    socket->Remove(thing);
    socket->SetCollider(true);
    if (auto room = Above<KTRoom>()) KTUtilities::SetParent(thing, room->SaveHierarchy->transform);
    thing->UpdateSorting(box->SortingOrder() + 1, SpriteLayer::S_INTERACTIVE);
    thing->Physics()->DraggableCollider()->SetEnabled(true);
    thing->Physics()->SetSimulated(true);
    // Kinematic, so that gravity doesn't pull at the thing while the jump sets its position.
    thing->Physics()->SetKinematic(true);
    box->canBeDestroyed = true;

    leaving = thing;
    Vector2 from = socket->WorldPosition();
    // Called here to find out where the jump ends; the steps below then start from the socket.
    Packing::PutInFront(thing, this, 0);
    Vector2 to = thing->WorldPosition();
    co_await Over(0.5f, [=, this](float part) {
        if (!IsLeaving()) leaving = nullptr;  // a finger has caught it
        // The sine adds an arc: nothing at either end, and 1.5 units halfway.
        if (leaving) leaving->SetWorldPosition(Lerp(from, to, part) + Vector2(0, 1.5f * std::sin(part * kPi)));
    });
    PutLeavingThingDown();
}

bool KTEMallGiftBox::IsLeaving() const { return leaving && !leaving->IsMoving() && !leaving->HaveASocketParent(); }

void KTEMallGiftBox::PutLeavingThingDown() {
    if (IsLeaving()) {
        // Worked out anew, because the box may have moved during the jump.
        Packing::PutInFront(leaving, this, 0);
        leaving->BeginDrop();
    }
    leaving = nullptr;
}

void KTEMallGiftBox::BeforeSave() {
    if (leaving) {
        // Stopped first, or the routine would go on moving the thing after it has been put down.
        packingOrUnpacking.Stop();
        PutLeavingThingDown();
    }
}

void KTEMallGiftBox::HandleDestroy() {
    packingOrUnpacking.Stop();
    EnableClick(true);
    PutAtStart(anim);
    // Loops over a copy, because Remove changes the socket's own list.
    for (auto& kept : std::vector(socket->DraggablesList())) {
        if (!kept) continue;
        socket->Remove(kept);
        kept->DestroyMe();
    }
}
