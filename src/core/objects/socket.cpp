#include "core/objects/socket.h"

#include "core/game/sound_manager.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/character.h"
#include "core/objects/draggable.h"
#include "core/objects/scoped_pose.h"
#include "core/objects/sensitive_targets.h"

DESCRIBE(KTSocket, socketTag, maxAcceptedItems, DiscardLastItem, MoveAnimation, GoToAnchorX, GoToAnchorY, CalcFromBase,
         AnimSpeed, RemoveIfDraggableIsBigger, MakeShureIsInsideCollider, RecieveIfMiddleInside, ignoreWhenFull,
         UpAnimation, animateScale, UpDistance, objectsSplits, recieveClip, recieveVolume);
METHODS(KTSocket, Remove, ForceRemove, RemoveAll, RemoveOnBeforeRecieveObject, Discard, DiscardAll, UpdateSorting,
        SortCharacters);
METHOD_AS(KTSocket, Receive, [](KTSocket& socket, KTDraggableObject* thing) { socket.Receive(thing); });
METHOD_AS(KTSocket, PlayReceiveSound, [](KTSocket& socket, KTDraggableObject* thing) {
    socket.PlayReceiveSound(thing, thing ? thing->ContainsSocketTag(socket.socketTag) : nullptr);
});

List<KTSocket*> KTSocket::sockets;

void KTSocket::Prepare() {
    Super::Prepare();
    eventCollider = Get<Collider2D>();
    sockets.push_back(this);
}

void KTSocket::AfterDestroy() { std::erase(sockets, this); }

// Draggables below the socket are in it from the start, however close together they stand.
void KTSocket::Start() {
    if (started) return;
    started = true;
    if (ignoreWhenFull && Collider()) Collider()->SetEnabled(true);
    ReceiveChildren();
}

void KTSocket::ReceiveChildren() {
    ScopedBool starting(isStarting, true);
    auto receiveChildren = [&](Transform* parent, KTSensitiveTargetBase* target) {
        for (auto* child : parent->Children()) {
            auto thing = child->Get<KTDraggableObject>();
            bool hasPhysics = thing && thing->Physics();  // it may be missing in a damaged room
            if (!hasPhysics || Contains(thing)) continue;
            const KTSocketTag* tag = thing->ContainsSocketTag(socketTag);
            KTSocketTag plain{socketTag};
            RunGuarded(thing, "being in its place", [&] {
                bool isIn = TakeIn(thing, tag ? *tag : plain, Entrance::Silent, target);
                bool isNew = !isIn && IsFull() && thing->gameObject->HasOriginalParent();
                if (isNew) thing->FallFromStart();  // an update has put it into a socket that the player had filled
            });
        }
    };
    for (auto* target : gameObject->AllWithin<KTSensitiveTargetBase>())
        if (target->Above<KTSocket>() == this) receiveChildren(target->transform, target);
    receiveChildren(transform, nullptr);
}

Ref<Collider2D> KTSocket::Collider() {
    if (!eventCollider) eventCollider = Get<Collider2D>();
    return eventCollider;
}

// ---- contents

void KTSocket::RemoveNulls() {
    std::erase_if(socketDraggablesList, [](auto& thing) { return !thing; });
}

bool KTSocket::Contains(const KTDraggableObject* thing) const {
    return std::find(socketDraggablesList.begin(), socketDraggablesList.end(), thing) != socketDraggablesList.end();
}

Ref<KTDraggableObject> KTSocket::FirstChild() const {
    return socketDraggablesList.empty() ? nullptr : socketDraggablesList.front();
}

Ref<KTDraggableObject> KTSocket::DraggableParent() const { return Above<KTDraggableObject>(); }

Ref<KTDraggableObject> KTSocket::FirstPresent() const {
    for (auto& thing : socketDraggablesList)
        if (thing && !thing->IsGrowingBack()) return thing;
    return nullptr;
}

// A thing in the socket that still grows back, or null. It makes room for any other thing.
static Ref<KTDraggableObject> FindGrowingThing(const KTSocket& socket) {
    for (auto& thing : socket.DraggablesList())
        if (thing && thing->IsGrowingBack()) return thing;
    return nullptr;
}

bool KTSocket::HasSpace() const { return !IsFull() || FindGrowingThing(*this); }

bool KTSocket::CanRecieve(KTDraggableObject* thing) {
    RemoveNulls();
    return HasSpace() && IsFitting(thing->Physics());
}

