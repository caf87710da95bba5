#pragma once
#include "core/game/room_navigator.h"
#include "core/objects/socket.h"
#include "core/objects/touch_lock.h"
#include "core/script.h"

// The ladder that folds down from the hatch to the helipad. Whoever is put onto it climbs up there. While it is down,
// nobody slides down the pole.
class KTCFireStationOpenLadder : public KTBehaviour {
    COMPONENT(KTCFireStationOpenLadder, KTBehaviour)
    RGameObject ladder1, ladder2, ladder3;  // from above
    RComponent Lace1;                       // on which a finger pulls
    bool isanim = false;
    bool isgoingdown = false;  // it is down
    RGameObject openstate, closestate, opendoor, closedoor;
    RGameObject hideButton;                           // the way up, while the ladder isn't there
    Vector3 beforeClickPosition, afterClickPosition;  // of ladderParent: folded, and otherwise; both 0: it stays
    RGameObject ladderParent;
    Ref<AudioClip> sound;
    RComponent PoleSocket, LadderSocket;
    Ref<Transform> maxYControlRoom;  // up to there it is climbed,
    Ref<Transform> minYHelipadRoom;  // and there one stands then
    RComponent UpButton;             // the arrow to the helipad
    RGameObject exit;                // in place of minYHelipadRoom, where that is in another room

    void Lace();

    void WhenLoaded() override;
    void BeforeSave() override;

  private:
    void HandleLace() {
        if (!isanim) Lace();
    }
    void HandleReceived(Object*, KTDraggableObject* climber);
    void Show(bool down);
    Routine YUnfold(bool down);
    Routine YClimb(Ref<KTDraggableObject> climber);
    RoutineHandle moving;
    TouchLock climbing;
};
