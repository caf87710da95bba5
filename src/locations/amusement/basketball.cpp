#include "behaviours/toolkit/lists.h"
#include "engine/draw/sorting.h"
#include "engine/math/random.h"
#include "engine/physics/rigidbody.h"
#include "locations/amusement/direct_press.h"
#include "locations/amusement/growing.h"
#include "locations/amusement/machine_of.h"
#include "locations/amusement/score_game.h"

// The basketball game. A ball flies as hard as a finger flicks it, and scores when it falls through a net. Nets can
// slide, and a clock can give more time. Places are relative to the parent.
namespace {

constexpr auto kEasierHoops = "small children hit the hoops of hoops.cpp more easily";

Ref<KTCVimble1Game> GameOf(const KTBehaviour& part);  // also if a ball lies outside of the game

// The part of a ball that nets, clocks and levels notice. In the games with real balls it is a child of the ball.
class KTCVimble1BasketballTrigger : public KTBehaviour {
    COMPONENT(KTCVimble1BasketballTrigger, KTBehaviour)
    Ref<Collider2D> collisionCollider, triggerCollider;  // of the ball, and its own

    void Awake() override {
        collisionCollider = GetFrom<Collider2D>(transform->Parent());
        triggerCollider = Get<Collider2D>();
        if (collisionCollider && triggerCollider) Physics2D::IgnoreCollision(collisionCollider, triggerCollider);
    }
};
DESCRIBE(KTCVimble1BasketballTrigger).NotSaved();

// A net. It slides between its limits while a game is played, and its hoop rocks when a ball hits it.
class KTCVimble1BasketballNet : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1BasketballNet, KTBehaviour)
    struct HitAnimation {
        RECORD(HitAnimation)
        Ref<GameObject> target;
        Vector3 defaultRotation, rotation_ping, rotation_pong;  // at rest, and the two ends, in degrees
        float forceDecrementInPercent = 20;                     // it slows down by this part with each half swing
        float forceMultiplier = 1;                              // makes a speed of the force of the ball
        float minForceToAnimate = 1;                            // it stops below this speed
        Ease easeType = Ease::Linear;
    };
    struct ScoreAnimation {
        RECORD(ScoreAnimation)
        Ref<GameObject> target;
        Vector3 scaleAmount;
        float time = 0.5f;
    };
    Vector3 limitLeft, limitRight;
    float speed = 1;  // units a second
    Ease easyType = Ease::Linear;
    bool moveFromStart = false;
    HitAnimation hitAnimation;
    ScoreAnimation scoreAnimation;
    int pointValue = 1;
    List<Ref<AudioClip>> bounceSounds;
    float bounceSoundsCooldown = 0.1f;  // seconds between two of them

    void Start() override {
        if (moveFromStart) MoveRight();
    }

    void StartMove(bool moveFromRandomPosition) {
        if (moveFromRandomPosition)
            SetLocalPosition({Random::Range(limitLeft.x, limitRight.x), Random::Range(limitLeft.y, limitRight.y)});
        MoveRight();
    }

    void MoveRight() { slide = SlideTo(limitRight).Then(this, &Self::MoveLeft); }
    void MoveLeft() { slide = SlideTo(limitLeft).Then(this, &Self::MoveRight); }
    void StopMove() { slide.Stop(); }

    void OnTriggerEnter2D(Collider2D* other) override {
        if (!other->Get<KTCVimble1BasketballTrigger>()) return;
        if (auto game = GameOf(*this)) game->AddPointFrom(pointValue, WorldPosition());
        auto& [target, amount, time] = scoreAnimation;
        if (target && !pop) pop = Tween::PunchScale(target, amount, time);
    }

    void OnCollisionEnter2D(const Collision2D& collision) override {
        float force = std::abs(collision.relativeVelocity.x) + std::abs(collision.relativeVelocity.y);
        if (hitAnimation.target && !rocking) rocking = StartRoutine(Rock(force * hitAnimation.forceMultiplier));
        if (!Time::IsPast(silentUntil)) return;
        silentUntil = Time::Now() + bounceSoundsCooldown;
        PlaySound(RandomOf(bounceSounds));
    }

  private:
    Tween SlideTo(Vector3 end) { return Tween::MoveTo(this, end).Local().Speed(speed).Ease(easyType); }
    Routine Rock(float speed) {
        constexpr float kSlowest = 0.5f;  // on the way back
        auto how = hitAnimation;
        how.target->transform->SetLocalEuler(how.rotation_pong);
        for (bool isPing = true; speed > (isPing ? how.minForceToAnimate : kSlowest); isPing = !isPing) {
            co_await Tween::RotateTo(how.target, isPing ? how.rotation_ping : how.rotation_pong)
                .Local()
                .Speed(speed)
                .Ease(how.easeType);
            speed *= (100 - how.forceDecrementInPercent) / 100;
        }
        if (how.target) how.target->transform->SetLocalEuler(how.defaultRotation);
    }

    Tween slide, pop;
    RoutineHandle rocking;
    double silentUntil = 0;
};
DESCRIBE(KTCVimble1BasketballNet::HitAnimation, target, defaultRotation, rotation_ping, rotation_pong,
         forceDecrementInPercent, forceMultiplier, minForceToAnimate, easeType)
    .Ignores({"isPlaying"});
