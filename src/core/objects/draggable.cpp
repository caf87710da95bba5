#include "core/objects/draggable.h"

#include "core/game/identifier.h"
#include "core/objects/hovering.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "engine/scene/lifecycle.h"

DESCRIBE(KTDraggableObject, draggableOffset, draggableScale, draggableRotation, defaultRotation, recalcCollider,
         dropSound, dropPitch, pointerDown, pointerHold, pointerUp, socketTags, hoverTags, startXPos, startYPos,
         startSocket, canBeDestroyed)
    .Key("socketTags", -497207038)
    .Key("hoverTags", 1878243458);
DESCRIBE(KTDraggableObject::Pointer, sound, volume);

void KTDraggableObject::Prepare() {
    // An older build saved -1 for things on a socket's hook, although the socket is their home.
    auto* parent = transform->Parent();
    bool isOnHook = parent && !parent->Get<KTSocket>() && gameObject->sceneOrigin.IsInScene();
    if (startSocket == 0 || (startSocket == -1 && isOnHook && gameObject->IsAtHome())) FindStartSocket();
    if (startXPos == 0 && startYPos == 0) {
        startXPos = WorldPosition().x;
        startYPos = WorldPosition().y;
    }
    auto pictures = Sprites();
    float size = pictures ? pictures->Scale().x : 1;
    if (size <= 1 || size > 1 + draggableScale * 0.01f) return;
    pictures->SetScale({1, 1});  // it was saved a moment after a finger had let it go
    pictures->SetLocalRotation(defaultRotation);
}

void KTDraggableObject::OnDisable() {
    if (auto sprites = Sprites()) {
        sprites->SetScale({1, 1});
        sprites->SetLocalRotation(defaultRotation);
    }
    fallingCorutine = {};
    bool isGone = currentSocketParent && Lifecycle::IsEnding(this);
    if (isGone) currentSocketParent->RemoveOnBeforeRecieveObject(this);
}

Ref<KTPhysics> KTDraggableObject::Physics() {
    if (!physics) physics = Get<KTPhysics>();
    return physics;
}

Ref<KTSprites> KTDraggableObject::Sprites() {
    if (!sprites) sprites = Below<KTSprites>(Inactive::Include);
    return sprites;
}

bool KTDraggableObject::IsVisibleByCamera() { return Sprites()->MainSprite()->IsVisible(); }

bool KTDraggableObject::HaveASocketParent() const { return currentSocketParent && currentSocketParent->Contains(this); }

bool KTDraggableObject::BelongsToSocket() const {
    return currentSocketParent && currentSocketTag && !currentSocketTag->onlyDetectHover;
}

void KTDraggableObject::SetCurrentSocketTag(const KTSocketTag* tag) {
    if (tag)
        currentSocketTag = KTSocketTag(*tag);
    else
        currentSocketTag.reset();
}

float KTDraggableObject::TimeHoverSocket() const { return currentSensitive ? currentSensitive->GetHoverTime(this) : 0; }

void KTDraggableObject::SetTimeHoverSocket(float seconds) {
    auto* data = currentSensitive ? currentSensitive->GetHoverData(this) : nullptr;
    if (data) data->hoverTime = seconds;
}

void KTDraggableObject::ForgetSocket() {
    currentSocketParent = nullptr;
    SetCurrentSocketTag(nullptr);
}

// --------------------------------------------------------------------------------------------------------------- tags

const KTSocketTag* KTDraggableObject::ContainsSocketTag(const SensitiveType& socketType) const {
    static const KTSocketTag trashCan{"Miscs\\TrashCan"};
    if (auto* tag = ContainsTagType(socketType.name)) return tag;
    return canBeDestroyed && socketType == trashCan.socketTag ? &trashCan : nullptr;
}

const KTSocketTag* KTDraggableObject::ContainsTagType(std::string_view socketTypeName) const {
    for (auto& tag : socketTags)
        if (tag.socketTag.name == socketTypeName) return &tag;
    return nullptr;
}

const KTHoverTag* KTDraggableObject::ContainsHoverTag(const SensitiveType& hoverType) const {
    for (auto& tag : hoverTags)
        if (tag.hoverTag == hoverType) return &tag;
    return nullptr;
}

// ---------------------------------------------------------------------------------------------- the way into a socket

void KTDraggableObject::StartEnterAnimation(Routine routine) {
    if (auto running = Routines::Run(std::move(routine))) enterAnimation = running;
}

void KTDraggableObject::StopEnterAnimation() {
    if (!enterAnimation) return;
    enterAnimation.Stop();
    Physics()->DraggableCollider()->SetEnabled(true);
}
