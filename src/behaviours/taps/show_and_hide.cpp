/*
 * Taps here change which things can be seen, in two ways. The switches turn all their things on or
 * off together, at once or by fading their pictures; the shared base does this work and asks its
 * subclass for the list each time. The random chooser leaves its things active and moves all but
 * one of them far away.
 */
#include "core/script.h"
#include "engine/math/random.h"

namespace {

// A switch: each tap shows or hides other things.
class ShowHideSwitch : public KTInteractive {
    COMPONENT(ShowHideSwitch, KTInteractive)
    bool startEnabled = false;
    bool toFadeIn = false, toFadeOut = false;
    float fadeInTime = 0, fadeOutTime = 0;
    float maxAlpha = 1;
    Ref<AudioClip> turnOnSound, turnOffSound;

    void Start() override {
        for (auto* thing : Things()) thing->SetActive(startEnabled);
    }

    void BeforeSave() override {  // a picture that fades just now would stay pale
        // The tap has already set isOn to the state in which the fade will end, so saving can jump
        // straight there.
        if (!fading) return;
        for (auto* thing : Things()) {
            if (auto picture = thing->Get<SpriteRenderer>()) picture->SetAlpha(maxAlpha);
            thing->SetActive(isOn);
        }
    }

    void OnPointerDown(Vector2) override {
        // Taps during a fade are ignored, so two fades never work on the same picture in opposite
        // directions.
        if (fading || Things().empty()) return;
        isOn = !isOn;
        PlaySoundHere(isOn ? turnOnSound : turnOffSound);
        bool fades = isOn ? toFadeIn : toFadeOut;
        for (auto* thing : Things()) {
            auto picture = thing->Get<SpriteRenderer>();
            // A thing must be active before its picture can be seen fading in. When switching off,
            // a fading picture stays active until Fade() ends, while a thing without a picture
            // goes at once.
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
    ShowHideSwitch() = default;
    virtual List<GameObject*> Things() const = 0;

  private:
    // With maxAlpha 0.8 and 2 seconds, the alpha after 0.5 seconds is 0.2 on the way in and 0.6 on
    // the way out. With 0 seconds the loop is skipped, so nothing is divided by zero and the end
    // state comes at once.
    Routine Fade(Ref<SpriteRenderer> picture, bool on) {
        float seconds = on ? fadeInTime : fadeOutTime;
        for (float time = 0; time < seconds; time += Time::Delta()) {
            float part = time / seconds;
            picture->SetAlpha(maxAlpha * (on ? part : 1 - part));
            co_await NextFrame();
        }
        // This also follows a fade out: the picture gets its alpha back and is hidden in the same
        // step, so it doesn't flash up and isn't left transparent for the next time.
        picture->SetAlpha(maxAlpha);
        if (!on) picture->gameObject->SetActive(false);
    }

    bool isOn = false;
    RoutineHandle fading;
};
// The subclasses list the inherited fields in their own descriptions.
DESCRIBE(ShowHideSwitch);

// A switch for things anywhere in the town.
class KTCClickObjectEnabler : public ShowHideSwitch {
    COMPONENT(KTCClickObjectEnabler, ShowHideSwitch)
    List<RGameObject> objectsToSet;

  private:
    List<GameObject*> Things() const override {
        List<GameObject*> things;
        for (auto& thing : objectsToSet)
            if (thing.IsAssigned()) things.push_back(thing.Target());
        return things;
    }
};
DESCRIBE(KTCClickObjectEnabler, startEnabled, objectsToSet, toFadeIn, toFadeOut, fadeInTime, fadeOutTime, maxAlpha,
         turnOnSound, turnOffSound);

// A switch for things in the same template or room.
class KTCClickObjectEnablerNonR : public ShowHideSwitch {
    COMPONENT(KTCClickObjectEnablerNonR, ShowHideSwitch)
    List<Ref<GameObject>> objectsToSet;

  private:
    // Empty entries are dropped, so the base can use each pointer without a test. If nothing
    // remains, a tap changes nothing and makes no sound.
    List<GameObject*> Things() const override {
        List<GameObject*> things;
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
    void OnPointerDown(Vector2) override { ShowOne(); }
    void DisableAll() { Show(-1); }

  private:
    // The last choice isn't excluded, so a tap may show the same thing again.
    void ShowOne() {
        if (auto things = enableChild.GetTarget<Transform>()) Show(Random::Index(things->ChildCount()));
    }

    // The chosen child goes to the origin of its parent, wherever it was placed before. An index
    // of -1 matches no child, so all of them are moved away.
    void Show(int chosen) {
        auto things = enableChild.GetTarget<Transform>();
        for (int i = 0; things && i < things->ChildCount(); ++i)
            things->Child(i)->SetLocalPosition({0, i == chosen ? 0.f : 1000.f});  // far out of sight, but still active
    }
};
DESCRIBE(KTEEnableRandomObject, enableChild);
METHODS(KTEEnableRandomObject, DisableAll);

}  // namespace
