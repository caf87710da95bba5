#include "behaviours/animation/sprite_animation.h"
#include "behaviours/containers/stackable.h"
#include "behaviours/toolkit/effect.h"
#include "core/game/audio_controller.h"
#include "core/game/camera_manager.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"

// Scripts that answer a tap.
namespace {

// Nothing can be stacked on these things before somebody has touched them once.
class KTCHomeClickActiveStack : public KTBehaviour {
    COMPONENT(KTCHomeClickActiveStack, KTBehaviour)
    std::vector<Ref<KTDraggableObject>> stackables;

    void WhenLoaded() override {
        for (auto& item : stackables)
            if (item) ListenOnce(item->OnPointerDown, &Self::Item_OnPointerDown);
    }

  private:
    void Item_OnPointerDown(Object* sender, Vector2) {
        if (auto item = As<Component>(sender)->Get<KTEStackable>()) item->canStackOnTopOfThis = true;
    }
};
DESCRIBE(KTCHomeClickActiveStack, stackables)
.NotSaved();

// Every tap plays the next state of its animator.
class KTCHomeClickAnimator : public KTInteractive {
    COMPONENT(KTCHomeClickAnimator, KTInteractive)
    std::vector<std::string> state;
    int index = 0;  // of the state that was played last

    void OnPointerDown(Object*, Vector2) override {
        auto animator = Get<Animator>();
        if (!animator || state.empty()) return;
        index = (index + 1) % int(state.size());
        animator->Play(state[size_t(index)]);
    }

    void SetCollider() {  // changes whether fingers can touch it
        for (auto* collider : gameObject->AllBelow<Collider2D>()) collider->SetEnabled(!collider->Enabled());
    }
};
DESCRIBE(KTCHomeClickAnimator, state, index)
.NotSaved();
METHODS(KTCHomeClickAnimator, SetCollider);

// Every tap plays one of several sounds, in turn or at random.
class KTCHomeClickSound : public KTInteractive {
    COMPONENT(KTCHomeClickSound, KTInteractive)
    enum class Style : int32_t { sequence, random };
    std::vector<Ref<AudioClip>> sounds;
    Style sequence{};

    void OnTapped(Object* sender, Vector2 position) override { OnPointerDown(sender, position); }
    void OnPointerDown(Object*, Vector2) override {
        if (sounds.empty()) return;
        int count = int(sounds.size());
        int next =
            sequence == Style::random ? Random::Below(count) : std::exchange(clickCount, (clickCount + 1) % count);
        PlaySound(sounds[size_t(next)]);
    }

  private:
    int clickCount = 0;
};
DESCRIBE(KTCHomeClickSound, sounds, sequence);
ENUM(KTCHomeClickSound::Style, sequence, random)

// A tap empties a bin.
class KTCHomeClickTrash : public KTInteractive {
    COMPONENT(KTCHomeClickTrash, KTInteractive)
    Ref<KTSocket> socket;

    void OnPointerDown(Object*, Vector2) override {
        if (!socket) return;
        for (auto* thing : socket->gameObject->AllBelow<KTDraggableObject>(Inactive::Include)) thing->DestroyMe();
    }
};
DESCRIBE(KTCHomeClickTrash, socket);

// A tap plays an effect. The effect can't be played again before the sound of the tap has ended.
class KTCHomeClickableParticleSystem : public KTInteractive {
    COMPONENT(KTCHomeClickableParticleSystem, KTInteractive)
    Effect psInstantiater;  // if not set: the first effect below this object

    void Start() override {
        if (!psInstantiater) psInstantiater = Below<KTEInstantiateParticleSystem>();
    }

    void OnPointerDown(Object*, Vector2) override {
        auto sound = Clickable()->pointerDownSound;
        if (!sound || IsWaiting()) return;
        After(sound->Length(), &Self::ResetCooldown);
        psInstantiater.Play();
    }

  private:
    void ResetCooldown() {}
};
DESCRIBE(KTCHomeClickableParticleSystem, psInstantiater)
.NotSaved();

// A tap makes all fingers drop the things that they hold.
class KTCHomeDiscardHoldObjects : public KTInteractive {
    COMPONENT(KTCHomeDiscardHoldObjects, KTInteractive)
    void OnPointerDown(Object*, Vector2) override { KTCameraManager::Instance()->DropAllObjects(); }
};
DESCRIBE(KTCHomeDiscardHoldObjects)
.NotSaved();

// A tap starts or stops the sprite animation on the same object, together with a sound.
class KTCHomeSpriteAnimation : public KTInteractive {
    COMPONENT(KTCHomeSpriteAnimation, KTInteractive)
    Ref<AudioClip> sound;
    float volume = 1;
    bool is3D = true, loop = true;
    float delay = 0;  // seconds until the sound begins

    void Start() override {
        noise = KeepSound(sound, volume);
        if (noise) {
            noise.Controller()->SetIs3D(is3D);
            noise.Controller()->SetLoop(loop);
        }
        auto pictures = Get<KTESpriteAnimation>();
        if (pictures && pictures->IsPlaying()) StartSound(*pictures);
    }

    void OnPointerDown(Object*, Vector2) override {
        auto pictures = Get<KTESpriteAnimation>();
        if (!pictures) return;
        if (!pictures->IsPlaying()) {
            pictures->PlayAnimation();
            StartSound(*pictures);
        } else if (pictures->loop) {
            pictures->StopAnimation();
            StopSound();
        }
    }

  private:
    void StartSound(const KTESpriteAnimation& pictures) {
        noise.Play(delay);
        CancelAfter(&Self::StopSound);  // the call that still waits from the last tap
        if (!pictures.loop) After(pictures.frameSpeed * float(pictures.sprites.size()), &Self::StopSound);
    }

    void StopSound() { noise.Stop(); }
    OwnSound noise;
};
DESCRIBE(KTCHomeSpriteAnimation, sound, volume, is3D, loop, delay)
.NotSaved();

}  // namespace
