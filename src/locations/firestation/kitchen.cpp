#include "behaviours/animation/frame_animation.h"
#include "behaviours/food/liquid_item.h"
#include "behaviours/food/plate.h"
#include "behaviours/food/water_filler.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"

// The kitchen of the fire station.
namespace {

// A dial with three settings. It turns when the finger lifts.
class KTCFireStationMicrowaveIntensity : public TapCycle {
    COMPONENT(KTCFireStationMicrowaveIntensity, TapCycle)
    int counter = 0;  // the setting, from 0 to 2

    void OnPointerDown(Vector2) override {}
    void OnPointerUp(Vector2) override { Next(); }

  protected:
    int& Current() override { return counter; }
    int Count() const override { return 3; }
    void Show(int setting) override { SetLocalRotation(-60.f * float(setting)); }
};
DESCRIBE(KTCFireStationMicrowaveIntensity, counter).NotSaved();

// Serves a plate with food on it.
class KTCSpawnInPlate : public KTBehaviour {
    COMPONENT(KTCSpawnInPlate, KTBehaviour)
    RComponent Plate;        // the plate from spawnerPlate
    bool isSpawned = false;  // the plate is in the room
    Ref<KTConstantSpawner> spawnerFood, spawnerPlate;
    float clearedAfter = 0;  // seconds; then an empty plate disappears, and can be served again. 0: it stays

    void WhenLoaded() override {
        if (plate || !spawnerPlate || !spawnerFood) return;  // after a pause it still has its plate
        Listen(spawnerPlate->OnDraggableSpawned, &Self::HandleSpawnPlate);
        Listen(spawnerFood->OnDraggableSpawned, &Self::HandleSpawnFood);
        plate = Plate.GetTarget<KTEPlate>();
        auto dish = GetAbove<KTDraggableObject>(plate);
        if (!dish) return;
        Listen(dish->OnDestroyEvent, &Self::HandleOnDestroy);
        Listen(plate->PlateSocket()->OnRemovedObject, &Self::HandleTaken);
        HandleTaken();
        bool isServed = plate->PlateSocket()->Count() > 0;
        if (!isServed && dish->transform->IsWithin(spawnerPlate->spawnTargets.at(0))) HandleSpawnPlate();
    }

  private:
    void HandleOnDestroy() { isSpawned = false; }
    void HandleTaken() {
        if (clearedAfter > 0) Postpone(clearedAfter, &Self::ClearAway);
    }

    void ClearAway() {
        if (!isSpawned || !plate || plate->PlateSocket()->Count() > 0) return;
        auto dish = plate->Above<KTDraggableObject>();
        if (dish->IsMoving() || dish->HaveASocketParent())
            HandleTaken();
        else
            dish->DestroyMe();
    }

    void HandleSpawnPlate() {
        isSpawned = true;
        auto food = WaitingFood();
        if (food && plate) Serve(food);
        if (!food && spawnerFood->AvailItemsCount() > 0) spawnerFood->GenerateNewItem();  // calls HandleSpawnFood
    }

    void HandleSpawnFood(KTDraggableObject* food) {
        if (!plate)
            food->SetWorldPosition(spawnerPlate->spawnTargets.at(0)->Position());
        else if (isSpawned)
            Serve(food);
    }

    Ref<KTDraggableObject> WaitingFood() const { return spawnerFood->spawnTargets.at(0)->Within<KTDraggableObject>(); }
    void Serve(const Ref<KTDraggableObject>& food) {
        if (plate->PlateSocket()->CanRecieve(food) && plate->PlateSocket()->Receive(food))
            StartRoutine(YSetActive(food));
    }

    Routine YSetActive(Ref<KTDraggableObject> food) {  // the food may still have been growing
        co_await Seconds(0.5f);
        if (!food) co_return;
        food->SetScale({1, 1});
        food->SetActive(true);
    }

    Ref<KTEPlate> plate;
};
DESCRIBE(KTCSpawnInPlate, Plate, isSpawned, spawnerFood, spawnerPlate, clearedAfter).ContentOnly({"clearedAfter"});

// A button that fills the cup below.
class KTCFireStationFridgeCreateWater : public KTInteractive {
    COMPONENT(KTCFireStationFridgeCreateWater, KTInteractive)
    Ref<GameObject> ps;  // the water: an effect or a particle system
    bool isOn = false;
    Ref<KTSocket> socket;  // of the cup
    Ref<AudioClip> sound1;

    void Start() override {
        running.signs.sound = LoopSound(sound1);
        if (socket) Listen(socket->OnRemovedObject, &Self::HandleRemove);
    }

    void OnPointerDown(Vector2) override {
        cup = socket ? GetWithin<KTELiquidItem>(socket->FirstPresent()) : nullptr;
        if (!cup || cup->IsFilled()) return;
        running.Begin(this, kSeconds, &Self::StopWater);
        running.lock.Close(this);
        SetRunning(true);
        auto water = GetWithin<ParticleSystem>(ps);
        cup->FillAll(0.05f / kSeconds, water ? water->startColor.min : kWater);
    }

  private:
    static constexpr float kSeconds = 3;
    static constexpr Color kWater{0.6f, 0.84f, 0.96f, 1};  // in the cup, if there is no water to be seen

    void HandleRemove() {
        if (running && cup) cup->StopFilling();
        running.Finish();
    }

    void SetRunning(bool on) {
        isOn = on;
        PlayOrStop(GetWithin<ParticleSystem>(ps).get(), on);
    }

    void StopWater() { SetRunning(false); }

    TimedWork running;
    Ref<KTELiquidItem> cup;
};
DESCRIBE(KTCFireStationFridgeCreateWater, ps, isOn, socket, sound1).NotSaved();

// A water tap. A finger starts its animation.
class KTCFirestationTap : public KTInteractive {
    COMPONENT(KTCFirestationTap, KTInteractive)
    RComponent tapanim;
    void OnPointerDown(Vector2) override {
        if (auto water = tapanim.GetTarget<KTEObjectAnimation>()) water->PlayTheAnimation();
    }
};
DESCRIBE(KTCFirestationTap, tapanim).NotSaved();

// Beside a KTEWaterFiller that has a lamp for running water. If a vessel is being filled, this lamp goes out as soon as
// the finger lets go of the button.
class KTCWaterfillerFix : public KTBehaviour {
    COMPONENT(KTCWaterfillerFix, KTBehaviour)
    void Start() override {
        for (auto& entry : Get<KTEWaterFiller>()->buttons)
            if (entry.button) Listen(entry.button->OnPointerUp, &Self::HandleClick);
    }

  private:
    void HandleClick() {
        auto machine = Get<KTEWaterFiller>();
        auto thing = machine->socket ? machine->socket->FirstChild() : nullptr;
        if (!thing) PlayAnim(machine->isPlaying);
        if (GetFrom<KTELiquidItem>(thing)) PlayAnim(false);
    }

    void PlayAnim(bool isOn) {
        if (auto lamp = Get<KTEWaterFiller>()->anim) lamp->Play(isOn ? "on" : "off");
    }
};
DESCRIBE(KTCWaterfillerFix).Needs<KTEWaterFiller>();

}  // namespace
