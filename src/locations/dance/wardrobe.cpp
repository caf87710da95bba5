#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"
#include "locations/dance/music.h"

// Wheels, closets, drawers and stands for clothes.
namespace {

// The base of wheels that bring one of several sets of clothes to the front. The other sets are hidden, and stay as
// they are. The door in front of the clothes is shut while the wheel turns.
class ClothesWheel : public KTBehaviour {
    COMPONENT(ClothesWheel, KTBehaviour)
    Ref<KTClickableObject> wheelClick;
    RGameObject wheel;
    RComponent lockerDoor;
    int index = 0;  // the set in front

    void WhenLoaded() override {
        if (wheelClick) Listen(wheelClick->OnPointerDown, &Self::TurnForward);
        if (!turning) SettleWheel();
    }

    void BeforeSave() override {
        turning.Stop();
        PutAtEnd(shutDoor);
        shutDoor = nullptr;
        SettleWheel();
    }

  protected:
    ClothesWheel() = default;
    virtual int SetCount() const = 0;
    virtual void ShowSet(int set, bool inFront) = 0;
    virtual void HandleTurned() {}
    void TurnForward() { TurnWheel(1); }
    void TurnBack() { TurnWheel(-1); }

  private:
    static constexpr float kTurn = 0.3f;  // seconds

    void TurnWheel(int by) {
        if (!turning && SetCount() > 0) turning = StartRoutine(YTurn(by));
    }

    Routine YTurn(int by) {
        index = (index + by + SetCount()) % SetCount();
        auto door = lockerDoor.GetTarget<FrameAnimation>();
        if (door && door->index != 0) {
            shutDoor = door;
            door->PlayAnimation();
            co_await Seconds(kTurn);
        }
        ShowFront();
        if (wheel.IsAssigned()) Tween::RotateTo(wheel.Target(), Angle(), kTurn).Ease(Ease::Linear).Local();
        if (shutDoor) shutDoor->PlayAnimation();  // opens it again
        shutDoor = nullptr;
        co_await Seconds(kTurn + 0.1f);
        HandleTurned();
    }

    float Angle() const { return -120.f * float(index); }  // the wheel shows three parts
    void ShowFront() {
        for (int i = 0; i < SetCount(); ++i) ShowSet(i, i == index);
    }

    void SettleWheel() {
        if (!SetCount()) return;
        ShowFront();
        if (!wheel.IsAssigned()) return;
        Tween::Stop(wheel.Target());
        wheel.Target()->transform->SetLocalEuler({0, 0, Angle()});
    }

    RoutineHandle turning;
    Ref<FrameAnimation> shutDoor;  // the door, while it is shut only for the turn
};
DESCRIBE(ClothesWheel);

// A wheel with mannequins. Each tap shows the next group of them.
class KTCDanceSchoolMannequinsWheel : public ClothesWheel {
    COMPONENT(KTCDanceSchoolMannequinsWheel, ClothesWheel)
    List<Ref<Transform>> scrollableLists;

  protected:
    int SetCount() const override { return int(scrollableLists.size()); }
    void ShowSet(int set, bool inFront) override { SetInFront(scrollableLists[set], inFront); }
};
DESCRIBE(KTCDanceSchoolMannequinsWheel, wheelClick, wheel, scrollableLists, lockerDoor, index);

// A closet with several cabinets behind one door.
class KTCDanceSchoolClosetChanger : public ClothesWheel {
    COMPONENT(KTCDanceSchoolClosetChanger, ClothesWheel)
    Ref<KTClickableObject> leftArrow, rightArrow;
    List<RGameObject> cabinets;
    List<Ref<Transform>> sockets;  // the places in each cabinet

    void WhenLoaded() override {
        Super::WhenLoaded();
        if (leftArrow) Listen(leftArrow->OnPointerDown, &Self::TurnBack);
        if (rightArrow) Listen(rightArrow->OnPointerDown, &Self::TurnForward);
    }

  protected:
    int SetCount() const override { return int(cabinets.size()); }
    void ShowSet(int set, bool inFront) override {
        SetInFront(cabinets[set].Target(), inFront);
        if (set < int(sockets.size())) SetInFront(sockets[set], inFront);
    }

    void HandleTurned() override {
        for (auto& button : {leftArrow, rightArrow, wheelClick}) MakeTouchable(button);
    }
};
DESCRIBE(KTCDanceSchoolClosetChanger, leftArrow, rightArrow, wheelClick, cabinets, sockets, wheel, lockerDoor, index);

// A drawer. While it is shut, nobody sees or reaches the things in it.
class KTCDanceSchoolDrawer : public KTInteractive {
    COMPONENT(KTCDanceSchoolDrawer, KTInteractive)
    Ref<Transform> socket;  // the parent of the things in the drawer
    Ref<AudioClip> open, close;
    Vector2 openLimits, closedLimits;  // places of the open and the closed drawer
    float socketPosOpen = 0;
    bool isOpen = false;

    void WhenLoaded() override {
        if (!lock) SettleDrawer();
    }
    void OnPointerDown(Vector2) override {
        isOpen = !isOpen;
        PlaySound(isOpen ? open : close);
        if (isOpen && socket) socket->gameObject->SetActive(true);
        lock.Close(this);
        Tween::MoveTo(this, Limits(), 0.3f).Ease(Ease::Linear).Local().Then(this, &Self::SettleDrawer);
    }

  private:
    Vector2 Limits() const { return isOpen ? openLimits : closedLimits; }
    void SettleDrawer() {
        Tween::Stop(this);
        SetLocalPosition(Limits());
        lock.Open();
        PlaceAt(socket, OnlyY(socketPosOpen));
        SetShown(socket, isOpen);
    }

    TouchLock lock;
};
DESCRIBE(KTCDanceSchoolDrawer, socket, open, close, openLimits, closedLimits, socketPosOpen, isOpen);

// A stand for wigs. A wig that leaves it can stand by itself again.
class KTCFashionActivateWigSupportcoll : public KTResponse {
    COMPONENT(KTCFashionActivateWigSupportcoll, KTResponse)
    void OnRemovedObject(KTDraggableObject* wig) override { wig->Physics()->SupportCollider()->SetEnabled(true); }
};
DESCRIBE(KTCFashionActivateWigSupportcoll);

// A socket that takes only things with allowDraggableWithName in their name.
class KTCFashionShowAllowSocketWithName : public KTResponse {
    COMPONENT(KTCFashionShowAllowSocketWithName, KTResponse)
    std::string allowDraggableWithName;
    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, allowDraggableWithName); }
};
DESCRIBE(KTCFashionShowAllowSocketWithName, allowDraggableWithName);

}  // namespace
