#include "behaviours/animation/run_animation.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/hovering.h"

namespace {

// A washing machine. Clothes go into the drum while the door is open. Once it is shut, the button washes them.
class KTCApartmentWashingMachine : public KTBehaviour {
    COMPONENT(KTCApartmentWashingMachine, KTBehaviour)
    Ref<AudioClip> washingSound, dingSound;
    Ref<KTSocket> clothesSocket;

    void Start() override {
        washingAnim = Within<KTEObjectAnimation>(Inactive::Include);
        doorAnim = Within<KTEClickObjectAnimation>();
        washing.signs = {.seen = transform->Child(kWorkingPicture)->gameObject,
                         .hidden = transform->Child(kIdlePicture)->gameObject,
                         .sound = LoopSound(washingSound)};
        washing.signs.Switch(false);
        if (!clothesSocket) return;
        Listen(Within<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown);
        if (auto door = doorAnim->Get<KTClickableObject>()) Listen(door->OnPointerDown, &Self::HandleOpen);
        Listen(doorAnim->onStartAnimReached, &Self::HandleShut);
    }

    void WhenLoaded() override {
        if (clothesSocket && !doorAnim->isPlaying) clothesSocket->SetActive(doorAnim->index > 0);
    }

  private:
    static constexpr int kWorkingPicture = 4, kIdlePicture = 5;  // children

    void HandleOpen() { clothesSocket->SetActive(true); }
    void HandleShut() { clothesSocket->SetActive(false); }
    void Clickable_OnPointerDown() {
        bool isShut = !doorAnim->isPlaying && !clothesSocket->Active();
        if (washing || !isShut || clothesSocket->NumOfChilds() == 0) return;
        washing.Begin(this, 5, &Self::HandleWashed);
        washing.lock.CloseAll(doorAnim);
        washingAnim->SetActive(true);
        washingAnim->PlayTheAnimation();
    }

    void HandleWashed() {
        RunOrReset(washingAnim, false);
        washingAnim->SetActive(false);
        PlaySoundHere(dingSound);
    }

    Ref<KTEObjectAnimation> washingAnim;
    Ref<KTEClickObjectAnimation> doorAnim;
    TimedWork washing;
};
DESCRIBE(KTCApartmentWashingMachine, washingSound, dingSound, clothesSocket).NotSaved();

// The tray for washing powder. It is open while a finger holds something over it that belongs in there.
class KTCApartmentWashingMachineTray : public KTBehaviour {
    COMPONENT(KTCApartmentWashingMachineTray, KTBehaviour)
    void WhenLoaded() override {
        auto detergentHover = Within<KTHovering>();
        Listen(detergentHover->OnDraggableHoldHover, &Self::OpenTray);
        Listen(detergentHover->OnDraggableLeaveRegion, &Self::CloseTray);
        Listen(detergentHover->OnDraggableDropOverRegion, &Self::CloseTray);
        CloseTray();
    }

  private:
    void OpenTray() { SetOpen(true); }
    void CloseTray() { SetOpen(false); }
    void SetOpen(bool open) {
        constexpr int kShutTray = 1, kOpenTray = 2;  // children
        transform->Child(kShutTray)->gameObject->SetActive(!open);
        transform->Child(kOpenTray)->gameObject->SetActive(open);
    }
};
DESCRIBE(KTCApartmentWashingMachineTray).NotSaved();

// A soap dish. Everything but soap falls out of it.
class KTCApartmentSoapHolder : public KTResponse {
    COMPONENT(KTCApartmentSoapHolder, KTResponse)
    bool anyCase = false;  // also takes "Pink soap", and not only "Soap"

    void OnBeforeReceivedObject(KTDraggableObject* thing) override {
        if (!NameContains(thing, "Soap", anyCase ? Letters::AnyCase : Letters::Exact)) Socket()->Discard(thing);
    }
};
DESCRIBE(KTCApartmentSoapHolder, anyCase).ContentOnly({"anyCase"});

// A machine that blows warm clouds. They have the colour of the thing that was last held over the machine.
class KTCApartmentPinkMachine : public KTInteractive {
    COMPONENT(KTCApartmentPinkMachine, KTInteractive)
    Effect inst;
    List<Ref<GameObject>> leds;    // at rest, at work
    List<Ref<GameObject>> states;  // nothing above, something above
    Ref<AudioClip> sound;

    void Start() override {
        auto hover = Get<KTHovering>();
        Listen(hover->OnDraggableHoldHover, &Self::HandleHovering);
        Listen(hover->OnDraggableLeaveRegion, &Self::LeaveHovering);
        Listen(hover->OnDraggableDropOverRegion, &Self::LeaveHovering);
        LeaveHovering();
        WaitForStuff();
    }

    void OnPointerDown(Vector2) override {
        inst.Play();
        PlaySoundHere(sound);
        ShowOnly(leds, kBusy);
        After(0.5f, &Self::WaitForStuff);  // a second tap doesn't put it off
    }

  private:
    void HandleHovering(Object* thing) {
        ShowOnly(states, kBusy);
        if (auto colour = As<KTDraggableObject>(thing)->Get<KTEDataHolder>()) inst.SetColor(colour->colors);
    }

    void LeaveHovering() { ShowOnly(states, kIdle); }
    void WaitForStuff() { ShowOnly(leds, kIdle); }
    static constexpr int kIdle = 0, kBusy = 1;
};
DESCRIBE(KTCApartmentPinkMachine, inst, leds, states, sound).NotSaved();

}  // namespace
