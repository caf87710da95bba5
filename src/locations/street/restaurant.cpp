#include "behaviours/animation/frame_animation.h"
#include "behaviours/food/water_filler.h"
#include "behaviours/machines/dishwasher.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/object/kept.h"

namespace {

// A window that breaks after six quick taps, and is mended a minute later. Meanwhile things can be put through it.
class KTCStreetRestaurantGlass : public KTInteractive {
    COMPONENT(KTCStreetRestaurantGlass, KTInteractive)
    Ref<SpriteRenderer> window;
    Ref<BoxCollider2D> socket1, socket2;  // of the places behind the window
    Effect breakInst, poofInst;
    Ref<AudioClip> breakSound;

    void WhenLoaded() override { SetGlass(true); }
    void OnPointerDown(Object*, Vector2) override {
        constexpr int kTaps = 6;
        constexpr float kQuick = 0.5f;
        if (!window->Enabled()) return;
        Tween::ShakePosition(window, {0.05f, 0.02f, 0}, 0.3f);
        CancelAfter(&Self::Forget);
        After(kQuick, &Self::Forget);
        if (++tapCount == kTaps) BreakGlass();
    }

  private:
    void Forget() { tapCount = 0; }
    void BreakGlass() {
        constexpr float kMending = 60;
        PlaySoundHere(breakSound);
        breakInst.Play();
        SetGlass(false);
        After(kMending, &Self::Reset);
    }

    void Reset() {
        poofInst.Play();
        SetGlass(true);
    }

    void SetGlass(bool whole) {
        window->SetEnabled(whole);
        SetCollider(whole);
        food.Open();
        for (auto& place : {socket1, socket2}) {
            if (!place) continue;
            place->SetEnabled(!whole);
            if (whole) food.CloseAll(place.get());
        }
    }

    TouchLock food;  // locks the food while the glass is whole
    int tapCount = 0;
};
DESCRIBE(KTCStreetRestaurantGlass, window, socket1, socket2, breakInst, poofInst, breakSound);

// A noodle sign. After a tap its chopsticks dip into the bowl again and again, until the next tap.
class KTCStreetNoodleSoupSign : public SwitchedProp {
    COMPONENT(KTCStreetNoodleSoupSign, SwitchedProp)
    Ref<GameObject> sticks;
    Vector2 posToGo;          // how far the sticks move from their place at rest
    float eulerRotation = 0;  // degrees
    float time = 0.5f;        // seconds of a swing

    void Awake() override {
        origPos = sticks->transform->LocalPosition();
        origRot = sticks->transform->LocalEuler().z;
    }

    void Switch(bool on) override {
        Super::Switch(on);
        auto move = Tween::MoveTo(sticks, on ? origPos + posToGo : origPos, on ? time : time / 2).Local();
        auto turn = Tween::RotateTo(sticks, on ? eulerRotation : origRot, on ? time : time / 2);
        move.Ease(Ease::InOutSine);
        turn.Ease(Ease::InOutSine);
        if (on) {
            move.PingPong();
            turn.PingPong();
        }
    }

  private:
    Vector2 origPos;
    float origRot = 0;
};
DESCRIBE(KTCStreetNoodleSoupSign, sticks, posToGo, eulerRotation, time)
.NotSaved();

// A hanging sign that swings out and back once, picture by picture.
class KTCStreetHangerSign : public KTInteractive {
    COMPONENT(KTCStreetHangerSign, KTInteractive)
    std::vector<Ref<GameObject>> gos;
    float delay = 0.05f;  // seconds for each picture

    void Start() override { ShowOnly(gos, 0); }
    void OnPointerDown(Object*, Vector2) override {
        if (!swinging) swinging = StartRoutine(Animate());
    }

  private:
    Routine Animate() {
        int last = int(gos.size()) - 1;
        for (int i = 0; i <= 2 * last; ++i) {
            ShowOnly(gos, i <= last ? i : 2 * last - i);
            co_await Seconds(delay);
        }
    }

    RoutineHandle swinging;
};
DESCRIBE(KTCStreetHangerSign, gos, delay)
.NotSaved();

// The lamp of a drink machine, lit while it pours.
class KTCStreetCoffeeLight : public KTBehaviour {
    COMPONENT(KTCStreetCoffeeLight, KTBehaviour)
    RGameObject rOnState, rOffState;
    Ref<KTSocket> socket;  // under the spout; without a cup there the lamp stays dark

    void Start() override {
        Listen(Get<KTEWaterFiller>()->OnStartFill, &Self::HandleChange);
        Listen(Get<KTEWaterFiller>()->OnStopFill, &Self::HandleChange);
    }

    void WhenLoaded() override { Follow(); }

