#include "core/objects/interactive.h"

DESCRIBE(KTInteractive);

bool KTInteractive::FindEventsObject() {
    if (!eventsObject) eventsObject = Get<IInput>();
    return eventsObject;
}

void KTInteractive::Prepare() {
    if (!FindEventsObject()) return;
    if (auto* draggable = As<KTDraggableObject>(eventsObject)) {
        draggable->socketIgnoreInterogations.Add(this, &Self::Vetoes);
        Bind<&KTInteractive::OnPointerUp>(draggable->OnPointerUp);
        Bind<&KTInteractive::OnPointerDown>(draggable->OnPointerDown);
        Bind<&KTInteractive::OnPointerHold>(draggable->OnPointerHold);
        Bind<&KTInteractive::OnPointerDrag>(draggable->OnPointerDrag);
        Bind<&KTInteractive::OnTapped>(draggable->OnTapped);
        Bind<&KTInteractive::OnOverSocketUp>(draggable->OnOverSocketUp);
        Bind<&KTInteractive::OnOverSocketRecieve>(draggable->OnOverSocketRecieve);
        Bind<&KTInteractive::OnOverSocketHold>(draggable->OnOverSocketHold);
        Bind<&KTInteractive::OnOverSocketExit>(draggable->OnOverSocketExit);
        Bind<&KTInteractive::OnOverSocketEnter>(draggable->OnOverSocketEnter);
        Bind<&KTInteractive::OnBeforeSocketReceive>(draggable->OnBeforeSocketReceieve);
        Bind<&KTInteractive::OnOverSocketDrag>(draggable->OnOverSocketDrag);
        Bind<&KTInteractive::OnRemovedFromSocket>(draggable->OnRemovedFromSocket);
        Bind<&KTInteractive::OnOverHoverUp>(draggable->OnOverHoverUp);
        Bind<&KTInteractive::OnOverHoverHold>(draggable->OnOverHoverHold);
        Bind<&KTInteractive::OnOverHoverExit>(draggable->OnOverHoverExit);
        Bind<&KTInteractive::OnOverHoverEnter>(draggable->OnOverHoverEnter);
        Bind<&KTInteractive::OnOverHoverDrag>(draggable->OnOverHoverDrag);
        Bind<&KTInteractive::OnGroundDroped>(draggable->OnGroundDroped);
        Bind<&KTInteractive::OnGroundPlaced>(draggable->OnGroundPlaced);
        Bind<&KTInteractive::OnAir>(draggable->OnAir);
    } else if (auto* clickable = As<KTClickableObject>(eventsObject)) {
        Bind<&KTInteractive::OnPointerUp>(clickable->OnPointerUp);
        Bind<&KTInteractive::OnPointerDown>(clickable->OnPointerDown);
        Bind<&KTInteractive::OnPointerHold>(clickable->OnPointerHold);
        Bind<&KTInteractive::OnPointerDrag>(clickable->OnPointerDrag);
    }
}
