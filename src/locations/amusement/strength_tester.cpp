#include "behaviours/play/striking_hammer.h"
#include "behaviours/taps/push_button.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/reach.h"
#include "behaviours/tools/hose.h"
#include "engine/animate/tween.h"
#include "locations/amusement/score_game.h"

// The strength tester. A finger lets the hammer go over the pad. If the arrow is at the top then, the bell rings.
namespace {

// A part that shows a strength by its height. The lights notice it.
class KTCVimble1HammerGameIndicator : public KTBehaviour {
    COMPONENT(KTCVimble1HammerGameIndicator, KTBehaviour)
    bool isMovingUp = false;
};

// The arrow that runs up and down while somebody has the hammer.
class KTCVimble1HammerGameAim : public KTCVimble1HammerGameIndicator {
    COMPONENT(KTCVimble1HammerGameAim, KTCVimble1HammerGameIndicator)
    Ref<Transform> limit_lower, limit_upper;
    float speed = 1;  // units a second
    Ease easetype = Ease::Linear;
    Ref<AudioClip> aimLoopSound;

    void Start() override {
        sound = LoopSound(aimLoopSound);
        if (limit_lower) transform->SetPosition(limit_lower->Position());
    }

    void StartMove() {
        if (std::exchange(isRunning, true)) return;
        sound.Play();
        MoveUp();
    }

    void PauseMove() {
        isRunning = false;
        sound.Stop();
        motion.Stop();
    }

    void StopMove() {
        PauseMove();
        isMovingUp = false;
        motion = MoveTo(limit_lower);
    }

    float Power() const {  // 0 at the lower limit, 1 at the upper one
        float height = Distance(limit_lower->Position(), limit_upper->Position());
        return height > 0 ? Distance(transform->Position(), limit_lower->Position()) / height : 0;
    }

  private:
    Tween MoveTo(const Ref<Transform>& end) { return Tween::MoveTo(this, end->Position()).Speed(speed).Ease(easetype); }
    void MoveUp() {
        isMovingUp = true;
        motion = MoveTo(limit_upper).Then(this, &Self::MoveDown);
    }

    void MoveDown() {
        isMovingUp = false;
        motion = MoveTo(limit_lower).Then(this, &Self::MoveUp);
    }

    bool isRunning = false;
    OwnSound sound;
    Tween motion;
};

// The bar in the tower: it grows up to the strength of the blow, stays a while and sinks.
class KTCVimble1HammerGameScore : public KTCVimble1HammerGameIndicator {
    COMPONENT(KTCVimble1HammerGameScore, KTCVimble1HammerGameIndicator)
    Event<> onReset, onFinish;  // it begins to sink, and has sunk
    float height = 1;           // units, with the best blow
    bool isUpright = false;     // it is drawn upright, so it grows along its y and not along its x
    float animationTime = 1, afkTime = 3;
    Ease easetype = Ease::Linear;
    Ref<AudioClip> startScoreSound;
    Effect best;
    Ref<AudioClip> bell;

    void Start() override { SetLength(0); }
    void PlayAnimation(float power) {
        if (!IsHit()) score = StartRoutine(RaiseBar(power));
    }

    void ResetImmediate() {
        if (!IsHit()) return;
        score.Stop();
        score = StartRoutine(LowerBar());
    }

    bool IsHit() const { return bool(score); }
    float TopOfBar() const { return WorldPosition().y + height * Length(); }

  private:
    float Length() const { return isUpright ? Scale().y : Scale().x; }  // from 0 to 1
    void SetLength(float length) { SetScale(isUpright ? Vector2(1, length) : Vector2(length, 1)); }

    Routine RaiseBar(float power) {
        constexpr float kBest = 0.9f;
        PlaySound(startScoreSound);
        isMovingUp = true;
        co_await Over(animationTime, [this, power](float part) { SetLength(power * Eased(easetype, part)); });
        if (power >= kBest) {
            best.Play();
            PlaySoundHere(bell);
        }
        co_await Seconds(afkTime);
        co_await LowerBar();
    }

    Routine LowerBar() {
        isMovingUp = false;
        onReset();
        float from = Length();
        co_await Over(animationTime, [this, from](float part) { SetLength(from * (1 - Eased(easetype, part))); });
        onFinish();
    }

