#include "behaviours/food/water_filler.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/draw/line.h"
#include "locations/amusement/particles.h"
#include "locations/amusement/trigger.h"

// Things that change their colour.
namespace {

// Returns the pictures below the first part with this name.
List<SpriteRenderer*> PicturesOf(const GameObject* thing, const std::string& part) {
    for (auto* below : thing->AllWithin<Transform>())
        if (below->gameObject->name == part) return below->gameObject->AllWithin<SpriteRenderer>();
    return {};
}

// The base of things that fade to another colour.
class KTCVimble1Color : public KTBehaviour {
    COMPONENT(KTCVimble1Color, KTBehaviour)

  protected:
    KTCVimble1Color() = default;
    static Routine ColorTo(Ref<SpriteRenderer> picture, Color from, Color to, float seconds, float delay = 0) {
        co_await Seconds(delay);
        co_await Over(seconds, [=](float part) {
            if (picture) picture->SetColor(Lerp(from, to, part));
        });
    }

    static Routine FadeTo(Ref<SpriteRenderer> picture, float alpha, float seconds, float delay) {
        Color color = picture->GetColor();
        return ColorTo(picture, color, color.WithAlpha(alpha), seconds, delay);
    }
};
DESCRIBE(KTCVimble1Color).NotSaved();

// ---- a rainbow

struct Rainbow {
    RECORD(Rainbow)
    Ref<SpriteRenderer> spriteRenderer;
    float fadeInDelay = 0, fadeInDuration = 1;  // seconds; both delays begin when it is switched on
    float fadeOutDelay = 0, fadeOutDuration = 1;
    float afterFadeOutDuration = 0;  // seconds until it is switched off
    List<Ref<TrailRenderer>> onFinishResetTrails;
};

// An effect that follows the finger on a part of the rainbow.
struct EffectTriggerer {
    RECORD(EffectTriggerer)
    std::string name;  // a note for the authors of content
    Ref<KTClickableObject> clickable;
    Ref<ParticleSystem> particleSystemPrefab;
    Ref<Transform> particleSystemParent;
    Ref<Transform> colorEnd;           // an effect begins only to the left of it; null: everywhere
    Ref<ParticleSystem> fingerEffect;  // null: none

    void Follow(Vector2 finger) {
        bool isThere = !colorEnd || finger.x < colorEnd->Position().x;
        if (!fingerEffect && isThere && particleSystemPrefab) {
            fingerEffect = Instantiate(particleSystemPrefab.get(), particleSystemParent);
            fingerEffect->gameObject->hideFlags |= GameObject::DontSave;
        }
        if (fingerEffect) fingerEffect->transform->SetPosition({finger, 0});
    }

    void Release() {
        if (!fingerEffect) return;
        fingerEffect->Stop();
        if (auto end = fingerEffect->Get<KTCVimble1DestroyDeadPS>()) end->StartCheck();
        fingerEffect = nullptr;
    }
};

// A rainbow. It fades in, a finger can draw on it, and it fades out.
class KTCVimble1RainbowColor : public KTCVimble1Color {
    COMPONENT(KTCVimble1RainbowColor, KTCVimble1Color)
    Rainbow rainbow;
    List<EffectTriggerer> effectTriggerers;

    void WhenLoaded() override {
        for (auto& effect : effectTriggerers) {
            if (!effect.clickable) continue;
            Listen(effect.clickable->OnPointerHold, &Self::HandleHold);
            Listen(effect.clickable->OnPointerUp, &Self::ReleaseAll);
        }
    }

    void OnEnable() override {
        if (!rainbow.spriteRenderer) return;
        StartRoutine(FadeInRainbow());
        StartRoutine(FadeOutRainbow());
    }

    void OnDisable() override {
        StopAllRoutines();
        ReleaseAll();
        ClearTrails();
    }

  private:
    void HandleHold(Object* sender, Vector2 finger) {
        for (auto& effect : effectTriggerers)
            if (effect.clickable == sender && ActiveAndEnabled()) effect.Follow(finger);
    }

    void ReleaseAll() {
        for (auto& effect : effectTriggerers) effect.Release();
    }

    void ClearTrails() {
        for (auto& trail : rainbow.onFinishResetTrails)
            if (trail) trail->Clear();
    }

