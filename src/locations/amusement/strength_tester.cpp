#include "behaviours/play/striking_hammer.h"
#include "behaviours/taps/push_button.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/reach.h"
#include "behaviours/tools/hose.h"
#include "engine/animate/tween.h"
#include "locations/amusement/score_game.h"

// The strength tester. A finger lets the hammer go over the pad. If the arrow is at the top then, the bell rings.
namespace {

// The base of parts that show a strength by their height.
class KTCVimble1HammerGameIndicator : public KTBehaviour {
    COMPONENT(KTCVimble1HammerGameIndicator, KTBehaviour)
    bool isMovingUp = false;

  protected:
    KTCVimble1HammerGameIndicator() = default;
};

// The arrow that runs up and down while somebody has the hammer.
class KTCVimble1HammerGameAim : public KTCVimble1HammerGameIndicator {
    COMPONENT(KTCVimble1HammerGameAim, KTCVimble1HammerGameIndicator)
    Ref<Transform> limit_lower, limit_upper;
    float speed = 1;  // units a second
    Ref<AudioClip> aimLoopSound;

    void Start() override { sound = LoopSound(aimLoopSound); }
    void WhenLoaded() override { ShowPower(); }
    void Update() override {
        if (motion == Motion::None) return;
        float height = std::max(limit_upper->Position().y - limit_lower->Position().y, 0.01f);
        float step = speed * Time::Delta() / height;
        power = std::clamp(power + (isMovingUp ? step : -step), 0.f, 1.f);
        if (power == 0 || power == 1) isMovingUp = power == 0;
        if (power == 0 && motion == Motion::Down) motion = Motion::None;
        ShowPower();
    }

    void StartMove() {
        motion = Motion::UpAndDown;
        sound.Play();
    }

    void PauseMove() {
        if (motion == Motion::UpAndDown) motion = Motion::None;
        sound.Stop();
    }

    void StopMove() {
        PauseMove();
        motion = Motion::Down;
        isMovingUp = false;
    }

    float Power() const { return power; }

  private:
    void ShowPower() { transform->SetPosition(Lerp(limit_lower->Position(), limit_upper->Position(), power)); }
    OwnSound sound;
    float power = 0;
    enum class Motion { None, UpAndDown, Down } motion{};  // Down: back to its lower end
};

// The bar in the tower: it grows up to the strength of the blow, stays a while and sinks.
class KTCVimble1HammerGameScore : public KTCVimble1HammerGameIndicator {
    COMPONENT(KTCVimble1HammerGameScore, KTCVimble1HammerGameIndicator)
    Event<> onFinish;
    float height = 1;  // units, with the best blow
    float animationTime = 1, afkTime = 3;
    Ref<AudioClip> startScoreSound;
    Effect best;
    Ref<AudioClip> bell;

    void WhenLoaded() override { ResetBar(); }
    void PlayAnimation(float power) {
        if (!IsHit()) score = StartRoutine(RaiseBar(power));
    }

    void ResetImmediate() {
        if (!IsHit()) return;
        score.Stop();
        score = StartRoutine(LowerBar());
    }

    bool IsHit() const { return bool(score); }
    float TopOfBar() const { return WorldPosition().y + height * Scale().y; }

  private:
    void ResetBar() {
        score.Stop();
        isMovingUp = false;
        SetScale({1, 0});
    }

    Routine RaiseBar(float power) {
        constexpr float kBest = 0.9f;
        PlaySoundHere(startScoreSound);
        isMovingUp = true;
        co_await Over(animationTime, [this, power](float part) {
            SetScale({1, power * (1 - (1 - part) * (1 - part))});
        });
        if (power >= kBest) {
            best.Play();
            PlaySoundHere(bell);
        }
        co_await Seconds(afkTime);
        co_await LowerBar();
    }

    Routine LowerBar() {
        isMovingUp = false;
        float from = Scale().y;
        co_await Over(animationTime, [this, from](float part) { SetScale({1, from * (1 - part)}); });
        onFinish();
    }