DESCRIBE(KTCVimble1BasketballNet::ScoreAnimation, target, scaleAmount, time).Ignores({"isPlaying"});
DESCRIBE(KTCVimble1BasketballNet, limitLeft, limitRight, speed, easyType, moveFromStart, hitAnimation, scoreAnimation,
         pointValue, bounceSounds, bounceSoundsCooldown)
    .NotSaved()
    .NotInContent(kEasierHoops);
METHODS(KTCVimble1BasketballNet, StartMove, StopMove);

// Gives more time to whoever hits it with a ball. It appears from time to time during a game, each time in another
// place.
class KTCVimble1BasketballClock : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1BasketballClock, KTBehaviour)
    Vector2 limitsX, limitsY;            // of its places; unset: it stays in its own place
    int timeBonus = 5;                   // seconds
    float showDelay = 5, hideDelay = 5;  // seconds before it appears, and before it disappears
    Ref<AudioClip> hitSound;
    Ref<KTCVimble1SpawnAnimation> spawnAnimation;  // null: the first one on this object or below
    List<Ref<Collider2D>> colliders2D;             // which balls can hit; empty: all on this object and below

    void WhenLoaded() override {
        if (!spawnAnimation) spawnAnimation = Within<KTCVimble1SpawnAnimation>(Inactive::Include);
        if (colliders2D.empty())
            for (auto* own : gameObject->AllWithin<Collider2D>(Inactive::Include)) colliders2D.push_back(own);
        if (isShown) return;
        SetTouchable(false);
        if (spawnAnimation) spawnAnimation->transform->SetLocalScale(spawnAnimation->scalefrom);
    }

    void ShowInvoke() { cycle = StartRoutine(ShowNowAndThen()); }
    void Show() {
        isShown = true;
        if (limitsX != Vector2())
            SetLocalPosition({Random::Range(limitsX.x, limitsX.y), Random::Range(limitsY.x, limitsY.y)});
        SetTouchable(true);
        if (spawnAnimation) spawnAnimation->PlayAnimationScale();
    }

    void Hide() {
        if (!std::exchange(isShown, false)) return;
        SetTouchable(false);
        if (spawnAnimation) spawnAnimation->PlayAnimationScaleReverse();
    }

    void Stop() {
        cycle.Stop();
        Hide();
    }

    void OnTriggerEnter2D(Collider2D* other) override {
        if (!isShown || !other->Get<KTCVimble1BasketballTrigger>()) return;
        if (auto game = GameOf(*this)) game->AddTimeFrom(timeBonus, WorldPosition());
        PlaySound(hitSound);
        Hide();
    }

  private:
    void SetTouchable(bool on) {
        for (auto& collider : colliders2D)
            if (collider) collider->SetEnabled(on);
    }

    Routine ShowNowAndThen() {
        for (;;) {
            co_await Seconds(showDelay);
            Show();
            for (float shown = 0; isShown && shown < hideDelay; shown += Time::Delta()) co_await NextFrame();
            Hide();
        }
    }

    RoutineHandle cycle;
    bool isShown = false;
};
DESCRIBE(KTCVimble1BasketballClock, limitsX, limitsY, timeBonus, showDelay, hideDelay, hitSound, spawnAnimation,
         colliders2D)
    .NotSaved()
    .Ignores({"spriteRenderer"});

