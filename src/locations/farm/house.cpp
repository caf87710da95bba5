#include "behaviours/animation/frame_animation.h"
#include "behaviours/bathroom/toilet_brush.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/empty_hands.h"
#include "behaviours/containers/covers.h"
#include "behaviours/food/frying.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/basics/saving.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "engine/math/random.h"

// Things in the farm house.
namespace {

// Magnets that slide under a finger, but never leave the fridge.
class KTCFarmHouseMagnets : public KTBehaviour {
    COMPONENT(KTCFarmHouseMagnets, KTBehaviour)
    List<Ref<KTClickableObject>> magnets;
    Ref<Transform> lowerLeftLimit, upperRightLimit;

    void Start() override {
        for (auto& magnet : magnets)
            if (magnet) Listen(magnet->OnPointerHold, &Self::HandleHold);
    }

  private:
    void HandleHold(Object* magnet, Vector2 finger) {
        Vector2 low = lowerLeftLimit ? Vector2(lowerLeftLimit->Position()) : finger;
        Vector2 high = upperRightLimit ? Vector2(upperRightLimit->Position()) : finger;
        As<KTClickableObject>(magnet)->SetWorldPosition(
            {std::min(std::max(finger.x, low.x), high.x), std::min(std::max(finger.y, low.y), high.y)});
    }
};
DESCRIBE(KTCFarmHouseMagnets, magnets, lowerLeftLimit, upperRightLimit);

// A drawer. It slides open slowly, but shuts at once. While it is shut, it hides the things in it.
class KTCFarmHouseDrawer : public KTBehaviour {
    COMPONENT(KTCFarmHouseDrawer, KTBehaviour)
    Vector2 from, to;  // open and closed
    bool isClosed = false;
    Ref<AudioClip> openSound, closeSound;
    int sortingOpen = 0, sortingClose = 0;
    Ref<SpriteRenderer> maskSprite;  // the drawer's front

    void Start() override {
        socket = Within<KTSocket>();
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown);
        SetLocalPosition(isClosed ? to : from);
    }

    void WhenLoaded() override { ShowThings(); }

    void SortingClose() {
        if (socket) socket->SetSortingOrder(sortingClose);
    }

  private:
    void HandlePointerDown() {
        isClosed = !isClosed;
        PlaySound(isClosed ? closeSound : openSound);
        Tween::Stop(this);
        if (isClosed)
            SetLocalPosition(to);
        else
            Tween::MoveTo(this, TweenGoal(from)).Local().Speed(1).Ease(Ease::OutSine);
        ShowThings();
    }

    void ShowThings() {
        int order = isClosed ? sortingClose : sortingOpen;
        if (maskSprite) maskSprite->SetSortingOrder(order + 1);
        if (!socket) return;
        socket->SetSortingOrder(order);
        inside.SetHidden(socket.get(), isClosed);
    }

    Ref<KTSocket> socket;
    SocketCovers inside{this};
};
DESCRIBE(KTCFarmHouseDrawer, from, to, isClosed, openSound, closeSound, sortingOpen, sortingClose, maskSprite);
METHODS(KTCFarmHouseDrawer, SortingClose);

// A candlestick. A tap lights all its candles, or puts them out.
class KTCCandles : public SwitchedProp {
    COMPONENT(KTCCandles, SwitchedProp)
    Effect part1, part2, part3, part4, part5;  // the flames

  private:
    void Switch(bool on) override {
        Super::Switch(on);
        for (auto* flame : {&part1, &part2, &part3, &part4, &part5}) flame->PlayOrStop(on);
    }
};
DESCRIBE(KTCCandles, onSound, offSound, isOn, part1, part2, part3, part4, part5).NotSaved();

// Several switches for the same lights. The switches are below this object; each of them turns all lights on and off.
class KTCFarmHouseLightSwitch : public KTBehaviour {
    COMPONENT(KTCFarmHouseLightSwitch, KTBehaviour)
    List<Ref<GameObject>> lights;
    Ref<AudioClip> onSound, offSound;
    Ref<SpriteRenderer> onSprite;
    bool isOn = false;

    void Awake() override {
        if (!Saving::IsLoading()) ShowLights();  // a saved town knows which of them are on
    }

    void Start() override {
        for (auto* button : gameObject->AllWithin<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandleTap);
        if (!lights.empty() && lights[0]) isOn = lights[0]->ActiveSelf();
        ShowLights();
    }

  private:
    void HandleTap() {
        isOn = !isOn;
        PlaySound(isOn ? onSound : offSound);
        ShowLights();
    }

