#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/settle.h"
#include "core/game/singletons.h"
#include "core/objects/camera_manager.h"

// The bus stop. A tap on the traffic light calls the bus. There are also toys for children who wait.
namespace {

// The bus. It waits out of sight. People who sit in it ride along.
class KTCPreschoolBusController : public MonoSingleton<KTCPreschoolBusController> {
    COMPONENT(KTCPreschoolBusController, MonoSingleton<KTCPreschoolBusController>)
    Ref<AudioClip> idle, arrive, leave;
    Ref<KTEClickObjectAnimation> doorAnim;  // shut in its first picture
    float roadX = 11.5f, exitX = 27.4f;     // of the stop, and of the road's end out of sight, from where the bus waits
    bool waitsAtZero = false;               // at local x = 0; false: where content has it

    void Awake() override {
        if (!waitsAtZero) parkedX = LocalPosition().x;
    }

    void Start() override {
        engine = LoopSound(idle);
        if (IsHere()) engine.Play();
        DestroyIfSecond();
    }

    void BeforeSave() override {
        if (IsMoving()) {
            StopAllRoutines();
            EndDrive();
            PutAtStartOrEnd(doorAnim, IsHere());
        }
        if (waitsAtZero || !IsHere()) return;
        PutAtStart(doorAnim);
        Settle(this, OnlyX(parkedX));  // the next start takes it to wait where it stands
    }

    bool IsHere() const { return LocalPosition().x > parkedX + roadX / 2; }
    bool IsMoving() const { return drive != Drive::None; }
    void StartDrive() {
        drive = IsHere() ? Drive::Away : Drive::ToStop;
        StartRoutine(drive == Drive::Away ? Go() : Come());
    }

  private:
    Routine Come() {
        co_await DoorToRest();
        engine.Play();
        PlaySound(arrive);
        co_await Seconds(0.5f);
        co_await Over(1, [this](float part) { SetLocalPositionX(parkedX + Lerp(0, roadX, part)); });
        co_await Seconds(0.2f);
        co_await MoveDoor(Door::Open);
        EndDrive();
    }

    Routine Go() {
        co_await DoorToRest();
        PlaySound(leave);
        co_await MoveDoor(Door::Shut);
        co_await Seconds(0.2f);
        co_await Over(1, [this](float part) { SetLocalPositionX(parkedX + Lerp(roadX, exitX, part)); });
        EndDrive();
    }

    void EndDrive() {
        SetLocalPositionX(parkedX + (drive == Drive::ToStop ? roadX : 0));
        if (drive == Drive::Away) engine.Stop();
        drive = Drive::None;
    }

    enum class Door { Open, Shut };
    Routine MoveDoor(Door target) {
        co_await DoorToRest();
        if (doorAnim && doorAnim->IsAtStart() != (target == Door::Shut)) doorAnim->PlayAnimation();
        co_await DoorToRest();
    }

    Routine DoorToRest() {
        while (doorAnim && doorAnim->isPlaying) co_await NextFrame();
    }

    enum class Drive { None, ToStop, Away } drive{};
    float parkedX = 0;
    OwnSound engine;
};
DESCRIBE(KTCPreschoolBusController, idle, arrive, leave, doorAnim, roadX, exitX, waitsAtZero).NotSaved();

// A traffic light, whose first child is the red lamp and the second the green one. Red: the bus is on its way.
class KTCPreschoolBusLights : public KTInteractive {
    COMPONENT(KTCPreschoolBusLights, KTInteractive)
    List<Ref<Sprite>> lightStates;  // the red lamp dark and lit, the green one dark and lit

    void WhenLoaded() override { ShowLamps(); }
    void OnPointerDown(Vector2) override {
        if (Bus() && !Bus()->IsMoving()) StartRoutine(CallBus());
    }

  private:
    static const Ref<KTCPreschoolBusController>& Bus() { return KTCPreschoolBusController::Instance(); }
    Routine CallBus() {
        Bus()->StartDrive();
        ShowLamps();
        while (Bus()->IsMoving()) co_await NextFrame();
        ShowLamps();
    }

    enum LampState { RedDark, RedLit, GreenDark, GreenLit };

    void ShowLamps() {
        bool drives = Bus() && Bus()->IsMoving();
        bool waits = Bus() && !drives && Bus()->IsHere();
        ShowLamp(0, drives ? RedLit : RedDark);
        ShowLamp(1, waits ? GreenLit : GreenDark);
    }