    Routine FadeInRainbow() {
        rainbow.spriteRenderer->SetAlpha(0);
        co_await FadeTo(rainbow.spriteRenderer, 1, rainbow.fadeInDuration, rainbow.fadeInDelay);
        ClearTrails();
    }

    Routine FadeOutRainbow() {
        co_await Seconds(rainbow.fadeOutDelay);
        co_await FadeTo(rainbow.spriteRenderer, 0, rainbow.fadeOutDuration, 0);
        co_await Seconds(rainbow.afterFadeOutDuration);
        SetActive(false);
    }
};
DESCRIBE(Rainbow, spriteRenderer, fadeInDelay, fadeInDuration, onFinishResetTrails, fadeOutDelay, fadeOutDuration,
         afterFadeOutDuration);
DESCRIBE(EffectTriggerer, name, clickable, particleSystemPrefab, particleSystemParent, colorEnd);
DESCRIBE(KTCVimble1RainbowColor, rainbow, effectTriggerers).NotSaved();

// ---- fades and flashes

// A picture that fades in and out in turn, each time the trigger's object appears or disappears.
class KTCVimble1FadeInFadeOut : public KTCVimble1Color {
    COMPONENT(KTCVimble1FadeInFadeOut, KTCVimble1Color)
    enum class State : int32_t { FadeIn = -1, FadeOut = 1 };
    Ref<SpriteRenderer> target;
    float duration = 0, delay = 0;
    State lastState = State::FadeOut;
    bool fadeInFadeOutOnEnable = false;
    bool setActiveFalseOnFinish = false;  // hides this object after each fade
    Ref<KTCVimble1Trigger> trigger;

    void WhenLoaded() override {
        if (!trigger) return;
        Listen(trigger->onEnable, &Self::FadeInFadeOut);
        Listen(trigger->onDisable, &Self::FadeInFadeOut);
    }

    void OnEnable() override {
        if (fadeInFadeOutOnEnable) FadeInFadeOut();
    }

    void OnDisable() override { StopAllRoutines(); }

    void FadeInFadeOut() { StartFade(lastState == State::FadeOut ? State::FadeIn : State::FadeOut); }
    void FadeIn() { StartFade(State::FadeIn); }
    void FadeOut() { StartFade(State::FadeOut); }

  private:
    void StartFade(State state) {
        StopAllRoutines();
        lastState = state;
        if (target) StartRoutine(Fade(state == State::FadeIn));
    }

    Routine Fade(bool in) {
        if (in) SetPictureShown(target, true);
        co_await FadeTo(target, in ? 1.f : 0.f, duration, delay);
        if (!in && target) target->gameObject->SetActive(false);
        if (setActiveFalseOnFinish) SetActive(false);
    }
};
ENUM(KTCVimble1FadeInFadeOut::State, FadeIn, FadeOut)
DESCRIBE(KTCVimble1FadeInFadeOut, target, duration, delay, lastState, fadeInFadeOutOnEnable, setActiveFalseOnFinish,
         trigger)
    .NotSaved();
METHODS(KTCVimble1FadeInFadeOut, FadeInFadeOut, FadeIn, FadeOut);

// A picture that lights up for a moment when a button is pressed, or when a thing is put into a socket.
class KTCVimble1OnTriggerColor : public KTBehaviour {
    COMPONENT(KTCVimble1OnTriggerColor, KTBehaviour)
    List<RGameObject> RTargets;           // the buttons and sockets
    Ref<SpriteRenderer> target;           // the picture that lights up
    Color originalColor, onReceiveColor;  // the first left out: the colour that the picture has
    float colorChangeDelay = 0, onReceiveColorDuration = 1;
    Ref<KTCMallSoundManager> colorChangeSoundManager;

    void WhenLoaded() override {
        if (!target) return;
        if (originalColor == kClear) originalColor = target->GetColor();
        for (auto& watched : RTargets) {
            auto object = watched.Target();
            if (!object) continue;
            if (auto socket = object->Get<KTSocket>())
                Listen(socket->OnReceivedObject, &Self::ChangeTargetColor);
            else if (auto button = object->Get<KTClickableObject>())
                Listen(button->OnPointerDown, &Self::ChangeTargetColor);
        }
    }

    void BeforeSave() override {
        if (!flash) return;
        flash.Stop();
        target->SetColor(originalColor);
    }