    RoutineHandle score;
};

// A light beside the bar. It is on as long as the bar reaches up to it.
class KTCVimble1HammerGameLight : public KTBehaviour {
    COMPONENT(KTCVimble1HammerGameLight, KTBehaviour)
    Ref<KTCVimble1HammerGameScore> score;
    Ref<Sprite> on, off;
    Ref<AudioClip> sound;

    void Update() override {
        bool isReached = score->IsHit() && score->TopOfBar() >= WorldPosition().y;
        if (isReached == isOn) return;
        isOn = isReached;
        Get<SpriteRenderer>()->SetSprite(isOn ? on : off);
        if (isOn) PlaySoundHere(sound);
    }

    void WhenLoaded() override { isOn = true; }

  private:
    bool isOn = true;
};

// The hammer. It hangs at the machine, and goes back there by itself when a finger lets it go. It can't be taken away.
class KTCVimble1HammerGameHammer : public KTInteractive {
    COMPONENT(KTCVimble1HammerGameHammer, KTInteractive)
    Event<> onTakeHammer, onResetHammer;
    RComponent defaultPlace;                              // a socket
    Ref<Transform> limit_left, limit_right;               // lower left and upper right corner of where it can be
    float defaultRotation = 0, overHitareaRotation = 45;  // degrees of its pictures; the second over the pad
    Ref<AudioClip> prepareSound;

    void WhenLoaded() override {
        if (!Draggable()->HaveASocketParent()) AddToPlace();
    }

    void OnPointerDown(Vector2) override { onTakeHammer(); }
    void OnPointerUp(Vector2) override {
        Postpone(0.1f, &Self::AddToPlace);
        onResetHammer();
    }

    void OnOverSocketEnter(KTSocket* socket) override {
        if (socket == defaultPlace.GetTarget<KTSocket>()) return;
        SetRaised(true);
        PlaySoundHere(prepareSound);
    }

    void OnOverSocketExit(KTSocket*) override { SetRaised(false); }
    void SetRaised(bool on) { Draggable()->Sprites()->SetLocalRotation(on ? overHitareaRotation : defaultRotation); }
    void LateUpdate() override {
        if (!Draggable()->IsMoving() || Draggable()->lockPosition) return;
        SetWorldPosition(ClampToReach(limit_left, limit_right, WorldPosition()));
    }

  private:
    void AddToPlace() {
        auto thing = Draggable();
        auto place = defaultPlace.GetTarget<KTSocket>();
        if (thing->lockPosition) {  // the hammer strikes first
            Postpone(0.1f, &Self::AddToPlace);
            return;
        }
        if (!place || thing->IsMoving() || place->Contains(thing)) return;
        thing->StopFalling();
        place->Receive(thing);
    }
};

// The line on which the hammer hangs.
class KTCVimble1HammerGameHose : public KTEHose {
    COMPONENT(KTCVimble1HammerGameHose, KTEHose)
    Vector2 endOffset;

    void Start() override {}
    void LateUpdate() override {
        Vector2 place = end->WorldPosition();
        if (place == oldPos) return;
        oldPos = place;
        MoveRope(place - WorldPosition() + endOffset);
    }

  private:
    Vector2 oldPos;
};

// The machine, which lets its parts work together.
class KTCVimble1HammerGameMachine : public KTBehaviour {
    COMPONENT(KTCVimble1HammerGameMachine, KTBehaviour)
    Ref<KTCVimble1HammerGameAim> aim;
    Ref<KTCVimble1HammerGameHammer> hammer;
    Ref<KTCVimble1HammerGameScore> score;
    Ref<KTSocket> hitArea;      // the pad, which notices the hammer
    Ref<KTCMallButton> button;  // goes down with a blow
    Ref<AudioClip> hitSound;

