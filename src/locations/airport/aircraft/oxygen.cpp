#include "behaviours/characters/character.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/town_opening.h"
#include "behaviours/tools/hose.h"
#include "core/game/utilities.h"
#include "engine/animate/tween.h"

// The oxygen masks over the seats of the cabin.
namespace {

class KTCAirportOxygenMask;

// The door of the compartment with the mask. A tap lets the mask drop out.
class KTCAirportOxygenMaskDoor : public KTInteractive {
    COMPONENT(KTCAirportOxygenMaskDoor, KTInteractive)
    float doorRightPos = 0, doorLeftPos = -0.635f;  // x when it is closed, and open
    Ref<KTCAirportOxygenMask> maskStuff;

    void OnPointerDown(Vector2) override;
    void PlaceDoor(float open) {  // 0 to 1
        SetLocalPositionX(Lerp(doorRightPos, doorLeftPos, open));
        SetScale({Lerp(1, 0.5f, open), Scale().y});
    }

    Routine CloseDoor() {
        return Over(0.5f, [this](float part) { PlaceDoor(1 - part); });
    }
};

// The tube of a mask. It hangs loose while the mask is near, and is straight when the mask is pulled away.
class KTCAirportHose : public KTEHose {
    COMPONENT(KTCAirportHose, KTEHose)
    bool endIsLowest = false;  // no part of the tube hangs lower than the mask; minPoint doesn't count
    float valve = 0;           // height of the tube's end over the place of the mask

    void LateUpdate() override {
        if (end && IsRoomShown()) MoveRope(end->WorldPosition() + Vector2(0, valve) - WorldPosition());
    }

    void MoveRope(Vector2 endPos) override {
        float contentsMinPoint = minPoint;
        if (endIsLowest) minPoint = std::min(endPos.y, 0.f);
        Super::MoveRope(endPos);
        minPoint = contentsMinPoint;
    }
};
DESCRIBE(KTCAirportHose, endIsLowest, valve).ContentOnly({"endIsLowest", "valve"});

// The holder of an unused mask. It hangs on a part that comes down from the ceiling together with the mask.
class KTCAirportOxygenMask : public KTResponse {
    COMPONENT(KTCAirportOxygenMask, KTResponse)
    Ref<Transform> o2Set;
    float o2SetTopPos = 0.97f, o2SetBotPos = 0.254f;  // y when it is stowed, and down
    Ref<KTCAirportOxygenMaskDoor> door;
    Ref<KTCAirportHose> hose;

    void ReleaseMask() {
        if (!moving && Socket()->Count()) moving = StartRoutine(LowerMask());
    }

    void OnReceivedObject(KTDraggableObject*) override {
        moving.Stop();
        moving = StartRoutine(RaiseMask());
    }

    void OnRemovedObject(KTDraggableObject*) override {
        SettleMask();
        SortTube(kHangingTubeOrder);
    }

    void WhenLoaded() override {
        if (opening.IsNow()) SettleMask();
    }

    void BeforeSave() override {
        if (isComingDown) LetGo();
    }

  private:
    static constexpr float kSecondsEachWay = 1;
    static constexpr int kStowedTubeOrder = 8, kHangingTubeOrder = 20;

    void SortTube(int order) {
        if (auto group = GetWithin<SortingGroup>(hose)) group->SetSortingOrder(order);
    }

    void SettleMask() {
        moving.Stop();
        isComingDown = false;
        PlaceMask(Socket()->Count() ? 0 : 1);
    }

    void PlaceMask(float out) {  // 0: put away, 0.5: the door is open, 1: o2Set is down
        if (door) door->PlaceDoor(Clamp01(2 * out));
        if (o2Set) PlaceAt(o2Set, OnlyY(Lerp(o2SetTopPos, o2SetBotPos, Clamp01(2 * out - 1))));
    }

    Routine LowerMask() {
        isComingDown = true;
        SortTube(kStowedTubeOrder);
        co_await Over(kSecondsEachWay, [this](float part) { PlaceMask(part); });
        LetGo();
    }

