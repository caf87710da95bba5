#pragma once
#include "core/objects/socket.h"

// The base of scripts that react to the socket on their own object. A subclass overrides the hooks it needs. They are
// called while the script is enabled.
class KTResponse : public KTBehaviour {
    COMPONENT(KTResponse, KTBehaviour)

    // Answer true to make the socket ignore the draggable. One script that refuses is enough.
    virtual bool Refuses(KTDraggableObject* /*draggable*/) { return false; }

    virtual void OnBeforeDiscardObject(Object* /*sender*/, KTDraggableObject* /*draggable*/) {}
    virtual void OnBeforeReceivedObject(Object* /*sender*/, KTDraggableObject* /*draggable*/) {}
    virtual void OnBeforeDestroyEvent(Object* /*sender*/) {}  // DestroyMe of the socket
    virtual void OnDiscardObject(Object* /*sender*/, KTDraggableObject* /*draggable*/) {}
    // The held draggable moves over the socket.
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
