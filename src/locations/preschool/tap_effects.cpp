#include "core/game/audio_controller.h"
#include "core/script.h"
#include "engine/particles/particle_system.h"

// Things that answer a tap with an effect or a sound.
namespace {

// A tap lets an effect appear; or one tap starts it, and the next one lets it run out.
class KTCPreschoolOnClickParticleSystem : public KTInteractive {
    COMPONENT(KTCPreschoolOnClickParticleSystem, KTInteractive)
    Ref<GameObject> ps;               // template of the effect
    Ref<Transform> spawnCoordinates;  // where it appears; null: here
    float duration = -1;              // seconds until it is gone; -1: the effect's own duration
    bool loopOnFirstClickTurnOffOnSecond = false;
    bool setSpawnCoordinateRotation = false, setSpawnCoordinateScale = false;
    bool setRotationZero = true;  // false: turned like the template

    void OnTapped(Vector2) override { PlayOrStop(); }
    void OnPointerDown(Vector2) override {
        if (Get<KTClickableObject>()) PlayOrStop();
    }

  private:
    void PlayOrStop() {
        if (!ps) return;
        if (createdPs) {
            SetLooping(createdPs, false);
            DestroyLater(std::exchange(createdPs, nullptr));
            return;
        }
        Ref<GameObject> effect = CreateEffect();
        if (!loopOnFirstClickTurnOffOnSecond) {
            DestroyLater(effect);
            return;
        }
        SetLooping(effect, true);
        createdPs = effect;
    }

    GameObject* CreateEffect() {
        auto turned = setRotationZero ? Quaternion() : ps->transform->LocalRotation();
        auto* place = spawnCoordinates ? spawnCoordinates.get() : transform;
        auto* effect = Instantiate(ps, place->Position(), turned, place);
        effect->SetActive(true);  // the template may be hidden in the room
        effect->hideFlags |= GameObject::DontSave;
        auto ownSorting = Get<SortingGroup>();
        auto effectSorting = effect->Get<SortingGroup>();
        if (ownSorting && effectSorting) {
            effectSorting->SetSortingLayer(ownSorting->SortingLayer());
            effectSorting->SetSortingOrder(ownSorting->SortingOrder());
        }
        if (setSpawnCoordinateRotation) effect->transform->SetRotation(place->Rotation());
        if (setSpawnCoordinateScale) effect->transform->SetLocalScale(place->LocalScale());
        effect->Within<ParticleSystem>()->Play();
        return effect;
    }

    static void SetLooping(const Ref<GameObject>& effect, bool on) {
        for (auto* system : effect->AllWithin<ParticleSystem>()) system->loop = on;
    }

    void DestroyLater(const Ref<GameObject>& effect) {
        Destroy(effect, duration == -1 ? effect->Within<ParticleSystem>()->duration : duration);
    }

    Ref<GameObject> createdPs;  // the effect that the next tap ends
};
DESCRIBE(KTCPreschoolOnClickParticleSystem, ps, spawnCoordinates, duration, loopOnFirstClickTurnOffOnSecond,
         setSpawnCoordinateRotation, setSpawnCoordinateScale, setRotationZero)
    .NotSaved();

// A sound that a tap starts and stops.
class KTCPreschoolSoundManager : public KTBehaviour {
    COMPONENT(KTCPreschoolSoundManager, KTBehaviour)
    Ref<AudioClip> sound;
    bool loopSound = false, is3D = false;
    bool playOnAwaker = false;  // a sound with is3D also begins whenever its source is switched on
    bool isPlaying = false;     // true in content: the sound begins with the room
    Ref<KTClickableObject> clickable;

    void Start() override {
        tapSound = loopSound ? LoopSound(sound) : KeepSound(sound);
        if (tapSound) {
            tapSound.Controller()->Set3D(is3D);
            if (is3D) tapSound.Controller()->Source()->playOnAwake = playOnAwaker;
        }
        if (clickable) Listen(clickable->OnPointerDown, &Self::HandlePointerDown);
        HandleSound(isPlaying);
    }

    void HandleSound(bool play) {
        isPlaying = play;
        tapSound.SetPlaying(play);
    }

  private:
    void HandlePointerDown() { HandleSound(!tapSound.IsPlaying()); }

    OwnSound tapSound;
};
DESCRIBE(KTCPreschoolSoundManager, sound, loopSound, is3D, playOnAwaker, isPlaying, clickable).NotSaved();
METHODS(KTCPreschoolSoundManager, HandleSound);

}  // namespace