    void LetGo() {
        MakeTouchable(Socket()->FirstChild());  // a stowed mask may be switched off
        Socket()->DiscardAll();
        MakeTouchable(this);
    }

    Routine RaiseMask() {
        SortTube(kStowedTubeOrder);
        co_await Over(kSecondsEachWay, [this](float part) { PlaceMask(1 - part); });
        MakeTouchable(door);
    }

    TownOpening opening;
    RoutineHandle moving;
    bool isComingDown = false;
};
DESCRIBE(KTCAirportOxygenMaskDoor, doorRightPos, doorLeftPos, maskStuff).NotSaved();
METHODS(KTCAirportOxygenMaskDoor, CloseDoor);
DESCRIBE(KTCAirportOxygenMask, o2Set, o2SetTopPos, o2SetBotPos, door, hose);
METHODS(KTCAirportOxygenMask, ReleaseMask);

void KTCAirportOxygenMaskDoor::OnPointerDown(Vector2) {
    if (maskStuff) maskStuff->ReleaseMask();
}

// A mask. A person who sits below it can wear it. When it is let go, it falls, or from high up returns to its holder.
// While its wearer waits in the menu strip, the mask stays at its seat.
class KTCAirportOxygenDraggable : public KTInteractive {
    COMPONENT(KTCAirportOxygenDraggable, KTInteractive)
    Ref<KTSocket> ownerSocket;  // its holder
    Ref<Transform> maxPoints;   // from this height on it returns to its holder
    bool hangs = false;         // it hangs at maxPoints instead of falling, as all masks without a holder
    // The back of the tube, on an object with a sorting group. It's behind the seat of a person who wears the mask, and
    // otherwise has this order.
    Ref<LineRenderer> backline;
    int lineSortingOrder = 8;
    Ref<KTECharacterController> lastWearer;
    float reach = 1.8f;  // how far the mask can go to each side of its holder

    void WhenLoaded() override {
        HangUp();
        WatchWearer(IsFree() ? lastWearer : Above<KTECharacterController>());
        if (IsFree() && lastWearer && !lastWearer->IsInMenu()) CurrentWearerIsOnScreen();
    }

    // Nobody is saved with a mask: another app that takes the wearer in would have the mask, too.
    void WhenPaused() override {
        if (!lastWearer || IsFree()) return;
        auto wearer = lastWearer;
        CurrentWearerIsOffScreen();
        WatchWearer(wearer);
    }

    void OnPointerHold(Vector2 position) override {
        if (!ownerSocket) return;
        Vector2 from = ownerSocket->WorldPosition();
        Vector2 pulled = position - from;
        SetWorldPosition(from + Vector2(Clamp(pulled.x, -reach, reach), Clamp(pulled.y, -reach, reach)));
    }

    bool RefusesSocket(KTSocket* socket) override {
        constexpr float kFarthestOwnFace = 1.2f;   // others belong to another seat
        if (socket == ownerSocket) return !hangs;  // a falling mask only returns from high up
        auto wearer = socket->Above<KTECharacterController>();
        bool isSeated = wearer && wearer->Draggable()->HaveASocketParent();
        return !isSeated || DistanceFromHolder(socket->WorldPosition()) > kFarthestOwnFace;
    }

    void OnPointerUp(Vector2 position) override {
        if (!IsFree()) return;
        bool isAway = Hangs() && DistanceFromHolder(position) > 2 * reach;  // the tube pulls it back
        bool isHigh = maxPoints && WorldPosition().y >= maxPoints->Position().y;
        if (ownerSocket && (isAway || isHigh))
            FlyTo(ownerSocket->transform);
        else
            HangUp();
    }

    void OnOverSocketRecieve(KTSocket* socket) override { WatchWearer(socket->Above<KTECharacterController>()); }
    void OnRemovedFromSocket(KTSocket*) override {
        if (lastWearer && !lastWearer->IsInMenu()) WatchWearer(nullptr);
        After(0, &Self::HangUp);
    }

