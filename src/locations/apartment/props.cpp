#include <ctime>

#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/while_shown.h"
#include "behaviours/town/heart.h"
#include "core/objects/touch_lock.h"
#include "core/persistence/save_manager.h"
#include "engine/animate/tween.h"
#include "engine/draw/text_mesh.h"
#include "engine/machine/state_machine.h"
#include "ui/hearts_bar.h"

namespace {

// An air conditioner. While it is on, it shows its first child, the open flap, and its third child, the wind.
class KTCApartmentAirConditioning : public SwitchedProp {
    COMPONENT(KTCApartmentAirConditioning, SwitchedProp)
    Ref<AudioClip> sound;

    void Start() override {
        auto* openFlap = transform->Child(0);
        auto* wind = transform->Child(2);
        whileOn = {.seen = openFlap->gameObject,
                   .sound = LoopSound(sound),
                   .effect = wind->Below<KTEInstantiateParticleSystem>()};
        Super::Start();
    }
};
DESCRIBE(KTCApartmentAirConditioning, sound)
.NotSaved();

// A bush. When it is tapped, it rustles and loses some leaves.
class KTCApartmentBushTapper : public KTInteractive {
    COMPONENT(KTCApartmentBushTapper, KTInteractive)
    Ref<AudioClip> sound;

    void OnPointerDown(Object*, Vector2) override {
        Effect(Below<KTEInstantiateParticleSystem>()).Play();
        PlaySoundHere(sound);
    }
};
DESCRIBE(KTCApartmentBushTapper, sound)
.NotSaved();

class KTCApartmentTapOnGlass : public KTInteractive {
    COMPONENT(KTCApartmentTapOnGlass, KTInteractive)
    Ref<AudioClip> tapSound;
    void OnPointerDown(Object*, Vector2) override { PlaySoundHere(tapSound); }
};
DESCRIBE(KTCApartmentTapOnGlass, tapSound)
.NotSaved();

// A cupboard door. While it is open, it is drawn further in front. The things in the cupboard are in reach as long as
// any of its doors is open.
class KTCApartmentSortingGroupChanger : public KTInteractive {
    COMPONENT(KTCApartmentSortingGroupChanger, KTInteractive)
    int sortingClosed = 0, sortingOpen = 0;

    void WhenLoaded() override {
        auto door = Get<KTEClickObjectAnimation>();
        Listen(door->onEndAnimReached, &Self::HandleMoved);
        Listen(door->onStartAnimReached, &Self::HandleMoved);
        HandleMoved();
    }

    void OnPointerDown(Object*, Vector2) override { HandleMoved(); }

  private:
    bool IsOpen() const { return Get<KTEClickObjectAnimation>()->index > 0; }
    void HandleMoved() {
        Get<SortingGroup>()->SetSortingOrder(IsOpen() ? sortingOpen : sortingClosed);
        auto* cupboard = transform->Parent()->gameObject;
        auto doors = cupboard->AllBelow<KTCApartmentSortingGroupChanger>();
        const bool isAnyOpen = std::any_of(doors.begin(), doors.end(), [](auto* door) { return door->IsOpen(); });
        SetBoards(cupboard, isAnyOpen);
    }
};
DESCRIBE(KTCApartmentSortingGroupChanger, sortingClosed, sortingOpen)
.NotSaved();

// A digital clock. A tap shows the time, and the next tap hides it.
class KTCApartmentDigitalClock : public SwitchedProp {
    COMPONENT(KTCApartmentDigitalClock, SwitchedProp)
    void Start() override {
        isOn = !Below<TextMesh>()->Text().empty();
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        CancelAllAfter();
        if (on)
            Every(0, 60, &Self::UpdateTime);
        else
            Below<TextMesh>()->SetText("");
    }

