#include "behaviours/food/drink_tap.h"
#include "behaviours/toolkit/set_shown.h"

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
    List<WaterButton> buttons;
    Ref<ParticleSystem> particle;  // the stream; replaced by that of particleInstantiate, if set
    Ref<KTSocket> socket;          // below the spout
    Ref<SpriteRenderer> juiceLevel;
    Ref<AudioClip> onSound, offSound, loopSound;
    Effect particleInstantiate;
    bool isPlaying = false;  // changes at every press; true: the next cup presses the first button

    void Start() override {
        beginning = KeepSound(onSound);
        running = LoopSound(loopSound);
    }

    void WhenLoaded() override {
        if (particleInstantiate) particle = particleInstantiate->ParticleSystem();
        for (auto& juice : buttons)
            if (juice.button) Listen(juice.button->OnPointerDown, &Self::HandleClick);
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        Listen(socket->OnRemovedObject, &Self::HandleRemove);
        if (auto cup = socket->FirstChild()) item = cup->Get<KTELiquidItem>();
    }

    void BeforeSave() override {  // a restart finds the glass full, and the tank, too
        if (filling && item) item->Fill(1);
        if (refilling) SetLevel(1);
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
        auto vessel = cup->Get<KTELiquidItem>();
        if (vessel && isPlaying && !buttons.empty() && buttons.front().button) {
            auto& button = buttons.front().button;  // pours nothing yet: a drop would spoil the next juice
            button->PointerDown(button->WorldPosition());
            button->PointerUp(button->WorldPosition());
        }
        item = vessel;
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

    float Level() const { return juiceLevel ? juiceLevel->transform->LocalScale().y : 1; }
    void SetLevel(float part) {
        if (!juiceLevel) return;
        Vector3 size = juiceLevel->transform->LocalScale();
        juiceLevel->transform->SetLocalScale({size.x, part, size.z});
    }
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
        else if (socket && socket->Count() > 0 && !beginning.IsPlaying())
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
    void ShowTap(bool on) override { ShowOnOrOff(on, leverOn, leverOff); }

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
            if (!machine) continue;
            Listen(machine->OnFilling, &Self::HandleFilling);
            Listen(machine->OnIsFull, &Self::HandleFull);
        }
    }

  private:
    void HandleFilling(Object* machine) { SetFilling(machine, true); }
    void HandleFull(Object* machine) { SetFilling(machine, false); }
    void SetFilling(const Object* machine, bool on) {
        bool& isFilling = machine == left.get() ? leftIsOn : rightIsOn;
        isFilling = on;
        psInst.PlayOrStop(leftIsOn || rightIsOn);
    }
};
DESCRIBE(KTCBakeryCoffeeMachineParticleSystem, psInst, left, right, leftIsOn, rightIsOn);

}  // namespace