    void ShowLights() {
        if (onSprite) onSprite->SetEnabled(isOn);
        for (auto& light : lights) SetShown(light, isOn);
    }
};
DESCRIBE(KTCFarmHouseLightSwitch, lights, onSound, offSound, onSprite, isOn).NotSaved();

// A seat. People who sit down drop the things in their hands, and can't take others until they get up or were in the
// menu strip.
class KTCDiscardItemFromCharacter : public EmptyHands {
    COMPONENT(KTCDiscardItemFromCharacter, EmptyHands)
};
DESCRIBE(KTCDiscardItemFromCharacter);

// A toilet. It makes noises while somebody sits on it, quieter ones behind a closed door, and flushes when they leave.
class KTCFarmHouseToilet : public KTBehaviour {
    COMPONENT(KTCFarmHouseToilet, KTBehaviour)
    Ref<AudioClip> flushSound, fartSound;
    RGameObject toiletDoor;

    void Start() override { noise = KeepSound(fartSound); }
    void WhenLoaded() override {
        auto seat = Get<KTSocket>();
        if (!seat) return;
        Listen(seat->OnReceivedObject, &Self::HandleReceived);
        Listen(seat->OnRemovedObject, &Self::HandleRemoved);
        if (seat->Count() && !HasDelayedCalls()) HandleReceived();
        auto door = GetFrom<KTEClickObjectAnimation>(toiletDoor.Target());
        if (!door) return;
        Listen(door->onEndAnimReached, &Self::HandleOpened);
        Listen(door->onStartAnimReached, &Self::HandleClosed);
        if (door->IsAtStart()) HandleClosed();
    }

  private:
    void HandleReceived() {
        CancelAfter(&Self::PlayNoise);
        Every(float(3 + Random::Index(4)), float(3 + Random::Index(4)), &Self::PlayNoise);
    }

    void HandleRemoved() {
        CancelAfter(&Self::PlayNoise);
        PlaySoundHere(flushSound);
    }

    void PlayNoise() {
        if (IsRoomShown()) noise.Play();
    }

    void HandleOpened() { noise.SetVolume(1); }
    void HandleClosed() { noise.SetVolume(0.2f); }
    OwnSound noise;
};
DESCRIBE(KTCFarmHouseToilet, flushSound, fartSound, toiletDoor);

// The bowl of this toilet, which is scrubbed with a brush.
class KTCFarmHouseToiletBrush : public ScrubbedBowl {
    COMPONENT(KTCFarmHouseToiletBrush, ScrubbedBowl)
};
DESCRIBE(KTCFarmHouseToiletBrush, loopSound, minY, maxY, click, isOn);

// The button of the oven. When it is switched on, the door closes and the dish inside is baked for five seconds.
class KTCFarmHouseOvenButton : public KTBehaviour {
    COMPONENT(KTCFarmHouseOvenButton, KTBehaviour)
    bool isOn = false, hasCooked = false;  // hasCooked: a mold was baked, and the door is still shut
    Ref<KTSocket> stoveSocket;
    RComponent rdoorClickable;
    Effect heatParticle;

    void Start() override {
        if (transform->ChildCount()) flame = transform->Child(0)->Within<SpriteRenderer>(Inactive::Include);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
        SetOn(false);
    }

    void WhenLoaded() override {
        if (auto door = Door()) Listen(door->GetObject<KTClickableObject>()->OnPointerDown, &Self::HandleDoor);
    }

  private:
    static constexpr float kBaking = 5;  // seconds

    Ref<KTEClickObjectAnimation> Door() const { return rdoorClickable.GetTarget<KTEClickObjectAnimation>(); }
    void SetOn(bool on) {
        isOn = on;
        if (!on) MakeTouchable(this);
        SetPictureShown(flame, on);
        if (auto picture = Get<SpriteRenderer>()) picture->SetFlip(on, false);
        auto door = Door();
        if (!door) return;
        if (on && door->index > 0) door->PlayAnimation();
        door->SetEnabled(!on);
    }

    void HandleTap() {
        if (baking) return;
        SetOn(!isOn);
        dish = stoveSocket ? stoveSocket->FirstChild() : nullptr;
        if (!isOn || !dish) return;
        baking.Begin(this, kBaking, &Self::HandleBaked);
        baking.lock.CloseAll(stoveSocket);
    }

    void HandleBaked() {
        if (dish) {
            Bake(dish->gameObject);
            auto machine = dish->GetName() == "cookie_mold_0" ? dish->Get<StateMachineFSM>() : nullptr;
            if (machine) {
                machine->SendEvent("isTrue");
                hasCooked = true;
            }
        }
        SetOn(false);
    }

