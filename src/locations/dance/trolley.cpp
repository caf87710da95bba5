#include "core/basics/user_interface.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "core/objects/placement.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// A trolley. A tap sends it from the store of costumes to the hall, or back, with the people and things on it. The
// camera follows. A second tap stops the trolley.
class KTCDanceSchoolTrolley : public KTInteractive {
    COMPONENT(KTCDanceSchoolTrolley, KTInteractive)
    Vector2 propsLimits;  // x in the store: its place, and where it leaves
    RoomInformations propsroom;
    Vector2 auditLimits;  // x in the hall: where it comes in, and its place
    RoomInformations auditorium;
    RGameObject propsParent, auditParent;  // the trolley's parent in the store, and in the hall
    RGameObject dummyAudit, dummyProps;    // the curtains that it goes through; seen during the ride
    Ref<GameObject> lever;
    Ref<AudioClip> sound;
    bool isOn = false;

    void Start() override { rolling = LoopSound(sound); }
    void WhenLoaded() override { Park(); }
    void WhenPaused() override { Park(); }
    void OnDestroy() override { KTUserInterface::Show(hidden); }
    void OnPointerDown(Vector2) override {
        if (isOn) {
            Stop();
            TurnLever(LeverAngle());
            return;
        }
        isOn = true;
        rolling.Play();
        KTUserInterface::HideOthers(hidden);
        SetCurtainsVisible(true);
        TurnLever(IsInProps() ? kLeverForHall : kLeverForStore);
        HoldLoad();
        RideTo(IsInProps() ? propsLimits.y : auditLimits.x).Then(this, &Self::RoomChanger);
    }

  private:
    static constexpr float kSpeed = 2;                                // units a second
    static constexpr int kCurtainOrder = 32767;                       // the trolley comes in through this curtain
    static constexpr float kLeverForStore = 0, kLeverForHall = -125;  // degrees

    bool IsInProps() const { return propsParent.IsAssigned() && transform->IsWithin(propsParent.Target()->transform); }
    float LeverAngle() const { return IsInProps() ? kLeverForStore : kLeverForHall; }
    void TurnLever(float angle) const {
        if (lever) Tween::RotateTo(lever, angle, 0.3f).Ease(Ease::Linear).Local();
    }

    Tween RideTo(float x) { return Tween::MoveTo(this, OnlyX(x)).Speed(kSpeed).Ease(Ease::Linear).Local(); }
    void RoomChanger() {
        bool wasInProps = IsInProps();
        bool isFollowed = IsRoomShown();
        auto& parent = wasInProps ? auditParent : propsParent;
        transform->SetParent(parent.Target()->transform);
        SetLocalPositionX(wasInProps ? auditLimits.x : propsLimits.y);
        HoldLoad();
        if (isFollowed) {
            auto& room = wasInProps ? auditorium : propsroom;
            float entryEnd = wasInProps ? 0 : 1;  // the left or the right end of the room
            KTCameraManager::Instance()->GoToRoom(room.RoomName, entryEnd);
        }
        BringCurtain(wasInProps ? dummyAudit : dummyProps, kCurtainOrder);
        RideTo(wasInProps ? auditLimits.y : propsLimits.x).Then(this, &Self::Stop);
    }

    // Holds the things on the trolley, because behind the curtains there is no floor, and a wall would push them off.
    void HoldLoad() const {
        constexpr float kEdge = 0.5f;
        for (auto* thing : gameObject->AllWithin<KTDraggableObject>()) {
            if (thing->IsMoving() || !GetFrom<KTPlacementCollider>(thing->transform->Parent())) continue;
            thing->StopFalling();
            thing->Physics()->SetKinematic(true);
            thing->SetLocalPosition({Clamp(thing->LocalPosition().x, -kEdge, kEdge), 0});
        }
    }

    void Stop() {
        Tween::Stop(this);
        isOn = false;
        rolling.Stop();
        KTUserInterface::Show(hidden);
        SetCurtainsVisible(false);
    }

    void Park() {
        Stop();
        SetLocalPositionX(IsInProps() ? propsLimits.x : auditLimits.y);
        if (!lever) return;
        Tween::Stop(lever);
        lever->transform->SetLocalEuler({0, 0, LeverAngle()});
    }

    void SetCurtainsVisible(bool on) const {
        for (auto* curtain : {&dummyAudit, &dummyProps}) {
            SetShown(*curtain, on);
            BringCurtain(*curtain, 0);
        }
    }

    static void BringCurtain(const RGameObject& curtain, int order) {  // a curtain without a SortingGroup stays
        if (auto group = GetFrom<SortingGroup>(curtain.Target())) group->SetSortingOrder(order);
    }

    List<Ref<KTUserInterface>> hidden;
    OwnSound rolling;
};
DESCRIBE(KTCDanceSchoolTrolley, propsLimits, propsroom, auditLimits, auditorium, propsParent, auditParent, dummyAudit,
         dummyProps, lever, sound, isOn);

}  // namespace