    RoutineHandle score;
};

// A light beside the bar. The arrow or the bar switches it on when its collider comes up to this object, and off on its
// way down. With a score, the light is on as long as that bar reaches up to it, and needs no colliders.
class KTCVimble1HammerGameLight : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1HammerGameLight, KTBehaviour)
    Ref<KTCVimble1HammerGameScore> score;
    Ref<Sprite> on, off;  // null: its pictures are only seen while it is on
    Ref<AudioClip> sound;

    void Start() override { Switch(false); }
    void Update() override {
        if (!score) return;
        bool isReached = score->IsHit() && score->TopOfBar() >= WorldPosition().y;
        if (isReached != isOn) Switch(isReached);
    }

    void OnTriggerEnter2D(Collider2D* other) override {
        if (auto indicator = other->Get<KTCVimble1HammerGameIndicator>()) Switch(indicator->isMovingUp);
    }

    void OnTriggerExit2D(Collider2D* other) override {
        auto indicator = other->Get<KTCVimble1HammerGameIndicator>();
        if (indicator && !indicator->isMovingUp) Switch(false);
    }

    bool IsOn() const { return isOn; }
    void SetLightsEnabled(bool lit) {  // without its effects
        isOn = lit;
        for (auto* picture : gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) {
            if (on && off)
                picture->SetSprite(lit ? on : off);
            else
                picture->SetEnabled(lit);
        }
    }

  private:
    void Switch(bool lit) {
        SetLightsEnabled(lit);
        if (!lit) return;
        PlaySoundHere(sound);
        if (auto own = Within<AudioSource>()) own->Play();
        if (auto particles = Within<ParticleSystem>()) particles->Play();
    }

    bool isOn = false;
};

// The hammer. It hangs at the machine, and goes back there by itself when a finger lets it go. It can't be taken away.
class KTCVimble1HammerGameHammer : public KTInteractive {
    COMPONENT(KTCVimble1HammerGameHammer, KTInteractive)
    Event<> onTakeHammer, onResetHammer, onHitHammer;     // the second: it was let go beside the pad
    RComponent defaultPlace;                              // a socket
    Ref<Transform> limit_left, limit_right;               // lower left and upper right corner of where it can be
    float defaultRotation = 0, overHitareaRotation = 45;  // degrees of its pictures; the second over the pad
    Vector3 hitRotateFrom, hitRotateTo;                   // degrees of its pictures at the begin and the end of a blow
    float hitTime = 1;                                    // seconds of a blow
    float hitTriggerDelay = 1;                            // the part of this time after which it lands
    Ease easetype = Ease::Linear;
    Ref<AudioClip> prepareSound, hitSound;

    void WhenLoaded() override {
        if (!Draggable()->HaveASocketParent()) AddToPlace();
    }

    void OnPointerDown(Vector2) override { onTakeHammer(); }
    void OnPointerUp(Vector2) override {
        Postpone(0.1f, &Self::AddToPlace);
        bool isStriking = Draggable()->lockPosition;
        if (!isStriking) onResetHammer();
    }

