#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"

// Lamps, vending machines and other appliances in the garage and the showroom.
namespace {

// An air conditioner.
class KTCGarageAC : public SwitchedProp {
    COMPONENT(KTCGarageAC, SwitchedProp)
    Effect ps;  // the wind
    Ref<AudioClip> Sound;

    void Start() override {
        whileOn = {.sound = LoopSound(Sound), .effect = ps};
        Super::Start();
    }
};
DESCRIBE(KTCGarageAC, ps, Sound);

// A radio.
class KTCGarageRadio : public SwitchedProp {
    COMPONENT(KTCGarageRadio, SwitchedProp)
    Effect ps;  // notes
    Ref<AudioClip> loop;
    Ref<GameObject> LED;

    void Start() override {
        whileOn = {.seen = LED, .sound = LoopSound(loop), .effect = ps};
        Super::Start();
    }
};
DESCRIBE(KTCGarageRadio, ps, loop, LED).NotSaved();

// A tap shows a part of this thing, and the next tap hides it.
class KTCGarageClickableGameObjectOnOff : public SwitchedProp {
    COMPONENT(KTCGarageClickableGameObjectOnOff, SwitchedProp)
    Ref<GameObject> GO;

    void Start() override {
        whileOn.seen = GO;
        Super::Start();
    }
};
DESCRIBE(KTCGarageClickableGameObjectOnOff, GO).NotSaved();

// A cash register. A tap opens and shuts its drawer. It gives coins only while the drawer is shut.
class KTCGarageCashRegister : public KTInteractive {
    COMPONENT(KTCGarageCashRegister, KTInteractive)
    Ref<GameObject> box;  // the open drawer

    void WhenLoaded() override { SetOpen(box && box->ActiveSelf()); }  // as it was left
    void OnPointerUp(Vector2) override { SetOpen(!isOpen); }

  private:
    void SetOpen(bool open) {
        isOpen = open;
        SetShown(box, open);
        if (auto coins = Get<KTClickSpawner>()) coins->canSpawn = !open;
    }

    bool isOpen = false;
};
DESCRIBE(KTCGarageCashRegister, box);

// A coffee machine. After a tap it steams for a moment.
class KTCGarageCoffeeMachineParticle : public KTInteractive {
    COMPONENT(KTCGarageCoffeeMachineParticle, KTInteractive)
    Effect ps;

    void OnPointerDown(Vector2) override {
        steaming.signs.effect = ps;
        steaming.Begin(this, 2, [] {});
    }

  private:
    TimedWork steaming;
};
DESCRIBE(KTCGarageCoffeeMachineParticle, ps);

// A screen. Every tap shows the next picture.
class KTCGarageScreenCtrl : public TapCycle {
    COMPONENT(KTCGarageScreenCtrl, TapCycle)
    List<Ref<GameObject>> images;

    void Start() override {  // as it was left
        auto shown = std::ranges::find_if(images, [](auto& image) { return image && image->ActiveSelf(); });
        if (shown != images.end()) count = int(shown - images.begin());
        Super::Start();
    }

  private:
    int& Current() override { return count; }
    int Count() const override { return int(images.size()); }
    void Show(int number) override { ShowOnly(images, number); }
    int count = 0;
};
DESCRIBE(KTCGarageScreenCtrl, images).NotSaved();

// A vending machine. A snack falls into the tray; the tray's flap stays open until somebody takes the snack.
class KTCGarageVendingMachine : public KTBehaviour {
    COMPONENT(KTCGarageVendingMachine, KTBehaviour)
    Ref<GameObject> block;  // keeps fingers off the button meanwhile
    Ref<KTEObjectAnimation> anim;
    Ref<AudioClip> Sound;

    void WhenLoaded() override {
        auto spawner = Get<KTClickSpawner>();
        Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
        auto snack = GetWithin<KTDraggableObject>(spawner->spawnTarget ? spawner->spawnTarget.get() : transform);
        SetBlocked(false);
        if (snack) WaitForTap(snack);
    }

  private:
    void Spawner_OnDraggableSpawned(KTDraggableObject* snack) {
        constexpr float kFall = 0.7f;
        PlaySoundHere(Sound);
        MoveFlap();
        Tween::MoveFrom(snack, {snack->WorldPosition().x, snack->WorldPosition().y + kFall}, 0.3f).Ease(Ease::InQuad);
        Tween::RotateBy(snack->Sprites(), 1, 0.3f).Ease(Ease::Linear);
        WaitForTap(snack);
    }

    void WaitForTap(KTDraggableObject* snack) {
        SetBlocked(true);
        ListenOnce(snack->OnPointerDown, &Self::Draggable_OnPointerDown);
    }

    void Draggable_OnPointerDown() {
        if (!isBlocked) return;
        SetBlocked(false);
        MoveFlap();
    }

    void SetBlocked(bool blocked) {
        isBlocked = blocked;
        SetShown(block, blocked);
    }

    void MoveFlap() {
        if (anim) anim->PlayAnimation();
    }

    bool isBlocked = false;
};
DESCRIBE(KTCGarageVendingMachine, block, anim, Sound);

// A street lamp. Too many taps break its bulb; after a minute there is a new bulb.
class KTCGarageStreetLamps : public KTBehaviour {
    COMPONENT(KTCGarageStreetLamps, KTBehaviour)
    Ref<SpriteRenderer> lightOn, lightBroke;
    Ref<KTClickableObject> click;
    Ref<AudioClip> onAndOffSound, brokenSound;
    Effect particleInstantiate;
    int clickCount = 5;     // taps that break the bulb
    bool turnsOff = false;  // every second tap turns the lamp off

    void Start() override {
        if (click) Listen(click->OnPointerDown, &Self::HandleTap);
        left = clickCount;
    }

  private:
    void HandleTap() {
        constexpr float kMend = 60;
        if (mending) return;
        PlaySoundHere(onAndOffSound);
        if (--left > 0) {
            if (lightOn) SetPictureShown(lightOn, !turnsOff || !lightOn->Enabled());
            return;
        }
        SetWhole(false);
        PlaySoundHere(brokenSound);
        particleInstantiate.Play();
        mending.Begin(this, kMend, &Self::WorkingAgain);
    }

    void WorkingAgain() {
        left = clickCount;
        SetWhole(true);
    }

    void SetWhole(bool isWhole) {
        if (lightOn) SetPictureShown(lightOn, isWhole);
        if (lightBroke) SetPictureShown(lightBroke, !isWhole);
    }

    int left = 0;
    TimedWork mending;
};
DESCRIBE(KTCGarageStreetLamps, lightOn, lightBroke, click, onAndOffSound, brokenSound, particleInstantiate, clickCount,
         turnsOff)
    .Ignores({"clickCountOnStart", "isWorking"})
    .NotSaved();

}  // namespace
