#include "behaviours/generic/reveal.h"
#include "core/game/camera_manager.h"
#include "core/game/rooms.h"
#include "core/game/user_interface.h"
#include "core/objects/placement.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// Rides between the store of costumes and the hall, with whoever and whatever is on it. The camera comes along. A
// second tap stops it.
class KTCDanceSchoolTrolley : public KTInteractive {
    COMPONENT(KTCDanceSchoolTrolley, KTInteractive)
    Vector2 propsLimits;  // x in the store: its place, and where it leaves
    RoomInformations propsroom;
    Vector2 auditLimits;  // x in the hall: where it comes in, and its place
    RoomInformations auditorium;
    RGameObject propsParent, auditParent;  // what it stands in, here and there
    RGameObject dummyAudit, dummyProps;    // curtains through which it goes, seen meanwhile
    Ref<GameObject> lever;
    Ref<AudioClip> sound;
    bool isOn = false;

    void Start() override { rolling = LoopSound(sound); }
    void WhenLoaded() override { Park(); }
    void BeforeSave() override { Park(); }
    void OnDestroy() override { KTUserInterface::Show(hidden); }
    void OnPointerDown(Object*, Vector2) override {
        if (isOn) return Stop();
        isOn = true;
        rolling.Play();
        hidden = KTUserInterface::HideOthers();
        ShowCurtains(true);
        Tween::RotateTo(lever, IsInProps() ? kLeft : kRight, 0.3f).Ease(Ease::Linear).Local();
        HoldLoad();
        Ride(IsInProps() ? propsLimits.y : auditLimits.x).Then(this, &Self::RoomChanger);
    }

  private:
    static constexpr float kSpeed = 2;                // units a second
    static constexpr float kRight = 0, kLeft = -125;  // the lever's angles, for the store and for the hall

    bool IsInProps() const { return propsParent.IsAssigned() && transform->IsBelow(propsParent.Target()->transform); }
    Tween Ride(float x) { return Tween::MoveTo(this, OnlyX(x)).Speed(kSpeed).Ease(Ease::Linear).Local(); }
    void RoomChanger() {
        bool wasInProps = IsInProps(), isFollowed = IsRoomShown();
        auto& parent = wasInProps ? auditParent : propsParent;
        transform->SetParent(parent.Target()->transform);
        SetLocalPositionX(wasInProps ? auditLimits.x : propsLimits.y);
        HoldLoad();
        if (isFollowed)
            KTCameraManager::Instance()->GoToRoom((wasInProps ? auditorium : propsroom).RoomName, wasInProps ? 0 : 1);
        Ride(wasInProps ? auditLimits.y : propsLimits.x).Then(this, &Self::Stop);
    }
    // Behind the curtains there is no floor, but a wall that would brush off what lies on it.
    void HoldLoad() const {
        constexpr float kEdge = 0.5f;
        for (auto* thing : gameObject->AllBelow<KTDraggableObject>()) {
            if (thing->IsMoving() || !thing->transform->Parent()->gameObject->Get<KTPlacementCollider>()) continue;
            thing->StopFalling();
            thing->Physics()->SetKinematic(true);
            thing->SetLocalPosition({std::clamp(thing->LocalPosition().x, -kEdge, kEdge), 0});
        }
    }
    void Stop() {
        Tween::Stop(this);
        isOn = false;
        rolling.Stop();
        KTUserInterface::Show(hidden);
        ShowCurtains(false);
        Tween::Stop(lever);
        lever->transform->SetLocalEuler({0, 0, IsInProps() ? kRight : kLeft});
    }
    void Park() {
        Stop();
        SetLocalPositionX(IsInProps() ? propsLimits.x : auditLimits.y);
    }
    void ShowCurtains(bool on) const {
        for (auto* curtain : {&dummyAudit, &dummyProps}) Reveal(*curtain, on);
    }
    std::vector<Ref<KTUserInterface>> hidden;
    OwnSound rolling;
};
DESCRIBE(KTCDanceSchoolTrolley, propsLimits, propsroom, auditLimits, auditorium, propsParent, auditParent, dummyAudit,
         dummyProps, lever, sound, isOn);

}  // namespace
