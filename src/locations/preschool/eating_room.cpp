#include "behaviours/animation/frame_animation.h"
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"

namespace {

class KTCPreschoolFoodMachineState;

const SensitiveType kPlate = "Consumables\\Plate";

// A button of the food machine. It orders its dish for the plate on the tray, if the machine's door is shut.
class KTCPreschoolDishButton : public KTInteractive {
    COMPONENT(KTCPreschoolDishButton, KTInteractive)
    RComponent rFoodStateMachine;
    RGameObject rPool;  // the food is below it; a spawner only serves one piece at a time
    RComponent rDishSocket;
    RGameObject rMachineDoor;
    Ref<Sprite> onSprite, offSprite;  // the button while its dish is cooked, and otherwise
    RComponent rPart;                 // steam, or another effect with the dish

    void OnPointerDown(Vector2) override;
    void SetLit(bool on) {
        if (auto& picture = on ? onSprite : offSprite) Get<SpriteRenderer>()->SetSprite(picture);
    }

    void SpawnFood(const Ref<KTSocket>& plate) {
        Effect(rPart.GetTarget<KTEInstantiateParticleSystem>()).Play();
        SetLit(false);
        if (!plate) return;
        auto areas = plate->gameObject->AllWithin<BoxCollider2D>();
        if (auto spawner = FoodSpawner()) {
            spawner->spawnTarget = plate->transform;
            spawner->GenerateNewItem();
        } else {
            for (auto* food : StoredFood()) {
                if (auto socket = food->CurrentSocketParent()) socket->Remove(food);
                food->SetActive(true);
                plate->Receive(food);
            }
        }
        for (size_t i = 0; i < std::min<size_t>(areas.size(), 2); ++i) areas[i]->SetEnabled(true);
    }

  private:
    Ref<KTClickSpawner> FoodSpawner() const { return GetFrom<KTClickSpawner>(rPool.Target()); }
    List<KTDraggableObject*> StoredFood() const {
        List<KTDraggableObject*> pieces;
        if (!rPool.IsAssigned()) return pieces;
        for (auto* food : rPool.Target()->AllWithin<KTEFoodItem>(Inactive::Include))
            if (auto piece = food->Get<KTDraggableObject>()) pieces.push_back(piece.get());
        return pieces;
    }

    bool HasFood() const { return FoodSpawner() ? FoodSpawner()->AvailItemsCount() > 0 : !StoredFood().empty(); }
    bool IsDoorOpen() const {
        auto door = GetFrom<KTEClickObjectAnimation>(rMachineDoor.Target());
        return door && !door->IsAtStart();
    }
};
DESCRIBE_WITH_UNUSED(KTCPreschoolDishButton, rFoodStateMachine, rPool, rDishSocket, rMachineDoor,
                     UNUSED_FIELD(bool, winterDish), onSprite, offSprite, rPart);

// The food machine. Blinking lamps tell its state: it waits for an order (blue), cooks (red), or has a meal (green).
class KTCPreschoolFoodMachineState : public KTBehaviour {
    COMPONENT(KTCPreschoolFoodMachineState, KTBehaviour)
    Ref<Transform> blueLight, redLight, greenLight;
    Ref<KTSocket> dishSocket;     // takes the tray
    Ref<AudioClip> doneSound;     // heard when cooking begins; the name is wrong, but saved rooms know it
    Ref<KTClickableObject> door;  // its first picture is the shut door
    bool keepsTraysOut = false;   // the shut door does

    void Start() override {
        ShowLight(blueLight);
        StartRoutine(BlinkLights());
    }

    void WhenLoaded() override {
        if (!dishSocket) return;
        if (keepsTraysOut) dishSocket->draggableIgnoreInterogations.Add(this, &Self::IsShut);
        Listen(dishSocket->OnRemovedObject, &Self::HandleRemoved);
    }

    void StartSpawn(Ref<KTCPreschoolDishButton> dish, Ref<KTSocket> plate) {
        if (cooking) return;
        cooking.Begin(this, kCook, [this, dish, plate] {
            if (dish) dish->SpawnFood(plate);
            StartDone();
        });
        dish->SetLit(true);
        ShowLight(redLight);
        PlaySound(doneSound);
    }

    void StartReady() { StopAndShow(blueLight); }
    void StartDone() { StopAndShow(HasTray() ? greenLight : blueLight); }

  private:
    static constexpr float kCook = 1.2f;  // seconds

