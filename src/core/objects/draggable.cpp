/*
 * Holds the state of a thing that fingers can carry: its start position, its pictures, its sounds
 * and the socket it sits in. A socket calls PreReceivedBySocket and ReceivedBySocket as it takes
 * the thing, and both set currentSocketParent and currentSocketTag, which ForgetSocket clears
 * together. The pictures have a scale and rotation of their own, apart from the object's
 * transform, and the reset methods bring them back to normal. Tag lookups tell sockets and hover
 * regions whether the thing suits them.
 */
#include "core/objects/draggable.h"

#include "core/basics/menu.h"
#include "core/game/camera_bounds.h"
#include "core/game/identifier.h"
#include "core/game/sound_manager.h"
#include "core/game/utilities.h"
#include "core/objects/character.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "engine/scene/lifecycle.h"

DESCRIBE(KTDraggableObject, draggableOffset, draggableScale, draggableRotation, defaultRotation, recalcCollider,
         dropSound, dropPitch, pointerDown, pointerHold, pointerUp, socketTags, hoverTags, startXPos, startYPos,
         startSocket, canBeDestroyed)
    .Key("socketTags", -497207038)
    .Key("hoverTags", 1878243458);
DESCRIBE(KTDraggableObject::Pointer, sound, volume);
METHODS(KTDraggableObject, BeginDrop, ResetTransScaleAndRotationToDefault, IgnoreThisTap, IgnoreSamePositionCheck,
        ResetHoverTime);
METHOD_AS(KTDraggableObject, lockPosition, [](KTDraggableObject& thing, bool on) { thing.lockPosition = on; });
METHOD_AS(KTDraggableObject, TapDelay, [](KTDraggableObject& thing, float seconds) { thing.SetTapDelay(seconds); });
METHOD_AS(KTDraggableObject, ResetToInitialPosition, [](KTDraggableObject& thing, std::optional<bool> toSocket) {
    if (toSocket.value_or(true))
        thing.ResetToInitialPosition();
    else
        thing.ResetTo({thing.startXPos, thing.startYPos});
});

void KTDraggableObject::Prepare() {
    // An older build saved -1 for things on a socket's hook, although the socket is their home.
    auto parent = transform->Parent();
    bool isOnHook = parent && !parent->Get<KTSocket>() && gameObject->sceneOrigin.IsInScene();
    if (startSocket == 0 || (startSocket == -1 && isOnHook && gameObject->HasOriginalParent())) FindStartSocket();
    // Zero in both means that no start position was stored, so the present place becomes the
    // start.
    if (startXPos == 0 && startYPos == 0) {
        startXPos = WorldPosition().x;
        startYPos = WorldPosition().y;
    }
    float size = Sprites() ? Sprites()->Scale().x : 1;
    // With a draggableScale of 10, sizes above 1 and up to 1.1 count as held: 1.05 is reset, while
    // 1.3 is left as it is.
    bool wasHeld = size > 1 && size <= 1 + draggableScale * 0.01f;  // a moment before it was saved
    if (wasHeld) ResetPictures();
}

void KTDraggableObject::OnDisable() {
    ResetPictures();
    fall.HandleDisable();
    // A thing that is merely switched off keeps its place in the socket. Only one that is ending
    // for good is taken out of it.
    bool isGone = currentSocketParent && Lifecycle::IsEnding(this);
    if (isGone) currentSocketParent->RemoveOnBeforeRecieveObject(this);
}

Ref<KTPhysics> KTDraggableObject::Physics() {
    if (!physics) physics = Get<KTPhysics>();
    return physics;
}

Ref<KTSprites> KTDraggableObject::Sprites() {
    // Hidden pictures are searched too, because a thing may be loaded or asked while they are
    // switched off.
    if (!sprites) sprites = Within<KTSprites>(Inactive::Include);
    return sprites;
}

bool KTDraggableObject::IsVisibleByCamera() { return Sprites()->MainSprite()->IsVisible(); }

