#include "behaviours/toolkit/effect.h"
#include "core/game/audio_controller.h"
#include "engine/animate/animator.h"

// Scripts that go one step further with every tap.
namespace {

// Every tap plays the next state of an animator, and its sound. A state without a name means: at rest, without a sound.
class KTCHomeOnClickAnim : public KTBehaviour {
    COMPONENT(KTCHomeOnClickAnim, KTBehaviour)
    std::vector<std::string> animStateNames;
    std::vector<Ref<AudioClip>> audios;  // one for each state
    float disableTime = 0;               // seconds until the next tap counts
    int currentState = 0;                // index of the state that the next tap plays
    std::string currentStateName;        // the state that is played now; also played after a restart

    void Start() override {
        for (auto& clip : audios) sounds.push_back(LoopSound(clip));
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown);
        auto first = std::find(animStateNames.begin(), animStateNames.end(), currentStateName);
        if (first == animStateNames.end() || currentStateName.empty()) return;
        Rest();
        Get<Animator>()->Play(currentStateName);
    }

    void SetBoxCollider() { Get<BoxCollider2D>()->SetEnabled(std::exchange(value, !value)); }

  private:
    void HandlePointerDown() {
        if (IsWaiting() || animStateNames.empty()) return;
        Rest();
        auto number = size_t(currentState) % animStateNames.size();
        currentStateName = animStateNames[number];
        currentStateName.empty() ? PlayDefault() : Get<Animator>()->Play(currentStateName);
        if (number < sounds.size()) sounds[number].Play();
        currentState = int((number + 1) % animStateNames.size());
    }

    void PlayDefault() {
        for (auto& sound : sounds) sound.Stop();
        Get<Animator>()->Play("default");
    }

    void Rest() { After(disableTime, &Self::Enable); }
    void Enable() {}
    std::vector<OwnSound> sounds;
    bool value = false;
};
DESCRIBE(KTCHomeOnClickAnim, animStateNames, audios, disableTime, currentState, currentStateName)
.NotSaved();
METHODS(KTCHomeOnClickAnim, SetBoxCollider);

// A tap plays a sound. The next tap counts only after the sound has ended.
class KTCHomeOnClickAudio : public KTBehaviour {
    COMPONENT(KTCHomeOnClickAudio, KTBehaviour)
    Ref<AudioClip> sound;

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown); }

  private:
    void HandlePointerDown() {
        if (!sound) return;
        PlaySoundHere(sound);
        LockFor(sound->Length());
    }
};
DESCRIBE(KTCHomeOnClickAudio, sound)
.NotSaved();

// A radio. All its stations play all the time, but only one is heard. A station without a clip is silent.
class KTCHomeOnClickAudios : public KTBehaviour {
    COMPONENT(KTCHomeOnClickAudios, KTBehaviour)
    std::vector<Ref<AudioClip>> audios;
    int currentSound = 0;
    bool loop = true, playOnStart = true;
    float volume = 1, minDistance = 1, maxDistance = 500;
    AudioRolloffMode volumeRoloff{};
    Effect ps;  // notes, which fly while a station is heard

    void Start() override {
        for (auto& clip : audios) sounds.push_back(Tune(clip));
        if (auto button = Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandlePointerDown);
        if (playOnStart) HandlePointerDown();
    }

  private:
    OwnSound Tune(const Ref<AudioClip>& clip) {
        auto station = KeepSound(clip, 0);
        if (auto controller = station.Controller()) {
            controller->SetLoop(loop);
            controller->SetDistance(minDistance);
            controller->SetMaxDistance(maxDistance);
            controller->Source()->rolloffMode = volumeRoloff;
            station.Play();
        }
        return station;
    }

    void HandlePointerDown() {
        if (sounds.empty()) return;
        auto& last = sounds[size_t(currentSound) % sounds.size()];
        if (std::exchange(isOn, true)) {
            last.SetVolume(0);
            currentSound = int((size_t(currentSound) + 1) % sounds.size());
        }
        auto& station = sounds[size_t(currentSound) % sounds.size()];
        station.SetVolume(volume);
        ps.PlayOrStop(bool(station));
    }

    std::vector<OwnSound> sounds;
    bool isOn = false;
};
DESCRIBE(KTCHomeOnClickAudios, audios, currentSound, loop, playOnStart, volume, minDistance, maxDistance, volumeRoloff,
         ps);

// Every tap shows the next picture. An empty entry in the list shows no picture.
class KTCHomeOnClickSprite : public KTBehaviour {
    COMPONENT(KTCHomeOnClickSprite, KTBehaviour)
    std::vector<Ref<Sprite>> sprites;
    int currentSprite = 0;
    Ref<SpriteRenderer> spriteRenderer;

    void Start() override {
        if (!spriteRenderer || sprites.empty()) return;
        if (auto button = Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandlePointerDown);
        Show(size_t(currentSprite));
    }

  private:
    void HandlePointerDown() { Show(size_t(currentSprite) + 1); }
    void Show(size_t number) {
        currentSprite = int(number % sprites.size());
        spriteRenderer->SetSprite(sprites[size_t(currentSprite)]);
    }
};
DESCRIBE(KTCHomeOnClickSprite, sprites, currentSprite, spriteRenderer);

// A tap shows or hides some pictures. If something else changes that, they are set back after a while.
class KTCHomeOnClickSpriteOn : public KTInteractive {
    COMPONENT(KTCHomeOnClickSpriteOn, KTInteractive)
    bool isOn = false;
    std::vector<Ref<SpriteRenderer>> spriteRenderers;
    float setBackDelay = 0;  // seconds; 0: never

    void Start() override {
        if (!spriteRenderers.empty() && spriteRenderers[0]) isOn = spriteRenderers[0]->Enabled();  // as it was saved
        SetSprites();
    }

    void OnPointerDown(Object*, Vector2) override {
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
DESCRIBE(KTCHomeOnClickSpriteOn, isOn, spriteRenderers, setBackDelay)
.NotSaved();

// A tap shows hidden things and hides shown ones after a delay. Each tap uses the next delay of a list.
class KTCHomeOnClickSockets : public KTBehaviour {
    COMPONENT(KTCHomeOnClickSockets, KTBehaviour)
    std::vector<Ref<GameObject>> sockets;
    std::vector<float> onClickSetDelays;  // seconds, in turn
    bool disableOnStart = false;

    void Start() override {
        if (disableOnStart) After(0, &Self::SetSockets);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown);
    }

  private:
    void HandlePointerDown() {
        if (onClickSetDelays.empty()) return;
        Below<BoxCollider2D>()->SetEnabled(false);
        After(onClickSetDelays[clicksCount++ % onClickSetDelays.size()], &Self::SetSockets);
    }

    void SetSockets() {
        for (auto& object : sockets)
            if (object) object->SetActive(!object->ActiveSelf());
        Below<BoxCollider2D>()->SetEnabled(true);
    }

    void BeforeSave() override {  // a restart would forget the tap that waits for its delay
        if (!IsWaiting()) return;
        CancelAllAfter();
        SetSockets();
    }

    size_t clicksCount = 0;
};
DESCRIBE(KTCHomeOnClickSockets, sockets, onClickSetDelays, disableOnStart)
.NotSaved();

}  // namespace