  private:
    void HandleChange() { After(0, &Self::Follow); }  // because the machine sends its event before it stops
    void Follow() {
        bool on = Get<KTEWaterFiller>()->isPlaying && socket->Count();
        SetShown(rOnState, on);
        SetShown(rOffState, !on);
    }
};
DESCRIBE(KTCStreetCoffeeLight, rOnState, rOffState, socket);

// A puddle under a dispenser. It grows while the dispenser pours and no glass is there.
class StreetPuddle : public KTBehaviour {
    COMPONENT(StreetPuddle, KTBehaviour)
    Ref<KTClickableObject> button;
    Ref<KTSocket> glassSocket;
    Ref<Transform> puddle;
    float fillTime = 1, decayTime = 1;  // seconds
    bool isOn = false;
    Ref<KTEWaterFiller> waterController;

    void Start() override {
        Listen(button->OnPointerDown, &Self::HandleButton);
        Listen(glassSocket->OnReceivedObject, &Self::HandleChange);
        Listen(waterController->OnStopParticle, &Self::HandleChange);
        SetSize(0);
    }

  protected:
    StreetPuddle() = default;
    virtual void SetSize(float part) = 0;  // 0 to 1

  private:
    void HandleButton() { After(0, &StreetPuddle::Follow); }  // later, when the dispenser has handled the tap, too
    void HandleChange() {
        if (isOn) HandleButton();
    }

    void Follow() {
        bool wet = waterController->isPlaying && glassSocket->Count() == 0;
        if (std::exchange(isOn, wet) == wet) return;
        Tween::Value(puddle, size, wet, wet ? fillTime : decayTime, [this](float part) { SetSize(size = part); })
            .Delay(wet ? 0 : 0.5f)
            .Ease(Ease::Linear);
    }

    float size = 0;
};
DESCRIBE(StreetPuddle)
.NotSaved();

class KTCStreetVerticalPuddle : public StreetPuddle {
    COMPONENT(KTCStreetVerticalPuddle, StreetPuddle)
    float yScale = 1;

  private:
    void SetSize(float part) override { puddle->SetLocalScale({1, yScale * part, 1}); }
};
DESCRIBE(KTCStreetVerticalPuddle, button, glassSocket, puddle, fillTime, decayTime, yScale, isOn, waterController)
.NotSaved();

// A puddle that first grows, and then rises.
class KTCStreetAnotherPuddle : public StreetPuddle {
    COMPONENT(KTCStreetAnotherPuddle, StreetPuddle)
    float yTop = 0, yBot = 0;  // height of the puddle when it is full, and when it is dry

  private:
    void SetSize(float part) override {
        float width = Clamp01(part * 2);
        puddle->SetLocalScale({width, width, 1});
        puddle->SetLocalPosition({puddle->LocalPosition().x, Lerp(yBot, yTop, part * 2 - 1), 0});
    }
};
DESCRIBE(KTCStreetAnotherPuddle, button, glassSocket, puddle, fillTime, decayTime, yTop, yBot, isOn, waterController)
.NotSaved();

// A cookie jar. A cookie that is put back disappears, and can come out of the jar again.
class KTCStreetCookieJarReturnToPool : public KTResponse {
    COMPONENT(KTCStreetCookieJarReturnToPool, KTResponse)

    void Start() override {
        if (auto jar = Above<KTClickSpawner>()) Listen(jar->OnDraggableSpawned, &Self::HandleTaken);
    }

    bool Refuses(KTDraggableObject* cookie) override { return cookie == taken && Time::Now() < until; }
    void OnReceivedObject(Object*, KTDraggableObject* cookie) override { cookie->DestroyMe(); }

  private:
    void HandleTaken(Object*, KTDraggableObject* cookie) {
        constexpr float kTap = 0.6f;  // seconds; the tap that takes a cookie out must not put it back
        taken = cookie;
        until = Time::Now() + kTap;
    }

    Ref<KTDraggableObject> taken;
    float until = 0;
};
DESCRIBE_WITH_KEPT(KTCStreetCookieJarReturnToPool, KEPT(std::string, draggableName));

bool IsPlate(const KTDraggableObject* dish) {
    return NameContains(dish, "plate", Letters::AnyCase) || NameContains(dish, "dish", Letters::AnyCase);
}

// A waiter's counter: empty plates and bowls that stand on it are filled, at once and every half a minute.
class KTCStreetBowlSocketRespawner : public KTResponse {
    COMPONENT(KTCStreetBowlSocketRespawner, KTResponse)
    Ref<KTClickSpawner> bowlFoodSpawner, plateFoodSpawner;

    void Start() override { Every(kPause, kPause, &Self::CheckBowlsInSocket); }
    void OnReceivedObject(Object*, KTDraggableObject* dish) override { Fill(dish); }

  private:
    static constexpr float kPause = 30;  // seconds
    void CheckBowlsInSocket() {
        for (auto& dish : std::vector(Socket()->DraggablesList()))
            if (dish) Fill(dish);
    }

