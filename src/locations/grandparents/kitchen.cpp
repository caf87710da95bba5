/*
 * Runs three kitchen appliances that take their food or teapot through a KTSocket: a stove, an
 * oven and a toaster. The stove and the oven build on CookingRing and Oven, and override hooks
 * such as SetSteaming, HandleShut and HandleCooked to add their own looks, sounds and conditions.
 * The toaster does its own timing, with a TimedWork for the toasting and tweens for the movement.
 * In each class Start prepares the sounds or parts that later handlers use, so it has to run
 * before them.
 */
#include "behaviours/animation/frame_animation.h"
#include "behaviours/food/food_item.h"
#include "behaviours/machines/cooking_ring.h"
#include "behaviours/machines/oven.h"
#include "behaviours/things/looks_by_place.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// The kitchen.
namespace {

// A stove that a tap lights and puts out.
class KTCGrandparentsStove : public CookingRing {
    COMPONENT(KTCGrandparentsStove, CookingRing)
    Ref<KTSocket> stoveSocket;
    Ref<AudioClip> turnOnStoveSound, teapotWhistle;
    Ref<GameObject> onSprite;
    bool isOn = false;
    bool mirrorsPicture = true;  // the stove's picture is mirrored while it is on

    void Start() override {
        whistle = LoopSound(teapotWhistle);
        UseRing(stoveSocket);
        // Shows the lit look at once if isOn was set beforehand. Unlike a tap, ShowState makes no
        // click.
        ShowState();
    }

    void OnPointerDown(Vector2) override {
        // Flips first, because ShowState, SetBurning's argument and IsBurning all go by the new
        // value.
        isOn = !isOn;
        PlaySoundHere(turnOnStoveSound);
        ShowState();
        SetBurning(isOn);
    }

  private:
    void ShowState() {
        SetShown(onSprite, isOn);
        auto picture = Get<SpriteRenderer>();
        if (picture && mirrorsPicture) picture->SetFlip(isOn, false);
    }

    bool IsBurning() const override { return isOn; }
    // Steam stops at once but starts through StartBoiling, which may have to wait for the teapot.
    // The whistle starts and stops together with the steam of the base class.
    void SetSteaming(KTDraggableObject* teapot, bool on) override {
        // Drops a start that is still waiting. Without this, a teapot that stops steaming in the
        // meantime would begin to whistle later, and repeated calls would queue several starts.
        CancelAfter(&Self::StartBoiling);
        if (on) {
            After(0, &Self::StartBoiling);
            return;
        }
        Super::SetSteaming(teapot, false);
        whistle.Stop();
    }

    void StartBoiling() {
        auto teapot = stoveSocket->FirstChild();
        // Asks again every half second until the teapot has its size back, and only then lets it
        // steam.
        if (teapot->IsGrowingBack()) {
            After(0.5f, &Self::StartBoiling);
            return;
        }
        Super::SetSteaming(teapot, true);
        whistle.Play();
    }

    OwnSound whistle;
};
DESCRIBE(KTCGrandparentsStove, cookDelay, stoveSocket, turnOnStoveSound, teapotWhistle, onSprite, isOn, mirrorsPicture)
    .ContentOnly({"mirrorsPicture"});

// An oven. It bakes raw food as soon as its door is shut, and stops when the door is opened. Each tap opens or shuts a
// door without a KTEClickObjectAnimation.
class KTCGrandparentsOven : public Oven {
    COMPONENT(KTCGrandparentsOven, Oven)
    RGameObject RDoor;
    Ref<AudioClip> loopSound, doneSound;
    Ref<SpriteRenderer> indicator;
    Ref<GameObject> heatPipes;
    Ref<Sprite> onSprite, offSprite;
    Ref<KTSocket> socket;
    float cookingSpeed = 6;  // seconds
    bool open = false;       // a door without an animation is open

    void Start() override {
        cooking.signs = {.seen = heatPipes, .sound = LoopSound(loopSound)};
        auto door = RDoor.Target();
        if (!door) return;
        auto animation = door->Get<KTEClickObjectAnimation>();
        UsePlace(socket, animation);
        if (animation) {
            Listen(door->Get<KTClickableObject>()->OnPointerDown, &Self::StopCooking);
            return;
        }
        // The plain door has no animation to follow, so its state comes from the field open.
        isOpen = open;
        Listen(door->Get<KTClickableObject>()->OnPointerUp, &Self::HandlePlainDoor);
    }

  private:
    void HandlePlainDoor() {
        // Keeps the inherited isOpen and the described field open equal. From shut, a tap makes
        // both true and stops the cooking; the next makes both false and calls HandleShut.
        isOpen = open = !open;
        if (open)
            StopCooking();
        else
            HandleShut();
    }

