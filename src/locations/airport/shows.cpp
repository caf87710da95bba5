#include "behaviours/animation/animation_switch.h"
#include "behaviours/animation/blink.h"
#include "behaviours/animation/frame_animation.h"
#include "behaviours/animation/sprite_animation.h"
#include "core/game/camera_manager.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "locations/airport/sounds.h"

// Things to look at, and to switch on and off, while people wait.
namespace {

class KTCAirportTV : public KTInteractive {
    COMPONENT(KTCAirportTV, KTInteractive)
    Ref<KTESpriteAnimation> anim;  // the programme
    Ref<Transform> greenButton;
    bool isOn = false;

    void Start() override { Turn(isOn); }
    void OnPointerDown(Object*, Vector2) override { Turn(!isOn); }
    void TurnOn() { Turn(true); }
    void TurnOff() { Turn(false); }

  private:
    void Turn(bool on) {
        isOn = on;
        on ? anim->PlayAnimation() : anim->StopAnimation();
        Get<SpriteRenderer>()->SetEnabled(on);
        if (greenButton) greenButton->gameObject->SetActive(on);
    }
};
DESCRIBE(KTCAirportTV, anim, greenButton, isOn)
.NotSaved();

// A sliding door that hides a television. A tap opens it and lets the television down. A tap on the television shuts
// the door again.
class KTCAirportTVDoor : public KTInteractive {
    COMPONENT(KTCAirportTVDoor, KTInteractive)
    float doorRightPos = 0, doorLeftPos = 0.635f;  // closed, open; all places are in the parent's space
    float tvTopPos = 0.535f, tvBotPos = -0.338f;   // hidden, seen
    Ref<Transform> TV;
    Ref<KTCAirportTV> anim;
    bool isOn = false;

    void Start() override {
        Listen(TV->gameObject->Get<KTClickableObject>()->OnPointerDown, &Self::CloseDoor);
        SlideDoor(isOn);
        LowerTV(isOn);
    }

    void OnPointerDown(Object*, Vector2) override {
        if (!isOn) Run(true);
    }

  private:
    void CloseDoor() {
        if (isOn) Run(false);
    }

    void Run(bool open) {
        isOn = open;
        StopAllRoutines();
        StartRoutine(Move(open));
    }

    Routine Move(bool open) {
        if (!open) anim->TurnOff();
        for (bool isDoor : {open, !open})
            co_await Over(0.5f, [=, this](float part) {
                float opened = open ? part : 1 - part;
                isDoor ? SlideDoor(opened) : LowerTV(opened);
            });
        if (open) anim->TurnOn();
    }

    void SlideDoor(float opened) {
        SetLocalPositionX(Lerp(doorRightPos, doorLeftPos, opened));
        SetScale({Lerp(1.f, 0.5f, opened), Scale().y});
    }

    void LowerTV(float lowered) {
        Vector3 place = TV->LocalPosition();
        TV->SetLocalPosition({place.x, Lerp(tvTopPos, tvBotPos, lowered), place.z});
        lowered > 0 ? hidden.Open() : hidden.Close(anim.get());
    }

    TouchLock hidden;  // closed while the television is up
};
DESCRIBE(KTCAirportTVDoor, doorRightPos, doorLeftPos, tvTopPos, tvBotPos, TV, anim, isOn)
.NotSaved();

// The sign of a shop. After a tap the bag on this sign swings.
class KTCAirportSouvenirShopIcon : public KTInteractive {
    COMPONENT(KTCAirportSouvenirShopIcon, KTInteractive)
    float time = 0.3f;            // seconds for a quarter of a swing
    float rotate = 0;             // degrees
    Vector2 moveLeft, moveRight;  // the ends of the swing, seen from the bag's rest
    Ref<GameObject> bag;

    void OnPointerDown(Object*, Vector2) override {
        if (!swinging) swinging = StartRoutine(Move());
    }

  private:
    Routine Move() {
        const Vector2 rest = bag->transform->LocalPosition();
        for (int swing = 0; swing < 4; ++swing) {
            bool isLeft = swing % 2 == 0;
            Tween::RotateTo(bag, isLeft ? rotate : -rotate, time);
            co_await Tween::MoveTo(bag, rest + (isLeft ? moveLeft : moveRight), time).Local();
            Tween::RotateTo(bag, 0.f, time);
            co_await Tween::MoveTo(bag, rest, time).Local();
        }
    }

    RoutineHandle swinging;
};
DESCRIBE(KTCAirportSouvenirShopIcon, time, rotate, moveLeft, moveRight, bag)
.NotSaved();

// The switch of a mirror ball. A tap lets the ball down, with music and lights. The next tap pulls it up again.
class KTCAiportDiscoBall : public KTInteractive {
    COMPONENT(KTCAiportDiscoBall, KTInteractive)
    RComponent lightsAnimation, bigLightsAnimation;
    RGameObject turnedOnButton, door;
    RComponent discoBallSound;     // on the ball itself
    float topPos = 0, botPos = 0;  // heights of the ball, in its parent's space
    bool isOn = false;

    void WhenLoaded() override { Run(0); }
    void OnPointerDown(Object*, Vector2) override {
        isOn = !isOn;
        Run(1);
    }