    void Fill(KTDraggableObject* dish) {
        auto spawner = IsPlate(dish)                                  ? plateFoodSpawner
                       : NameContains(dish, "bowl", Letters::AnyCase) ? bowlFoodSpawner
                                                                      : nullptr;
        auto place = dish->Below<KTSocket>();
        if (!spawner || !place || place->Count() || spawner->AvailItemsCount() < 1) return;
        if (!spawner->GenerateNewItem()) return;
        auto food = spawner->SpawnedDraggable();
        const KTSocketTag plain{place->socketTag};  // lets a bowl for flakes take noodles, but only from this counter
        auto* tag = food->ContainsSocketTag(place->socketTag);
        place->Receive(food, tag ? tag : &plain);
    }
};
DESCRIBE(KTCStreetBowlSocketRespawner, bowlFoodSpawner, plateFoodSpawner);

// A plate rack. Nothing can be put on a plate while it stands there.
class KTCStreetPlateInSocketDisabler : public KTResponse {
    COMPONENT(KTCStreetPlateInSocketDisabler, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject* plate) override { LetTake(plate, false); }
    void OnRemovedObject(Object*, KTDraggableObject* plate) override { LetTake(plate, true); }

  private:
    static void LetTake(KTDraggableObject* plate, bool on) {
        for (auto* place : plate->gameObject->AllOwn<KTSocket>(Inactive::Include)) place->SetCollider(on);
    }
};
DESCRIBE(KTCStreetPlateInSocketDisabler);

// A dishwasher. A tap opens its door, and the next tap shuts it. Then it washes the dishes in its rack, opens by
// itself, and the dishes sparkle. This component is on the door's object.
class KTCStreetWashingMachine : public Dishwasher {
    COMPONENT(KTCStreetWashingMachine, Dishwasher)
    Ref<GameObject> onLight, offLight;  // while it washes, and at rest
    Ref<Collider2D> doorColl;
    Effect inst, sparkleInst;  // foam during the wash, sparkles after it
    Ref<SpriteRenderer> timerSR;
    std::vector<Ref<Sprite>> timerSprites;  // at rest, in the second half and in the first half of a wash
    float timeToWash = 0;                   // seconds, without the beeps at the end
    float plateMoveAmount = 0.39f;          // how far plates are lifted when they are turned onto their edge
    Ref<AudioClip> beepSound, workingSound;

    void Start() override {
        Super::Start();
        door = Get<KTEClickObjectAnimation>();
        washing.signs = {.seen = onLight, .hidden = offLight, .sound = LoopSound(workingSound), .effect = inst};
        Listen(door->onEndAnimReached, &Self::HandleOpen);
        Listen(door->onStartAnimReached, &Self::HandleShut);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clicked);
    }

    void WhenLoaded() override {
        washing.signs.Switch(false);
        SetOpen(IsOpen());
        for (auto& dish : socket->DraggablesList()) ItsAPlate(dish);
    }

    void RoomShown(bool shown) override {
        if (!shown) washing.Finish();
    }

  protected:
    void Arrange(KTDraggableObject* dish) override {
        if (!IsPlate(dish)) return;
        if (auto food = dish->Below<KTSocket>()) food->DiscardAll();
        After(0, [this, plate = Ref(dish)] { ItsAPlate(plate); });
    }

  private:
    bool IsOpen() const { return door->isPlaying != door->inverse; }  // true also while the door is opening
    void ItsAPlate(const Ref<KTDraggableObject>& dish) {
        if (!dish || !socket->Contains(dish) || !IsPlate(dish)) return;  // a finger may have taken the dish
        dish->SetLocalRotation(90);
        dish->SetLocalPositionY(plateMoveAmount);
    }

    void HandleOpen() { SetOpen(true); }
    void HandleShut() { SetOpen(false); }
    void Clicked() {  // called after the door has handled the tap
        if (!IsOpen() && !washing && socket->Count() > 0) StartWashing();
    }

    void StartWashing() {
        washing.Begin(this, timeToWash, &Self::HandleWashed);
        washing.lock.Close(doorColl);
        Beep();
        ShowTimer(2);
        After(timeToWash / 2, &Self::HandleHalfWashed);
    }

    void HandleHalfWashed() {
        Clean(*socket);
        ShowTimer(1);
    }

    void HandleWashed() {
        CancelAfter(&Self::HandleHalfWashed);
        Clean(*socket);
        ShowTimer(0);
        if (!door->isPlaying) Get<KTClickableObject>()->SimulatePointerDown({});  // otherwise a new wash would begin
        sparkleInst.Play();
        for (float later : {0.f, 0.5f, 1.f}) After(later, &Self::Beep);
    }

    void Beep() { PlaySoundHere(beepSound); }
    void ShowTimer(size_t face) { timerSR->SetSprite(timerSprites.at(face)); }

    Ref<KTEClickObjectAnimation> door;
    Work washing;
};
DESCRIBE(KTCStreetWashingMachine, onLight, offLight, socket, doorColl, inst, sparkleInst, timerSR, timerSprites,
         timeToWash, allowedNames, plateMoveAmount, beepSound, workingSound)
.NotSaved();

}  // namespace
