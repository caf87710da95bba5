#include "behaviours/food/food_item.h"
#include "behaviours/taps/touch_effects.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/in_front.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// What moves, sounds and puffs in the bakery.
namespace {

// The cake in the window. Every tap gives a slice, nine in all. The first slice takes the decoration on top with it.
class KTCEntranceWindowCakeHandler : public KTBehaviour {
    COMPONENT(KTCEntranceWindowCakeHandler, KTBehaviour)
    Ref<GameObject> slice;             // a template
    List<Ref<GameObject>> cakeStates;  // by slices left; 4 is the lower half, shown below more slices
    Ref<GameObject> topDecoration;
    float spread = 0;    // between slices: they fall to the right and to the left of the finger in turn
    Vector2 topOnSlice;  // where the first slice carries the decoration

    void Start() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
        ShowCake();
    }

  private:
    static constexpr int kWhole = 9, kHalf = 4;
    void ShowCake() {
        for (int i = 0; i < int(cakeStates.size()); ++i)
            SetShown(cakeStates[i], left > 0 && (i == left || (i == kHalf && left > kHalf)));
        SetShown(topDecoration, left == kWhole);
    }

    void HandleTap(Vector2 finger) {
        if (left < 1) return;
        if (slice) DropSlice(finger);
        --left;
        ShowCake();
    }

    void DropSlice(Vector2 finger) {
        auto piece = Instantiate(slice.get(), transform)->Get<KTDraggableObject>();
        piece->SetActive(true);  // the template may be hidden
        RemoveOldest(piece->GetName());
        int cut = kWhole - left;
        piece->SetWorldPosition(finger + Vector2(spread * float((cut + 1) / 2) * (cut % 2 ? 1.f : -1.f), 0));
        if (left == kWhole && topDecoration) {
            auto* top = Instantiate(topDecoration.get(), piece->Sprites()->transform);
            top->transform->SetLocalPosition(topOnSlice);
        }
        piece->BeginDrop();
    }

    // Removes the oldest slice that nobody holds if more of them lie around than a whole cake has.
    static void RemoveOldest(const std::string& name) {
        auto slices = GameObject::FindAll<KTDraggableObject>();
        std::erase_if(slices, [&](auto* thing) { return thing->GetName() != name || !KTSpawnerBase::IsUnused(thing); });
        if (int(slices.size()) > kWhole) Destroy(slices.front()->gameObject);
    }

    int left = kWhole;
};
DESCRIBE(KTCEntranceWindowCakeHandler, slice, cakeStates, topDecoration, spread, topOnSlice)
    .ContentOnly({"spread", "topOnSlice"});

// A big wheel for cupcakes, which hang upright. A tap starts and stops it.
class KTCBakeryCupcakeWheel : public SwitchedProp {
    COMPONENT(KTCBakeryCupcakeWheel, SwitchedProp)
    List<Ref<GameObject>> supports;
    Ref<AudioClip> sound;
    Ref<GameObject> wheel;

    void Start() override {
        Super::Start();
        whileOn.sound = LoopSound(sound);  // a wheel that turns from the start is silent until it is switched on again
    }

    void Switch(bool on) override {
        Super::Switch(on);
        if (!wheel) return;
        Tween::Stop(wheel);
        if (on) Tween::RotateBy(wheel, -1, 8).Ease(Ease::Linear).Loop();
    }

    void LateUpdate() override {
        if (!isOn || !wheel) return;
        for (auto& support : supports)
            if (support) support->transform->SetLocalEuler({0, 0, -wheel->transform->LocalEuler().z});
    }
};
DESCRIBE(KTCBakeryCupcakeWheel, supports, sound, wheel, isOn);

// A sign: its loaves rock, the hat hops and the rolling pin dips. Each of them may be missing.
class KTCBakeryBreadAnimation : public KTInteractive {
    COMPONENT(KTCBakeryBreadAnimation, KTInteractive)
    Ref<Transform> breadLeft, breadRight, hat, roller;
    float upperLeftLimit = 0, lowerLeftLimit = 0, upperRightLimit = 0, lowerRightLimit = 0;  // degrees
    float upperHatPos = 0, lowerRollerPos = 0;

    void Start() override {
        if (breadLeft) left = breadLeft->LocalEuler().z;
        if (breadRight) right = breadRight->LocalEuler().z;
        if (hat) hatAt = hat->LocalPosition().y;
        if (roller) rollerAt = roller->LocalPosition().y;
    }

    void OnPointerDown(Vector2) override {
        if (!moving) moving = StartRoutine(Move());
    }

    void BeforeSave() override { ResetPose(); }

  private:
    void ResetPose() {
        moving.Stop();
        Pose(0, 0);
    }

    // turn: how far the loaves are turned, from -1 to 1. moved: how far hat and rolling pin have moved, from 0 to 1.
    void Pose(float turn, float moved) {
        auto rock = [&](const Ref<Transform>& loaf, float start, float upper, float lower) {
            float angle = start + DeltaAngle(start, turn > 0 ? upper : lower) * std::abs(turn);
            if (loaf) loaf->SetLocalEuler({0, 0, angle});
        };
        rock(breadLeft, left, upperLeftLimit, lowerLeftLimit);
        rock(breadRight, right, upperRightLimit, lowerRightLimit);
        PlaceAt(hat, OnlyY(Lerp(hatAt, upperHatPos, moved)));
        PlaceAt(roller, OnlyY(Lerp(rollerAt, lowerRollerPos, moved)));
    }