  private:
    void Run(float seconds) {
        StopAllRoutines();
        StartRoutine(DiscoBall(seconds));
    }

    Routine DiscoBall(float seconds) {
        auto music = discoBallSound.GetTarget<KTCAirportSoundsManager>();
        auto big = bigLightsAnimation.GetTarget<KTEObjectAnimation>(),
             small = lightsAnimation.GetTarget<KTEObjectAnimation>();
        if (!music || !big || !small) co_return;
        if (!isOn) {
            music->Stop();
            for (auto& lights : {small, big}) {
                lights->StopAnimation();
                lights->SetActive(false);
            }
        } else {
            door.Target()->SetActive(true);
        }
        turnedOnButton.Target()->SetActive(isOn);
        co_await Tween::MoveTo(music, OnlyY(isOn ? botPos : topPos), seconds).Local().Ease(Ease::Linear);
        if (!isOn) {
            door.Target()->SetActive(false);
            co_return;
        }
        music->Play();
        for (auto& lights : {small, big}) {
            lights->SetActive(true);
            lights->PlayAnimation();
        }
        for (bool lit = false;; lit = !lit) {
            turnedOnButton.Target()->Get<SpriteRenderer>()->SetEnabled(lit);
            co_await Seconds(0.2f);
        }
    }
};
DESCRIBE(KTCAiportDiscoBall, lightsAnimation, bigLightsAnimation, turnedOnButton, door, discoBallSound, topPos, botPos,
         isOn);

// Shows and hides the lights of a room.
class KTCAiportLightSwitch : public KTInteractive {
    COMPONENT(KTCAiportLightSwitch, KTInteractive)
    Ref<Transform> lightSprites;

    void OnPointerDown(Object*, Vector2) override { Switch(); }
    void Switch() { lightSprites->gameObject->SetActive(!lightSprites->gameObject->ActiveSelf()); }
};
DESCRIBE(KTCAiportLightSwitch, lightSprites)
.NotSaved();

// One more switch for the lights of a KTCAiportLightSwitch.
class KTCAirportIndividualSwitch : public KTInteractive {
    COMPONENT(KTCAirportIndividualSwitch, KTInteractive)
    Ref<KTCAiportLightSwitch> mainSwitch;
    void OnPointerDown(Object*, Vector2) override { mainSwitch->Switch(); }
};
DESCRIBE(KTCAirportIndividualSwitch, mainSwitch)
.NotSaved();

// A fire button. After a tap it stays pressed and a warning light pulses, until the next tap.
class KTCAirportFireButton : public KTInteractive {
    COMPONENT(KTCAirportFireButton, KTInteractive)
    Ref<GameObject> button, flashingLight;

    void Start() override { flashingLight->SetActive(false); }
    void OnPointerDown(Object*, Vector2) override {
        bool isOn = !flashingLight->ActiveSelf();
        flashingLight->SetActive(isOn);
        Tween::MoveBy(button, {0, isOn ? -kDepth : kDepth}, 0).Local();
        SetBlinking(flashingLight, isOn, 1.5f);
    }

  private:
    static constexpr float kDepth = 0.07f;
};
DESCRIBE(KTCAirportFireButton, button, flashingLight)
.NotSaved();

// Every tap plays the next state of an animation, with its sound. While its room is hidden, it plays the first state.
class KTCAiportSequenceAnimations : public KTInteractive {
    COMPONENT(KTCAiportSequenceAnimations, KTInteractive)
    Ref<KTCMallAnim> anim;
    std::vector<std::string> states;
    std::vector<Ref<AudioClip>> stateSounds;
    int currentState = 0;

    void RoomShown(bool shown) override {
        if (anim->loop && !states.empty()) anim->Play(states[size_t(shown ? currentState : 0)]);
    }

    void OnPointerDown(Object*, Vector2) override {
        if (states.empty()) return;
        currentState = (currentState + 1) % int(states.size());
        if (currentState < int(stateSounds.size())) PlaySound(stateSounds[size_t(currentState)]);
        anim->Play(states[size_t(currentState)]);
    }
};
DESCRIBE(KTCAiportSequenceAnimations, anim, states, stateSounds, currentState)
.NotSaved();

// An animation that stands still while the player is in none of its rooms.
class KTCAirportAnimationCulling : public KTBehaviour {
    COMPONENT(KTCAirportAnimationCulling, KTBehaviour)
    std::vector<RoomInformations> allowedRooms;
    Ref<Animator> animator;

    void Start() override {
        auto camera = KTCameraManager::Instance();
        Listen(camera->onRoomChanged, &Self::HandleRoomChanged);
        if (camera->CurrentRoom()) HandleRoomChanged(camera->CurrentRoom());
    }

  private:
    void HandleRoomChanged(RoomInformations* room) {
        bool isAllowed = std::any_of(allowedRooms.begin(), allowedRooms.end(),
                                     [&](auto& allowed) { return allowed.RoomName == room->RoomName; });
        animator->SetSpeed(isAllowed ? 1 : 0);
    }
};
DESCRIBE(KTCAirportAnimationCulling, allowedRooms, animator)
.NotSaved();

}  // namespace
