#include "behaviours/play/hoop.h"
#include "behaviours/toolkit/lists.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/amusement/score_game.h"

// The basketball game. Children flick balls at hoops that slide left and right. A ball that hits the clock wins time.
namespace {

class KTCVimble1BasketballNet;
class KTCVimble1BasketballStack;

// The machine with the hoops. It counts the baskets.
class KTCVimble1BasketballGame : public KTCVimble1Game {
    COMPONENT(KTCVimble1BasketballGame, KTCVimble1Game)
    List<Ref<KTCVimble1BasketballNet>> nets;  // the highest first
    Ref<AudioClip> scoreTwoSound, scoreMoreSound;    // for a streak's third basket and later; for its second
    float streakTime = 1;

  protected:
    void HandleStart() override { SetNetsMove(true); }
    void HandleStop() override { SetNetsMove(false); }
    void HandlePoint() override {
        int baskets = streak.AddEvent(streakTime);
        if (baskets > 1) PlaySoundHere(baskets == 2 ? scoreMoreSound : scoreTwoSound);
    }

  private:
    void SetNetsMove(bool on) const;
    Streak streak;
};

// A basketball. It waits in the rack until a finger flicks it.
class KTCVimble1Basketball : public KTInteractive {
    COMPONENT(KTCVimble1Basketball, KTInteractive)
    float forceMultiplier = 1;  // times the way of the finger
    Ref<AudioClip> throwSound;
    bool canThrow = true;

    void OnPointerDown(Vector2 position) override { downPosition = position; }
    void OnPointerUp(Vector2 position) override;

  private:
    Vector2 downPosition;
};

// The rack. When a ball is thrown, the others roll up. A ball that comes back goes to the end of the row.
class KTCVimble1BasketballStack : public KTBehaviour {
    COMPONENT(KTCVimble1BasketballStack, KTBehaviour)
    Vector2 place;  // of the first ball, relative to the rack
    float distance = 0.8f;
    float ballMoveTime = 0.3f;

    void WhenLoaded() override {
        auto balls = gameObject->AllWithin<KTCVimble1Basketball>();
        std::stable_sort(balls.begin(), balls.end(),
                         [this](auto* a, auto* b) { return OrderInRow(a) < OrderInRow(b); });
        waiting.clear();
        for (auto* ball : balls) {
            Tween::Stop(ball);
            ball->canThrow = true;
            ball->SetScale({1, 1});
            ball->SetLocalPosition(PlaceOfBall(waiting.size()));
            waiting.push_back(ball);
        }
    }

    void PopBasketBall(KTCVimble1Basketball* ball) {
        ball->canThrow = false;
        Tween::Stop(ball);  // the ball may still be rolling up
        std::erase(waiting, ball);
        for (size_t i = 0; i < waiting.size(); ++i)
            Tween::MoveTo(waiting[i], PlaceOfBall(i), ballMoveTime).Local().Ease(Ease::InOutSine);
    }

    void PushBasketball(KTCVimble1Basketball* ball) {
        Vector2 end = PlaceOfBall(waiting.size());
        waiting.push_back(ball);
        ball->canThrow = true;
        Tween::ScaleTo(ball, {1, 1}, 0.4f);
        Tween::MoveTo(ball, end, 0.5f).Local().Ease(Ease::OutBounce);
    }

  private:
    Vector2 PlaceOfBall(size_t number) const { return place + Vector2(distance * float(number), 0); }
    // Balls from a saved room keep their order. A ball that was on its way back comes last.
    float OrderInRow(const KTCVimble1Basketball* ball) const {
        constexpr float kLast = 1000;
        Vector2 ballPlace = ball->LocalPosition();
        return std::abs(ballPlace.y - place.y) < 0.1f ? ballPlace.x : kLast;
    }

    List<Ref<KTCVimble1Basketball>> waiting;
};

// A hoop. It slides between its limits while a game is played, and rocks when a ball hits its rim.
class KTCVimble1BasketballNet : public Hoop {
    COMPONENT(KTCVimble1BasketballNet, Hoop)
    struct HitAnimation {
        RECORD(HitAnimation)
        Ref<Transform> target;
        Vector3 rotation_ping;  // degrees
        float time = 0.6f;
    };
    struct ScoreAnimation {
        RECORD(ScoreAnimation)
        Ref<Transform> target;
        Vector3 scaleAmount;
        float time = 0.5f;
    };
    float limitLeft = 0, limitRight = 0;  // relative to the machine
    float speed = 1;                      // units a second
    bool moveFromStart = false;
    HitAnimation hitAnimation;
    ScoreAnimation scoreAnimation;
    int pointValue = 1;
    List<Ref<AudioClip>> bounceSounds;
    Ref<KTCVimble1BasketballStack> rack;
    float ballSize = 0.8f;

    void Start() override {
        flight = {.height = 0.6f, .seconds = 0.8f, .size = {ballSize, ballSize}, .spin = 360};
        isMoving = moveFromStart;
        travelled = LocalPosition().x - limitLeft;
    }

    void Update() override {
        if (!isMoving) return;
        travelled += speed * Time::Delta();
        SetLocalPositionX(XAfter(0));
    }

    void SetMoving(bool on) { isMoving = on || moveFromStart; }

