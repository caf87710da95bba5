#pragma once
#include "core/objects/socket.h"

// The base of scripts that react to the socket on their own object. A subclass overrides the hooks it needs. They are
// called while the script is enabled.
class KTResponse : public KTBehaviour {
    COMPONENT(KTResponse, KTBehaviour)

    // Return true to make the socket ignore the draggable. One script that refuses is enough.
    virtual bool Refuses(KTDraggableObject* /*draggable*/) { return false; }

    virtual void OnBeforeDiscardObject(KTDraggableObject* /*draggable*/) {}
    virtual void OnBeforeReceivedObject(KTDraggableObject* /*draggable*/) {}
    virtual void OnBeforeDestroyEvent() {}  // DestroyMe of the socket
    virtual void OnDiscardObject(KTDraggableObject* /*draggable*/) {}
    // The held draggable moves over the socket.
    virtual void OnDraggableOverMe(KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnDraggableDropOverMe(KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnDraggableEnterOverMe(KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnDraggableExitOverMe(KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnDraggableHoldOverMe(KTDraggableObject* /*draggable*/, Vector2 /*position*/) {}
    virtual void OnReceivedObject(KTDraggableObject* /*draggable*/) {}  // also after a restart, for what was there
    virtual void OnBroughtObject(KTDraggableObject* /*draggable*/) {}   // only now, in play: begin work here
    virtual void OnRemovedObject(KTDraggableObject* /*draggable*/) {}
    virtual void OnGuestHidden(KTDraggableObject* /*person*/) {}  // is in the menu strip now, and still in the socket
    virtual void OnGuestSeen(KTDraggableObject* /*person*/) {}    // is back from the menu strip

    virtual Ref<KTSocket> Socket();  // a subclass may name another one

  protected:
    KTResponse() = default;
    void Prepare() override;

  private:
    bool RefusesWhileEnabled(KTDraggableObject* thing) { return Enabled() && Refuses(thing); }
    void HandleReceived(KTDraggableObject* thing);
    Ref<KTSocket> eventsObject;
};
