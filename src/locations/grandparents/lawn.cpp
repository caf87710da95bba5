#include "behaviours/toolkit/saved_switch.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// The lawn with its mower, and the high grass.
namespace {

// A lawn mower. It drives to the left while there is lawn below it, and cuts the grass that it passes.
class KTCGrandparentsLawnMower : public KTBehaviour {
    COMPONENT(KTCGrandparentsLawnMower, KTBehaviour)
    struct GrassSubClass {
        RECORD(GrassSubClass)
        RGameObject grass;  // its children: see kHighGrass
        bool hasBeenCut = false;
    };
    List<GrassSubClass> grasses;
    float regenTime = 20;  // seconds until cut grass has grown back
    Ref<AudioClip> lawnMowerSound;
    Ref<KTClickableObject> switchHandle, handleHandle;
    Ref<Transform> firstWheel, betweenWheels;

    void Start() override {
        motor = LoopSound(lawnMowerSound);
        Listen(Get<KTDraggableObject>()->OnPointerDown, &Self::SwitchOff);
        if (switchHandle) Listen(switchHandle->OnPointerDown, &Self::HandleSwitcher);
        if (handleHandle) Listen(handleHandle->OnPointerDown, &Self::HandleHandler);
        if (WasSavedOn(switchHandle)) Switch(true);
        if (WasSavedOn(handleHandle)) HandleHandler();
    }

    void WhenLoaded() override {
        if (HasDelayedCalls()) return;  // after a pause the grass goes on growing
        for (size_t i = 0; i < grasses.size(); ++i) SetCut(i, grasses[i].hasBeenCut);
    }

    void BeforeSave() override {
        SaveSwitch(switchHandle, isOn);
        SaveSwitch(handleHandle, isHandleOn);
    }

    void Update() override {
        if (!isOn) return;
        if (!firstWheel || !IsOnLawn(firstWheel->Position())) {
            SwitchOff();
            return;
        }
        SetWorldPositionX(WorldPosition().x - kSpeed * Time::Delta());
        if (!betweenWheels) return;
        for (size_t i = 0; i < grasses.size(); ++i) {
            auto lawn = grasses[i].grass.IsAssigned() ? grasses[i].grass.Target()->Get<Collider2D>() : nullptr;
            if (!grasses[i].hasBeenCut && lawn && lawn->Contains(betweenWheels->Position())) SetCut(i, true);
        }
    }

  private:
    static constexpr auto kLawn = "GrassLayer";  // the name of the region where the mower can drive
    static constexpr float kSpeed = 0.6f;        // units a second

    static constexpr int kHighGrass = 0, kCutGrass = 1;  // children of a piece of lawn

    static bool IsOnLawn(Vector2 position) {
        auto touched = Physics2D::OverlapPointAll(position);
        return std::ranges::any_of(touched, [](auto* area) { return NameContains(area, kLawn); });
    }

    void SetCut(size_t index, bool on) {
        auto& patch = grasses[index];
        patch.hasBeenCut = on;
        if (on) After(regenTime, [=, this] { SetCut(index, false); });
        if (!patch.grass.IsAssigned()) return;
        auto* looks = patch.grass.Target()->transform;
        SetPictureShown(looks->Child(kHighGrass)->Get<SpriteRenderer>(), !on);
        SetPictureShown(looks->Child(kCutGrass)->Get<SpriteRenderer>(), on);
    }

    void HandleSwitcher() { Switch(!isOn); }
    void SwitchOff() {
        if (isOn) Switch(false);
    }

    void Switch(bool on) {
        isOn = on;
        ShowHandle(switchHandle, on);
        motor.PlayOrStop(on);
    }

    void HandleHandler() {
        isHandleOn = !isHandleOn;
        ShowHandle(handleHandle, isHandleOn);
    }

    static void ShowHandle(const Ref<KTClickableObject>& handle, bool on) {
        if (auto animator = GetFrom<Animator>(handle)) animator->Play(on ? "On" : "Off");
    }

    bool isOn = false, isHandleOn = false;
    OwnSound motor;
};
DESCRIBE(KTCGrandparentsLawnMower::GrassSubClass, grass, hasBeenCut);
DESCRIBE(KTCGrandparentsLawnMower, grasses, regenTime, lawnMowerSound, switchHandle, handleHandle, firstWheel,
         betweenWheels);

// High grass that can be cut down, and grows again.
class KTCGrandparentsGrassSprite : public KTBehaviour {
    COMPONENT(KTCGrandparentsGrassSprite, KTBehaviour)
    Delegate CanBeCut;  // has grown again; for partners
    Ref<SpriteRenderer> trimmed;
    Ref<Transform> growThis;
    float delayToGrow = 5;
    bool canBeCut = true;
    float stubble = 0.01f;  // part of its height with which it begins to grow

    void WhenLoaded() override {
        if (!growThis || growThis->LocalScale().y >= 1 || !canBeCut) return;
        canBeCut = false;  // the grass was saved half grown, and goes on growing
        StartGrowing();
    }

    bool CutGrass() {  // false while the grass is still low
        if (!canBeCut) return false;
        canBeCut = false;
        if (growThis) growThis->SetLocalScale({1, kFlat, 1});
        SetPictureShown(trimmed, true);
        After(delayToGrow, &Self::StartGrowing);
        return true;
    }

  private:
    static constexpr float kFlat = 0.01f, kGrowing = 5;
    void StartGrowing() {
        SetPictureShown(trimmed, false);
        if (!growThis) {
            After(kGrowing, &Self::HandleGrown);
            return;
        }
        growThis->SetLocalScale({1, std::max(growThis->LocalScale().y, stubble), 1});
        Tween::ScaleTo(growThis, {1, 1}, kGrowing).Ease(Ease::Linear).Then(this, &Self::HandleGrown);
    }

    void HandleGrown() {
        canBeCut = true;
        CanBeCut(this);
    }
};
DESCRIBE(KTCGrandparentsGrassSprite, trimmed, growThis, delayToGrow, canBeCut, stubble).NotSaved();
METHODS(KTCGrandparentsGrassSprite, CutGrass);
EVENTS(KTCGrandparentsGrassSprite, CanBeCut);

// The part of the high grass that content calls to cut it.
class KTCGrandparentsGrassSocket : public KTBehaviour {
    COMPONENT(KTCGrandparentsGrassSocket, KTBehaviour)
    RComponent grassSprite;

    void CutGrass() {
        if (auto grass = grassSprite.GetTarget<KTCGrandparentsGrassSprite>()) grass->CutGrass();
    }
};
DESCRIBE_WITH_UNUSED(KTCGrandparentsGrassSocket, grassSprite, UNUSED_FIELD(bool, canBeCut, true)).NotSaved();
METHODS(KTCGrandparentsGrassSocket, CutGrass);

}  // namespace