// The game. It counts the baskets, also those of the easier hoops.
class KTCVimble1BasketballGame : public KTCVimble1Game {
    COMPONENT(KTCVimble1BasketballGame, KTCVimble1Game)
    List<Ref<KTCVimble1BasketballNet>> nets;  // slide during a game
    Ref<KTCVimble1BasketballClock> clock;
    Ref<AudioClip> scoreTwoSound, scoreMoreSound;  // for a streak's third basket and later; for its second
    float streakTime = 1;

  protected:
    void HandleStart() override {
        SetNetsMove(true);
        if (clock) clock->ShowInvoke();
    }

    void HandleStop() override {
        SetNetsMove(false);
        if (clock) clock->Stop();
    }

    void HandlePoint(bool flies) override {
        int baskets = flies ? streak.AddEvent(streakTime) : 0;
        if (baskets > 1) PlaySound(baskets == 2 ? scoreMoreSound : scoreTwoSound);
    }

  private:
    void SetNetsMove(bool on) const {
        for (auto& net : nets) {
            if (!net) continue;
            if (on)
                net->MoveRight();
            else
                net->StopMove();
        }
    }

    Streak streak;
};
DESCRIBE(KTCVimble1BasketballGame, nets, clock, scoreTwoSound, scoreMoreSound, streakTime)
    .NotSaved()
    .Ignores({"gameRoom"});

Ref<KTCVimble1Game> GameOf(const KTBehaviour& part) { return MachineOf<KTCVimble1BasketballGame>(part); }

// A ball. It hangs still until a finger flicks it during a game.
class KTCVimble1Basketball : public KTInteractive {
    COMPONENT(KTCVimble1Basketball, KTInteractive)
    static inline Event<KTCVimble1Basketball*> onThrow;

    float forceMultiplier = 10;  // for a flick over the whole screen
    Vector2 defaultPosition;     // from where it is thrown
    Ref<AudioClip> throwSound;

    void Start() override {
        if (auto area = Get<KTClickableObject>()) area->actAsBackground = false;
        for (auto* other : GameObject::FindAll<KTCVimble1Basketball>(Inactive::Include))
            if (other != this) PassThrough(*other);
        Listen(KTCameraManager::Instance()->onPointerDown, &Self::HandleFingerDown);
        Listen(KTCameraManager::Instance()->onPointerUp, &Self::HandleFingerUp);
    }

    void OnEnable() override { SetCanThrow(true); }
    void BeforeSave() override {
        if (!canThrow) Reset();
    }

    void OnPointerDown(Vector2 position) override { downPosition = position; }
    void OnPointerUp(Vector2 position) override {
        auto game = GameOf(*this);
        if (!canThrow || !game || !game->IsPlaying()) return;
        SetCanThrow(false);
        auto camera = KTCameraManager::Instance()->GameCamera();
        Vector2 flick = position - downPosition;
        Vector2 screen = 2 * camera->orthographicSize * Vector2(camera->Aspect(), 1);
        Get<Rigidbody2D>()->AddForce(forceMultiplier * Vector2(flick.x / screen.x, flick.y / screen.y),
                                     ForceMode2D::Impulse);
        PlaySound(throwSound);
        onThrow(this);
    }

    void StartGame() {
        if (auto game = GameOf(*this)) game->StartGame();
    }

    void SetCanThrow(bool can) {
        canThrow = can;
        Get<Rigidbody2D>()->SetFreezePosition(can, can);
        Get<Rigidbody2D>()->SetFreezeRotation(false);
    }

    void Reset() {
        SetLocalPosition(defaultPosition);
        SetCanThrow(true);
    }

    void Reset(Vector3 moveFrom, float time) {
        SetCanThrow(false);
        transform->SetLocalPosition(moveFrom);
        Tween::MoveTo(this, defaultPosition, time).Local().Ease(Ease::Linear).Then(this, &Self::SetCanThrow, true);
    }

  private:
    void HandleFingerDown(Vector2 position) {
        isPressedDirectly = IsPressedDirectly(*this, position);
        if (isPressedDirectly) OnPointerDown(position);
    }

    void HandleFingerUp(Vector2 position) {
        if (std::exchange(isPressedDirectly, false)) OnPointerUp(position);
    }

