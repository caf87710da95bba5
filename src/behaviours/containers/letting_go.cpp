// Scripts that make fingers let go of things, push things aside, or take them away.
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/hovering.h"
#include "core/objects/placement.h"
#include "core/objects/share_item.h"
#include "core/objects/socket.h"
#include "core/script.h"

namespace {

// All fingers let go of their things when the player comes into this room.
class KTEAllObjectsDropper : public KTBehaviour {
    COMPONENT(KTEAllObjectsDropper, KTBehaviour)
    RoomInformations roomInfo, onlyFrom;
    bool useOnlyFrom = false;

    void Start() override { Listen(KTCameraManager::Instance()->onRoomChanged, &Self::CameraManager_onRoomChanged); }
    void CameraManager_onRoomChanged(RoomInformations* room) {
        std::string leftRoom = std::exchange(previousRoom, room->RoomName);
        if (useOnlyFrom && leftRoom != onlyFrom.RoomName) return;
        if (room->RoomName == roomInfo.RoomName) KTCameraManager::Instance()->DropAllObjects();
    }

  private:
    std::string previousRoom;
};
DESCRIBE(KTEAllObjectsDropper, roomInfo, onlyFrom, useOnlyFrom).NotSaved();

// On a thing, or below it: lists the rooms into which a finger can't carry the thing.
class KTEDraggableDropper : public KTBehaviour {
    COMPONENT(KTEDraggableDropper, KTBehaviour)
    List<RoomInformations> roomInfos;
    bool ignoreAll = false;  // it can't leave its room at all

    void Start() override {
        draggable = Above<KTDraggableObject>();
        if (!draggable) {
            LogWarning("[KTEDraggableDropper] Missing draggable!");
            return;
        }
        Listen(KTCameraManager::Instance()->onRoomChanged, &Self::RoomChanged);
        draggable->roomIgnoreInterogations.Add(this, &Self::ShouldIgnoreRoomChange);
        home = Above<KTRoom>();
    }

  private:
    bool ShouldIgnoreRoomChange(RoomInformations* room) {
        return ignoreAll ||
               std::ranges::any_of(roomInfos, [&](auto& refused) { return refused.RoomName == room->RoomName; });
    }

    void RoomChanged(RoomInformations* room) {
        if (ignoreAll && !(home && home->IsInThisRoom(room))) KTCameraManager::Instance()->DropDraggable(draggable);
    }

    Ref<KTDraggableObject> draggable;
    Ref<KTRoom> home;
};
DESCRIBE(KTEDraggableDropper, roomInfos, ignoreAll);

// A thing that lies about for a long time goes back to its place. Things from other apps stay.
class KTEDraggableAutoDestroy : public KTInteractive {
    COMPONENT(KTEDraggableAutoDestroy, KTInteractive)
    float destroyDelay = 900;  // seconds

    void OnPointerDown(Vector2) override { CancelAllAfter(); }
    void OnGroundDroped(const Collision2D&) override { Wait(); }
    void OnGroundPlaced(Collider2D*) override { Wait(); }

  private:
    void Wait() {
        auto item = Get<KTShareItem>();
        if (!item || !item->IsFromThisGame()) return;
        CancelAllAfter();
        After(destroyDelay, [this] { Draggable()->DestroyMe(); });
    }
};
DESCRIBE(KTEDraggableAutoDestroy, destroyDelay);

// On the handle of another thing: passes all its events on to that thing.
class KTEForwardDraggableEvents : public KTInteractive {
    COMPONENT(KTEForwardDraggableEvents, KTInteractive)
    Ref<KTDraggableObject> simulationTarget;  // null: the thing in the socket below

    void OnPointerDown(Vector2 finger) override {
        PassOn(&KTDraggableObject::OnPointerDown, finger);
        if (auto target = Target()) target->TellMachine("OnPointerDown");
    }
    void OnPointerUp(Vector2 finger) override {
        PassOn(&KTDraggableObject::OnPointerUp, finger);
        if (auto target = Target()) target->TellMachine("OnPointerUp");
    }
    void OnPointerHold(Vector2 finger) override { PassOn(&KTDraggableObject::OnPointerHold, finger); }
    void OnPointerDrag(Vector2 finger) override { PassOn(&KTDraggableObject::OnPointerDrag, finger); }
    void OnTapped(Vector2 finger) override { PassOn(&KTDraggableObject::OnTapped, finger); }
    void OnOverSocketEnter(KTSocket* socket) override { PassOn(&KTDraggableObject::OnOverSocketEnter, socket); }
    void OnOverSocketExit(KTSocket* socket) override { PassOn(&KTDraggableObject::OnOverSocketExit, socket); }
    void OnOverSocketHold(KTSocket* socket) override { PassOn(&KTDraggableObject::OnOverSocketHold, socket); }
    void OnOverSocketDrag(KTSocket* socket) override { PassOn(&KTDraggableObject::OnOverSocketDrag, socket); }
    void OnOverSocketUp(KTSocket* socket) override { PassOn(&KTDraggableObject::OnOverSocketUp, socket); }
    void OnOverSocketRecieve(KTSocket* socket) override { PassOn(&KTDraggableObject::OnOverSocketRecieve, socket); }

