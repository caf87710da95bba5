#include "behaviours/food/drink_tap.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"

// The machines that fill cups in the juice bar beside the playground.
namespace {

// A juice dispenser: a tank with a gauge, a spout and a button for each juice. If the tank is nearly empty when a cup
// is taken away, it fills itself again.
class KTCBakeryJuiceDispenserWithLevel : public KTBehaviour {
    COMPONENT(KTCBakeryJuiceDispenserWithLevel, KTBehaviour)
    struct WaterButton {
        RECORD(WaterButton)
        Ref<KTClickableObject> button;
        Color color = kWhite;
    };
    std::vector<WaterButton> buttons;
    Ref<ParticleSystem> particle;  // the stream; replaced by that of particleInstantiate, if set
    Ref<KTSocket> socket;          // below the spout
    Ref<SpriteRenderer> juiceLevel;
    Ref<AudioClip> onSound, offSound, loopSound;
    Effect particleInstantiate;
    bool isPlaying = false;  // changes at every press; true: the next cup gets a drop at once

    void Start() override {
        beginning = KeepSound(onSound);
        running = LoopSound(loopSound);
    }

    void WhenLoaded() override {
        if (particleInstantiate) particle = particleInstantiate->ParticleSystem();
        for (auto& juice : buttons) Listen(juice.button->OnPointerDown, &Self::HandleClick);
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        Listen(socket->OnRemovedObject, &Self::HandleRemove);
        if (auto cup = socket->FirstChild()) item = cup->Get<KTELiquidItem>();
    }

    void HandleClickOnEmpty(bool playIt) {
        if (item) return;
        PlaySound(isPlaying);
        SetStreaming(playIt && !(particle && particle->IsPlaying()));
    }

  private:
    static constexpr int kNone = -1;
    static constexpr float kLow = 0.21f, kNearlyFull = 0.96f;

    void HandleClick(Object* pressed) {
        isPlaying = !isPlaying;
        auto juice = std::ranges::find_if(buttons, [=](auto& entry) { return entry.button == pressed; });
        int chosen = int(juice - buttons.begin());
        bool hasPoured = pouring == chosen;
        StopFill();
        if (item && item->IsFilled()) return;
        PlaySound(false);
        if (hasPoured || !item) return;
        PlaySound(true);
        if (particle) particle->startColor = juice->color;
        SetStreaming(true);
        pouring = chosen;
        filling = StartRoutine(YFill(juice->color));
    }

    void HandleRecieve(KTDraggableObject* cup) {
        refilling.Stop();
        item = cup->Get<KTELiquidItem>();
        if (!item || !isPlaying || buttons.empty()) return;
        auto& button = buttons.front().button;
        button->PointerDown(button->WorldPosition());
        button->PointerUp(button->WorldPosition());
        StopFill();
    }

    void HandleRemove() {
        item = nullptr;
        StopFill();
        if (Level() <= kLow) refilling = StartRoutine(FillDispenser());
    }

    Routine YFill(Color juice) {
        while (item && !item->IsFilled()) {
            SetLevel(std::max(0.f, Level() - 0.02f));
            item->Fill(0.05f, juice);
            co_await Seconds(0.1f);
        }
        StopFill();
        PlaySound(false);
    }

    Routine FillDispenser() {
        while (Level() < kNearlyFull) {
            SetLevel(Level() + 0.1f);
            co_await Seconds(0.2f);
        }
        SetLevel(1);
    }

    void StopFill() {
        filling.Stop();
        running.Stop();
        SetStreaming(false);
        pouring = kNone;
    }

    float Level() const { return juiceLevel->transform->LocalScale().y; }
    void SetLevel(float part) { juiceLevel->transform->SetLocalScale({1, part, 1}); }
    void SetStreaming(bool on) {
        if (!particle) return;
        if (on) {
            particle->Play();
            return;
        }
        particle->Stop();
        particle->Clear();
    }

    void PlaySound(bool isOn) {
        running.PlayOrStop(isOn);
        if (!isOn)
            Super::PlaySound(offSound);
        else if (socket->Count() > 0 && !beginning.IsPlaying())
            beginning.Play();
    }

    OwnSound beginning, running;
    int pouring = kNone;  // index of the button whose juice flows
    Ref<KTELiquidItem> item;
    RoutineHandle filling, refilling;
};
DESCRIBE(KTCBakeryJuiceDispenserWithLevel, buttons, particle, socket, juiceLevel, onSound, offSound, loopSound,
         particleInstantiate, isPlaying)
    .NotSaved();
DESCRIBE(KTCBakeryJuiceDispenserWithLevel::WaterButton, button, color);
METHODS(KTCBakeryJuiceDispenserWithLevel, HandleClickOnEmpty);

// A juice press with a lever.
class KTCBakeryJuiceMachine : public DrinkTap {
    COMPONENT(KTCBakeryJuiceMachine, DrinkTap)
    Ref<GameObject> leverOn, leverOff;

  private:
    void ShowTap(bool on) override {
        if (leverOn) leverOn->SetActive(on);
        if (leverOff) leverOff->SetActive(!on);
    }

    float SpillTime() const override { return 2; }
};
DESCRIBE(KTCBakeryJuiceMachine, liquidColor, liquidLevel, sound, soundWithNoGlass, partInst, refills, refillInterval,
         isOn, refillWhenEmpty, leverOn, leverOff, _socket);

// The steam above two machines, while at least one of them fills a cup.
class KTCBakeryCoffeeMachineParticleSystem : public KTBehaviour {
    COMPONENT(KTCBakeryCoffeeMachineParticleSystem, KTBehaviour)
    Effect psInst;
    Ref<KTCBakeryJuiceMachine> left, right;
    bool leftIsOn = false, rightIsOn = false;

