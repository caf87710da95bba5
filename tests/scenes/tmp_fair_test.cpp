/*
 * Plays one scene in the Cave and takes three pictures of it without an expectation of its own:
 * parts are joined on the stone table and the fire table, the axe is carried to a log, and the
 * fire board goes to the hearth last.
 */
#include "../visit.h"
struct TmpFair : Visit {};
TEST_F(TmpFair, Look) {
    Open("Cave");
    Put("Things/Stone table/Surface/Stone blade", "Things/Stone table/Surface/Axe/Parts");
    Put("Things/Fire table/Surface/Stick", "Things/Fire table/Surface/Fire board/Notch");
    GoTo("Cave", Place("Things").x);
    TakePicture("Tmp1", {1728, 720});
    Wait(1);
    Put("Things/Stone table/Surface/Cord", "Things/Stone table/Surface/Axe/Parts");
    Put("Things/Fire table/Surface/Dry grass", "Things/Fire table/Surface/Fire board/Notch");
    Wait(2);
    Take("Things/Stone table/Surface/Axe");
    CarryTo(Middle("Things/Floor/Log 1") - Vector2(0.5f, 0.6f));
    Wait(0.2f);
    TakePicture("Tmp2", {1728, 720});
    Wait(2);
    Drop();
    Put("Things/Fire table/Surface/Fire board", "Things/Hearth/FirePlace_Socket");
    Wait(2.2f);
    GoTo("Cave", Place("Things").x);
    TakePicture("Tmp3", {1728, 720});
}