    void OnRemovedFromSocket(KTSocket* socket) override { PassOn(&KTDraggableObject::OnRemovedFromSocket, socket); }

    void OnOverHoverEnter(KTHovering* hover) override { PassOn(&KTDraggableObject::OnOverHoverEnter, hover); }
    void OnOverHoverExit(KTHovering* hover) override { PassOn(&KTDraggableObject::OnOverHoverExit, hover); }
    void OnOverHoverHold(KTHovering* hover) override { PassOn(&KTDraggableObject::OnOverHoverHold, hover); }
    void OnOverHoverDrag(KTHovering* hover) override { PassOn(&KTDraggableObject::OnOverHoverDrag, hover); }
    void OnOverHoverUp(KTHovering* hover) override { PassOn(&KTDraggableObject::OnOverHoverUp, hover); }
    void OnGroundDroped(const Collision2D& hit) override { PassOn(&KTDraggableObject::OnGroundDroped, hit); }
    void OnGroundPlaced(Collider2D* surface) override { PassOn(&KTDraggableObject::OnGroundPlaced, surface); }
    void OnAir() override { PassOn(&KTDraggableObject::OnAir); }

  private:
    Ref<KTDraggableObject> Target() const {
        auto socket = simulationTarget ? nullptr : Within<KTSocket>();
        return socket ? socket->FirstChild() : simulationTarget;
    }
    template <class... Args>
    void PassOn(Event<Object*, Args...> KTDraggableObject::*event, std::type_identity_t<Args>... args) {
        if (auto target = Target()) (target->*event)(this, args...);
    }
};
DESCRIBE(KTEForwardDraggableEvents, simulationTarget);

// A tool that picks up the thing below it, if it has a hover tag for that thing.
class KTEObjectPicker : public KTDraggableObject {
    COMPONENT(KTEObjectPicker, KTDraggableObject)
    bool putsBack = false;  // when a finger takes the tool again, the picked thing is back in its place

    void Start() override {
        Listen(OnOverHoverEnter, &Self::Pick);
        if (putsBack) Listen(OnPointerDown, &Self::PutBack);
    }

  private:
    void PutBack() {
        if (pickedThing && parentBeforePick) Attach(parentBeforePick, place);
        pickedThing = nullptr;
    }

    void Attach(Transform* parent, Vector2 position) {
        pickedThing->SetParent(parent);
        pickedThing->SetLocalPosition(position);
        pickedThing->SetLocalScale({1, 1, 1});
        pickedThing->SetLocalEuler({});
    }

    void Pick(KTHovering* hover) {
        auto socket = Within<KTSocket>();
        auto owner = hover->transform->Parent() ? hover->transform->Parent()->Parent() : nullptr;
        if (!socket || socket->NumOfChilds() || !owner || !ContainsHoverTag(hover->hoverTag)) return;
        auto body = owner->gameObject->Get<Rigidbody2D>();
        if (!body) {
            LogWarning("[KTEObjectPicker] " + owner->gameObject->Path() + " has no Rigidbody2D");
            return;
        }
        body->SetKinematic(true);
        pickedThing = owner;
        parentBeforePick = owner->Parent();
        place = owner->LocalPosition();
        Attach(socket->transform, {});
    }

    Ref<Transform> pickedThing, parentBeforePick;
    Vector2 place;
};
DESCRIBE(KTEObjectPicker, putsBack).NotSaved();

// An edge behind a door: a thing that bumps into it stops and stays there.
class KTEFixEdgeColliderBehindDoor : public KTBehaviour, public IContacts {
    COMPONENT(KTEFixEdgeColliderBehindDoor, KTBehaviour)

    void OnCollisionEnter2D(const Collision2D& collision) override {
        Ref<KTDraggableObject> thing = collision.otherObject->Get<KTDraggableObject>();
        if (!thing) return;
        CancelAllAfter();
        After(0.2f, [thing] {
            if (!thing || thing->IsMoving() || thing->HaveASocketParent()) return;
            thing->Physics()->SetKinematic(true);
            auto surface = thing->Physics()->PlacementHit().surface;
            if (!surface) return;
            KTUtilities::SetParent(thing, surface);
            surface->UpdateOrdering();
        });
    }
};
DESCRIBE(KTEFixEdgeColliderBehindDoor);

// An area that takes away sideways speed, so that things in it soon only move up and down.
class KTLimitsEffector : public Component, public IContacts {
    COMPONENT(KTLimitsEffector, Component)
    void OnTriggerStay2D(Collider2D* collider) override {
        if (auto body = collider->Body()) body->SetVelocity({body->Velocity().x * 0.4f, body->Velocity().y});
    }
};
DESCRIBE(KTLimitsEffector).NotSaved();

}  // namespace