    Routine Move() {
        co_await Over(1.5f, [this](float part) {
            float swing = part * 3 * kPi;
            Pose(std::sin(2 * swing), std::abs(std::sin(swing)));
        });
        Pose(0, 0);
    }

    float left = 0, right = 0, hatAt = 0, rollerAt = 0;
    RoutineHandle moving;
};
DESCRIBE(KTCBakeryBreadAnimation, breadLeft, breadRight, hat, roller, upperLeftLimit, lowerLeftLimit, upperRightLimit,
         lowerRightLimit, upperHatPos, lowerRollerPos)
    .NotSaved();

// A sign with a pizza. After a tap a slice is pulled out of the pizza three times, and the cheese gets long.
class KTCBakeryPizzaAnimation : public KTInteractive {
    COMPONENT(KTCBakeryPizzaAnimation, KTInteractive)
    Ref<Transform> cheese, pizzaSlice;  // each may be missing
    Vector3 pizzaEndPosition;
    float cheeseEndScale = 1;

    void Start() override {
        if (pizzaSlice) place = pizzaSlice->LocalPosition();
        if (cheese) length = cheese->LocalScale().y;
    }

    void OnPointerDown(Vector2) override {
        if (!pulling) pulling = StartRoutine(StartAnimation());
    }

    void BeforeSave() override {
        if (!pulling) return;
        pulling.Stop();
        Pose(0);
    }

  private:
    void Pose(float part) {
        PlaceAt(pizzaSlice, Lerp(place, pizzaEndPosition, part));
        if (cheese) cheese->SetLocalScale({1, Lerp(length, cheeseEndScale, part), 1});
    }

    Routine StartAnimation() {
        for (int pull = 0; pull < 3; ++pull)
            co_await Over(1.2f, [this](float part) { Pose(1 - std::abs(2 * part - 1)); });
    }

    Vector3 place;
    float length = 1;
    RoutineHandle pulling;
};
DESCRIBE(KTCBakeryPizzaAnimation, cheese, pizzaSlice, pizzaEndPosition, cheeseEndScale).NotSaved();

// A picture that is chosen by chance whenever the town is opened.
class KTCDisplayRandomImage : public KTBehaviour {
    COMPONENT(KTCDisplayRandomImage, KTBehaviour)
    List<Ref<Sprite>> imageList;
    void Start() override {
        if (!imageList.empty()) Get<SpriteRenderer>()->SetSprite(RandomOf(imageList));
    }
};
DESCRIBE(KTCDisplayRandomImage, imageList).NotSaved();

// The menu over the counter.
class KTCPizzaRoomChangePizzas : public TapCycle {
    COMPONENT(KTCPizzaRoomChangePizzas, TapCycle)
    int currentIndex = 0;  // -1: of the picture that is seen, also after a restart
    List<Ref<Sprite>> sprites;

    void Start() override {  // the picture stays until the first tap
        if (currentIndex < 0) currentIndex = IndexOf(sprites, Within<SpriteRenderer>()->GetSprite(), 0);
    }

  protected:
    int& Current() override { return currentIndex; }
    int Count() const override { return int(sprites.size()); }
    void Show(int number) override { Within<SpriteRenderer>()->SetSprite(sprites[number]); }
};
DESCRIBE(KTCPizzaRoomChangePizzas, currentIndex, sprites).NotSaved();

// A place with flour, which flies up where a finger taps.
class KTCParticleSystemDust : public KTInteractive {
    COMPONENT(KTCParticleSystemDust, KTInteractive)
    Ref<ParticleSystem> ps;
    bool setRotationZero = true;

    void OnPointerDown(Vector2 finger) override {
        if (!ps) return;
        auto turn = setRotationZero ? Quaternion() : ps->transform->LocalRotation();
        auto dust = Instantiate(ps->gameObject, finger, turn, transform->Parent());
        dust->hideFlags |= GameObject::DontSave;
        dust->SetActive(true);
        auto* group = dust->Add<SortingGroup>();
        group->SetSortingLayer("S_INTERACTIVE");
        group->SetSortingOrder(kInFront);
        auto puff = dust->Get<ParticleSystem>();
        puff->Play();
        Destroy(dust, puff->duration + puff->startLifetime.max);
    }
};
DESCRIBE(KTCParticleSystemDust, ps, setRotationZero).NotSaved();

// A loudspeaker that throbs while it plays.
class KTCSpeakerScaleTweener : public SwitchedProp {
    COMPONENT(KTCSpeakerScaleTweener, SwitchedProp)
    Ref<AudioClip> sound;
    Effect psInstance;
    float volume = 1;

    void Start() override {
        whileOn = {.sound = LoopSound(sound, volume), .effect = psInstance};
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        Tween::Stop(this);
        if (on) Throb();
    }

    void Play() { Switch(true); }
    void Stop() { Switch(false); }

  private:
    void Throb() { Tween::PunchScale(this, {0.1f, 0.1f, 0}, 0.2f).Then(this, &Self::Throb); }
};
DESCRIBE(KTCSpeakerScaleTweener, sound, psInstance, volume).NotSaved();
METHODS(KTCSpeakerScaleTweener, Play, Stop);

}  // namespace