bool KTDraggableObject::IsInMenu() const { return IMenu::Instance && IMenu::Instance->ContainsObject("", gameObject); }

bool KTDraggableObject::MayStayInMenu() const {
    return Get<ICharacter>() && IMenu::Instance && IMenu::Instance->IsVisible();
}

bool KTDraggableObject::IsOnFloor() const {
    // The floor is told from other places by its collider: a polygon counts as floor, other shapes
    // don't.
    return currentPlacementParent && As<PolygonCollider2D>(currentPlacementParent->Collider());
}

bool KTDraggableObject::IsOnTiltedParent() const {
    auto parent = transform->Parent();
    // DeltaAngle takes the short way round, so a parent at 359.95 degrees differs from 0 by 0.05
    // and counts as level.
    return parent && std::abs(DeltaAngle(0, parent->Euler().z)) > 0.1f;
}

void KTDraggableObject::PlayDropSound() {
    auto& sounds = KTSoundManager::Instance();
    auto controller = sounds ? sounds->Play(dropSound, 1, {.source = transform}) : nullptr;
    if (!controller) return;
    controller->SetPitch(dropPitch);
    controller->SetWorldPositionZ(KTCameraBounds::Instance()->WorldPosition3().z);
}

float KTDraggableObject::TimeHoverSocket() const {
    auto& region = finger.hover.currentSensitive;
    return region ? region->GetHoverTime(this) : 0;
}

void KTDraggableObject::SetTimeHoverSocket(float time) {
    auto& region = finger.hover.currentSensitive;
    // Without a region under the finger, or without data for this thing there, the time is
    // dropped.
    if (auto* data = region ? region->GetHoverData(this) : nullptr) data->hoverTime = time;
}

// ---- pictures

Rectangle KTDraggableObject::PictureArea() {
    return KTUtilities::CalculateBoundsFromRenderers(gameObject, Physics()->customBounds);
}

void KTDraggableObject::ResetPictures() {
    auto pictures = Sprites();
    if (!pictures) return;
    pictures->SetScale({1, 1});
    pictures->SetLocalRotation(defaultRotation);
}

void KTDraggableObject::ResetTransScaleAndRotationToDefault() {
    // Stopped first, or a running change to the held look could overwrite the values set below.
    pose.StopChangeToHeld();
    transform->SetLocalScale({1, 1, 1});
    auto pictures = Sprites();
    // If the pictures sit on this very object, switching them on would switch on the whole thing,
    // so that case is left out.
    if (pictures && pictures->gameObject != gameObject) pictures->SetActive(true);  // a bed or a lid may have hidden it
    ResetPictures();
    OnEndResetRotation(this);
}

// Fits the pointer collider to the pictures at scale 1.
void KTDraggableObject::RefitPointerCollider() {
    if (!recalcCollider || !Physics()) return;
    // The collider is measured with the pictures at scale 1, and their scale is put back
    // afterwards. Otherwise a thing enlarged in the hand would get a collider that is too big once
    // it lies down.
    Vector2 scale = Sprites()->Scale();
    Sprites()->SetScale({1, 1});
    Physics()->UpdateDragCollider();
    Sprites()->SetScale(scale);
}

// ---- sockets

Ref<KTSocket> KTDraggableObject::Holder() const {
    // currentSocketParent is set before the socket has finished taking the thing, so the socket
    // must confirm that it contains it. LeaveSocket relies on this and removes nothing from a
    // socket that doesn't hold the thing.
    return currentSocketParent && currentSocketParent->Contains(this) ? currentSocketParent : nullptr;
}

void KTDraggableObject::BelongToRooms() {
    for (auto* thing : gameObject->AllWithin<KTDraggableObject>(Inactive::Include)) thing->belongsToRooms = true;
}

void KTDraggableObject::LeaveSocket() {
    if (auto holder = Holder()) holder->Remove(this);
}

