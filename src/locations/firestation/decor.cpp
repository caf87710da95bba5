/*
 * Runs the small moving things of the fire station: room lights, a flickering box, two spinning
 * parts and drifting clouds. The box and the fan build on SwitchedProp: their Start fills whileOn
 * before it calls Super::Start, and their Switch passes the state to the base before it changes
 * the picture or the spin. The lights keep their own flag instead, and the clouds move frame by
 * frame in Update.
 */
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

namespace {

// The light of a room, with all its switches.
class KTCFireStationLights : public KTBehaviour {
    COMPONENT(KTCFireStationLights, KTBehaviour)
    std::vector<Ref<GameObject>> lights;
    std::vector<Ref<KTClickableObject>> switches;  // all buttons below this object
    Ref<AudioClip> sound;
    Ref<SpriteRenderer> onSprite, offSprite;  // of the switch
    bool isOn = false;

    void Start() override {
        if (onSprite) isOn = onSprite->Enabled();  // as in the saved room
        switches.clear();
        for (auto* button : gameObject->AllBelow<KTClickableObject>()) {
            switches.push_back(button);
            // All buttons share one handler and one isOn, so a second button turns back what the
            // first one did.
            Listen(button->OnPointerDown, &Self::HandleSwitch);
        }
        Show();
    }

  private:
    void HandleSwitch() {
        isOn = !isOn;
        PlaySound(sound);
        Show();
    }

    void Show() {
        if (onSprite) onSprite->SetEnabled(isOn);
        if (offSprite) offSprite->SetEnabled(!isOn);
        for (auto& light : lights)
            if (light) light->SetActive(isOn);
    }
};
DESCRIBE(KTCFireStationLights, lights, switches, sound, onSprite, offSprite, isOn)
.NotSaved();

// An electric box that crackles and flickers between two pictures.
class KTCFireStationWindShock : public SwitchedProp {
    COMPONENT(KTCFireStationWindShock, SwitchedProp)
    Ref<Sprite> Sprite1, Sprite2;
    float FlickerTime = 0.1f;
    Ref<AudioClip> sound;

    void Start() override {
        picture = Below<SpriteRenderer>();
        // This must be known before the first Switch, which puts this picture back.
        rest = picture->GetSprite();
        whileOn.sound = LoopSound(sound);
        Super::Start();
    }

    void BeforeSave() override { picture->SetSprite(rest); }  // Start expects the picture for off
    void Switch(bool on) override {
        Super::Switch(on);
        // Without this, the endless flicker would soon replace the resting picture, and a second
        // Switch(true) would run another loop beside the first.
        StopAllRoutines();
        picture->SetSprite(rest);
        if (on) StartRoutine(BeginFlicker());
    }

  private:
    Routine BeginFlicker() {
        // Sprite1 comes first. At 0.1 seconds for each picture the pair repeats every 0.2 seconds,
        // until Switch stops the routine.
        for (bool second = false;; second = !second) {
            picture->SetSprite(second ? Sprite2 : Sprite1);
            co_await Seconds(FlickerTime);
        }
    }

    Ref<SpriteRenderer> picture;
    Ref<Sprite> rest;
};
DESCRIBE(KTCFireStationWindShock, Sprite1, Sprite2, FlickerTime, sound)
.NotSaved();

void Spin(const Ref<Transform>& what, float seconds) {
    // Linear easing keeps the pace even where one turn of the loop joins the next.
    Tween::RotateBy(what, -1, seconds).Local().Ease(Ease::Linear).Loop();
}

class KTCFireStationWindGen : public KTBehaviour {
    COMPONENT(KTCFireStationWindGen, KTBehaviour)
    Ref<Transform> windgen;

    void Start() override { Spin(windgen, 1.3f); }
};
DESCRIBE_WITH_KEPT(KTCFireStationWindGen, KEPT(float, rotatingwind), windgen);

class KTCFireStationFan : public SwitchedProp {
    COMPONENT(KTCFireStationFan, SwitchedProp)
    float rotatingfan = 0.6f;  // seconds for a turn
    Ref<Transform> Fan;
    Effect particleInstantiate;
    Ref<AudioClip> sound;

    void Start() override {
        whileOn = {.sound = LoopSound(sound), .effect = particleInstantiate};
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        // The spin loops without end, so switching off has to stop it.
        on ? Spin(Fan, rotatingfan) : Tween::Stop(Fan);
    }
};
DESCRIBE(KTCFireStationFan, rotatingfan, Fan, isOn, particleInstantiate, sound)
.NotSaved();

// A cloud. It drifts to the left, and comes back from the right.
class KTCFireStationCloudMovement : public KTBehaviour {
    COMPONENT(KTCFireStationCloudMovement, KTBehaviour)
    float startingX = 29.1f;

    // From 29.1 to -2.3 are 31.4 units, so a pass takes about 105 seconds at speed 0.3 and about
    // 1047 seconds at 0.03.
    void Start() override { speed = Random::Range(0.03f, 0.3f); }
    void Update() override {
        if (!IsRoomShown()) return;
        SetLocalPositionX(LocalPosition().x - speed * Time::Delta());
        if (LocalPosition().x >= -2.3f) return;
        SetLocalPositionX(startingX);
        // Start does nothing but draw a speed, so it can run again to give the next pass a new
        // one.
        Start();
    }

  private:
    float speed = 0;  // units a second
};
DESCRIBE(KTCFireStationCloudMovement, startingX)
.NotSaved();

}  // namespace