  private:
    void ChangeTargetColor() {
        if (!flash) flash = StartRoutine(Flash());
    }

    Routine Flash() {
        co_await Seconds(colorChangeDelay);
        target->SetColor(onReceiveColor);
        if (colorChangeSoundManager) colorChangeSoundManager->Play();
        co_await Seconds(onReceiveColorDuration);
        target->SetColor(originalColor);
    }

    RoutineHandle flash;
};
DESCRIBE(KTCVimble1OnTriggerColor, RTargets, target, originalColor, onReceiveColor, colorChangeDelay,
         onReceiveColorDuration, colorChangeSoundManager)
    .NotSaved();

// ---- drinks

// Shows that the drinks machine on the same object pours: by a lamp, or by a tap that turns.
class KTCVimble1WaterFillerButton : public KTBehaviour {
    COMPONENT(KTCVimble1WaterFillerButton, KTBehaviour)
    enum class Behaviour { SetEnable, Rotate };
    Ref<SpriteRenderer> spriteRenderer;
    Behaviour behaviour{};
    Vector2 rotations;         // degrees while it pours, and at rest
    float rotationSpeed = 10;  // degrees a second

    void Start() override { SetPouring(false); }
    void WhenLoaded() override {
        auto machine = Get<KTEWaterFiller>();
        if (!machine) return;
        Listen(machine->OnStartParticle, &Self::HandleStart);
        Listen(machine->OnStopParticle, &Self::HandleStop);
    }

  private:
    void HandleStart() { SetPouring(true); }
    void HandleStop() { SetPouring(false); }
    void SetPouring(bool pours) {
        if (!spriteRenderer) return;
        if (behaviour == Behaviour::SetEnable) {
            SetPictureShown(spriteRenderer, pours);
            return;
        }
        Tween::Stop(spriteRenderer);
        Tween::RotateTo(spriteRenderer, pours ? rotations.x : rotations.y).Speed(rotationSpeed);
    }
};
DESCRIBE(KTCVimble1WaterFillerButton, spriteRenderer, behaviour, rotations, rotationSpeed);

// Gives a cup the colour of the drink, little by little, while the drinks machine on the same object fills it.
class KTCVimbleWaterFillerColor : public KTCVimble1Color {
    COMPONENT(KTCVimbleWaterFillerColor, KTCVimble1Color)
    float fillDuration = 1;
    Color color;
    std::string targetName = "color";  // only this part of the cup changes

    void WhenLoaded() override {
        auto machine = Get<KTEWaterFiller>();
        if (!machine) return;
        Listen(machine->OnStartFill, &Self::HandleStart);
        Listen(machine->OnStopFill, &Self::HandleStop);
    }

  private:
    void HandleStart() {  // by tweens, because a save ends them, and fills the cup
        auto socket = Get<KTEWaterFiller>()->socket;
        auto vessel = GetWithin<KTDraggableObject>(socket);
        if (!vessel || !vessel->Sprites()) return;
        for (auto* picture : PicturesOf(vessel->Sprites()->gameObject, targetName)) {
            auto paint = [picture](Color shade) { picture->SetColor(shade); };
            fades.push_back(Tween::Value(picture, picture->GetColor(), color, fillDuration, paint).Ease(Ease::Linear));
        }
    }

    void HandleStop() {
        for (auto& fade : std::exchange(fades, {})) fade.Stop();
    }

    List<Tween> fades;
};
DESCRIBE(KTCVimbleWaterFillerColor, fillDuration, color, targetName);

// Colours a part of each thing that comes from the spawner on the same object.
class KTCVimble1SpawnerColor : public KTBehaviour {
    COMPONENT(KTCVimble1SpawnerColor, KTBehaviour)
    std::string findName = "color";
    Color newColor = kWhite;

    void WhenLoaded() override {
        if (auto spawner = Get<KTSpawnerBase>()) {
            Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
            return;
        }
        LogInfo(GetName() + " - SawnerColor: KTSpawnerBase no found!\nScript removed!", this);
        Destroy(this);
    }

  private:
    void HandleSpawned(KTDraggableObject* thing) {
        for (auto* picture : PicturesOf(thing->gameObject, findName)) picture->SetColor(newColor);
    }
};
DESCRIBE(KTCVimble1SpawnerColor, findName, newColor);

}  // namespace