bool KTDraggableObject::SocketTakesIt() const {
    // A tag that only detects hovering lets the socket notice the thing but not take it.
    return currentSocketParent && currentSocketTag && !currentSocketTag->onlyDetectHover;
}

// Keeps a copy, so the state doesn't depend on how long the caller's tag lives.
void KTDraggableObject::SetCurrentSocketTag(const KTSocketTag* tag) {
    if (tag)
        currentSocketTag = KTSocketTag(*tag);
    else
        currentSocketTag.reset();
}

void KTDraggableObject::ForgetSocket() {
    currentSocketParent = nullptr;
    SetCurrentSocketTag(nullptr);
}

void KTDraggableObject::PreReceivedBySocket(KTSocket* socket, const KTSocketTag* tagData) {
    currentSocketParent = socket;
    // A tag from the caller goes first. Without one, the thing's own tag for this socket type is
    // used, and if there is none either, the current tag becomes empty.
    SetCurrentSocketTag(tagData ? tagData : ContainsSocketTag(socket->socketTag));
    OnBeforeSocketReceieve(this, socket);
    RefitPointerCollider();
}

void KTDraggableObject::ReceivedBySocket(KTSocket* socket, const KTSocketTag* tagData, bool playSound) {
    currentSocketParent = socket;
    SetCurrentSocketTag(tagData ? tagData : ContainsSocketTag(socket->socketTag));
    // A thing without a matching tag is received silently, even when a sound is asked for.
    if (playSound && currentSocketTag) PlayReceiveSound(socket);
    OnOverSocketRecieve(this, socket);
}

void KTDraggableObject::PlayReceiveSound(KTSocket* socket) {
    auto& sounds = KTSoundManager::Instance();
    if (!sounds) return;
    Ref<AudioClip> clip = socket->recieveClip;
    // The socket's own clip goes first, and the clip for the thing's drop sound is the fallback.
    // With neither, nothing plays.
    if (auto* data = clip ? nullptr : sounds->GetDropData(dropSound)) clip = data->clip;
    OwnSound sound = KeepSound(clip, socket->recieveVolume);
    if (!sound) return;
    sound.SetPitch(dropPitch);
    sound.Play();
    // The sound has an object of its own, which is removed after 2 seconds.
    Destroy(sound.Controller()->gameObject, 2);
}

void KTDraggableObject::TriggerRemovedFromSocket(Object*, KTSocket* socket) { OnRemovedFromSocket(this, socket); }

void KTDraggableObject::StartEnterAnimation(Routine routine) {
    if (auto running = Routines::Run(std::move(routine))) enterAnimation = running;
}

void KTDraggableObject::StopEnterAnimation() {
    if (!enterAnimation) return;
    enterAnimation.Stop();
    // A routine stopped halfway can't run its last steps. The collider is switched on here in case
    // the animation had it off, as fingers couldn't grab the thing otherwise.
    Physics()->DraggableCollider()->SetEnabled(true);
}

// ---- tags

const KTSocketTag* KTDraggableObject::ContainsSocketTag(const SensitiveType& socketType) const {
    // Static, because callers get a pointer to it that must outlive this call.
    static const KTSocketTag trashCan{"Miscs\\TrashCan"};
    if (auto* tag = ContainsTagType(socketType.name)) return tag;
    // The trash can takes things without a tag for it, as long as canBeDestroyed is set. A tag of
    // the thing's own has been returned above and goes before this shared one.
    return canBeDestroyed && socketType == trashCan.socketTag ? &trashCan : nullptr;
}

const KTSocketTag* KTDraggableObject::ContainsTagType(std::string_view socketTypeName) const {
    for (auto& tag : socketTags)
        if (tag.socketTag.name == socketTypeName) return &tag;
    return nullptr;
}

const KTHoverTag* KTDraggableObject::ContainsHoverTag(const SensitiveType& hoverType) const {
    // The first match wins, so with two tags for the same region type the later one has no effect.
    for (auto& tag : hoverTags)
        if (tag.hoverTag == hoverType) return &tag;
    return nullptr;
}
