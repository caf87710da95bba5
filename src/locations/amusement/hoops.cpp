#include "behaviours/play/hoop.h"
#include "behaviours/toolkit/lists.h"
#include "engine/animate/tween.h"
#include "locations/amusement/score_game.h"

// Hoops for a KTCVimble1BasketballGame in which small children hit, too. They flick balls from a rack at hoops that
// slide left and right.
namespace {

// A basketball. It waits in the rack until a finger flicks it.
class HoopBall : public KTInteractive {
    COMPONENT(HoopBall, KTInteractive)
    Ref<AudioClip> throwSound;
    bool canThrow = true;

    void OnPointerDown(Vector2 position) override { downPosition = position; }
    void OnPointerUp(Vector2 position) override;

  private:
    Vector2 downPosition;
};

// The rack. When a ball is thrown, the others roll up. A ball that comes back goes to the end of the row.
class BallRack : public KTBehaviour {
    COMPONENT(BallRack, KTBehaviour)
    Vector2 place;  // of the first ball, relative to the rack
    float distance = 0.8f;
    float ballMoveTime = 0.3f;

    void Start() override {
        auto balls = gameObject->AllWithin<HoopBall>();
        std::stable_sort(balls.begin(), balls.end(),
                         [this](auto* a, auto* b) { return OrderInRow(a) < OrderInRow(b); });
        for (auto* ball : balls) {
            ball->SetScale({1, 1});
            ball->SetLocalPosition(PlaceOfBall(waiting.size()));
            waiting.push_back(ball);
        }
    }

    void PopBasketBall(HoopBall* ball) {
        ball->canThrow = false;
        Tween::Stop(ball);  // the ball may still be rolling up
        std::erase(waiting, ball);
        for (size_t i = 0; i < waiting.size(); ++i)
            Tween::MoveTo(waiting[i], PlaceOfBall(i), ballMoveTime).Local().Ease(Ease::InOutSine);
    }

    void PushBasketball(HoopBall* ball) {
        Vector2 end = PlaceOfBall(waiting.size());
        waiting.push_back(ball);
        ball->canThrow = true;
        Tween::ScaleTo(ball, {1, 1}, 0.4f);
        Tween::MoveTo(ball, end, 0.5f).Local().Ease(Ease::OutBounce);
    }

  private:
    Vector2 PlaceOfBall(size_t number) const { return place + Vector2(distance * float(number), 0); }
    // Balls from a saved room keep their order. A ball that was on its way back comes last.
    float OrderInRow(const HoopBall* ball) const {
        constexpr float kLast = 1000;
        Vector2 ballPlace = ball->LocalPosition();
        return std::abs(ballPlace.y - place.y) < 0.1f ? ballPlace.x : kLast;
    }

    List<Ref<HoopBall>> waiting;
};

// A hoop. It slides between its limits while a game is played, and rocks when a ball hits its rim.
class SlidingHoop : public Hoop {
    COMPONENT(SlidingHoop, Hoop)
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
    HitAnimation hitAnimation;
    ScoreAnimation scoreAnimation;
    int pointValue = 1;
    List<Ref<AudioClip>> bounceSounds;
    Ref<BallRack> rack;
    float ballSize = 0.8f;

    void Start() override {
        flight = {.height = 0.6f, .seconds = 0.8f, .size = {ballSize, ballSize}, .spin = 360};
        travelled = LocalPosition().x - limitLeft;
    }

    void WhenLoaded() override {
        auto game = Above<KTCVimble1Game>();
        Listen(game->OnStartGame, &Self::HandleStart);
        Listen(game->OnStopGame, &Self::HandleStop);
    }

    void Update() override {
        if (!isMoving) return;
        travelled += speed * Time::Delta();
        SetLocalPositionX(XAfter(0));
    }

    // Returns false if the ball wouldn't come near this net. The ball aims at the place where the net is when it lands.
    bool TryThrow(HoopBall* ball, Vector2 flick, bool always) {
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
            Above<KTCVimble1Game>()->AddPointFrom(pointValue, WorldPosition());
            if (scoreAnimation.target)
                Tween::PunchScale(scoreAnimation.target, scoreAnimation.scaleAmount, scoreAnimation.time);
        } else {
            PlaySoundHere(RandomOf(bounceSounds));
            bool touchesRim = std::abs(landed->WorldPosition().x - WorldPosition().x) < 1.2f;
            if (touchesRim && hitAnimation.target)
                Tween::PunchRotation(hitAnimation.target, hitAnimation.rotation_ping, hitAnimation.time);
        }
        rack->PushBasketball(As<HoopBall>(landed));
    }

  private:
    void HandleStart() { isMoving = true; }
    void HandleStop() { isMoving = false; }
    float XAfter(float seconds) const {
        float width = std::max(limitRight - limitLeft, 0.01f);
        float distance = std::fmod(travelled + speed * seconds, 2 * width);  // there and back
        return limitLeft + (distance > width ? 2 * width - distance : distance);
    }

    bool isMoving = false;
    float travelled = 0;
};

void HoopBall::OnPointerUp(Vector2 position) {
    auto game = Above<KTCVimble1Game>();
    if (!canThrow || !game) return;
    Vector2 flick = position - downPosition;
    if (!game->IsPlaying() || flick.y <= 0) {
        Tween::PunchScale(this, {0.2f, -0.2f, 0}, 0.4f);
        return;
    }
    PlaySoundHere(throwSound);
    auto hoops = game->gameObject->AllWithin<SlidingHoop>();  // the highest first
    for (auto* hoop : hoops)
        if (hoop->TryThrow(this, flick, hoop == hoops.back())) return;
}

DESCRIBE(HoopBall, throwSound).NotSaved();
DESCRIBE(BallRack, place, distance, ballMoveTime).NotSaved();
DESCRIBE(SlidingHoop::HitAnimation, target, rotation_ping, time);
DESCRIBE(SlidingHoop::ScoreAnimation, target, scaleAmount, time);
DESCRIBE(SlidingHoop, limitLeft, limitRight, speed, hitAnimation, scoreAnimation, pointValue, bounceSounds, rack,
         ballSize)
    .NotSaved();

}  // namespace