    void WhenLoaded() override {
        Listen(hammer->onTakeHammer, &Self::Hammer_OnTake);
        Listen(hammer->onResetHammer, &Self::Hammer_OnReset);
        Listen(hitArea->OnDraggableDropOverMe, &Self::HandleOnPad);
        Listen(score->onFinish, &Self::Score_onFinish);
    }

    void BeforeSave() override { blow.Stop(); }

  private:
    void Hammer_OnTake() {
        aim->StartMove();
        score->ResetImmediate();
    }

    void Hammer_OnReset() {
        if (!blow && !score->IsHit()) aim->StopMove();
    }

    void Score_onFinish() {
        if (hammer->Draggable()->IsMoving())
            aim->StartMove();
        else
            aim->StopMove();
    }

    void HandleOnPad(KTDraggableObject* thing) {
        if (!blow && !score->IsHit() && thing == hammer->Draggable()) blow = StartRoutine(Hit(thing));
    }

    Routine Hit(Ref<KTDraggableObject> thing) {
        hammer->SetRaised(false);  // the blow begins and ends in this position
        Vector2 place = hitArea->WorldPosition() + Vector2(0.5f, 0.5f);
        StrikingHammer strike(thing, place, place + Vector2(0.4f, -0.2f));
        co_await strike.Swing(-50, 0.2f);
        co_await strike.Swing(40, 0.1f);
        aim->PauseMove();
        PlaySoundHere(hitSound);
        if (button) button->PlayAnimation();
        score->PlayAnimation(aim->Power());
        co_await Seconds(0.2f);
    }

    RoutineHandle blow;
};

// The same game without a hammer. The button makes a pointer swing, and the next press stops it. The nearer the pointer
// is to the middle, the more points are won.
class KTCVimble1HammerGamePrototype : public KTCVimble1Game {
    COMPONENT(KTCVimble1HammerGamePrototype, KTCVimble1Game)
    Ref<Transform> aim;
    Vector3 startRotation{0, 0, 40}, endRotation{0, 0, -40};
    float speed = 1;          // degrees a second
    List<int> widths;  // degrees beside the middle, for one point, for two …

  protected:
    void HandlePlayButton() override {
        if (!IsPlaying()) {
            StartGame();
            return;
        }
        float away = std::abs(DeltaAngle(0, aim->LocalEuler().z));
        AddPoint(int(std::ranges::count_if(widths, [away](int width) { return away <= float(width); })),
                 aim->Position());
        StopGame();
    }

    void HandleStart() override {
        aim->SetLocalEuler(startRotation);
        Tween::RotateTo(aim, endRotation, 1).Local().FullWay().Speed(speed).Ease(Ease::InOutSine).PingPong();
    }

    void HandleStop() override { Tween::Stop(aim); }
};

DESCRIBE(KTCVimble1HammerGameIndicator).NotSaved();
DESCRIBE(KTCVimble1HammerGameAim, limit_lower, limit_upper, speed, aimLoopSound).NotSaved();
DESCRIBE(KTCVimble1HammerGameScore, height, animationTime, afkTime, startScoreSound, best, bell).NotSaved();
EVENTS(KTCVimble1HammerGameScore, onFinish);
DESCRIBE(KTCVimble1HammerGameLight, score, on, off, sound).NotSaved();
DESCRIBE(KTCVimble1HammerGameHammer, defaultPlace, limit_left, limit_right, defaultRotation, overHitareaRotation,
         prepareSound)
    .NotSaved();
EVENTS(KTCVimble1HammerGameHammer, onTakeHammer, onResetHammer);
DESCRIBE(KTCVimble1HammerGameHose, endOffset).NotSaved();
DESCRIBE(KTCVimble1HammerGamePrototype, aim, startRotation, endRotation, speed, widths).NotSaved();
DESCRIBE(KTCVimble1HammerGameMachine, aim, hammer, score, hitArea, button, hitSound).NotSaved();

}  // namespace
