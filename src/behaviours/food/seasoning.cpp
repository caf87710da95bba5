#include "behaviours/food/vessels.h"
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
    bool is3D = true;

    void Start() override { squirt = LoopSound(sound); }
    void OnPointerHold(Object*, Vector2) override {
        Ref<KTEFoodItem> below = FindFood();
        if (food && food != below) OnStopSaucing(food->gameObject);
        food = below;
        particle.PlayOrStop(bool(food));
        if (!food) {
            squirt.Stop();
            Turn(0, {});
            return;
        }
        if (!squirt.IsPlaying()) squirt.Play();
        bool isLeft = food->WorldPosition().x < WorldPosition().x;
        Turn(isLeft ? rotRight : rotLeft, isLeft ? offsetRight : offsetLeft);
        OnStartSaucing(food->gameObject);
    }

    void OnPointerUp(Object*, Vector2) override {
        if (auto last = std::exchange(food, nullptr)) OnStopSaucing(last->gameObject);
        particle.Stop();
        squirt.Stop();
        Turn(0, {});
    }

  private:
    // The nearest food below the bottle, also if the bottle is in front of it or a little beside it.
    Ref<KTEFoodItem> FindFood() const {
        constexpr Vector2 kAround{0.9f, 1.1f};
        const Vector2 aim = WorldPosition3() + raycastOffset;
        auto distance = [&](auto& item) { return std::abs(item->WorldPosition().x - aim.x); };
        Ref<KTEFoodItem> nearest;
        for (auto* hit :
             Physics2D::OverlapBoxAll(aim + Vector2(0, kAround.y / 2), kAround, 0, LayerMask::Of("L_INTERACTIVE"))) {
            auto found = hit->Get<KTEFoodItem>();
            if (!found || found->generalConsumeSound == KTSoundManager::GeneralConsumingSound::Drink) continue;
            if (!nearest || distance(found) < distance(nearest)) nearest = found;
        }
        return nearest;
    }

    void Turn(float degrees, Vector2 place) {
        auto sprites = Draggable()->Sprites();
        sprites->SetWorldRotation(degrees);
        sprites->SetLocalPosition(place);
    }

    Ref<KTEFoodItem> food;
    OwnSound squirt;
};
DESCRIBE(KTEKetchup, particle, raycastOffset, offsetLeft, rotLeft, offsetRight, rotRight, sound, is3D);

// Salt or pepper. It sprinkles while it is held over a plate with something on it.
class KTESaltAndPepper : public KTInteractive {
    COMPONENT(KTESaltAndPepper, KTInteractive)
    KTSocketTag sock;
    Ref<ParticleSystem> saltPepperPs;
    Ref<AudioClip> saltingorpepperingSound;

    void Start() override { sprinkling = KeepSound(saltingorpepperingSound); }
    void OnOverSocketHold(Object*, KTSocket* socket) override {
        if (isOver || socket->socketTag != sock.socketTag || !socket->Count()) return;
        isOver = true;
        if (saltPepperPs) saltPepperPs->Play();
        sprinkling.Play();
    }

    void OnOverSocketExit(Object*, KTSocket*) override { Stop(); }
    void OnPointerUp(Object*, Vector2) override { Stop(); }

  private:
    void Stop() {
        if (!std::exchange(isOver, false)) return;
        if (saltPepperPs) saltPepperPs->Stop();
        sprinkling.Stop();
    }

    bool isOver = false;
    OwnSound sprinkling;
};
DESCRIBE(KTESaltAndPepper, sock, saltPepperPs, saltingorpepperingSound)
.NotSaved();

// A box of cereal. It fills a bowl with ten flakes each second.
class KTECereal : public KTInteractive {
    COMPONENT(KTECereal, KTInteractive)
    Delegate OnFinnished;  // the bowl is full

    bool leftPour = false;
    Ref<Sprite> cerealSprite;
    Effect instPs;
    Ref<ParticleSystem> cerealParticle;
    float addItemDelay = 0;  // seconds on the way into the bowl
    Ref<AudioClip> fillSound;

    void Start() override {
        if (instPs) cerealParticle = instPs.System();
        filling = LoopSound(fillSound);
    }

    void OnOverSocketHold(Object*, KTSocket* socket) override {
        auto bowl = socket->Above<KTEBowl>();
        if (!bowl) return;
        if (bowl->Count() >= bowl->capacity) {
            if (pouring) {
                Straighten();
                OnFinnished(this);
            }
            return;
        }
        auto* tag = Draggable()->CurrentSocketTag();
        SetWorldPosition(socket->WorldPosition() + Vector2(-0.2f, 0.3f) + (tag ? tag->offset : Vector2()));
        Draggable()->Sprites()->SetLocalRotation(leftPour ? 60 : -60);
        if (!pouring) pouring = StartRoutine(Pour(bowl));
    }

    void OnOverSocketExit(Object*, KTSocket*) override { Straighten(); }
    void OnPointerUp(Object*, Vector2) override { Straighten(); }

  private:
    Routine Pour(Ref<KTEBowl> bowl) {
        co_await Seconds(0.5f);
        if (cerealParticle) {
            cerealParticle->SetSortingOrder(Draggable()->SortingOrder());
            cerealParticle->Play();
        }
        filling.Play();
        co_await Seconds(addItemDelay);
        while (bowl) {
            bowl->AddItem(cerealSprite);
            co_await Seconds(0.1f);
        }
    }

    void Straighten() {
        pouring.Stop();
        pouring = {};
        filling.Stop();
        if (cerealParticle) cerealParticle->Stop();
        Draggable()->Sprites()->SetLocalRotation(0);
    }

    RoutineHandle pouring;
    OwnSound filling;
};
DESCRIBE(KTECereal, leftPour, cerealSprite, instPs, cerealParticle, addItemDelay, fillSound);

}  // namespace