bool KTSocket::HasPlaceFor(KTDraggableObject* thing, const KTSocketTag& tag) {
    RemoveNulls();
    if (!HasSpace() || Contains(thing)) return false;
    if (transform->IsWithin(thing->transform)) return false;  // two fingers: nobody can stand on a board they hold
    return isStarting || IsFitting(thing, tag);
}

// ---- receiving

bool KTSocket::Receive(KTDraggableObject* thing, Entrance entrance) {
    return Receive(thing, thing ? thing->ContainsSocketTag(socketTag) : nullptr, entrance);
}

bool KTSocket::Receive(KTDraggableObject* thing, const KTSocketTag* tagData, Entrance entrance,
                       KTSensitiveTargetBase* target) {
    if (thing && tagData) return TakeIn(thing, *tagData, entrance, target);
    LogWarning(thing ? thing->GetName() + " tagData is null!" : " passed draggable is null!", this);
    return false;
}

// Throws out what makes room for a new thing. False when the socket is full all the same. Call it before
// OnBeforeReceivedObject: scripts like that of a swing undo in OnRemovedObject what they do then.
bool KTSocket::MakeSpace(const Ref<KTDraggableObject>& growingThing) {
    if (growingThing) {
        growingThing->dropSoundVolume = 0;
        Discard(growingThing.get());
    }
    if (DiscardLastItem && Count() > 0) Discard(socketDraggablesList.back());
    return !IsFull();
}

// The new thing was refused, so the one that had made room for it grows on at its home.
static void PutBackGrowing(KTDraggableObject& thing) {
    thing.ResetToInitialPosition();
    thing.Physics()->DraggableCollider()->SetEnabled(false);  // no finger may find it while it is invisible
}

// tag is a copy, because listeners may change the list that contains it. target: null chooses one.
bool KTSocket::TakeIn(KTDraggableObject* thing, KTSocketTag tag, Entrance entrance, KTSensitiveTargetBase* target) {
    if (!HasPlaceFor(thing, tag)) return false;
    auto growingThing = IsFull() ? FindGrowingThing(*this) : nullptr;
    if (!MakeSpace(growingThing)) return false;
    bool playSound = entrance == Entrance::Default || entrance == Entrance::WithoutGliding;
    bool mayGlide = entrance == Entrance::Default || entrance == Entrance::Silent;
    ScopedBool quiet(isQuiet, isQuiet || !playSound);
    if (!target) target = GetTarget(thing);
    socketDraggablesList.push_back(thing);
    OnBeforeReceivedObject(this, thing);
    if (!Contains(thing)) {
        if (growingThing) PutBackGrowing(*growingThing);
        return false;
    }

    Attach(thing, tag, target);
    Vector2 position = PositionFor(thing, tag);
    thing->StopEnterAnimation();
    bool glides = target ? target->animate : MoveAnimation || UpAnimation;
    if (glides && isStarting) thing->Physics()->DraggableCollider()->SetEnabled(true);  // saved on its way in
    if (glides && !isStarting && gameObject->ActiveInHierarchy() && mayGlide) {
        thing->StartEnterAnimation(YSocketEnterAnimation(this, thing, position, tag, playSound));
    } else {
        PutInPlace(thing, tag, position, playSound);
    }
    bool isStillHere = Contains(thing);  // a listener may have disposed of it
    if (ignoreWhenFull && maxAcceptedItems >= 0 && isStillHere && Collider()) Collider()->SetEnabled(false);
    return true;
}

// At once, without gliding.
void KTSocket::PutInPlace(KTDraggableObject* thing, const KTSocketTag& tag, Vector2 position, bool playSound) {
    thing->SetLocalPosition(position);
    thing->SetLocalRotation(tag.rotate);
    // Two sounds start now: here that of the thing, and below that of the socket. If both have the same clip, they are
    // heard as one louder sound.
    thing->ReceivedBySocket(this, &tag, playSound);
    OnReceivedObject(this, thing);
    UpdateSorting();
    if (playSound) PlayReceiveSound(thing, &tag);
}

// Puts the thing below the target, or else below the socket. It isn't in its place yet.
void KTSocket::Attach(KTDraggableObject* thing, const KTSocketTag& tag, KTSensitiveTargetBase* target) {
    thing->Physics()->SetKinematic(true);
    for (auto& neighbour : socketDraggablesList) {
        if (neighbour && neighbour != thing)
            Physics2D::IgnoreCollision(neighbour->Physics()->SupportCollider(), thing->Physics()->SupportCollider());
    }
    {
        ScopedRotation asInSocket(thing, tag.rotate);
        thing->PreReceivedBySocket(this, &tag);
    }
    KTUtilities::SetParent(thing, target ? static_cast<Component*>(target) : this);
}

