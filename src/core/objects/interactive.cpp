/*
 * Connects a script to the draggable or clickable on its own object and forwards that object's
 * events to the script's hooks. Prepare finds the input through FindEventsObject, which also
 * serves GetObject, and then binds by kind: a draggable raises the whole set of events, a
 * clickable just the four pointer events. Without an input nothing is bound.
 */
#include "core/objects/interactive.h"

DESCRIBE(KTInteractive);

bool KTInteractive::FindEventsObject() {
    // Looked up on demand, so that GetObject also works before Prepare has run. A failed lookup
    // isn't remembered and is tried again at the next call.
    if (!eventsObject) eventsObject = Get<IInput>();
    return eventsObject;
}

void KTInteractive::Prepare() {
    if (!FindEventsObject()) return;
    if (auto* thing = As<KTDraggableObject>(eventsObject)) {
        // Adds the wrapper and not RefusesSocket itself, so that a disabled script has no say in
        // whether the thing may enter a socket.
        thing->socketIgnoreInterogations.Add(this, &Self::RefusesWhileEnabled);
        Bind<&KTInteractive::OnPointerUp>(thing->OnPointerUp);
        Bind<&KTInteractive::OnPointerDown>(thing->OnPointerDown);
        Bind<&KTInteractive::OnPointerHold>(thing->OnPointerHold);
        Bind<&KTInteractive::OnPointerDrag>(thing->OnPointerDrag);
        Bind<&KTInteractive::OnTapped>(thing->OnTapped);
        Bind<&KTInteractive::OnOverSocketUp>(thing->OnOverSocketUp);
        Bind<&KTInteractive::OnOverSocketRecieve>(thing->OnOverSocketRecieve);
        Bind<&KTInteractive::OnOverSocketHold>(thing->OnOverSocketHold);
        Bind<&KTInteractive::OnOverSocketExit>(thing->OnOverSocketExit);
        Bind<&KTInteractive::OnOverSocketEnter>(thing->OnOverSocketEnter);
        Bind<&KTInteractive::OnBeforeSocketReceive>(thing->OnBeforeSocketReceieve);
        Bind<&KTInteractive::OnOverSocketDrag>(thing->OnOverSocketDrag);
        Bind<&KTInteractive::OnRemovedFromSocket>(thing->OnRemovedFromSocket);
        Bind<&KTInteractive::OnOverHoverUp>(thing->OnOverHoverUp);
        Bind<&KTInteractive::OnOverHoverHold>(thing->OnOverHoverHold);
        Bind<&KTInteractive::OnOverHoverExit>(thing->OnOverHoverExit);
        Bind<&KTInteractive::OnOverHoverEnter>(thing->OnOverHoverEnter);
        Bind<&KTInteractive::OnOverHoverDrag>(thing->OnOverHoverDrag);
        Bind<&KTInteractive::OnGroundDroped>(thing->OnGroundDroped);
        Bind<&KTInteractive::OnGroundPlaced>(thing->OnGroundPlaced);
        Bind<&KTInteractive::OnAir>(thing->OnAir);
    } else if (auto* clickable = As<KTClickableObject>(eventsObject)) {
        Bind<&KTInteractive::OnPointerUp>(clickable->OnPointerUp);
        Bind<&KTInteractive::OnPointerDown>(clickable->OnPointerDown);
        Bind<&KTInteractive::OnPointerHold>(clickable->OnPointerHold);
        Bind<&KTInteractive::OnPointerDrag>(clickable->OnPointerDrag);
    }
}
