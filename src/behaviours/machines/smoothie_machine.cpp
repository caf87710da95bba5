/*
 * Turns the fruit in a cup into juice. A tap finds the cup and its fruit and starts the mixing
 * routine, which picks the colour, removes the fruit, fills the cup and waits for the length of
 * the sound. EndMixing then hides the mixer, makes cup and machine touchable again and starts to
 * fade the splash. BeforeSave takes the same way out early, so that a save doesn't catch them
 * locked.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/food/juice.h"
#include "behaviours/food/vessels.h"
#include "behaviours/things/data_holder.h"
#include "core/objects/sensitive_targets.h"
#include "engine/object/unused_fields.h"

namespace {

// A machine that mixes the fruit in a cup into a drink of its colour. A cup without a lid splashes. While the machine
// mixes, neither the machine nor the cup can be touched.
class KTCSmoothieMachine : public KTInteractive {
    COMPONENT(KTCSmoothieMachine, KTInteractive)
    RGameObject rSplashRenderer, rRuningAnimation;  // the picture of the splash, and the turning mixer
    Ref<KTSocket> mixerSocket;                      // for the cup
    Ref<AudioClip> onSound;                         // it mixes as long as this lasts
    List<std::string> fruitNames;                   // parts of the texts in KTEDataHolders; empty: it mixes any food

    void BeforeSave() override {
        if (!mixing) return;
        mixing.Stop();
        EndMixing();
    }

    void Start() override {
        if (auto object = rSplashRenderer.Target()) splash = object->Get<SpriteRenderer>();
        if (splash) splash->SetColor(kClear);
        if (auto object = rRuningAnimation.Target()) running = object->Get<KTEObjectAnimation>();
        SetShown(running, false);
        sound = KeepSound(onSound);
    }

    void OnPointerDown(Vector2) override {
        auto inHolder = GetWithin<KTEBottle>(mixerSocket);
        auto fruit = inHolder ? FindFruit(inHolder) : nullptr;
        if (mixing || !fruit) return;
        cupInMixer = inHolder;
        // A thing found by its text may have no KTEFoodItem. Then the routine gets null, the juice
        // is clear and nothing is destroyed.
        mixing = StartRoutine(StartMixing(fruit->Get<KTEFoodItem>()));
    }

  private:
    Ref<GameObject> FindFruit(KTEBottle* inHolder) const {
        for (auto* part : inHolder->gameObject->AllWithin<Transform>())
            if (IsFruit(part->gameObject)) return part->gameObject;
        return nullptr;
    }

    // Names are looked for anywhere in the text, and upper and lower case differ: "apple" also
    // accepts a text that contains "pineapple".
    bool IsFruit(GameObject* thing) const {
        if (fruitNames.empty()) return thing->Get<KTEFoodItem>();
        auto data = thing->Get<KTEDataHolder>();
        return data &&
               std::ranges::any_of(fruitNames, [&](auto& name) { return data->strings.find(name) != name.npos; });
    }

    // The lid is a draggable inside the cup's sensitive target, so an empty target means that the
    // cup is open.
    bool CupHasLid() const {
        auto place = cupInMixer->Within<KTSimpleSensitiveTarget>();
        return place && place->Within<KTDraggableObject>();
    }

    void EnableColliders(bool on) {
        SetCollider(on);
        if (cupInMixer) cupInMixer->SetCollider(on);
    }

    Routine StartMixing(Ref<KTEFoodItem> fruit) {
        // This must come before DestroyMe, because the colour is read from the fruit. When JuiceOf
        // has no value, eatParticleColor takes its place.
        Color juice = fruit ? JuiceOf(fruit->Get<KTDraggableObject>()).value_or(fruit->eatParticleColor) : kClear;
        float seconds = onSound->Length();
        EnableColliders(false);
        sound.Play();
        if (splash && !CupHasLid()) {
            // A splash that still fades from the drink before would write its old colour over the
            // new one.
            fading.Stop();
            splash->SetColor(juice);
        }
        if (fruit) fruit->DestroyMe();
        if (running) {
            // The mixer is still hidden here, so inactive pictures have to be included, or they
            // would keep their last colour.
            for (auto* picture : running->gameObject->AllWithin<SpriteRenderer>(Inactive::Include))
                picture->SetColor(juice);
            running->SetActive(true);
            running->PlayTheAnimation();
        }
        cupInMixer->FillAll(0.3f, juice);
        co_await Seconds(seconds);
        EndMixing();
    }

    void EndMixing() {
        if (running) {
            running->StopAnimation();
            running->ResetAnimation();
            running->SetActive(false);
        }
        EnableColliders(true);
        if (splash) fading = StartRoutine(FadeOutSplashRenderer());
    }

    Routine FadeOutSplashRenderer() {
        // The alpha loses a share of itself in each frame, so it gets slower and doesn't reach 0
        // this way. From 1 it takes about six seconds to 0.05, where the rest is cut off.
        for (Color color = splash->GetColor(); color.a > 0.05f; color.a -= color.a * Time::Delta() * 0.5f) {
            splash->SetColor(color);
            co_await NextFrame();
        }
        splash->SetColor(kClear);
    }

    OwnSound sound;
    Ref<KTEBottle> cupInMixer;
    Ref<SpriteRenderer> splash;
    Ref<KTEObjectAnimation> running;
    RoutineHandle mixing, fading;
};
DESCRIBE_WITH_UNUSED(KTCSmoothieMachine, rSplashRenderer, rRuningAnimation, mixerSocket, onSound, fruitNames,
                     UNUSED_FIELD(bool, mixerHasCup), UNUSED_FIELD(bool, cupHasLid));

}  // namespace
