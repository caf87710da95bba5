#include "behaviours/food/water_filler.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"

// The window, the signs and lamps, and the drink machines of the restaurant.
namespace {

// A window that breaks after six quick taps, and is mended a minute later. Meanwhile things can be put through it.
class KTCStreetRestaurantGlass : public KTBehaviour {
    COMPONENT(KTCStreetRestaurantGlass, KTBehaviour)
    Ref<SpriteRenderer> window;
    Ref<BoxCollider2D> socket1, socket2;  // of the places behind the window
    Effect breakInst, poofInst;
    Ref<AudioClip> breakSound;

    void WhenLoaded() override {  // the town starts with a whole window, and without a puff
        if (!opening.IsNow() || !window) return;
        if (auto touched = Touched()) Listen(touched->OnPointerDown, &Self::HandleTap);
        SetWhole(true);
    }

  private:
    Ref<KTClickableObject> Touched() const { return Within<KTClickableObject>(Inactive::Include); }
    void HandleTap() {
        constexpr int kTaps = 6;
        constexpr float kQuick = 0.5f;
        if (!window->Enabled()) return;
        Tween::ShakePosition(window, {0.05f, 0.02f, 0}, 0.3f);
        Postpone(kQuick, &Self::ResetTaps);
        if (++tapCount == kTaps) BreakGlass();
    }

    void ResetTaps() { tapCount = 0; }
    void BreakGlass() {
        constexpr float kMending = 60;
        PlaySoundHere(breakSound);
        breakInst.Play();
        SetWhole(false);
        After(kMending, &Self::Reset);
    }

    void Reset() {
        poofInst.Play();
        SetWhole(true);
    }

    void SetWhole(bool whole) {
        SetPictureShown(window, whole);
        if (auto touched = Touched()) touched->SetCollider(whole);
        if (auto pane = window->Get<Collider2D>()) pane->SetEnabled(whole);
        foodLock.Open();
        for (auto& place : {socket1, socket2}) {
            if (!place) continue;
            place->SetEnabled(!whole);
            if (whole) foodLock.CloseAll(place.get());
        }
    }

    TouchLock foodLock;  // closed while the glass is whole
    int tapCount = 0;
    TownOpening opening;
};
DESCRIBE(KTCStreetRestaurantGlass, window, socket1, socket2, breakInst, poofInst, breakSound);

// A noodle sign. After a tap its chopsticks dip into the bowl again and again, until the next tap.
class KTCStreetNoodleSoupSign : public SwitchedProp {
    COMPONENT(KTCStreetNoodleSoupSign, SwitchedProp)
    Ref<GameObject> sticks;   // if another object than the sign holds them, it moves, and they only turn
    Vector2 posToGo;          // where they swing to, within the sign
    float eulerRotation = 0;  // degrees
    float time = 0.5f;        // seconds of a swing

    void Awake() override {
        MakeTouchable(this);
        if (!sticks) return;
        auto holder = sticks->transform->Parent();
        moved = holder && holder != transform ? holder.get() : sticks->transform;
        origPos = moved->LocalPosition();
        origRot = sticks->transform->Euler().z;
    }

    void Switch(bool on) override {
        Super::Switch(on);
        if (!sticks) return;
        float seconds = on ? time : time / 2;
        auto move = Tween::MoveTo(moved, on ? posToGo : origPos, seconds).Local();
        auto turn = Tween::RotateTo(sticks, on ? eulerRotation : origRot, seconds);
        move.Ease(Ease::InOutSine);
        turn.Ease(Ease::InOutSine);
        if (on) {
            move.PingPong();
            turn.PingPong();
        } else {
            LockFor(seconds);
        }
    }

  private:
    Ref<Transform> moved;
    Vector2 origPos;
    float origRot = 0;
};
DESCRIBE(KTCStreetNoodleSoupSign, sticks, posToGo, eulerRotation, time).NotSaved();

// A hanging sign that swings out and back once, picture by picture.
class KTCStreetHangerSign : public KTInteractive {
    COMPONENT(KTCStreetHangerSign, KTInteractive)
    List<Ref<GameObject>> gos;
    float delay = 0.05f;        // seconds for each picture
    bool hasOneAtRest = false;  // true: only the first picture is seen then; false: every second one

    void Start() override {
        std::erase(gos, nullptr);
        MakeTouchable(this);
        ShowRest();
    }

    void OnPointerDown(Vector2) override {
        if (!swinging) swinging = StartRoutine(Animate());
    }

  private:
    Routine Animate() {
        int lastPicture = int(gos.size()) - 1;
        for (int i = 0; i <= 2 * lastPicture; ++i) {
            ShowOnly(gos, i <= lastPicture ? i : 2 * lastPicture + 1 - i);
            co_await Seconds(delay);
        }
        co_await Seconds(0.1f);
        ShowRest();
    }

    void ShowRest() {
        for (size_t i = 0; i < gos.size(); ++i) gos[i]->SetActive(hasOneAtRest ? i == 0 : i % 2 == 0);
    }