  private:
    void UpdateTime() {
        std::time_t now = std::time(nullptr);
        char text[8];
        std::strftime(text, sizeof text, "%H : %M", std::localtime(&now));
        Below<TextMesh>()->SetText(text);
    }
};
DESCRIBE(KTCApartmentDigitalClock)
.NotSaved();

// A box with a heart in it. A tap lets the heart fly to the player's other hearts, and then the box vanishes. The state
// machine of the parent object brings the box back. The first child is the shut box, the third one the open box.
class KTCApartmentGiftBox : public KTInteractive {
    COMPONENT(KTCApartmentGiftBox, KTInteractive)
    Ref<Transform> flyHere;
    Ref<AudioClip> poofSound;
    Ref<GameObject> heart;

    void Start() override { startPos = heart->transform->LocalPosition(); }
    void OnPointerDown(Object*, Vector2) override {
        if (busy) return;
        auto& progress = *KTSaveManager::Instance();
        progress.commonData.SetHearts(progress.commonData.Hearts() + 1);
        progress.Save();
        if (KTHeartsUI::Instance) KTHeartsUI::Instance->OpenHeartBar();
        busy.Close(this);
        Tween::MoveTo(heart, Vector2(flyHere->Position()));
        After(1, &Self::PlayParticle);
        After(1.2f, &Self::ResetBox);
    }

    void BeforeSave() override {
        if (busy) ResetBox();
    }

  private:
    void PlayParticle() { Effect(Get<KTEInstantiateParticleSystem>()).Play(); }
    void ResetBox() {
        CancelAllAfter();
        busy.Open();
        transform->Child(0)->gameObject->SetActive(true);
        transform->Child(2)->gameObject->SetActive(false);
        PlaySound(poofSound);
        PlayParticle();
        Tween::Stop(heart);
        heart->transform->SetLocalPosition(startPos);
        SetActive(false);
        transform->Parent()->gameObject->Get<StateMachineFSM>()->SendEvent("OnSendClick");
    }

    Vector3 startPos;
    TouchLock busy;
};
DESCRIBE(KTCApartmentGiftBox, flyHere, poofSound, heart)
.NotSaved();

// A dragonfly. Every few minutes it flies to a frog, and is eaten.
class KTCApartmentFrogEatingDragonfly : public WhileShown {
    COMPONENT(KTCApartmentFrogEatingDragonfly, WhileShown)
    Ref<AudioClip> dragonflySound;
    Ref<GameObject> jumpingFrog, eatingFrog;
    float waitTime = 180;  // seconds

    void Start() override {
        buzzing = LoopSound(dragonflySound);
        home = LocalPosition();
    }

    void BeforeSave() override { SetLocalPosition(home); }  // where it starts after a restart

  protected:
    Routine Play() override {
        auto flying = Get<KTEObjectAnimation>();
        while (true) {
            buzzing.Stop();
            flying->StopAnimation();
            flying->ResetAnimation();
            Tween::Stop(this);
            SetLocalPosition(home);
            SetScale({1, 1});
            jumpingFrog->SetActive(true);
            eatingFrog->SetActive(false);
            co_await Seconds(waitTime);
            buzzing.Play();
            flying->PlayTheAnimation();
            Tween::MoveTo(this, Vector2(eatingFrog->transform->Position()), 2.5f);
            co_await Seconds(1);
            jumpingFrog->SetActive(false);
            eatingFrog->SetActive(true);
            auto biting = eatingFrog->Get<KTEObjectAnimation>();
            biting->inverse = false;
            biting->ResetAnimation();  // otherwise the second run would shut the frog's mouth
            biting->PlayTheAnimation();
            Tween::ScaleTo(this, {0, 0}, 0.3f);
            buzzing.Stop();
            co_await Seconds(0.5f);
        }
    }

  private:
    Vector2 home;
    OwnSound buzzing;
};
DESCRIBE(KTCApartmentFrogEatingDragonfly, dragonflySound, jumpingFrog, eatingFrog, waitTime)
.NotSaved();

}  // namespace