    void PassThrough(const KTCVimble1Basketball& other) const {
        for (auto* mine : gameObject->AllWithin<Collider2D>(Inactive::Include))
            for (auto* its : other.gameObject->AllWithin<Collider2D>(Inactive::Include))
                Physics2D::IgnoreCollision(mine, its);
    }

    Vector2 downPosition;
    bool canThrow = true, isPressedDirectly = false;
};
DESCRIBE(KTCVimble1Basketball, forceMultiplier, defaultPosition, throwSound)
    .NotSaved()
    .NotInContent(kEasierHoops)
    .Needs<KTClickableObject, Rigidbody2D>();
METHODS(KTCVimble1Basketball, StartGame);

// The rack. With each throw its next ball comes to where balls are thrown. Balls that fall into the rack stay there.
class KTCVimble1BasketballStack : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1BasketballStack, KTBehaviour)
    bool useMoveAnimation = false;  // the ball slides there from moveBallFrom
    Vector3 moveBallFrom;
    float ballMoveTime = 0.5f;
    Ref<Transform> basketballResetParent;  // of the ball that is thrown next

    void Start() override { Listen(KTCVimble1Basketball::onThrow, &Self::OnThrowBall); }
    void OnTriggerEnter2D(Collider2D* other) override {
        if (auto ball = other->Get<KTCVimble1Basketball>()) PushBasketball(*ball);
    }

  private:
    Ref<KTCVimble1Basketball> PopBasketBall() const { return Within<KTCVimble1Basketball>(Inactive::Include); }
    void PushBasketball(KTCVimble1Basketball& ball) {
        ball.transform->SetParent(transform);
        ball.SetCanThrow(true);
    }

    void OnThrowBall(KTCVimble1Basketball* thrown) {
        if (thrown->transform->IsWithin(transform)) thrown->transform->SetParent(basketballResetParent);
        auto next = PopBasketBall();
        if (!next || GameOf(*next) != GameOf(*thrown)) return;
        next->transform->SetParent(basketballResetParent);
        if (useMoveAnimation)
            next->Reset(moveBallFrom, ballMoveTime);
        else
            next->Reset();
    }
};
DESCRIBE(KTCVimble1BasketballStack, useMoveAnimation, moveBallFrom, ballMoveTime, basketballResetParent)
    .NotSaved()
    .NotInContent(kEasierHoops);

// A region in front of a hoop or behind it. A ball that comes here is drawn at its depth, and touches only some of the
// hoop's parts.
class KTCVimble1BasketballLevel : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1BasketballLevel, KTBehaviour)
    List<Ref<Collider2D>> addColliders, ignoreColliders;  // which the ball touches, and which not
    Ref<GameObject> addNet, ignoreNet;                    // are put onto these layers:
    std::string collisionLayerMask, ignoreLayerMask;
    int sortingOrder = 0;  // of the ball

    void OnTriggerEnter2D(Collider2D* other) override {
        auto ball = other->Get<KTCVimble1BasketballTrigger>();
        if (!ball) return;
        if (auto group = GetFrom<SortingGroup>(ball->collisionCollider)) group->SetSortingOrder(sortingOrder);
        PutOnLayer(addNet, collisionLayerMask);
        PutOnLayer(ignoreNet, ignoreLayerMask);
        for (auto& part : {ball->triggerCollider, ball->collisionCollider}) {
            SetIgnored(part, addColliders, false);
            SetIgnored(part, ignoreColliders, true);
        }
    }

  private:
    static void PutOnLayer(const Ref<GameObject>& net, const std::string& layer) {
        if (int number = Layers::Number(layer); net && number >= 0) net->SetLayer(number);
    }

    static void SetIgnored(const Ref<Collider2D>& ball, const List<Ref<Collider2D>>& colliders, bool ignored) {
        for (auto& collider : colliders)
            if (ball && collider) Physics2D::IgnoreCollision(ball, collider, ignored);
    }
};
DESCRIBE(KTCVimble1BasketballLevel, addColliders, ignoreColliders, addNet, ignoreNet, collisionLayerMask,
         ignoreLayerMask, sortingOrder)
    .NotSaved()
    .NotInContent(kEasierHoops);

}  // namespace