void KTSocket::RemoveOnBeforeRecieveObject(KTDraggableObject* thing) { std::erase(socketDraggablesList, thing); }

void KTSocket::PlayReceiveSound(KTDraggableObject* thing, const KTSocketTag* draggableTagData) {
    auto& sounds = KTSoundManager::Instance();
    if (!sounds) return;
    Ref<AudioClip> clip = recieveClip;
    float volume = recieveVolume, pitch = 1;
    if (!clip && draggableTagData && draggableTagData->enterClip) {
        clip = draggableTagData->enterClip;
        volume = thing ? thing->dropSoundVolume : volume;
    }
    if (!clip && thing) {
        if (auto* data = sounds->GetDropData(thing->dropSound)) clip = data->clip;
        pitch = thing->dropPitch;
    }
    audioController = sounds->GetAt(WorldPosition(), clip, volume);  // below the socket, it would look like a thing
    if (!audioController) return;
    audioController->SetVolume(volume);
    audioController->SetPitch(pitch);
    audioController->Play();
}

// ---- releasing

bool KTSocket::TakeOut(KTDraggableObject* thing, Removal removal) {
    Start();
    if (!Contains(thing)) return false;
    std::erase(socketDraggablesList, thing);
    thing->StopEnterAnimation();
    thing->TriggerRemovedFromSocket(this, this);
    auto owner = thing->transform->IsWithin(transform) ? Above<ICharacter>() : nullptr;
    KTUtilities::SetParent(thing, nullptr);
    if (owner) owner->HandleLostThing(thing);
    thing->SetCurrentSocketParent(nullptr);
    if (auto sprites = thing->Sprites()) sprites->SetMirror(KTSocketTag::FlipDirection::None);
    thing->SetLocalRotation(0);
    if (removal == Removal::Default) thing->ResetTransScaleAndRotationToDefault();
    UpdateSorting();
    if (removal == Removal::Default) OnRemovedObject(this, thing);
    if (ignoreWhenFull && maxAcceptedItems >= 0 && Collider()) Collider()->SetEnabled(true);
    return true;
}

bool KTSocket::Remove(KTDraggableObject* thing) { return thing && TakeOut(thing, Removal::Default); }
bool KTSocket::ForceRemove(KTDraggableObject* thing) { return thing && TakeOut(thing, Removal::Forced); }

void KTSocket::Discard(KTDraggableObject* thing) {
    if (!thing) return;
    OnBeforeDiscardObject(this, thing);
    Remove(thing);
    thing->BeginDrop();
    OnDiscardObject(this, thing);
}

void KTSocket::RemoveAll() {
    for (RemoveNulls(); Count() > 0; RemoveNulls()) Remove(FirstChild());
}

void KTSocket::DiscardAll() {
    for (RemoveNulls(); Count() > 0; RemoveNulls()) Discard(FirstChild());
}

// ---- things held over the socket

bool KTSocket::Matches(const KTDraggableObject* thing) const { return thing->ContainsSocketTag(socketTag); }

bool KTSocket::Refuses(KTDraggableObject* thing, Vector2 position) {
    return thing->socketIgnoreInterogations.Invoke(this) || Super::Refuses(thing, position);
}

void KTSocket::EnterRegion(KTDraggableObject* thing, Vector2 position) {
    Super::EnterRegion(thing, position);
    OnDraggableEnterOverMe(this, thing, position);
}

void KTSocket::DragOverRegion(KTDraggableObject* thing, Vector2 position) {
    OnDraggableDragOverMe(this, thing, position);
}

void KTSocket::DropOverRegion(KTDraggableObject* thing, Vector2 position) {
    OnDraggableDropOverMe(this, thing, position);
}

void KTSocket::LeaveRegion(KTDraggableObject* thing, Vector2 position) {
    if (!GetHoverData(thing)) return;  // it has left already
    Super::LeaveRegion(thing, position);
    OnDraggableExitOverMe(this, thing, position);
}

void KTSocket::HoldOverRegion(KTDraggableObject* thing, Vector2 position) {
    Super::HoldOverRegion(thing, position);
    OnDraggableHoldOverMe(this, thing, position);
    auto* data = GetHoverData(thing);
    if (data && !thing->ContainsSocketTag(socketTag)) data->hoverTime = 0;  // counts only for things that can go in
}
