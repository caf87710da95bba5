#include "core/game/debug_log.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"

// Things that answer a tap in one simple way.
namespace {

// A switch: each tap shows or hides other things.
class Switch : public KTInteractive {
    COMPONENT(Switch, KTInteractive)
    bool startEnabled = false;
    bool toFadeIn = false, toFadeOut = false;
    float fadeInTime = 0, fadeOutTime = 0;
    float maxAlpha = 1;
    Ref<AudioClip> turnOnSound, turnOffSound;

    void Start() override {
        for (auto* thing : Things()) thing->SetActive(startEnabled);
    }

    void OnPointerDown(Object*, Vector2) override {
        if (fading || Things().empty()) return;
        isOn = !isOn;
        PlaySoundHere(isOn ? turnOnSound : turnOffSound);
        bool fades = isOn ? toFadeIn : toFadeOut;
        for (auto* thing : Things()) {
            auto picture = thing->Get<SpriteRenderer>();
            if (isOn) thing->SetActive(true);
            if (fades && picture)
                fading = StartRoutine(Fade(picture, isOn));
            else if (!isOn)
                thing->SetActive(false);
            else if (picture)
                picture->SetAlpha(maxAlpha);
        }
    }

  protected:
    Switch() = default;
    virtual std::vector<GameObject*> Things() const = 0;

  private:
    Routine Fade(Ref<SpriteRenderer> picture, bool on) {
        float time = on ? fadeInTime : fadeOutTime;
        for (float past = 0; past < time; past += Time::Delta()) {
            picture->SetAlpha(maxAlpha * (on ? past / time : 1 - past / time));
            co_await NextFrame();
        }
        picture->SetAlpha(maxAlpha);
        if (!on) picture->gameObject->SetActive(false);
    }

    bool isOn = false;
    RoutineHandle fading;
};
DESCRIBE(Switch);

class KTCClickObjectEnabler : public Switch {
    COMPONENT(KTCClickObjectEnabler, Switch)
    std::vector<RGameObject> objectsToSet;

  private:
    std::vector<GameObject*> Things() const override {
        std::vector<GameObject*> things;
        for (auto& thing : objectsToSet)
            if (thing.IsAssigned()) things.push_back(thing.Target());
        return things;
    }
};
DESCRIBE(KTCClickObjectEnabler, startEnabled, objectsToSet, toFadeIn, toFadeOut, fadeInTime, fadeOutTime, maxAlpha,
         turnOnSound, turnOffSound);

class KTCClickObjectEnablerNonR : public Switch {
    COMPONENT(KTCClickObjectEnablerNonR, Switch)
    std::vector<Ref<GameObject>> objectsToSet;

  private:
    std::vector<GameObject*> Things() const override {
        std::vector<GameObject*> things;
        for (auto& thing : objectsToSet)
            if (thing) things.push_back(thing);
        return things;
    }
};
DESCRIBE(KTCClickObjectEnablerNonR, startEnabled, objectsToSet, toFadeIn, toFadeOut, fadeInTime, fadeOutTime, maxAlpha,
         turnOnSound, turnOffSound)
.NotSaved();

// Shows one of several things by chance, and chooses anew after each tap.
class KTEEnableRandomObject : public KTInteractive {
    COMPONENT(KTEEnableRandomObject, KTInteractive)
    RComponent enableChild;  // a transform; its children are the things

    void Start() override { ShowOne(); }
    void OnPointerDown(Object*, Vector2) override { ShowOne(); }

  private:
    void ShowOne() {
        auto things = enableChild.GetTarget<Transform>();
        if (!things) return;
        int chosen = Random::Below(things->ChildCount());
        for (int i = 0; i < things->ChildCount(); ++i)
            things->Child(i)->SetLocalPosition({0, i == chosen ? 0.f : 1000.f});  // far out of sight, but still active
    }
};
DESCRIBE(KTEEnableRandomObject, enableChild);

// A prop whose animator changes between the states "click" and "Default" with each tap.
class KTEClick : public KTInteractive {
    COMPONENT(KTEClick, KTInteractive)
    Ref<AudioClip> onSound;
    float onSoundVolume = 1;
    bool isLoop = false;
    Ref<AudioClip> offSound;
    float offSoundVolume = 1;

    void Start() override { sound = isLoop ? LoopSound(onSound, onSoundVolume) : KeepSound(onSound, onSoundVolume); }
    void OnPointerUp(Object*, Vector2) override {
        isOn = !isOn;
        Get<Animator>()->Play(isOn ? "click" : "Default");
        if (isOn) {
            sound.Play();
            return;
        }
        sound.Stop();
        PlaySoundHere(offSound, offSoundVolume);
    }

  private:
    bool isOn = false;
    OwnSound sound;
};
DESCRIBE_WITH_KEPT(KTEClick, KEPT(bool, singleState, true), onSound, onSoundVolume, isLoop, offSound, offSoundVolume,
                   KEPT(float, soundDistance));

// A thing with a physical body that gets a push when it is tapped.
class KTEForceClick : public KTInteractive {
    COMPONENT(KTEForceClick, KTInteractive)
    bool addTorque = false;
    float torque = 0;
    Vector2 force;

    void OnPointerDown(Object*, Vector2) override {
        auto body = Get<Rigidbody2D>();
        if (!body)
            KTCDebugLogDisplayer::OwnPrinterError("KTEForceClick: " + GetName() + " has no Rigidbody2D", this);
        else
            addTorque ? body->AddTorque(torque, ForceMode2D::Impulse) : body->AddForce(force, ForceMode2D::Impulse);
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
DESCRIBE(KTCClickCooldown, time)
.NotSaved();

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

  private:
    void Shake() {
        if (shakeType == ShakeType::rotation) Tween::ShakeRotation(this, shakeAmount, shakeTime);
        if (shakeType == ShakeType::position) Tween::ShakePosition(this, shakeAmount, shakeTime);
        if (shakeType == ShakeType::scale) Tween::ShakeScale(this, shakeAmount, shakeTime);
    }
};
DESCRIBE(KTCItweekShake, onClick, shakeType, shakeAmount, shakeTime, waitBetweenShakes)
.NotSaved();
ENUM(KTCItweekShake::ShakeType, rotation, position, scale)

}  // namespace