    void ShowLamp(int child, size_t state) {
        if (state < lightStates.size()) transform->Child(child)->Get<SpriteRenderer>()->SetSprite(lightStates[state]);
    }
};
DESCRIBE(KTCPreschoolBusLights, lightStates).NotSaved();

// A window of the bus. A tap slides it down into the side of the bus, or up again.
class KTCPreschoolBusWindow : public KTInteractive {
    COMPONENT(KTCPreschoolBusWindow, KTInteractive)
    bool shutAtZero = false;  // shut at local y = 0, and saved open or shut; false: shut where content has it

    void Awake() override {
        if (!shutAtZero) shutY = LocalPosition().y;
    }

    void BeforeSave() override {
        if (!shutAtZero) Settle(this, OnlyY(shutY));
    }

    void OnPointerDown(Vector2) override {
        if (sliding) return;
        sliding = Tween::MoveTo(this, OnlyY(IsOpen() ? shutY : shutY - 1), 0.8f).Ease(Ease::Linear).Local();
    }

  private:
    bool IsOpen() const { return LocalPosition().y < shutY - 0.5f; }
    float shutY = 0;
    Tween sliding;
};
DESCRIBE(KTCPreschoolBusWindow, shutAtZero).NotSaved();

// A toy car on a track. It follows the finger, faces the way it drives, and hums if somebody sits in it.
class KTCPreschoolPinkCar : public KTInteractive {
    COMPONENT(KTCPreschoolPinkCar, KTInteractive)
    Ref<Transform> leftP, rightP;  // the ends of its track
    Ref<AudioClip> sound;
    float scaleToLeft = 0;  // x scale of the car that drives to the left; 0: as content has it

    void Start() override {
        engine = LoopSound(sound);
        leftwardScaleX = scaleToLeft != 0 ? scaleToLeft : Scale().x;
    }

    void BeforeSave() override {
        if (scaleToLeft == 0) SetScale({leftwardScaleX, Scale().y});  // the next start finds it like this
    }

    void OnPointerDown(Vector2) override {
        if (Within<KTSocket>()->Count() > 0) engine.Play();
    }

    void OnPointerUp(Vector2) override { engine.Stop(); }
    void OnPointerHold(Vector2 finger) override {
        float from = WorldPosition().x;
        float to = finger.x;
        if (rightP) to = std::min(to, rightP->Position().x);
        if (leftP) to = std::max(to, leftP->Position().x);
        if (std::abs(to - from) > 0.05f) SetScale({to > from ? -leftwardScaleX : leftwardScaleX, Scale().y});
        SetWorldPositionX(Lerp(from, to, 0.2f));
        if (IsRoomShown())
            KeepInView(std::abs(WorldPosition().x - from));  // another finger may have opened another room
    }

  private:
    void KeepInView(float step) {
        auto* cameras = KTCameraManager::Instance().get();
        auto view = cameras->GameCamera()->View();
        float margin = 2 * Get<Collider2D>()->GetBounds().Size().x;
        float beyondLeft = WorldPosition().x - margin - view.x, beyondRight = WorldPosition().x + margin - view.XMax();
        if (beyondLeft < 0)  // the farther, the faster
            cameras->Slide({beyondLeft - 2 * step, 0});
        else if (beyondRight > 0)
            cameras->Slide({beyondRight, 0});
    }

    float leftwardScaleX = 1;
    OwnSound engine;
};
DESCRIBE(KTCPreschoolPinkCar, leftP, rightP, sound, scaleToLeft).ContentOnly({"scaleToLeft"});

// The cradle of a telephone. When the handset is lifted, a voice speaks.
class KTCPreschoolPickUpPhone : public KTResponse {
    COMPONENT(KTCPreschoolPickUpPhone, KTResponse)
    Ref<AudioClip> soundOnPickUp;

    void Start() override { voice = KeepSound(soundOnPickUp); }
    void OnReceivedObject(KTDraggableObject* handset) override {
        voice.Stop();
        handset->SetLocalPosition({0, 0.16f});
    }

    void OnRemovedObject(KTDraggableObject*) override { voice.Play(); }

  private:
    OwnSound voice;
};
DESCRIBE(KTCPreschoolPickUpPhone, soundOnPickUp).NotSaved();

}  // namespace
