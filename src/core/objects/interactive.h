#pragma once
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"

// The base of scripts that react to the draggable or clickable on their own object. A subclass overrides the hooks it
// needs. Events call the hooks only while the script is enabled; other scripts may call them directly at any time.
class KTInteractive : public KTBehaviour {
    COMPONENT(KTInteractive, KTBehaviour)

    virtual void OnPointerUp(Object* /*sender*/, Vector2 /*position*/) {}
    virtual void OnPointerDown(Object* /*sender*/, Vector2 /*position*/) {}
    virtual void OnPointerHold(Object* /*sender*/, Vector2 /*position*/) {}
    virtual void OnPointerDrag(Object* /*sender*/, Vector2 /*position*/) {}
    // Only a draggable raises the following events.
    virtual void OnTapped(Object* /*sender*/, Vector2 /*position*/) {}
    virtual void OnOverSocketUp(Object* /*sender*/, KTSocket* /*socket*/) {}
    virtual void OnOverSocketRecieve(Object* /*sender*/, KTSocket* /*socket*/) {}
    virtual void OnOverSocketHold(Object* /*sender*/, KTSocket* /*socket*/) {}
    virtual void OnOverSocketExit(Object* /*sender*/, KTSocket* /*socket*/) {}
    virtual void OnOverSocketEnter(Object* /*sender*/, KTSocket* /*socket*/) {}
    virtual void OnBeforeSocketReceive(Object* /*sender*/, KTSocket* /*socket*/) {}
    virtual void OnOverSocketDrag(Object* /*sender*/, KTSocket* /*socket*/) {}
    virtual void OnRemovedFromSocket(Object* /*sender*/, KTSocket* /*socket*/) {}
    virtual void OnOverHoverUp(Object* /*sender*/, KTHovering* /*hover*/) {}
    virtual void OnOverHoverHold(Object* /*sender*/, KTHovering* /*hover*/) {}
    virtual void OnOverHoverExit(Object* /*sender*/, KTHovering* /*hover*/) {}
    virtual void OnOverHoverEnter(Object* /*sender*/, KTHovering* /*hover*/) {}
    virtual void OnOverHoverDrag(Object* /*sender*/, KTHovering* /*hover*/) {}
    virtual void OnGroundDroped(Object* /*sender*/, const Collision2D& /*collision*/) {}
    virtual void OnGroundPlaced(Object* /*sender*/, Collider2D* /*collision*/) {}
    virtual void OnAir(Object* /*sender*/) {}
    // Answer true to keep the draggable out of a socket. One script that refuses is enough.
    virtual bool RefusesSocket(KTSocket* /*socket*/) { return false; }

    // The draggable or clickable that raises the events. Null when there is neither; throws when it is the other kind.
    template <class T>
    Ref<T> GetObject() {
        if (!FindEventsObject()) return nullptr;
        if (T* found = As<T>(eventsObject)) return found;
        throw std::runtime_error(Describe() + " has no " + TypeOf<T>().name);
    }

    Ref<KTDraggableObject> Draggable() { return GetObject<KTDraggableObject>(); }
    Ref<KTClickableObject> Clickable() { return GetObject<KTClickableObject>(); }

  protected:
    KTInteractive() = default;
    void Prepare() override;

  private:
    bool Vetoes(KTSocket* socket) { return Enabled() && RefusesSocket(socket); }
    bool FindEventsObject();
    Ref<IInput> eventsObject;
};
