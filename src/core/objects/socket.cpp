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

std::vector<KTSocket*> KTSocket::sockets;

void KTSocket::Prepare() {
    Super::Prepare();
    eventCollider = Get<Collider2D>();
    sockets.push_back(this);
}

void KTSocket::Retire() { std::erase(sockets, this); }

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
            auto draggable = child->Get<KTDraggableObject>();
            bool isWhole = draggable && draggable->Physics();  // in a damaged room, its KTPhysics may be missing
            if (!isWhole || Contains(draggable)) continue;
            const KTSocketTag* tag = draggable->ContainsSocketTag(socketTag);
            KTSocketTag plain{socketTag};
            Guarded(draggable, "being in its place", [&] {
                bool isIn = TakeIn(draggable, tag ? *tag : plain, Entrance::Silent, target);
                bool isNew = !isIn && IsFull() && draggable->gameObject->IsAtHome();
                if (isNew) draggable->FallFromStart();  // an update has put it into a socket that the player had filled
            });
        }
    };
    for (auto* target : gameObject->AllBelow<KTSensitiveTargetBase>())
        if (target->Above<KTSocket>() == this) receiveChildren(target->transform, target);
    receiveChildren(transform, nullptr);
}

Ref<Collider2D> KTSocket::Collider() {
    if (!eventCollider) eventCollider = Get<Collider2D>();
    return eventCollider;
}

// ---- contents

void KTSocket::RemoveNulls() {
    std::erase_if(socketDraggablesList, [](auto& draggable) { return !draggable; });
}