    void OnOverSocketEnter(KTSocket* socket) override {
        if (socket == defaultPlace.GetTarget<KTSocket>()) return;
        SetRaised(true);
        PlaySound(prepareSound);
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
        if (!end) return;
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
    Ref<KTCVimble1HammerGameAim> aim;  // null: no blow has any strength
    Ref<KTCVimble1HammerGameHammer> hammer;
    Ref<KTCVimble1HammerGameScore> score;
    Ref<KTSocket> hitArea;      // the pad, which notices the hammer
    Ref<KTCMallButton> button;  // goes down with a blow
    Vector2 hammerPlace, grip;  // where the hammer strikes, and the point about which it swings, from the pad

    void Start() override { SetHitAreaEnabled(true); }
    void WhenLoaded() override {
        if (!hammer) {
            LogError("Hammer is null", this);
            return;
        }
        Listen(hammer->onTakeHammer, &Self::Hammer_OnTake);
        Listen(hammer->onResetHammer, &Self::Hammer_OnReset);
        if (hitArea) Listen(hitArea->OnDraggableDropOverMe, &Self::HandleOnPad);
        Listen(score->onFinish, &Self::Score_onFinish);
    }

    void BeforeSave() override {
        blow.Stop();
        CancelAfter(&Self::Hammer_OnHit);
    }

  private:
    void SetHitAreaEnabled(bool on) {
        if (hitArea) hitArea->SetColliders(on);
    }

    void SetAimEnabled(bool on) {
        if (!aim) return;
        if (on)
            aim->StartMove();
        else
            aim->StopMove();
    }

    void Hammer_OnTake() {
        SetAimEnabled(true);
        score->ResetImmediate();
    }

    void Hammer_OnReset() { SetAimEnabled(false); }
    void Score_onFinish() {
        SetAimEnabled(hammer->Draggable()->IsMoving());
        SetHitAreaEnabled(true);
    }

    void Hammer_OnHit() {
        SetHitAreaEnabled(false);
        hammer->PlaySound(hammer->hitSound);
        hammer->onHitHammer();
        if (aim) aim->PauseMove();
        if (button) button->PlayAnimation();
        score->PlayAnimation(aim ? aim->Power() : 0);
    }

    void HandleOnPad(KTDraggableObject* thing) {
        if (!blow && !score->IsHit() && thing == hammer->Draggable()) blow = StartRoutine(Hit(thing));
    }

    Routine Hit(Ref<KTDraggableObject> thing) {
        hammer->SetRaised(false);  // the blow begins and ends in this position
        Vector2 pad = hitArea->WorldPosition();
        StrikingHammer strike(thing, pad + hammerPlace, pad + grip);
        co_await strike.Swing(hammer->hitRotateFrom.z, 0.2f);
        Postpone(hammer->hitTime * hammer->hitTriggerDelay, &Self::Hammer_OnHit);
        co_await strike.Swing(hammer->hitRotateTo.z, hammer->hitTime, hammer->easetype);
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
    float speed = 1;  // degrees a second
    Ease easyType = Ease::InQuad;
    List<int> widths;  // degrees beside the middle, for one point, for two …; empty: there are no points

  protected:
    void HandlePlayButton() override {
        if (!IsPlaying()) {
            StartGame();
            return;
        }
        if (aim && !widths.empty()) {
            float away = std::abs(DeltaAngle(0, aim->LocalEuler().z));
            auto reaches = [away](int width) { return away <= float(width); };
            AddPointFrom(int(std::ranges::count_if(widths, reaches)), aim->Position());
        }
        StopGame();
    }

    void HandleStart() override {
        if (!aim) {
            LogError(GetName() + ": <aim> is NULL!", this);
            return;
        }
        aim->SetLocalEuler(startRotation);
        Tween::RotateTo(aim, endRotation, 1).Local().FullWay().Speed(speed).Ease(easyType).PingPong();
    }

    void HandleStop() override { Tween::Stop(aim); }
};

DESCRIBE(KTCVimble1HammerGameIndicator, isMovingUp).NotSaved().NotInContent("the arrow and the bar are such parts");
DESCRIBE(KTCVimble1HammerGameAim, limit_lower, limit_upper, speed, easetype, aimLoopSound).NotSaved();
DESCRIBE(KTCVimble1HammerGameScore, height, isUpright, animationTime, afkTime, easetype, startScoreSound, best, bell)
    .NotSaved();
EVENTS(KTCVimble1HammerGameScore, onReset, onFinish);
DESCRIBE(KTCVimble1HammerGameLight, score, on, off, sound).NotSaved();
METHOD_AS(KTCVimble1HammerGameLight, SetLightsEnabled, [](KTCVimble1HammerGameLight& light, std::optional<bool> lit) {
    light.SetLightsEnabled(lit.value_or(!light.IsOn()));
});
DESCRIBE(KTCVimble1HammerGameHammer, defaultPlace, limit_left, limit_right, defaultRotation, overHitareaRotation,
         hitRotateFrom, hitRotateTo, hitTime, hitTriggerDelay, easetype, prepareSound, hitSound)
    .NotSaved();
EVENTS(KTCVimble1HammerGameHammer, onTakeHammer, onResetHammer, onHitHammer);
DESCRIBE(KTCVimble1HammerGameHose, endOffset).NotSaved();
DESCRIBE(KTCVimble1HammerGamePrototype, aim, startRotation, endRotation, speed, easyType, widths).NotSaved();
DESCRIBE(KTCVimble1HammerGameMachine, aim, hammer, score, hitArea, button, hammerPlace, grip).NotSaved();

}  // namespace