    void HandleDoor() {
        if (isOn || !hasCooked) return;
        heatParticle.Play();
        hasCooked = false;
    }

    Ref<SpriteRenderer> flame;
    Ref<KTDraggableObject> dish;
    TimedWork baking;
};
DESCRIBE(KTCFarmHouseOvenButton, isOn, hasCooked, stoveSocket, rdoorClickable, heatParticle);

// A snow globe. It snows inside while a finger holds the globe.
class KTCSnowGlobePS : public KTDraggableObject {
    COMPONENT(KTCSnowGlobePS, KTDraggableObject)
    Effect psInst;

    void Start() override {
        Super::Start();
        Listen(OnPointerDown, &Self::StartSnow);
        Listen(OnPointerUp, &Self::StopSnow);
    }

  private:
    void StartSnow() { psInst.Play(); }
    void StopSnow() { psInst.Stop(); }
};
DESCRIBE(KTCSnowGlobePS, psInst);

// A kitchen mixer. A tap lowers its head. If a cup is below, the whisk stirs in it. Then the head goes up by itself.
class KTCFarmHouseMixer : public KTBehaviour {
    COMPONENT(KTCFarmHouseMixer, KTBehaviour)
    bool isUp = true, isCupInside = false;
    Ref<GameObject> top;
    Ref<Transform> mixerhand;                  // the whisk
    Vector2 mixerHandInCup, mixerHandOnMixer;  // the whisk's places
    Ref<AudioClip> offSound, onSound, loopSound;
    float raisedAngle = 90;   // of the head, in degrees
    bool keepsWhisk = false;  // the whisk stays on the head; its place in the cup is seen from there, too

    void Start() override {
        socket = Within<KTSocket>();
        start = KeepSound(onSound);
        whirr = KeepSound(loopSound);
        if (auto button = Get<KTClickableObject>()) Listen(button->OnPointerDown, &Self::HandlePointerDown);
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::PlaceWhisk);
        Listen(socket->OnRemovedObject, &Self::PlaceWhisk);
        Listen(socket->OnGrownBack, &Self::PlaceWhisk);
    }

    void WhenLoaded() override { PlaceWhisk(); }
    void BeforeSave() override {
        if (!isUp) MoveUp();
    }

  private:
    static constexpr float kTurn = 1, kStir = 3.3f, kNod = 1.1f;  // seconds

    bool IsWhiskInCup() const { return isCupInside && !keepsWhisk; }
    void PlaceWhisk() {
        if (!socket || !mixerhand || !top) return;
        auto cup = socket->FirstPresent();
        isCupInside = bool(cup);
        mixerhand->SetParent(cup && !keepsWhisk ? cup->Sprites()->transform : top->transform);
        mixerhand->SetLocalPosition(isCupInside ? mixerHandInCup : mixerHandOnMixer);
    }

    void HandlePointerDown() {
        if (!top) return;
        if (!isUp) {
            MoveUp();
            return;
        }
        isUp = false;
        lock.Close(this);
        if (isCupInside) {
            lock.Close(socket->FirstChild());
            start.Play(0.9f);
            whirr.Play(1.3f);  // when the whisk is down
            Tween::ShakePosition(mixerhand, {0.08f, 0.03f, 0}, kStir - kTurn).Delay(kTurn);
        }
        TurnHead(0, Ease::InBack);
        After(isCupInside ? kStir : kNod, &Self::MoveUp);
    }

    void MoveUp() {
        isUp = true;
        lock.Close(this);
        whirr.Stop();
        PlaySoundHere(offSound);
        TurnHead(raisedAngle, Ease::OutBack).Then(this, &Self::HandleRaised);
    }

    Tween TurnHead(float angle, Ease ease) const {
        if (IsWhiskInCup()) Tween::RotateTo(mixerhand, angle, kTurn).Local().Ease(ease);
        return Tween::RotateTo(top, angle, kTurn).Local().Ease(ease);
    }

    void HandleRaised() {
        OpenFor(lock, this);
        if (socket) MakeTouchable(socket->FirstPresent());
    }

    Ref<KTSocket> socket;
    OwnSound start, whirr;
    TouchLock lock;
};
DESCRIBE(KTCFarmHouseMixer, isUp, isCupInside, top, mixerhand, mixerHandInCup, mixerHandOnMixer, offSound, onSound,
         loopSound, raisedAngle, keepsWhisk)
    .ContentOnly({"raisedAngle", "keepsWhisk"});

}  // namespace