    // Returns false if the ball wouldn't come near this net. The ball aims at the place where the net is when it lands.
    bool TryThrow(KTCVimble1Basketball* ball, Vector2 flick, bool always) {
        Vector2 landing = Aim(ball, flick);
        Vector2 rise = ball->WorldPosition() - Bottom(ball);
        bool hits = Region()->Contains(landing - rise);
        if (!hits && !always) return false;
        if (hits && isMoving) landing.x += XAfter(flight.seconds) - LocalPosition().x;
        rack->PopBasketBall(ball);
        Throw(ball, landing);
        return true;
    }

  protected:
    Collider2D* Region() const override { return Get<Collider2D>().get(); }
    void HandleLanded(KTBehaviour* landed, bool isIn) override {
        if (isIn) {
            Above<KTCVimble1BasketballGame>()->AddPoint(pointValue, WorldPosition());
            Tween::PunchScale(scoreAnimation.target, scoreAnimation.scaleAmount, scoreAnimation.time);
        } else {
            PlaySoundHere(RandomOf(bounceSounds));
            if (std::abs(landed->WorldPosition().x - WorldPosition().x) < 1.2f)
                Tween::PunchRotation(hitAnimation.target, hitAnimation.rotation_ping, hitAnimation.time);
        }
        rack->PushBasketball(As<KTCVimble1Basketball>(landed));
    }

  private:
    float XAfter(float seconds) const {
        float width = std::max(limitRight - limitLeft, 0.01f);
        float distance = std::fmod(travelled + speed * seconds, 2 * width);  // there and back
        return limitLeft + (distance > width ? 2 * width - distance : distance);
    }

    bool isMoving = false;
    float travelled = 0;
};

void KTCVimble1BasketballGame::SetNetsMove(bool on) const {
    for (auto& net : nets) net->SetMoving(on);
}

void KTCVimble1Basketball::OnPointerUp(Vector2 position) {
    auto game = Above<KTCVimble1BasketballGame>();
    if (!canThrow || !game) return;
    Vector2 flick = forceMultiplier * (position - downPosition);
    if (!game->IsPlaying() || flick.y <= 0) {
        Tween::PunchScale(this, {0.2f, -0.2f, 0}, 0.4f);
        return;
    }
    PlaySoundHere(throwSound);
    for (auto& net : game->nets)
        if (net->TryThrow(this, flick, net == game->nets.back())) return;
}

// The clock that gives more time. It appears from time to time during a game, each time in another place.
class KTCVimble1BasketballClock : public KTBehaviour {
    COMPONENT(KTCVimble1BasketballClock, KTBehaviour)
    Vector2 limitsX, limitsY;  // of its places, relative to the machine
    int timeBonus = 5;         // seconds
    float showDelay = 5, hideDelay = 5;
    Ref<AudioClip> hitSound;
    List<Ref<KTCVimble1Basketball>> balls;

    void WhenLoaded() override {
        auto game = Above<KTCVimble1BasketballGame>();
        Listen(game->OnStartGame, &Self::ShowInvoke);
        Listen(game->OnStopGame, &Self::Hide);
        SetScale({});
    }

  private:
    void ShowInvoke() { cycle = StartRoutine(Show()); }
    void Hide() {
        cycle.Stop();
        Tween::ScaleTo(this, {0, 0}, 0.3f);
    }

    Routine Show() {
        for (;;) {
            co_await Seconds(showDelay);
            SetLocalPosition({Random::Range(limitsX.x, limitsX.y), Random::Range(limitsY.x, limitsY.y)});
            Tween::ScaleTo(this, {1, 1}, 0.3f).Ease(Ease::OutBack);
            for (float shown = 0; shown < hideDelay && !IsHit(); shown += Time::Delta()) co_await NextFrame();
            if (IsHit()) {
                PlaySoundHere(hitSound);
                Above<KTCVimble1BasketballGame>()->AddTime(timeBonus, WorldPosition());
            }
            Tween::ScaleTo(this, {0, 0}, 0.3f);
        }
    }

    bool IsHit() const {
        return std::ranges::any_of(balls, [this](auto& ball) {
            return !ball->canThrow && (ball->WorldPosition() - WorldPosition()).Length() < 0.7f;
        });
    }

    RoutineHandle cycle;
};

DESCRIBE(KTCVimble1BasketballGame, nets, scoreTwoSound, scoreMoreSound, streakTime).NotSaved();
DESCRIBE(KTCVimble1Basketball, forceMultiplier, throwSound).NotSaved();
DESCRIBE(KTCVimble1BasketballStack, place, distance, ballMoveTime).NotSaved();
DESCRIBE(KTCVimble1BasketballNet::HitAnimation, target, rotation_ping, time);
DESCRIBE(KTCVimble1BasketballNet::ScoreAnimation, target, scaleAmount, time);
DESCRIBE(KTCVimble1BasketballNet, limitLeft, limitRight, speed, moveFromStart, hitAnimation, scoreAnimation, pointValue,
         bounceSounds, rack, ballSize)
    .NotSaved();
DESCRIBE(KTCVimble1BasketballClock, limitsX, limitsY, timeBonus, showDelay, hideDelay, hitSound, balls).NotSaved();

}  // namespace