    void Start() override {
        leftIsOn = rightIsOn = false;  // both machines are off after a save
        for (auto& machine : {left, right}) {
            Listen(machine->OnFilling, &Self::HandleFilling);
            Listen(machine->OnIsFull, &Self::HandleFull);
        }
    }

  private:
    void HandleFilling(Object* machine) { SetFilling(machine, true); }
    void HandleFull(Object* machine) { SetFilling(machine, false); }
    void SetFilling(const Object* machine, bool on) {
        (machine == left.get() ? leftIsOn : rightIsOn) = on;
        psInst.PlayOrStop(leftIsOn || rightIsOn);
    }
};
DESCRIBE(KTCBakeryCoffeeMachineParticleSystem, psInst, left, right, leftIsOn, rightIsOn);

// A water tap. While it runs, a cup that is held below is drawn under the spout and filled.
class KTCBakeryFaucet : public KTInteractive {
    COMPONENT(KTCBakeryFaucet, KTInteractive)
    Ref<Transform> faucet;  // the handle
    bool isOn = false;
    Ref<SpriteRenderer> water;
    float maxY = 0, minY = 0;  // the water's local height while it runs, and when it is off
    Ref<AudioClip> waterSound, pourSound;
    Effect psInst;
    Ref<KTSocket> glassSocket;  // below the spout
    float rotation = 0;         // degrees of the handle, when open
    Vector2 glassPosition;      // of a cup, from the faucet

    void Start() override {
        running = LoopSound(waterSound);
        pouring = LoopSound(pourSound);
        isOn |= std::abs(DeltaAngle(0, faucet->LocalEuler().z)) > 1;  // as in the save
        faucet->SetLocalEuler({0, 0, isOn ? rotation : 0});
        SetWater(isOn, isOn);
        UpdateStream();
    }

    void WhenLoaded() override {
        Listen(glassSocket->OnDraggableHoldOverMe, &Self::GlassSocket_OnDraggableHoldOverMe);
        Listen(glassSocket->OnDraggableExitOverMe, &Self::GlassSocket_OnDraggableExitOverMe);
    }

    void OnPointerDown(Vector2) override { StartRoutine(PlayAnimation()); }

  private:
    Routine PlayAnimation() {
        constexpr float kTurn = 0.5f;  // seconds
        LockFor(kTurn);
        bool opens = !isOn;
        if (!opens) {
            psInst.Stop();
            running.Stop();
        }
        co_await Tween::RotateTo(faucet, opens ? rotation : 0, kTurn).Local().Ease(Ease::Linear);
        isOn = opens;
        if (isOn) UpdateStream();
        fading.Stop();
        fading = StartRoutine(WaterFader(isOn));
    }

    Routine WaterFader(bool comes) {
        co_await Seconds(comes ? 0.2f : 2);
        float alpha = water->GetColor().a, height = water->transform->LocalPosition().y;
        co_await Over(0.2f, [=, this](float part) { water->SetAlpha(Lerp(alpha, comes ? 1.f : 0.f, part)); });
        co_await Over(2, [=, this](float part) { SetHeight(Lerp(height, comes ? maxY : minY, part)); });
    }

    void SetWater(bool seen, bool full) {
        water->SetAlpha(seen ? 1 : 0);
        SetHeight(full ? maxY : minY);
    }

    void SetHeight(float y) {
        Vector3 place = water->transform->LocalPosition();
        water->transform->SetLocalPosition({place.x, y, place.z});
    }

    void UpdateStream() {
        psInst.PlayOrStop(isOn);
        running.PlayOrStop(isOn);
    }

    void GlassSocket_OnDraggableHoldOverMe(KTDraggableObject* held) {
        auto cup = held->Get<KTECup>();
        if (!cup) return;
        if (!isOn) {
            StopFillingCup(cup);
            return;
        }
        held->SetWorldPosition(WorldPosition() + glassPosition);
        if (alreadyCalled) return;
        alreadyCalled = true;
        pouring.Play();
        Listen(cup->OnIsFull, &Self::HandleOnIsFull);
        auto* stream = psInst.System();
        cup->color = stream ? stream->startColor.min : kWhite;
        cup->FillAll(0.05f, cup->color);
    }

    void GlassSocket_OnDraggableExitOverMe(KTDraggableObject* held) {
        if (auto cup = held->Get<KTECup>()) StopFillingCup(cup);
    }

    void StopFillingCup(const Ref<KTECup>& cup) {
        if (!alreadyCalled) return;
        alreadyCalled = false;
        cup->StopFilling();
        pouring.Stop();
        Unlisten(cup->OnIsFull, &Self::HandleOnIsFull);
    }

    void HandleOnIsFull() { pouring.Stop(); }
    OwnSound running, pouring;
    RoutineHandle fading;
    bool alreadyCalled = false;  // the cup that is held there is being filled
};
DESCRIBE(KTCBakeryFaucet, faucet, isOn, water, maxY, minY, waterSound, pourSound, psInst, glassSocket, rotation,
         glassPosition)
    .NotSaved();

// A socket that takes only cups.
class KTCBakeryFaucetSocket : public KTResponse {
    COMPONENT(KTCBakeryFaucetSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !thing->Get<KTECup>(); }
};
DESCRIBE(KTCBakeryFaucetSocket).NotSaved();

}  // namespace