    bool HasTray() const { return dishSocket && dishSocket->Count() > 0; }
    bool IsShut() {
        auto pictures = GetFrom<KTEClickObjectAnimation>(door);
        return pictures && pictures->IsAtStart();
    }

    void HandleRemoved() {
        if (!cooking && !HasTray()) ShowLight(blueLight);
    }

    void StopAndShow(const Ref<Transform>& lit) {  // whatever it does just now
        cooking.Stop();
        ShowLight(lit);
    }

    void ShowLight(const Ref<Transform>& lit) {
        for (auto& lamp : {blueLight, redLight, greenLight}) SetShown(lamp, lamp == lit);
    }

    Routine BlinkLights() {
        for (bool on = false;; on = !on) {
            for (auto& lamp : {blueLight, redLight, greenLight})
                if (auto picture = GetFrom<SpriteRenderer>(lamp)) picture->SetEnabled(on);
            co_await Seconds(on ? 0.1f : 0.3f);
        }
    }

    TimedWork cooking;
};
DESCRIBE(KTCPreschoolFoodMachineState, blueLight, redLight, greenLight, dishSocket, doneSound, door, keepsTraysOut)
    .ContentOnly({"keepsTraysOut"});
METHODS(KTCPreschoolFoodMachineState, StartReady, StartDone);

void KTCPreschoolDishButton::OnPointerDown(Vector2) {
    auto machine = rFoodStateMachine.GetTarget<KTCPreschoolFoodMachineState>();
    auto trays = rDishSocket.GetTarget<KTSocket>();
    if (!machine || IsDoorOpen() || !trays || trays->Count() != 1) return;
    auto tray = trays->FirstPresent();
    if (!tray) return;
    if (!FoodSpawner() && !HasFood()) return;
    for (auto* plate : tray->gameObject->AllWithin<KTSocket>()) {
        if (!plate->HasTag(kPlate)) continue;
        for (auto list = plate->DraggablesList(); auto& food : list)
            if (food->Get<KTEFoodItem>()) food->DestroyMe();
        if (HasFood()) machine->StartSpawn(this, plate);
        return;
    }
}

// A cupboard where plates, cutlery and cups have places of their own.
class KTCPreschoolEatRoomCabinet : public KTResponse {
    COMPONENT(KTCPreschoolEatRoomCabinet, KTResponse)
    Vector3 dish, spoon, cup;

    void WhenLoaded() override {
        for (auto& thing : Socket()->DraggablesList()) OnReceivedObject(thing);
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        const std::pair<const char*, Vector3> places[] = {
            {"Consumables\\Plate", dish}, {"Kitchen\\Silverware", spoon}, {"Kitchen\\CupGlassHolder", cup}};
        for (auto& tag : thing->socketTags)  // its last one counts
            for (auto& [name, place] : places)
                if (tag.socketTag.name == name) thing->transform->SetLocalPosition(place);
    }
};
DESCRIBE(KTCPreschoolEatRoomCabinet, dish, spoon, cup).NotSaved();

// A juice machine. A tap pours juice into the cup that stands in it.
class KTCPreschoolJuiceMachine : public KTInteractive {
    COMPONENT(KTCPreschoolJuiceMachine, KTInteractive)
    Ref<ParticleSystem> particle;
    Ref<KTSocket> cupSocket;

    void OnPointerDown(Vector2) override {
        if (particle && !particle->IsPlaying() && cupSocket && cupSocket->FirstPresent()) particle->Play();
    }
};
DESCRIBE(KTCPreschoolJuiceMachine, particle, cupSocket).NotSaved();

// The place for the cup in the juice machine. Without a cup the machine can't be tapped.
class KTCPreschoolJuiceMachineStopper : public KTResponse {
    COMPONENT(KTCPreschoolJuiceMachineStopper, KTResponse)
    RComponent rJuiceMachine;  // the part of the machine that is tapped

    void WhenLoaded() override { SetTappable(Socket()->Count() > 0); }
    void OnReceivedObject(KTDraggableObject*) override { SetTappable(true); }
    void OnRemovedObject(KTDraggableObject*) override { SetTappable(false); }

  private:
    void SetTappable(bool on) {
        if (auto tapped = rJuiceMachine.GetTarget<BoxCollider2D>()) tapped->SetEnabled(on);
    }
};
DESCRIBE(KTCPreschoolJuiceMachineStopper, rJuiceMachine);

}  // namespace
