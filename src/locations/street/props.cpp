#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/wearables/head_items.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"

namespace {

// A picture that plays a row of frames after a tap.
class KTCStreetSpriteAnimation : public KTInteractive {
    COMPONENT(KTCStreetSpriteAnimation, KTInteractive)
    Ref<SpriteRenderer> sprRenderer;
    std::vector<Ref<Sprite>> frames;
    float frameTime = 0.1f;  // seconds
    bool loop = false;
    int loopCount = 0;  // rounds, if loop is set; -1: until the next tap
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
    bool multipleRendering = false;  // switches the renderers above instead of its own

    void Switch(bool on) override {
        Super::Switch(on);
        if (!multipleRendering) {
            Get<SpriteRenderer>()->SetEnabled(on);
            return;
        }
        for (auto& lamp : renderers) lamp->SetEnabled(on);
    }
};
DESCRIBE(KTCStreetLight, renderers, multipleRendering, isOn)
.NotSaved();

// The bolt of a toilet door. While it is closed, nobody can open the door.
class KTCStreetToiletLock : public SwitchedProp {
    COMPONENT(KTCStreetToiletLock, SwitchedProp)
    Ref<KTClickableObject> clickableToDeac;  // the door
    Ref<SpriteRenderer> redLight;
    Ref<GameObject> dummyClickable;  // rattles when the locked door is tapped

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

// A tap plays the effect below this object. With alsoStop, the next tap stops it.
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

// Plays a random sound at every tap.
class KTCStreetPlayRandomSound : public KTInteractive {
    COMPONENT(KTCStreetPlayRandomSound, KTInteractive)
    std::vector<Ref<AudioClip>> soundsToPlay;

    void OnPointerDown(Object*, Vector2) override { PlaySoundHere(OneOf(soundsToPlay)); }
};
DESCRIBE(KTCStreetPlayRandomSound, soundsToPlay)
.NotSaved();

// A picture that shows its next state at every tap, with a random sound.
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

// Puts a thing into a socket when the town is new, and again some time after the thing was thrown away.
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
    static constexpr float kGrowsBack = 30;  // seconds, as for all things that were thrown away
    void HandleBack() { After(kGrowsBack, &Self::Spawn); }
    void Spawn() {
        if (spawner->GenerateNewItem()) target->Receive(spawner->SpawnedDraggable());
    }
};
DESCRIBE(KTCStreetSpawnTheFirstTime, spawner, target, firstStartUp);

// After each tap, shows one object if another one is hidden, and hides it if the other one is shown.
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

// Three pictures above each other, like the head, belly and legs of a funny figure. A tap mixes them again.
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

// A poster that shows another picture for a moment, some time after a tap.
class KTCStreetPosterChangeSprite : public KTInteractive {
    COMPONENT(KTCStreetPosterChangeSprite, KTInteractive)
    float timeToWait = 1, waitBefore = 0;  // seconds: with the other picture, and before it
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

// A socket that takes only things with certain names, and ignores all others.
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
