#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"
#include "engine/animate/animator.h"

// Things that look different after each tap.
namespace {

// Every tap plays the next state of an animator, and its sound. A state without a name means: at rest, without a sound.
class KTCHomeOnClickAnim : public KTBehaviour {
    COMPONENT(KTCHomeOnClickAnim, KTBehaviour)
    List<std::string> animStateNames;
    List<Ref<AudioClip>> audios;   // one for each state
    float disableTime = 0;         // seconds until the next tap counts
    int currentState = 0;          // index of the state that the next tap plays
    std::string currentStateName;  // the state that is played now; also played after a restart

    void Start() override {
        for (auto& clip : audios) sounds.push_back(LoopSound(clip));
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown);
        if (currentStateName.empty() || !IsListed(animStateNames, currentStateName)) return;
        IgnoreTaps();
        Get<Animator>()->Play(currentStateName);
    }

    void SetBoxCollider() {  // switches the collider off, the next time on
        Get<BoxCollider2D>()->SetEnabled(value);
        value = !value;
    }

    void PlayDefault() {
        StopSound();
        currentStateName.clear();
        Get<Animator>()->Play("default");
    }

    void StopSound() {
        for (auto& sound : sounds) sound.Stop();
    }

  private:
    void HandlePointerDown() {
        if (HasDelayedCalls() || animStateNames.empty()) return;
        IgnoreTaps();
        size_t number = Wrap(currentState, animStateNames.size());
        currentStateName = animStateNames[number];
        if (currentStateName.empty())
            PlayDefault();
        else
            Get<Animator>()->Play(currentStateName);
        if (number < sounds.size()) sounds[number].Play();
        currentState = Wrap(int(number) + 1, animStateNames.size());
    }

    void IgnoreTaps() { After(disableTime, &Self::Enable); }  // HasDelayedCalls is true until then
    void Enable() {}
    List<OwnSound> sounds;
    bool value = false;  // what the next SetBoxCollider sets
};
DESCRIBE(KTCHomeOnClickAnim, animStateNames, audios, disableTime, currentState, currentStateName).NotSaved();
METHODS(KTCHomeOnClickAnim, SetBoxCollider, PlayDefault, StopSound);

// Every tap plays the next state of its animator.
class KTCHomeClickAnimator : public KTInteractive {
    COMPONENT(KTCHomeClickAnimator, KTInteractive)
    List<std::string> state;
    int index = 0;  // of the state that was played last

    void OnPointerDown(Vector2) override {
        auto animator = Get<Animator>();
        if (!animator || state.empty()) return;
        index = Wrap(index + 1, state.size());
        animator->Play(state[index]);
    }

    void SetCollider() {  // changes whether fingers can touch it
        for (auto* collider : gameObject->AllWithin<Collider2D>()) collider->SetEnabled(!collider->Enabled());
    }
};
DESCRIBE(KTCHomeClickAnimator, state, index).NotSaved();
METHODS(KTCHomeClickAnimator, SetCollider);

// Every tap shows the next picture. An empty entry in the list shows no picture.
class KTCHomeOnClickSprite : public TapCycle {
    COMPONENT(KTCHomeOnClickSprite, TapCycle)
    List<Ref<Sprite>> sprites;
    int currentSprite = 0;
    Ref<SpriteRenderer> spriteRenderer;

  protected:
    int& Current() override { return currentSprite; }
    int Count() const override { return spriteRenderer ? int(sprites.size()) : 0; }
    void Show(int number) override { spriteRenderer->SetSprite(sprites[number]); }
};
DESCRIBE(KTCHomeOnClickSprite, sprites, currentSprite, spriteRenderer);

// A tap shows or hides some pictures. If something else changes that, they are set back after a while.
class KTCHomeOnClickSpriteOn : public KTInteractive {
    COMPONENT(KTCHomeOnClickSpriteOn, KTInteractive)
    bool isOn = false;
    List<Ref<SpriteRenderer>> spriteRenderers;
    float setBackDelay = 0;      // seconds; 0: never
    bool startsAsSaved = false;  // isOn is as the first picture was when the room was saved

    void Start() override {
        if (startsAsSaved && !spriteRenderers.empty() && spriteRenderers[0]) isOn = spriteRenderers[0]->Enabled();
        SetSprites();
    }

    void OnPointerDown(Vector2) override {
        isOn = !isOn;
        SetSprites();
    }

  private:
    void SetSprites() {
        for (auto& renderer : spriteRenderers)
            if (renderer) renderer->SetEnabled(isOn);
        CancelAfter(&Self::SetSprites);
        if (setBackDelay > 0) After(setBackDelay, &Self::SetSprites);
    }
};
DESCRIBE(KTCHomeOnClickSpriteOn, isOn, spriteRenderers, setBackDelay, startsAsSaved).NotSaved();

}  // namespace
