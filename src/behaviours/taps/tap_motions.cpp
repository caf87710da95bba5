#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

namespace {

// A prop whose animator changes between the states "click" and "Default" with each tap.
class KTEClick : public KTInteractive {
    COMPONENT(KTEClick, KTInteractive)
    Ref<AudioClip> onSound;
    float onSoundVolume = 1;
    bool isLoop = false;
    Ref<AudioClip> offSound;
    float offSoundVolume = 1;
    bool isOn = false;

    void Start() override {
        sound = isLoop ? LoopSound(onSound, onSoundVolume) : KeepSound(onSound, onSoundVolume);
        ShowState();  // without offSound: nobody has tapped it
    }

    void OnPointerUp(Vector2) override {
        isOn = !isOn;
        ShowState();
        if (isOn)
            PlayOnSound();
        else
            PlayOffSound();
    }

    void PlayOnSound() { sound.Play(); }
    void PlayOffSound() {
        sound.Stop();
        PlaySoundHere(offSound, offSoundVolume);
    }

  private:
    void ShowState() {
        if (auto animator = Get<Animator>()) animator->Play(isOn ? "click" : "Default");
    }

    OwnSound sound;
};
DESCRIBE_WITH_UNUSED(KTEClick, UNUSED_FIELD(bool, singleState, true), onSound, onSoundVolume, isLoop, offSound,
                     offSoundVolume, UNUSED_FIELD(float, soundDistance), isOn)
    .ContentOnly({"isOn"});
METHODS(KTEClick, PlayOnSound, PlayOffSound);

// A thing with a physical body that gets a push when it is tapped.
class KTEForceClick : public KTInteractive {
    COMPONENT(KTEForceClick, KTInteractive)
    bool addTorque = false;
    float torque = 0;
    Vector2 force;

    void OnPointerDown(Vector2) override {
        auto body = Get<Rigidbody2D>();
        if (!body)
            LogError("KTEForceClick: " + GetName() + " has no Rigidbody2D", this);
        else if (addTorque)
            body->AddTorque(torque, ForceMode2D::Impulse);
        else
            body->AddForce(force, ForceMode2D::Impulse);
    }
};
DESCRIBE(KTEForceClick, addTorque, torque, force);

// A thing that hangs on a joint. It is saved with its first rotation, because after loading it swings around the
// rotation in which the joint finds it.
class KTCVimble1ResetTransform : public KTBehaviour {
    COMPONENT(KTCVimble1ResetTransform, KTBehaviour)
    Vector3 rotation;

    void Start() override { rotation = transform->LocalEuler(); }
    void BeforeSave() override { transform->SetLocalEuler(rotation); }
};
DESCRIBE(KTCVimble1ResetTransform, rotation);

// A thing that can't be tapped again for a moment after each tap.
class KTCClickCooldown : public KTBehaviour {
    COMPONENT(KTCClickCooldown, KTBehaviour)
    float time = 0.5f;

    void Start() override {
        if (time <= 0) time = 0.5f;
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleClick);
        Cooldown();  // the room may have been saved during a cooldown
    }

  private:
    void HandleClick() {
        Get<KTClickableObject>()->EventCollider()->SetEnabled(false);
        After(time, &Self::Cooldown);
    }

    void Cooldown() { Get<KTClickableObject>()->EventCollider()->SetEnabled(true); }
};
DESCRIBE(KTCClickCooldown, time).NotSaved();
METHODS(KTCClickCooldown, Cooldown);

// Shakes when it is touched, or again and again.
class KTCItweekShake : public KTBehaviour {
    COMPONENT(KTCItweekShake, KTBehaviour)
    enum class ShakeType { rotation, position, scale };
    bool onClick = false;
    ShakeType shakeType{};
    Vector3 shakeAmount;
    float shakeTime = 0, waitBetweenShakes = 0;  // seconds

    void Start() override {
        auto clickable = onClick ? Get<KTClickableObject>() : nullptr;
        if (clickable) Listen(clickable->OnPointerDown, &Self::Shake);
        if (!onClick) Every(0, waitBetweenShakes, &Self::Shake);
    }

    void ShakeRotation() { Tween::ShakeRotation(this, shakeAmount, shakeTime); }
    void ShakePosition() { Tween::ShakePosition(this, shakeAmount, shakeTime); }
    void ShakeScale() { Tween::ShakeScale(this, shakeAmount, shakeTime); }

  private:
    void Shake() {
        if (shakeType == ShakeType::rotation) ShakeRotation();
        if (shakeType == ShakeType::position) ShakePosition();
        if (shakeType == ShakeType::scale) ShakeScale();
    }
};
DESCRIBE(KTCItweekShake, onClick, shakeType, shakeAmount, shakeTime, waitBetweenShakes).NotSaved();
METHODS(KTCItweekShake, ShakeRotation, ShakePosition, ShakeScale);

WITHOUT_EFFECT(KTCTestEvent, KTCDvDPlayer);

}  // namespace
