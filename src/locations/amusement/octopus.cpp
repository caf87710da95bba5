#include "behaviours/machines/claw_machine.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/camera_manager.h"
#include "core/objects/spawners.h"
#include "locations/amusement/claw_parts.h"

namespace {

// A claw machine for small children. A stick moves the claw along its rail, and a button sends it down. A toy below the
// claw is won, and another one takes its place.
class OctopusClaw : public ClawMachine {
    COMPONENT(OctopusClaw, ClawMachine)
    Joystick joystick;
    Ref<KTClickableObject> takeButton;
    Ref<Transform> leftLimit, rightLimit;          // of the rail
    float sensitivity = 0.1f, speedLimit = 0.05f;  // units per frame
    float grip = 0.5f;                             // units beside the claw where it still grabs a toy
    List<Ref<Sprite>> itemSprites;
    Ref<KTClickSpawner> spawner;  // puts the prizes into the tray
    RoomInformations prizeRoom;   // the room of the tray; the view goes there with each prize
    float startLocation = 1;      // of the view: 0 is the room's left end, 1 its right one
    float delay = 0.2f;           // seconds
    Sounds sounds;

    void Start() override {
        moving = LoopSound(sounds.clawInMotionLoop);
        for (auto* item : Items()) item->Disable();
    }

    void WhenLoaded() override {
        Listen(joystick.clickable->OnPointerDown, &Self::HandleStickDown);
        Listen(joystick.clickable->OnPointerHold, &Self::HandleStickHold);
        Listen(joystick.clickable->OnPointerUp, &Self::HandleStickUp);
        Listen(takeButton->OnPointerDown, &Self::HandleTakeButton);
        if (!IsBusy()) Fill();
    }

    void BeforeSave() override {
        Super::BeforeSave();  // this may let a prize fall
        falling.Finish();
    }

  protected:
    void Deliver(KTBehaviour* prize) override {
        auto* item = As<KTCVimble1ClawMachineItem>(prize);
        auto look = item->GetSprite();
        item->Disable();
        for (auto* oldPrize : spawner->spawnTarget->gameObject->AllWithin<KTDraggableObject>()) oldPrize->BeginDrop();
        if (!spawner->GenerateNewItem()) return;
        constexpr float kFall = 0.5f;  // seconds
        auto toy = spawner->SpawnedDraggable();
        ShowPicture(toy, look);
        Tween::MoveFrom(toy, item->WorldPosition(), kFall).Ease(Ease::InQuad);
        falling.Begin(this, kFall, [toy] { Settle(toy, Vector2()); });
        falling.lock.CloseAll(toy);
        if (IsRoomShown() && !prizeRoom.RoomName.empty())
            KTCameraManager::Instance()->GoToRoom(prizeRoom, startLocation, delay);
    }

    void HandleStep(Step step) override {
        if (step == Step::Bite && isHolding) PlaySoundHere(sounds.grabToy);
        PlaySoundHere(step == Step::Bite || step == Step::Open ? sounds.clawOpenClose : sounds.clawStop);
    }

    void HandleReady() override { Fill(); }

  private:
    List<KTCVimble1ClawMachineItem*> Items() const {
        return gameObject->AllWithin<KTCVimble1ClawMachineItem>(Inactive::Include);
    }

    void Fill() const {
        if (itemSprites.empty()) return;
        for (auto* item : Items())
            if (!item->IsActive()) item->Reset(RandomOf(itemSprites));
    }

    void HandleStickDown(Vector2 position) { pointerDownPositionX = position.x; }
    void HandleStickHold(Vector2 position) {
        float offset = position.x - pointerDownPositionX;
        joystick.Turn(offset);
        float from = claw.body->Position().x;
        Steer(Clamp(sensitivity * offset, -speedLimit, speedLimit), leftLimit->Position().x, rightLimit->Position().x);
        bool moves = !IsBusy() && claw.body->Position().x != from;
        moving.SetPlaying(moves);
    }

    void HandleStickUp() {
        moving.Stop();
        joystick.Turn(0);
    }

    void HandleTakeButton() {
        if (IsBusy()) return;
        auto* toy = ToyBelowClaw();
        isHolding = toy;
        Fetch(toy);
    }

    // The highest toy below the claw. Of toys that are equally high, it is the one nearest to the claw's middle.
    KTCVimble1ClawMachineItem* ToyBelowClaw() const {
        constexpr float kEquallyHigh = 0.1f;
        auto distance = [this](const KTBehaviour* toy) {
            return std::abs(toy->WorldPosition().x - claw.body->Position().x);
        };
        KTCVimble1ClawMachineItem* best = nullptr;
        for (auto* toy : Items()) {
            if (!toy->IsActive() || distance(toy) > grip) continue;
            float higher = best ? toy->WorldPosition().y - best->WorldPosition().y : 0;
            bool isNearer = best && distance(toy) < distance(best);
            if (!best || higher > kEquallyHigh || (higher > -kEquallyHigh && isNearer)) best = toy;
        }
        return best;
    }

    float pointerDownPositionX = 0;
    bool isHolding = false;
    OwnSound moving;
    TimedWork falling;
};
DESCRIBE(OctopusClaw, claw, delays, joystick, takeButton, leftLimit, rightLimit, sensitivity, speedLimit, grip,
         itemSprites, spawner, prizeRoom, startLocation, delay, sounds)
    .NotSaved();

}  // namespace
