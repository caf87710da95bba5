// The events of things and regions that state machines can listen to.
#include "core/basics/named_events.h"
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"
#include "core/objects/hovering.h"
#include "core/objects/placement.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"

// EventListener finds an event by the name given here, and logs an error for one that isn't
// listed. The odd spellings, such as OnBeforeSocketReceieve and OnGroundDroped, are part of those
// names, so content has to use them too.
EVENTS(KTDraggableObject, OnPointerDown, OnPointerHold, OnPointerUp, OnPointerDrag, OnEndRotation, OnEndResetRotation,
       OnTapped, OnOverSocketEnter, OnOverSocketDrag, OnOverSocketHold, OnOverSocketExit, OnOverSocketUp,
       OnOverSocketRecieve, OnBeforeSocketReceieve, OnRemovedFromSocket, OnOverHoverEnter, OnOverHoverExit,
       OnOverHoverHold, OnOverHoverDrag, OnOverHoverUp, OnGroundDroped, OnGroundPlaced, OnAir);
// The same four events that KTInteractive binds for a clickable, so machines and scripts can react
// to the same moments.
EVENTS(KTClickableObject, OnPointerDown, OnPointerUp, OnPointerHold, OnPointerDrag);
EVENTS(KTSocket, OnBeforeReceivedObject, OnReceivedObject, OnRemovedObject, OnDiscardObject, OnBeforeDiscardObject,
       OnDraggableEnterOverMe, OnDraggableHoldOverMe, OnDraggableDragOverMe, OnDraggableExitOverMe,
       OnDraggableDropOverMe, OnGrownBack);
EVENTS(KTHovering, OnDraggableHoldHover, OnDraggableDropOverRegion, OnDragOverRegion, OnDraggableEnterRegion,
       OnDraggableLeaveRegion);
EVENTS(KTSpawnerBase, OnDraggableSpawned, OnDraggableAdded, OnRanOutOfItems, OnHaveItemsAgain);
EVENTS(KTPlacementCollider, OnCollision, OnCollisionAddToSocket, OnLayerUpdate);