    RoutineHandle swinging;
};
DESCRIBE(KTCStreetHangerSign, gos, delay, hasOneAtRest).NotSaved();

// The lamp of a drink machine, lit while it pours.
class KTCStreetCoffeeLight : public KTBehaviour {
    COMPONENT(KTCStreetCoffeeLight, KTBehaviour)
    RGameObject rOnState, rOffState;
    Ref<KTSocket> socket;  // under the spout; without a cup there the lamp stays dark

    void Start() override {
        Listen(Get<KTEWaterFiller>()->OnStartParticle, &Self::HandleChange);
        Listen(Get<KTEWaterFiller>()->OnStopParticle, &Self::HandleChange);
    }

    void WhenLoaded() override { UpdateLight(); }

  private:
    void HandleChange() { After(0, &Self::UpdateLight); }  // because the machine sends its event before it stops
    void UpdateLight() {
        bool on = Get<KTEWaterFiller>()->isPlaying && socket && socket->Count();
        ShowOnOrOff(on, rOnState, rOffState);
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
        if (!puddle || !waterController) return;
        if (button) Listen(button->OnPointerDown, &Self::HandleButton);
        if (glassSocket) Listen(glassSocket->OnReceivedObject, &Self::HandleChange);
        Listen(waterController->OnStopParticle, &Self::HandleChange);
        SetSize(size = isOn);
    }

  protected:
    StreetPuddle() = default;
    virtual void SetSize(float part) = 0;  // 0: dry, 1: wet
    // The size to which the puddle changes first. Then it becomes wholly dry or wet.
    virtual float FirstGoal(float /*size*/) const { return isOn; }

  private:
    void HandleButton() { After(0, &Self::UpdatePuddle); }  // later, when the dispenser has handled the tap, too
    void HandleChange() {
        if (isOn) HandleButton();
    }

    void UpdatePuddle() {
        bool wet = waterController->isPlaying && !(glassSocket && glassSocket->Count());
        if (wet == isOn) return;
        isOn = wet;
        StopAllRoutines();
        Tween::Stop(puddle, TweenKind::Value);
        StartRoutine(Change());
    }

    Routine Change() {
        if (!isOn) co_await Seconds(0.5f);
        co_await Blend(FirstGoal(size), isOn ? fillTime : decayTime);
        if (size != float(isOn)) co_await Blend(isOn, fillTime);
    }

    Tween Blend(float goal, float seconds) {
        return Tween::Value(puddle, size, goal, seconds, [this](float part) { SetSize(size = part); })
            .Ease(Ease::Linear);
    }

    float size = 0;
};
DESCRIBE(StreetPuddle).NotSaved();

// A puddle that only gets higher.
class KTCStreetVerticalPuddle : public StreetPuddle {
    COMPONENT(KTCStreetVerticalPuddle, StreetPuddle)
    float yScale = 1;

  private:
    void SetSize(float part) override { puddle->SetLocalScale({puddle->LocalScale().x, yScale * part, 1}); }
};
DESCRIBE(KTCStreetVerticalPuddle, button, glassSocket, puddle, fillTime, decayTime, yScale, isOn, waterController)
    .NotSaved();

// A puddle that first grows, and then rises. Each of the two takes the fillTime, and to sink takes the decayTime.
class KTCStreetAnotherPuddle : public StreetPuddle {
    COMPONENT(KTCStreetAnotherPuddle, StreetPuddle)
    float yTop = 0, yBot = 0;  // height of the puddle in the world when it is full, and when it is dry

  private:
    void SetSize(float part) override {
        float width = Clamp01(part * 2);
        puddle->SetLocalScale({width, width, 1});
        Vector3 place = puddle->Position();
        puddle->SetPosition({place.x, Lerp(yBot, yTop, part * 2 - 1), place.z});
    }

    float FirstGoal(float size) const override { return isOn ? std::max(size, 0.5f) : std::min(size, 0.5f); }
};
DESCRIBE(KTCStreetAnotherPuddle, button, glassSocket, puddle, fillTime, decayTime, yTop, yBot, isOn, waterController)
    .NotSaved();

// A lamp, or several at once. It answers taps only if it has a SpriteRenderer itself, which may be empty.
class KTCStreetLight : public SwitchedProp {
    COMPONENT(KTCStreetLight, SwitchedProp)
    List<Ref<SpriteRenderer>> renderers;
    bool multipleRendering = false;  // switches the renderers above instead of its own

    void Start() override {
        if (!multipleRendering) renderers = {Get<SpriteRenderer>()};
        isOn = std::ranges::any_of(renderers, [](auto& lamp) { return lamp && lamp->Enabled(); });
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        for (auto& lamp : renderers)
            if (lamp) lamp->SetEnabled(on);
    }

  private:
    void HandleTap() override {
        if (Get<SpriteRenderer>()) Super::HandleTap();
    }
};
DESCRIBE(KTCStreetLight, renderers, multipleRendering).NotSaved();

}  // namespace
