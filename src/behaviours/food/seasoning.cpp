#include "behaviours/food/vessels.h"
#include "core/game/audio_controller.h"
#include "engine/particles/particle_system.h"

namespace {

// A bottle of ketchup. It squirts from the side onto the food below it.
class KTEKetchup : public KTInteractive {
    COMPONENT(KTEKetchup, KTInteractive)
    using SauceEvent = Event<GameObject*>;
    SauceEvent OnStartSaucing, OnStopSaucing;  // the argument is the food

    Effect particle;
    Vector3 raycastOffset;  // of the place where it looks for food
    Vector2 offsetLeft;     // place and angle of its pictures for food on its right
    float rotLeft = 225;
    Vector2 offsetRight;  // the same for food on its left
    float rotRight = 135;
    Ref<AudioClip> sound;
    bool is3D = true;  // false: the sound is equally loud everywhere

    void Start() override {
        squirt = LoopSound(sound);
        if (squirt) squirt.Controller()->SetIs3D(is3D);
    }
    void OnPointerHold(Vector2) override {
        Ref<KTEFoodItem> foodBelow = FindFood();
        if (!foodBelow) {
            DefaultState();
            return;
        }
        if (food && food != foodBelow) OnStopSaucing(food->gameObject);
        food = foodBelow;
        particle.Play();
        PlayAudio();
        bool isFoodOnLeft = food->WorldPosition().x < WorldPosition().x;
        if (isFoodOnLeft)
            TurnPictures(rotRight, offsetRight);
        else
            TurnPictures(rotLeft, offsetLeft);
        OnStartSaucing(food->gameObject);
    }

    void OnPointerUp(Vector2) override { DefaultState(); }
    void PlayAudio() { squirt.SetPlaying(true); }
    void StopAudio() { squirt.Stop(); }
    void DefaultState() {  // stands up and stops squirting
        if (food) OnStopSaucing(food->gameObject);
        food = nullptr;
        particle.Stop();
        StopAudio();
        TurnPictures(0, {});
    }

  private:
    // The nearest food below the bottle, also if the bottle is in front of it or a little beside it.
    Ref<KTEFoodItem> FindFood() const {
        constexpr Vector2 kAround{0.9f, 1.1f};
        Vector2 aim = WorldPosition3() + raycastOffset;
        auto distance = [&](auto& item) { return std::abs(item->WorldPosition().x - aim.x); };
        Ref<KTEFoodItem> nearest;
        Vector2 middle = aim + Vector2(0, kAround.y / 2);
        for (auto* collider : Physics2D::OverlapBoxAll(middle, kAround, 0, LayerMask::Of("L_INTERACTIVE"))) {
            auto item = collider->Get<KTEFoodItem>();
            if (!item || item->generalConsumeSound == KTSoundManager::GeneralConsumingSound::Drink) continue;
            if (!nearest || distance(item) < distance(nearest)) nearest = item;
        }
        return nearest;
    }

    void TurnPictures(float degrees, Vector2 position) {
        auto sprites = Draggable()->Sprites();
        sprites->SetWorldRotation(degrees);
        sprites->SetLocalPosition(position);
    }

    Ref<KTEFoodItem> food;
    OwnSound squirt;
};
DESCRIBE(KTEKetchup, particle, raycastOffset, offsetLeft, rotLeft, offsetRight, rotRight, sound, is3D);
EVENTS(KTEKetchup, OnStartSaucing, OnStopSaucing);
METHODS(KTEKetchup, PlayAudio, StopAudio, DefaultState);

// Salt or pepper. It sprinkles while it is held over a plate with something on it.
class KTESaltAndPepper : public KTInteractive {
    COMPONENT(KTESaltAndPepper, KTInteractive)
    KTSocketTag sock;
    Ref<ParticleSystem> saltPepperPs;
    Ref<AudioClip> saltingorpepperingSound;

    void Start() override { sprinkling = KeepSound(saltingorpepperingSound); }
    void OnOverSocketHold(KTSocket* socket) override {
        if (isOver || socket->socketTag != sock.socketTag || !socket->Count()) return;
        isOver = true;
        if (saltPepperPs) saltPepperPs->Play();
        sprinkling.Play();
    }

    void OnOverSocketExit(KTSocket*) override { Stop(); }
    void OnPointerUp(Vector2) override { Stop(); }

  private:
    void Stop() {
        if (!isOver) return;
        isOver = false;
        if (saltPepperPs) saltPepperPs->Stop();
        sprinkling.Stop();
    }

    bool isOver = false;  // a plate with something on it
    OwnSound sprinkling;
};
DESCRIBE(KTESaltAndPepper, sock, saltPepperPs, saltingorpepperingSound).NotSaved();
}  // namespace
