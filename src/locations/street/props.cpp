#include "behaviours/generic/lists.h"
#include "behaviours/generic/switched_prop.h"
#include "behaviours/wearables/head_items.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"

namespace {

// A picture that plays a row of others when it is tapped.
class KTCStreetSpriteAnimation : public KTInteractive {
    COMPONENT(KTCStreetSpriteAnimation, KTInteractive)
    Ref<SpriteRenderer> sprRenderer;
    std::vector<Ref<Sprite>> frames;
    float frameTime = 0.1f;  // seconds
    bool loop = false;
    int loopCount = 0;  // -1: for ever; without loop it is once
    bool pingPong = false;

    void OnPointerDown(Object*, Vector2) override {
        if (!playing)
            playing = StartRoutine(PlayAnim());
        else if (loop && loopCount < 0)
            playing.Stop();
    }
    void BeforeSave() override {
        if (playing) {
            playing.Stop();
            sprRenderer->SetSprite(frames.back());
        }
    }

  private:
    Routine PlayAnim() {
        int rounds = loop ? loopCount : 1;
        for (int i = 0; rounds < 0 || i < std::max(rounds, 1); ++i) {
            for (auto& frame : frames) {
                sprRenderer->SetSprite(frame);
                co_await Seconds(frameTime);
            }
            for (size_t n = pingPong ? frames.size() : 0; n > 0; --n) {
                sprRenderer->SetSprite(frames[n - 1]);
                co_await Seconds(frameTime);
            }
        }
    }
    RoutineHandle playing;
};
DESCRIBE(KTCStreetSpriteAnimation, sprRenderer, frames, frameTime, loop, loopCount, pingPong)
.NotSaved();

// A lamp, or several at once.
class KTCStreetLight : public SwitchedProp {
    COMPONENT(KTCStreetLight, SwitchedProp)
    std::vector<Ref<SpriteRenderer>> renderers;
    bool multipleRendering = false;  // these; otherwise its own picture

    void Switch(bool on) override {
        Super::Switch(on);
        if (!multipleRendering) return Get<SpriteRenderer>()->SetEnabled(on);
        for (auto& lamp : renderers) lamp->SetEnabled(on);
    }
};
DESCRIBE(KTCStreetLight, renderers, multipleRendering, isOn)
.NotSaved();

// The bolt of a toilet door, which nobody opens then.
class KTCStreetToiletLock : public SwitchedProp {
    COMPONENT(KTCStreetToiletLock, SwitchedProp)
    Ref<KTClickableObject> clickableToDeac;  // the door
    Ref<SpriteRenderer> redLight;
    Ref<GameObject> dummyClickable;  // rattles in its place

    void Switch(bool on) override {
        Super::Switch(on);
        on ? lock.Close(clickableToDeac) : lock.Open();
        redLight->SetEnabled(on);
        dummyClickable->SetActive(on);
    }

  private:
    TouchLock lock;
};
DESCRIBE(KTCStreetToiletLock, clickableToDeac, redLight, dummyClickable)
.NotSaved();

// A tap plays its effect, and may stop it.
class KTCStreetPlayParticle : public KTInteractive {
    COMPONENT(KTCStreetPlayParticle, KTInteractive)
    bool alsoStop = false;

    void OnPointerDown(Object*, Vector2) override {
        Effect effect = Below<KTEInstantiateParticleSystem>();
        if (!effect.IsPlaying())
            effect.Play();
        else if (alsoStop)
            effect.Stop();
    }
};
DESCRIBE(KTCStreetPlayParticle, alsoStop)
.NotSaved();

// Says something else with every tap.
class KTCStreetPlayRandomSound : public KTInteractive {
    COMPONENT(KTCStreetPlayRandomSound, KTInteractive)
    std::vector<Ref<AudioClip>> soundsToPlay;

    void OnPointerDown(Object*, Vector2) override { PlaySoundHere(OneOf(soundsToPlay)); }
};
DESCRIBE(KTCStreetPlayRandomSound, soundsToPlay)
.NotSaved();

// One picture that steps through several.
class KTCStreetSpriteSequencer : public TapCycle {
    COMPONENT(KTCStreetSpriteSequencer, TapCycle)
    Ref<SpriteRenderer> spriteRenderer;
    std::vector<Ref<Sprite>> states;
    std::vector<Ref<AudioClip>> sounds;

    void OnPointerDown(Object* sender, Vector2 position) override {
        Super::OnPointerDown(sender, position);
        PlaySoundHere(OneOf(sounds));
    }

