#pragma once
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"

// The base of what reacts to the draggable or clickable on its own object. A subclass overrides the hooks it needs;
// they are called while it is enabled. To reach one that is switched off, others call its hook themselves.
class KTInteractive : public KTBehaviour {
    COMPONENT(KTInteractive, KTBehaviour)

    virtual void OnPointerUp(Object* /*sender*/, Vector2 /*position*/) {}
    virtual void OnPointerDown(Object* /*sender*/, Vector2 /*position*/) {}
    virtual void OnPointerHold(Object* /*sender*/, Vector2 /*position*/) {}
    virtual void OnPointerDrag(Object* /*sender*/, Vector2 /*position*/) {}
    // Only those of a draggable.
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
    // The draggable stays away from what any of its scripts refuses.
    virtual bool RefusesSocket(KTSocket* /*socket*/) { return false; }

    // What raises the events; null when the object has neither, an error when it is of the other kind.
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
