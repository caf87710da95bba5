/*
 * Ties a script's hooks to the events of one socket: Prepare attaches them once Socket() has found
 * it, and arrivals pass through HandleReceived, which splits them into two hooks.
 */
#include "core/objects/response.h"

DESCRIBE(KTResponse);

Ref<KTSocket> KTResponse::Socket() {
    // A failed lookup leaves the field null, so the next call searches again.
    if (!eventsObject) eventsObject = Get<KTSocket>();
    return eventsObject;
}

void KTResponse::Prepare() {
    auto socket = Socket();
    // Without a socket nothing is attached, and none of these hooks will be called through it.
    if (!socket) return;
    socket->draggableIgnoreInterogations.Add(this, &Self::RefusesWhileEnabled);
    Bind<&KTResponse::OnBeforeDiscardObject>(socket->OnBeforeDiscardObject);
    Bind<&KTResponse::OnBeforeReceivedObject>(socket->OnBeforeReceivedObject);
    // DestroyMe raises this event after detaching the object from its parent, but before the pool
    // disposes of it.
    Bind<&KTResponse::OnBeforeDestroyEvent>(socket->OnDestroyEvent);
    Bind<&KTResponse::OnDiscardObject>(socket->OnDiscardObject);
    Bind<&KTResponse::OnDraggableOverMe>(socket->OnDraggableDragOverMe);
    Bind<&KTResponse::OnDraggableDropOverMe>(socket->OnDraggableDropOverMe);
    Bind<&KTResponse::OnDraggableEnterOverMe>(socket->OnDraggableEnterOverMe);
    Bind<&KTResponse::OnDraggableExitOverMe>(socket->OnDraggableExitOverMe);
    Bind<&KTResponse::OnDraggableHoldOverMe>(socket->OnDraggableHoldOverMe);
    Listen(socket->OnReceivedObject, &Self::HandleReceived);
    Bind<&KTResponse::OnRemovedObject>(socket->OnRemovedObject);
    Bind<&KTResponse::OnGuestHidden>(socket->OnGuestHidden);
    Bind<&KTResponse::OnGuestSeen>(socket->OnGuestSeen);
}

void KTResponse::HandleReceived(KTDraggableObject* thing) {
    if (!Enabled()) return;
    OnReceivedObject(thing);
    // Enabled() isn't asked again, so a script that switches itself off in OnReceivedObject still
    // gets this call.
    if (!isQuiet) OnBroughtObject(thing);
}