bool KTSocket::Contains(const KTDraggableObject* draggable) const {
    return std::find(socketDraggablesList.begin(), socketDraggablesList.end(), draggable) != socketDraggablesList.end();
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
static Ref<KTDraggableObject> GrowingIn(const KTSocket& socket) {
    for (auto& thing : socket.DraggablesList())
        if (thing && thing->IsGrowingBack()) return thing;
    return nullptr;
}

bool KTSocket::CanRecieve(KTDraggableObject* draggable) {
    RemoveNulls();
    return IsFitting(draggable->Physics()) && (!IsFull() || GrowingIn(*this));
}

bool KTSocket::HasPlaceFor(KTDraggableObject* draggable, const KTSocketTag& tag) {
    RemoveNulls();
    if (IsFull() && !GrowingIn(*this)) return false;
    if (Contains(draggable)) return false;
    if (transform->IsBelow(draggable->transform)) return false;  // two fingers: nobody can stand on a board they hold
    if (isStarting) return true;
    ScopedRotation turned(draggable, tag.rotate);
    return IsFitting(draggable->Physics());
}

// ---- receiving

bool KTSocket::Receive(KTDraggableObject* draggable, Entrance entrance) {
    return Receive(draggable, draggable ? draggable->ContainsSocketTag(socketTag) : nullptr, entrance);
}

bool KTSocket::Receive(KTDraggableObject* draggable, const KTSocketTag* tagData, Entrance entrance) {
    if (draggable && tagData) return TakeIn(draggable, *tagData, entrance, nullptr);
    std::string fault = draggable ? draggable->GetName() + " tagData is null!" : " passed draggable is null!";
    LogInfo(fault, this);
    return false;
}

// Throws out what makes room for a new thing. False when the socket is full all the same.
bool KTSocket::MakeRoom() {
    if (auto growing = IsFull() ? GrowingIn(*this) : nullptr) {
        growing->dropSoundVolume = 0;
        Discard(growing.get());
    }
    if (DiscardLastItem && Count() > 0) Discard(socketDraggablesList.back());
    return !IsFull();
}

// tag is a copy, because listeners may change the list that contains it. target: null chooses one.
bool KTSocket::TakeIn(KTDraggableObject* draggable, KTSocketTag tag, Entrance entrance, KTSensitiveTargetBase* target) {
    if (!HasPlaceFor(draggable, tag) || !MakeRoom()) return false;
    bool playSound = entrance == Entrance::Usual;
    ScopedBool quiet(isQuiet, isQuiet || !playSound);
    if (!target) target = GetTarget(draggable);
    socketDraggablesList.push_back(draggable);
    OnBeforeReceivedObject(this, draggable);
    if (!Contains(draggable)) return false;

    Attach(draggable, tag, target);
    Vector2 position = PositionFor(draggable, tag);
    draggable->StopEnterAnimation();
    bool glides = target ? target->animate : MoveAnimation || UpAnimation;
    if (glides && isStarting) draggable->Physics()->DraggableCollider()->SetEnabled(true);  // saved on its way in
    if (glides && !isStarting && gameObject->ActiveInHierarchy() && entrance != Entrance::AtOnce) {
        draggable->StartEnterAnimation(YSocketEnterAnimation(this, draggable, position, tag, playSound));
    } else {
        draggable->SetLocalPosition(position);
        draggable->SetLocalRotation(tag.rotate);
        // Two sounds start now: here that of the thing, and below that of the socket. If both have the same clip, they
        // are heard as one louder sound.
        draggable->ReceivedBySocket(this, &tag, playSound);
        OnReceivedObject(this, draggable);
        UpdateSorting();
        if (playSound) PlayReceiveSound(draggable, &tag);
    }
    bool isStillHere = Contains(draggable);  // a listener may have disposed of it
    if (ignoreWhenFull && maxAcceptedItems >= 0 && isStillHere && Collider()) Collider()->SetEnabled(false);
    return true;
}

// Puts the thing below the target, or else below the socket. It isn't in its place yet.
void KTSocket::Attach(KTDraggableObject* draggable, const KTSocketTag& tag, KTSensitiveTargetBase* target) {
    draggable->Physics()->SetKinematic(true);
    for (auto& neighbour : socketDraggablesList) {
        if (neighbour && neighbour != draggable)
            Physics2D::IgnoreCollision(neighbour->Physics()->SupportCollider(),
                                       draggable->Physics()->SupportCollider());
    }
    {
        ScopedRotation asInSocket(draggable, tag.rotate);
        draggable->PreReceivedBySocket(this, &tag);
    }
    KTUtilities::SetParent(draggable, target ? static_cast<Component*>(target) : this);
}

void KTSocket::RemoveOnBeforeRecieveObject(KTDraggableObject* draggable) {
    std::erase(socketDraggablesList, draggable);
}

void KTSocket::PlayReceiveSound(KTDraggableObject* draggable, const KTSocketTag* draggableTagData) {
    auto& sounds = KTSoundManager::Instance();
    if (!sounds) return;
    Ref<AudioClip> clip = recieveClip;
    float volume = recieveVolume, pitch = 1;
    if (!clip && draggableTagData && draggableTagData->enterClip) {
        clip = draggableTagData->enterClip;
        volume = draggable ? draggable->dropSoundVolume : volume;
    }
    if (!clip && draggable) {
        if (auto* data = sounds->GetDropData(draggable->dropSound)) clip = data->clip;
        pitch = draggable->dropPitch;
    }
    audioController = sounds->GetAt(WorldPosition(), clip, volume);  // below the socket, it would look like a thing
    if (!audioController) return;
    audioController->SetVolume(volume);
    audioController->SetPitch(pitch);
    audioController->Play();
}

// ---- releasing

bool KTSocket::TakeOut(KTDraggableObject* draggable, Removal removal) {
    Start();
    if (!Contains(draggable)) return false;
    std::erase(socketDraggablesList, draggable);
    draggable->StopEnterAnimation();
    draggable->TriggerRemovedFromSocket(this, this);
    auto owner = draggable->transform->IsBelow(transform) ? Above<ICharacter>() : nullptr;
    KTUtilities::SetParent(draggable, nullptr);
    if (owner) owner->Lose(draggable);
    draggable->SetCurrentSocketParent(nullptr);
    if (auto sprites = draggable->Sprites()) sprites->SetMirror(KTSocketTag::FlipDirection::None);
    draggable->SetLocalRotation(0);
    if (removal == Removal::Usual) draggable->ResetTransScaleAndRotationToDefault();
    UpdateSorting();
    if (removal == Removal::Usual) OnRemovedObject(this, draggable);
    if (ignoreWhenFull && maxAcceptedItems >= 0 && Collider()) Collider()->SetEnabled(true);
    return true;
}

bool KTSocket::Remove(KTDraggableObject* draggable) { return draggable && TakeOut(draggable, Removal::Usual); }
bool KTSocket::ForceRemove(KTDraggableObject* draggable) { return draggable && TakeOut(draggable, Removal::Forced); }

void KTSocket::Discard(KTDraggableObject* draggable) {
    OnBeforeDiscardObject(this, draggable);
    Remove(draggable);
    draggable->BeginDrop();
    OnDiscardObject(this, draggable);
}

void KTSocket::RemoveAll() {
    for (RemoveNulls(); Count() > 0; RemoveNulls()) Remove(FirstChild());
}

void KTSocket::DiscardAll() {
    for (RemoveNulls(); Count() > 0; RemoveNulls()) Discard(FirstChild());
}

// ---- things held over the socket

bool KTSocket::Matches(const KTDraggableObject* draggable) const { return draggable->ContainsSocketTag(socketTag); }

bool KTSocket::Refuses(KTDraggableObject* draggable, Vector2 position) {
    return draggable->socketIgnoreInterogations.Invoke(this) || Super::Refuses(draggable, position);
}

void KTSocket::EnterRegion(KTDraggableObject* draggable, Vector2 position) {
    Super::EnterRegion(draggable, position);
    OnDraggableEnterOverMe(this, draggable, position);
}

void KTSocket::DragOverRegion(KTDraggableObject* draggable, Vector2 position) {
    OnDraggableDragOverMe(this, draggable, position);
}

void KTSocket::DropOverRegion(KTDraggableObject* draggable, Vector2 position) {
    OnDraggableDropOverMe(this, draggable, position);
}

void KTSocket::LeaveRegion(KTDraggableObject* draggable, Vector2 position) {
    if (!GetHoverData(draggable)) return;  // it has left already
    Super::LeaveRegion(draggable, position);
    OnDraggableExitOverMe(this, draggable, position);
}

void KTSocket::HoldOverRegion(KTDraggableObject* draggable, Vector2 position) {
    Super::HoldOverRegion(draggable, position);
    OnDraggableHoldOverMe(this, draggable, position);
    auto* data = GetHoverData(draggable);
    if (data && !draggable->ContainsSocketTag(socketTag)) data->hoverTime = 0;  // counts only for things that can go in
}
