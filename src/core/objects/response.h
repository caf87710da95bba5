#pragma once
#include "core/objects/socket.h"

// The base of what reacts to the socket on its own object. A subclass overrides the hooks it needs; they are called
// while it is enabled.
class KTResponse : public KTBehaviour {
    COMPONENT(KTResponse, KTBehaviour)

    // The socket doesn't notice what any of its responses refuses.
    virtual bool Refuses(KTDraggableObject* /*draggable*/) { return false; }

    virtual void OnBeforeDiscardObject(Object* /*sender*/, KTDraggableObject* /*draggable*/) {}
    virtual void OnBeforeReceivedObject(Object* /*sender*/, KTDraggableObject* /*draggable*/) {}
    virtual void OnBeforeDestroyEvent(Object* /*sender*/) {}  // DestroyMe of the socket
    virtual void OnDiscardObject(Object* /*sender*/, KTDraggableObject* /*draggable*/) {}
    // It moves over the socket.
    virtual void OnDraggableOverMe(Object* /*sender*/, KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnDraggableDropOverMe(Object* /*sender*/, KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnDraggableEnterOverMe(Object* /*sender*/, KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnDraggableExitOverMe(Object* /*sender*/, KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnDraggableHoldOverMe(Object* /*sender*/, KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnReceivedObject(Object* /*sender*/, KTDraggableObject* /*draggable*/) {}
    virtual void OnRemovedObject(Object* /*sender*/, KTDraggableObject* /*draggable*/) {}

    Ref<KTSocket> Socket();

  protected:
    KTResponse() = default;
    void Prepare() override;

  private:
    bool Vetoes(KTDraggableObject* draggable, Vector2) { return Enabled() && Refuses(draggable); }
    Ref<KTSocket> eventsObject;
};