  private:
    int& Current() override { return stateIndex; }
    int Count() const override { return int(states.size()); }
    void Show(int number) override { spriteRenderer->SetSprite(states[size_t(number)]); }
    int stateIndex = 0;
};
DESCRIBE(KTCStreetSpriteSequencer, spriteRenderer, states, sounds)
.NotSaved();

// Puts something into a socket when the town is new, and again some time after it was thrown away.
class KTCStreetSpawnTheFirstTime : public KTBehaviour {
    COMPONENT(KTCStreetSpawnTheFirstTime, KTBehaviour)
    Ref<KTClickSpawner> spawner;
    Ref<KTSocket> target;
    bool firstStartUp = true;

    void WhenLoaded() override {
        firstStartUp = false;
        Listen(spawner->OnDraggableAdded, &Self::HandleBack);
        Spawn();
    }

  private:
    static constexpr float kGrowsBack = 30;  // seconds, as all that is thrown away
    void HandleBack() { After(kGrowsBack, &Self::Spawn); }
    void Spawn() {
        if (spawner->GenerateNewItem()) target->Receive(spawner->SpawnedDraggable());
    }
};
DESCRIBE(KTCStreetSpawnTheFirstTime, spawner, target, firstStartUp);

// After a tap one thing is seen exactly when another isn't.
class KTCStreetGetInactiveWith : public KTInteractive {
    COMPONENT(KTCStreetGetInactiveWith, KTInteractive)
    Ref<GameObject> getInactivityFrom, setInactiveTo;

    void Start() override { Follow(); }
    void OnPointerDown(Object*, Vector2) override { After(0, &Self::Follow); }

  private:
    void Follow() { setInactiveTo->SetActive(!getInactivityFrom->ActiveSelf()); }
};
DESCRIBE(KTCStreetGetInactiveWith, getInactivityFrom, setInactiveTo)
.NotSaved();

// A column of three posters, or a funny figure of head, belly and legs: a tap mixes them anew.
class KTCStreetEntrancePosters : public KTInteractive {
    COMPONENT(KTCStreetEntrancePosters, KTInteractive)
    std::vector<Ref<Sprite>> topSprites, midSprites, botSprites;
    Ref<SpriteRenderer> topSR, midSR, botSR;

    void Start() override { ChangePosters(); }
    void OnPointerDown(Object*, Vector2) override { ChangePosters(); }

  private:
    void ChangePosters() {
        Draw(topSR, topSprites);
        Draw(midSR, midSprites);
        Draw(botSR, botSprites);
    }
    static void Draw(const Ref<SpriteRenderer>& poster, const std::vector<Ref<Sprite>>& sprites) {
        poster->SetSprite(OneOf(sprites));
    }
};
DESCRIBE(KTCStreetEntrancePosters, topSprites, midSprites, botSprites, topSR, midSR, botSR)
.NotSaved();

// Looks different for a moment, some time after a tap.
class KTCStreetPosterChangeSprite : public KTInteractive {
    COMPONENT(KTCStreetPosterChangeSprite, KTInteractive)
    float timeToWait = 1, waitBefore = 0;  // seconds: so long, and after so much time
    Ref<Sprite> sprite;

    void Start() override { usual = Get<SpriteRenderer>()->GetSprite(); }
    void OnPointerDown(Object*, Vector2) override {
        CancelAllAfter();
        After(waitBefore, [this] { Get<SpriteRenderer>()->SetSprite(sprite); });
        After(waitBefore + timeToWait, [this] { Get<SpriteRenderer>()->SetSprite(usual); });
    }

  private:
    Ref<Sprite> usual;
};
DESCRIBE(KTCStreetPosterChangeSprite, timeToWait, waitBefore, sprite)
.NotSaved();

class KTCStreetPosterShaker : public KTInteractive {
    COMPONENT(KTCStreetPosterShaker, KTInteractive)
    float shakeAmount = 5;  // degrees
    void OnPointerDown(Object*, Vector2) override { Tween::ShakeRotation(this, {0, 0, shakeAmount}); }
};
DESCRIBE(KTCStreetPosterShaker, shakeAmount)
.NotSaved();

// Takes what its name says, and doesn't notice anything else.
class KTCStreetNameSensitiveSocket : public KTResponse {
    COMPONENT(KTCStreetNameSensitiveSocket, KTResponse)
    std::vector<std::string> names;  // parts, in small letters

    bool Refuses(KTDraggableObject* thing) override {
        return std::none_of(names.begin(), names.end(),
                            [&](auto& name) { return NameContains(thing, name, Letters::AnyCase); });
    }
};
DESCRIBE(KTCStreetNameSensitiveSocket, names);

class KTCStreetDiscardWigs : public KTResponse {
    COMPONENT(KTCStreetDiscardWigs, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return thing->Get<KTEWig>(); }
};
DESCRIBE(KTCStreetDiscardWigs);

}  // namespace
