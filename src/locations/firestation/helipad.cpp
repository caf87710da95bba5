#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// What stands around the helipad, on the roof.
namespace {

// An electric box that crackles and flickers between two pictures.
class KTCFireStationWindShock : public SwitchedProp {
    COMPONENT(KTCFireStationWindShock, SwitchedProp)
    Ref<Sprite> Sprite1, Sprite2;
    float FlickerTime = 0.1f;
    Ref<AudioClip> sound;
    bool staysInPlace = false;  // false: the flickering picture jumps to its usual places

    void Start() override {
        picture = Within<SpriteRenderer>();
        rest = picture->GetSprite();
        place = picture->transform->LocalPosition();
        whileOn.sound = LoopSound(sound);
        Super::Start();
    }

    void BeforeSave() override { ShowRest(); }  // Start expects the picture for off
    void Switch(bool on) override {
        Super::Switch(on);
        StopAllRoutines();
        ShowRest();
        if (on) StartRoutine(BeginFlicker());
    }

  private:
    void ShowRest() {
        picture->SetSprite(rest);
        picture->transform->SetLocalPosition(place);
    }

    Routine BeginFlicker() {
        for (bool second = false;; second = !second) {
            picture->SetSprite(second ? Sprite2 : Sprite1);
            if (!staysInPlace) picture->transform->SetLocalPosition({second ? 0.966f : 0.956f, 1.769f, -0.01f});
            co_await Seconds(FlickerTime);
        }
    }

    Ref<SpriteRenderer> picture;
    Ref<Sprite> rest;
    Vector3 place;  // at rest
};
DESCRIBE(KTCFireStationWindShock, Sprite1, Sprite2, FlickerTime, sound, staysInPlace).NotSaved();

// A wind wheel, which always turns.
class KTCFireStationWindGen : public KTBehaviour {
    COMPONENT(KTCFireStationWindGen, KTBehaviour)
    Ref<Transform> windgen;

    void Start() override {
        if (windgen) Tween::RotateBy(windgen, -1, 1.3f).Local().Ease(Ease::Linear).Loop();
    }
};
DESCRIBE_WITH_UNUSED(KTCFireStationWindGen, UNUSED_FIELD(float, rotatingwind), windgen);

// A cloud. It drifts to the left, and comes back from the right.
class KTCFireStationCloudMovement : public KTBehaviour {
    COMPONENT(KTCFireStationCloudMovement, KTBehaviour)
    float startingX = 29.1f;

    void Start() override { speed = Random::Range(0.03f, 0.3f); }
    void Update() override {
        if (!IsRoomShown()) return;
        SetLocalPositionX(LocalPosition().x - speed * Time::Delta());
        if (LocalPosition().x >= -2.3f) return;
        SetLocalPositionX(startingX);
        Start();
    }

  private:
    float speed = 0;  // units a second
};
DESCRIBE(KTCFireStationCloudMovement, startingX).NotSaved();

}  // namespace