  private:
    float DistanceFromHolder(Vector2 place) const {  // to the side
        return ownerSocket ? std::abs(place.x - ownerSocket->WorldPosition().x) : 0;
    }

    void WatchWearer(Ref<KTECharacterController> wearer) {
        if (lastWearer) {
            Unlisten(lastWearer->OnBecameInvisible, &Self::CurrentWearerIsOffScreen);
            Unlisten(lastWearer->OnBecameVisible, &Self::CurrentWearerIsOnScreen);
        }
        lastWearer = wearer;
        SortTube(wearer ? wearer->Draggable()->CurrentSocketParent() : nullptr);
        if (!wearer) return;
        Listen(wearer->OnBecameInvisible, &Self::CurrentWearerIsOffScreen);
        Listen(wearer->OnBecameVisible, &Self::CurrentWearerIsOnScreen);
    }

    void SortTube(const Ref<KTSocket>& seat) {
        auto group = GetFrom<SortingGroup>(backline);
        if (group) group->SetSortingOrder(seat ? seat->SortingGroup()->SortingOrder() - 1 : lineSortingOrder);
    }

    void CurrentWearerIsOffScreen() {
        auto face = lastWearer->socketData.mask;
        if (!face || !face->Contains(Draggable())) return;
        face->Remove(Draggable());
        SortTube(nullptr);
        Vector2 place = maxPoints ? Vector2(maxPoints->Position()) : WorldPosition();
        if (!Hangs() && ownerSocket) place.x = ownerSocket->WorldPosition().x;
        SetWorldPosition(place);
        if (Hangs())
            HangUp();
        else
            Draggable()->BeginDrop();
    }

    void CurrentWearerIsOnScreen() {
        auto face = lastWearer->socketData.mask;
        if (!IsFree() || !face || RefusesSocket(face)) {
            WatchWearer(nullptr);
            return;
        }
        Tween::Stop(this);
        face->Receive(Draggable(), KTSocket::Entrance::AtOnce);
    }

    bool IsFree() { return !Draggable()->HaveASocketParent() && !Draggable()->IsMoving(); }
    bool Hangs() const { return maxPoints && (hangs || !ownerSocket); }
    void HangUp() {
        if (IsFree() && Hangs()) FlyTo(maxPoints);
    }

    void FlyTo(Transform* place) {
        constexpr float kFlight = 0.4f;  // seconds
        constexpr int kInFrontOfCompartment = 7;
        Draggable()->StopFalling();
        Draggable()->Physics()->SetKinematic(true);
        Draggable()->UpdateSorting(kInFrontOfCompartment, SpriteLayer::S_INTERACTIVE);
        KTUtilities::SetParent(this, maxPoints->Parent());
        SetScale({1, 1});
        Tween::MoveTo(this, Vector2(place->Position()), kFlight).Then(this, &Self::ArriveAt, place);
    }

    void ArriveAt(Ref<Transform> place) {
        if (IsFree() && ownerSocket && place == ownerSocket->transform) ownerSocket->Receive(Draggable());
    }
};
DESCRIBE(KTCAirportOxygenDraggable, ownerSocket, maxPoints, backline, lineSortingOrder, lastWearer, reach, hangs)
    .ContentOnly({"reach", "hangs"});

// Part of a seat. A person who gets up loses the mask.
class KTCAirportOxygenMaskRemover : public KTResponse {
    COMPONENT(KTCAirportOxygenMaskRemover, KTResponse)
    void OnRemovedObject(KTDraggableObject* thing) override {
        auto person = thing->Get<KTECharacterController>();
        auto face = person ? person->socketData.mask : nullptr;
        auto mask = GetWithin<KTCAirportOxygenDraggable>(face);
        if (mask) face->Discard(mask->Draggable());
    }
};
DESCRIBE(KTCAirportOxygenMaskRemover);

}  // namespace
