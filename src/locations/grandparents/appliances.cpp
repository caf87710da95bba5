#include "behaviours/animation/run_animation.h"
#include "behaviours/fire/fire.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// Lamps, a fan, a music box, a doorbell and the fireplace.
namespace {

// A wall lamp. A tap pulls its cord, which switches it.
class KTCGrandparentsWallLamp : public KTBehaviour {
    COMPONENT(KTCGrandparentsWallLamp, KTBehaviour)
    Ref<GameObject> lightGO, laceGO;
    Ref<AudioClip> startSound, endSound;
    float yOffset = 0.2f;
    bool isOn = false;

    void Start() override {
        Listen(Within<KTClickableObject>()->OnPointerUp, &Self::HandleTap);
        SetShown(lightGO, isOn);
        if (laceGO) top = laceGO->transform->LocalPosition().y;
    }

    void EndAnimation() {
        SetShown(lightGO, isOn);
        PlaySoundHere(endSound);
        if (laceGO) pull = Tween::MoveTo(laceGO, OnlyY(top), 0.2f).Local().Ease(Ease::OutBack);
    }

  private:
    void HandleTap() {
        if (pull) return;
        isOn = !isOn;
        PlaySoundHere(startSound);
        if (!laceGO) {
            EndAnimation();
            return;
        }
        pull = Tween::MoveTo(laceGO, OnlyY(top - yOffset), 0.3f)
                   .Local()
                   .Ease(Ease::InBack)
                   .Then(this, &Self::EndAnimation);
    }

    Tween pull;
    float top = 0;  // height of the cord at rest
};
DESCRIBE(KTCGrandparentsWallLamp, lightGO, laceGO, startSound, endSound, yOffset, isOn);
METHODS(KTCGrandparentsWallLamp, EndAnimation);

// A lamp in which coloured blobs rise and sink.
class KTCGrandparentsLavaLamp : public SwitchedProp {
    COMPONENT(KTCGrandparentsLavaLamp, SwitchedProp)
    Ref<Transform> lavaLampAnim;  // its children are the blobs
    Ref<AudioClip> lavaLampSwitch, lavaLampSoundLoop;
    Ref<GameObject> glow;  // without it, the picture of the switch turns upside down
    float rise = -0.1f;    // how far the blobs move up; below 0: down
    float seconds = 1;     // until they turn back

    void Start() override {
        pressed = Within<KTClickableObject>();
        whileOn = {.seen = glow, .sound = LoopSound(lavaLampSoundLoop)};
        for (auto* blob : Blobs()) places.push_back(blob->LocalPosition().y);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        auto button = Within<SpriteRenderer>();
        if (button && !glow) button->SetFlip(button->FlipX(), on);
        for (size_t i = 0; i < places.size(); ++i) {
            auto* blob = lavaLampAnim->Child(int(i));
            Tween::Stop(blob);
            if (on)
                Tween::MoveBy(blob, OnlyY(rise), seconds)
                    .Local()
                    .Delay(Random::Range(0, 1))
                    .Ease(Ease::InOutSine)
                    .PingPong();
            else
                Tween::MoveTo(blob, OnlyY(places[i])).Local();
        }
    }

    void BeforeSave() override {  // else the blobs would be higher after every restart
        for (size_t i = 0; i < places.size(); ++i) Settle(lavaLampAnim->Child(int(i)), OnlyY(places[i]));
    }

  private:
    List<Transform*> Blobs() const { return lavaLampAnim ? lavaLampAnim->Children() : List<Transform*>(); }
    void HandleTap() override {
        PlaySound(lavaLampSwitch);
        Super::HandleTap();
    }

    List<float> places;
};
DESCRIBE(KTCGrandparentsLavaLamp, lavaLampAnim, lavaLampSwitch, lavaLampSoundLoop, glow, rise, seconds).NotSaved();

// A fan.
class KTCGrandparentsVentilator : public SwitchedProp {
    COMPONENT(KTCGrandparentsVentilator, SwitchedProp)
    List<Ref<GameObject>> states;  // on, off
    Ref<AudioClip> loopSound;

    void Start() override {
        pressed = Within<KTClickableObject>();
        blades = Within<KTEObjectAnimation>();
        whileOn.sound = LoopSound(loopSound);
        if (states.size() > 0) whileOn.seen = states[0];
        if (states.size() > 1) whileOn.hidden = states[1];
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        RunAnimation(blades, on);
    }