    void HandleShut() override {
        if (!socket) return;
        auto food = socket->gameObject->AllWithin<KTEFoodItem>();
        // One raw item among cooked ones is enough to start. For an empty oven any_of answers
        // false, so nothing starts.
        bool isRaw = std::ranges::any_of(food, [](auto* item) { return !item->isCooked; });
        if (!isRaw || !Cook(cookingSpeed)) return;
        cooking.lock.Open();
        ShowHeat(true);
    }

    void StopCooking() {
        cooking.Stop();
        ShowHeat(false);
    }

    void ShowHeat(bool on) const {
        if (indicator) indicator->SetSprite(on ? onSprite : offSprite);
    }

    // Only a finished bake plays doneSound; opening the door goes through StopCooking, which is
    // silent about it.
    void HandleCooked() override {
        Super::HandleCooked();
        ShowHeat(false);
        PlaySoundHere(doneSound);
    }
};
DESCRIBE(KTCGrandparentsOven, RDoor, loopSound, doneSound, indicator, heatPipes, onSprite, offSprite, socket,
         cookingSpeed, open);

// A toaster. A slice of bread goes down in it, and comes up again as toast.
class KTCGrandparentsToaster : public KTBehaviour {
    COMPONENT(KTCGrandparentsToaster, KTBehaviour)
    RGameObject lever;
    Ref<AudioClip> startSound, endSound;

    void Start() override {
        slot = Within<KTSocket>();
        // Read once, before the lever ever moves, so each press and return aims at the same height
        // and no drift adds up.
        if (lever.IsAssigned()) leverRestY = lever.Target()->transform->LocalPosition().y;
    }

    void WhenLoaded() override {  // listens only now: a slice that was saved in it is toasted already
        Listen(slot->OnReceivedObject, &Self::HandleReceived);
    }

    void CookBread(GameObject* slice) {
        if (auto food = GetFrom<KTEFoodItem>(slice)) food->CookFood();
    }

    // Switches the slice's collider, if there is a slice. Switching on also plays the end sound,
    // even when the slot is empty.
    void EnableDraggable(bool on) {
        if (auto slice = slot->FirstChild()) slice->Physics()->DraggableCollider()->SetEnabled(on);
        if (on) PlaySoundHere(endSound);
    }

  private:
    static constexpr float kDepth = 0.3f, kTravel = 0.1f, kToasting = 2.5f;

    void HandleReceived(KTDraggableObject* slice) {
        PlaySoundHere(startSound);
        toasting.Begin(this, kToasting, &Self::HandleToasted);
        toasting.lock.CloseAll(slice);
        After(0, &Self::ShowSlice);
        // Must be read before the tween starts, because HandleToasted brings the slice back to
        // this height. A slice at 0.5 sinks to 0.2 and later returns to 0.5.
        sliceRestY = slice->LocalPosition().y;
        // The slice is down after 0.3 seconds and is cooked there, so it stays down as toast for
        // about 2.2 of the 2.5 seconds.
        Tween::MoveTo(slice, OnlyY(sliceRestY - kDepth), 0.3f).Local().Ease(Ease::Linear).Then(this, &Self::CookSlice);
        if (lever.IsAssigned())
            Tween::MoveTo(lever.Target(), OnlyY(leverRestY - kTravel), 0.2f).Local().Ease(Ease::Linear);
    }

    void ShowSlice() {  // as if it was held, because it doesn't lie on the ground
        auto slice = slot->FirstChild();
        if (auto looks = GetFrom<KTESpriteManager>(slice)) slice->Sprites()->MainSprite()->SetSprite(looks->onDrag);
    }

    void CookSlice() {  // it browns out of sight
        if (auto slice = slot->FirstChild()) CookBread(slice->gameObject);
    }

    void HandleToasted() {
        CookSlice();  // if a save has ended the work early
        EnableDraggable(true);
        if (lever.IsAssigned()) Tween::MoveTo(lever.Target(), OnlyY(leverRestY), 0.1f).Local().Ease(Ease::Linear);
        if (auto slice = slot->FirstChild()) Tween::MoveTo(slice, OnlyY(sliceRestY), 0.15f).Local().Ease(Ease::Linear);
    }

    float leverRestY = 0, sliceRestY = 0;
    Ref<KTSocket> slot;
    TimedWork toasting;
};
DESCRIBE(KTCGrandparentsToaster, lever, startSound, endSound);
METHODS(KTCGrandparentsToaster, CookBread, EnableDraggable);

}  // namespace
