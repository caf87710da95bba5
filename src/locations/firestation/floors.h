#pragma once
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "core/objects/room_navigator.h"
#include "core/objects/socket.h"
#include "core/script.h"

// The ladder that folds down from the hatch below the helipad. A person who is put onto the ladder climbs up to the
// helipad. While the ladder is down, nobody can use the pole.
class KTCFireStationOpenLadder : public KTBehaviour {
    COMPONENT(KTCFireStationOpenLadder, KTBehaviour)
    RGameObject ladder1, ladder2, ladder3;  // its parts, the highest one first
    RComponent Lace1;                       // the rope that a finger pulls
    bool isanim = false;
    bool isgoingdown = false;  // true: the ladder is down, or on its way down
    RGameObject openstate, closestate, opendoor, closedoor;
    RGameObject hideButton;  // the way up, shown only while the ladder is folded
    // Of ladderParent in the world: folded, unfolded. If both are equal, it stays.
    Vector3 beforeClickPosition, afterClickPosition;
    RGameObject ladderParent;
    Ref<AudioClip> sound;
    RComponent PoleSocket, LadderSocket;
    Ref<Transform> maxYControlRoom;  // where the climber leaves this room
    Ref<Transform> minYHelipadRoom;  // where the climber's feet arrive on the helipad
    RComponent UpButton;             // the arrow to the helipad
    RGameObject exit;                // used instead of minYHelipadRoom if the helipad is another room

    void Lace();
    void QuickSet(bool isUp);  // without the motion; whoever is on the ladder or the pole gets off

    void WhenLoaded() override;
    void BeforeSave() override;  // whoever climbs is on the helipad after a restart

  private:
    void HandleLace() {
        if (!isanim) Lace();
    }

    void HandleReceived(KTDraggableObject* climber);
    void SetLadderUnfolded(bool down);
    void OpenOrClosePole();
    Routine MoveLadder(bool down);
    Routine ClimbUp(Ref<KTDraggableObject> climber);
    void PutOnRoof(KTDraggableObject* climber);
    TownOpening opening;
    RoutineHandle moving;
    TouchLock hatchLock;  // closed while the ladder moves
};