  private:
    Ref<KTEObjectAnimation> blades;
};
DESCRIBE(KTCGrandparentsVentilator, states, loopSound, isOn);

// A music box. It plays while its lid is open, and only then takes jewellery.
class KTCGrandparentsJewelryBox : public KTBehaviour {
    COMPONENT(KTCGrandparentsJewelryBox, KTBehaviour)
    Ref<AudioClip> music;
    bool isOpen = false;

    void Start() override {
        tune = LoopSound(music, 0.5f);
        Listen(Within<KTClickableObject>()->OnPointerUp, &Self::HandleTap);
    }

    void WhenLoaded() override { UpdateBox(); }

  private:
    void HandleTap() {
        auto lid = Within<KTEObjectAnimation>();
        if (lid && lid->isPlaying) return;
        isOpen = !isOpen;
        if (lid) lid->PlayTheAnimation();
        UpdateBox();
    }

    void UpdateBox() {
        auto cushion = Within<KTSocket>();
        if (cushion) cushion->SetCollider(isOpen);
        inside.Open();
        if (!isOpen) inside.CloseAll(cushion);
        tune.SetPlaying(isOpen);
    }

    TouchLock inside;
    OwnSound tune;
};
DESCRIBE(KTCGrandparentsJewelryBox, music, isOpen);

// A doorbell. Its button glows while it rings.
class KTCGrandparentsDoorBell : public KTBehaviour {
    COMPONENT(KTCGrandparentsDoorBell, KTBehaviour)
    Ref<AudioClip> bellSound;

    void Start() override {
        Listen(Within<KTClickableObject>()->OnPointerUp, &Self::RingDoorBell);
        HideGlow();
    }

    void RingDoorBell() {
        PlaySoundHere(bellSound);
        ShowGlow(true);
        Within<KTClickableObject>()->LockFor(1);
        After(1, &Self::HideGlow);
    }

  private:
    void HideGlow() {
        ShowGlow(false);
        MakeTouchable(Within<KTClickableObject>());
    }

    void ShowGlow(bool on) {  // the picture is the glow of the button
        if (auto glow = Get<SpriteRenderer>()) glow->SetEnabled(on);
    }
};
DESCRIBE(KTCGrandparentsDoorBell, bellSound);
METHODS(KTCGrandparentsDoorBell, RingDoorBell);

// A tap plays the animation of this thing.
class KTCGrandparentsPlayAnimation : public KTBehaviour {
    COMPONENT(KTCGrandparentsPlayAnimation, KTBehaviour)
    bool isPlaying = false;  // true while another script plays the animation; then taps do nothing

    void Start() override { Listen(Within<KTClickableObject>()->OnPointerUp, &Self::HandleTap); }

  private:
    void HandleTap() {
        if (!isPlaying) Get<Animator>()->Play("Play");
    }
};
DESCRIBE(KTCGrandparentsPlayAnimation, isPlaying).NotSaved();

// A fireplace. A tap lights the fire, or lets it go out. A thing that is put in lights it, too.
class KTCGrandparentsFirePlace : public KTBehaviour {
    COMPONENT(KTCGrandparentsFirePlace, KTBehaviour)
    bool burnsThings = false;  // things that are put in disappear

    void Start() override {
        fire = Within<KTEFire>();
        Listen(Within<KTClickableObject>()->OnPointerUp, &Self::HandleTap);
        if (auto hearth = Within<KTSocket>()) Listen(hearth->OnReceivedObject, &Self::HandleReceived);
        Listen(fire->OnFireEnd, &Self::HandleFireEnd);
    }

    void WhenLoaded() override {
        if (fire->fireHealth > 0 && !fire->IsBurning()) fire->FireUp();  // as it was left
    }

    void BeforeSave() override {
        if (isGoingOut) fire->fireHealth = 0;
    }

  private:
    void HandleTap() {
        isGoingOut = fire->fireHealth > 0;
        if (isGoingOut)
            fire->StopFire(0.01f);
        else
            fire->FireUp();
    }

    void HandleReceived(KTDraggableObject* thing) {
        isGoingOut = false;
        fire->FireUp();
        if (burnsThings) thing->DestroyMe();
    }

    void HandleFireEnd() {
        fire->fireHealth = 0;
        for (auto* smoke : gameObject->AllOwn<ParticleSystem>()) smoke->Stop();
    }

    Ref<KTEFire> fire;
    bool isGoingOut = false;
};
DESCRIBE(KTCGrandparentsFirePlace, burnsThings).ContentOnly({"burnsThings"});

}  // namespace
