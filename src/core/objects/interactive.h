#pragma once
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"

// The base of scripts that react to the draggable or clickable on their own object. A subclass overrides the hooks it
// needs. Events call the hooks only while the script is enabled; other scripts may call them directly at any time.
class KTInteractive : public KTBehaviour {
    COMPONENT(KTInteractive, KTBehaviour)

    virtual void OnPointerUp(Vector2 /*position*/) {}
    virtual void OnPointerDown(Vector2 /*position*/) {}
    virtual void OnPointerHold(Vector2 /*position*/) {}
    virtual void OnPointerDrag(Vector2 /*position*/) {}
    // Only a draggable raises the following events.
    virtual void OnTapped(Vector2 /*position*/) {}
    virtual void OnOverSocketUp(KTSocket* /*socket*/) {}
    virtual void OnOverSocketRecieve(KTSocket* /*socket*/) {}
    virtual void OnOverSocketHold(KTSocket* /*socket*/) {}
    virtual void OnOverSocketExit(KTSocket* /*socket*/) {}
    virtual void OnOverSocketEnter(KTSocket* /*socket*/) {}
    virtual void OnBeforeSocketReceive(KTSocket* /*socket*/) {}
    virtual void OnOverSocketDrag(KTSocket* /*socket*/) {}
    virtual void OnRemovedFromSocket(KTSocket* /*socket*/) {}
    virtual void OnOverHoverUp(KTHovering* /*hover*/) {}
    virtual void OnOverHoverHold(KTHovering* /*hover*/) {}
    virtual void OnOverHoverExit(KTHovering* /*hover*/) {}
    virtual void OnOverHoverEnter(KTHovering* /*hover*/) {}
    virtual void OnOverHoverDrag(KTHovering* /*hover*/) {}
    virtual void OnGroundDroped(const Collision2D& /*collision*/) {}
    virtual void OnGroundPlaced(Collider2D* /*collision*/) {}
    virtual void OnAir() {}
    // Return true to keep a held draggable out of a socket. One script that refuses is enough. A surface's socket
    // (KTPlacementCollider::onCollisionGo) takes a draggable that falls onto the surface without asking this.
    virtual bool RefusesSocket(KTSocket* /*socket*/) { return false; }

    // The draggable or clickable that raises the events. Null when there is neither; throws when it is the other kind.
    template <class T>
    Ref<T> GetObject() {
        if (!FindEventsObject()) return nullptr;
        if (T* input = As<T>(eventsObject)) return input;
        throw std::runtime_error(Describe() + " has no " + TypeOf<T>().name);
    }

    Ref<KTDraggableObject> Draggable() { return GetObject<KTDraggableObject>(); }
    Ref<KTClickableObject> Clickable() { return GetObject<KTClickableObject>(); }

  protected:
    KTInteractive() = default;
    void Prepare() override;

  private:
    bool RefusesWhileEnabled(KTSocket* socket) { return Enabled() && RefusesSocket(socket); }
    bool FindEventsObject();
    Ref<IInput> eventsObject;
};
