/*
 * Toys for a pool: a cannon with balls that splash, a ship's wheel that a finger turns, and a
 * water pistol with two pictures. The cannon turns its picture as the finger drags, then a routine
 * copies a template ball several times and gives each copy a speed along the opening's axis. From
 * there a ball acts alone, through its trigger contacts and a timer. Cannon and wheel both work
 * from the change since the last touch position, so a press must be handled before the first hold.
 */
#include "behaviours/characters/hands.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

namespace {

// A ball of water from the cannon. It splashes on its targets, and flies on.
class KTCCannonBall : public KTBehaviour, public IContacts {
    COMPONENT(KTCCannonBall, KTBehaviour)
    Ref<ParticleSystem> ps;  // the template of the burst
    Ref<AudioClip> explosionSound;

    void Start() override {
        constexpr float kLives = 3;  // seconds
        // A hit doesn't end the ball, so this timer is what removes it, whether or not it
        // splashed.
        After(kLives, &Self::DestroyThis);
    }

    void OnTriggerEnter2D(Collider2D* collider) override {
        constexpr float kBursts = 2, kInFront = -1.1f;  // seconds, and its depth
        constexpr auto kTarget = "target";              // the name of everything on which balls splash
        if (collider->GetName() != kTarget) return;
        PlaySound(explosionSound, 0.9f);
        Tween::PunchScale(collider, {-0.3f, -0.3f, 0}, 0.5f);
        // Without a template the target still sounds and shrinks for a moment; only the burst is
        // left out.
        if (!ps) return;
        // The burst appears at the target's middle, not where the ball touched it, and is an
        // object of its own, so it can outlast the ball.
        auto* burst = Instantiate(ps->gameObject, {Vector2(collider->transform->Position()), kInFront});
        burst->SetActive(true);
        Destroy(burst, kBursts);
    }

  private:
    void DestroyThis() { Destroy(gameObject); }
};
DESCRIBE_WITH_UNUSED(KTCCannonBall, ps, explosionSound, UNUSED_FIELD(Ref<AudioClip>, fallSound));

// A water cannon. A finger on its handle aims, and a tap on its button fires some balls.
class KTCCannon : public KTBehaviour {
    COMPONENT(KTCCannon, KTBehaviour)
    Ref<KTClickableObject> dragPoint, clickPoint;
    Ref<GameObject> ball;
    Ref<Transform> point;  // the cannon's opening; balls fly along its x axis
    List<Color> colors;
    // Limits of the clockwise angle: at maxX = 50 the picture's own rotation is -50.
    float maxX = 50, minX = -50;  // degrees
    Ref<AudioClip> moveSound, fireSound;
    Ref<GameObject> targets;

    void WhenLoaded() override {
        // A loop that is already there is kept.
        if (!moving) moving = LoopSound(moveSound);
        if (dragPoint) {
            Listen(dragPoint->OnPointerDown, &Self::HandleDown);
            Listen(dragPoint->OnPointerHold, &Self::HandleHold);
            Listen(dragPoint->OnPointerUp, &Self::HandleUp);
        }
        if (clickPoint) Listen(clickPoint->OnPointerUp, &Self::HandleClick);
        if (!targets) return;
        for (auto* collider : targets->AllWithin<Collider2D>(Inactive::Include)) collider->SetUsedByEffector(true);
    }

  private:
    // Without this, the first hold would measure its step from the end of the previous drag, and
    // the cannon would jump.
    void HandleDown(Vector2 position) { lastX = position.x; }
    void HandleHold(Vector2 position) {
        constexpr float kDegreesPerUnit = 40;  // of the finger
        float step = position.x - lastX;
        lastX = position.x;
        bool moves = step != 0;
        moving.SetPlaying(moves);
        auto pictures = Within<KTSprites>();
        // DeltaAngle brings the rotation into the range around zero, so 330 counts as -30 and
        // gives 30 here. If the finger then moves 0.6 units to the right, 30 + 24 = 54 is clamped
        // to 50, and the rotation becomes -50.
        float deltaX = -DeltaAngle(0, pictures->LocalRotation());  // degrees, clockwise
        pictures->SetLocalRotation(-Clamp(deltaX + step * kDegreesPerUnit, minX, maxX));
    }

    void HandleUp() { moving.Stop(); }
    void HandleClick() {
        // Taps are ignored while a round is still being fired.
        if (!firing) firing = StartRoutine(YFire());
    }

    Routine YFire() {
        // Three balls plus a random index below 4, so 3 to 6.
        for (int left = 3 + Random::Index(4); left > 0; --left) {
            FireBall();
            // The pause also follows the last ball, so the next round can't start at once.
            co_await Seconds(Random::Range(0.1f, 0.4f));
        }
        MakeTouchable(clickPoint);
    }

    void FireBall() {
        constexpr int kInFront = 10000;
        if (!ball || !point) return;
        PlaySoundHere(fireSound);
        auto* shot = Instantiate(ball.get(), point->Position());
        shot->SetActive(true);
        if (auto picture = shot->Within<SpriteRenderer>()) {
            // Without a list of colors, the ball keeps the color of its template.
            if (!colors.empty()) picture->SetColor(RandomOf(colors));
            picture->SetSortingOrder(kInFront);
        }
        auto body = shot->Get<Rigidbody2D>();
        // A kinematic body would ignore gravity and other forces.
        body->SetKinematic(false);
        // Turns the opening's own x axis into a world direction, so the shot follows the way the
        // opening points.
        Vector2 direction = point->ToWorld().Direction({1, 0, 0});
        body->SetVelocity(direction * float(10 + Random::Index(5)));
    }

    OwnSound moving;
    RoutineHandle firing;
    float lastX = 0;  // of the finger
};
DESCRIBE(KTCCannon, dragPoint, clickPoint, ball, point, colors, maxX, minX, moveSound, fireSound, targets);

// The wheel of a ship turns with the finger, from where the finger takes hold of it.
class KTCShipWheel : public KTInteractive {
    COMPONENT(KTCShipWheel, KTInteractive)
    Ref<AudioClip> rotateSound;

    void Start() override { turning = LoopSound(rotateSound); }
    void OnPointerDown(Vector2 position) override { lastAnlge = Angle(position); }
    void OnPointerHold(Vector2 position) override {
        float angle = Angle(position);
        // The angle jumps from 180 to -180 on the left side of the wheel. DeltaAngle takes the
        // short way round: from 170 to -170 is a turn of 20, not -340.
        float turn = DeltaAngle(lastAnlge, angle);
        lastAnlge = angle;
        bool turns = turn != 0;
        turning.SetPlaying(turns);
        Wheel()->SetLocalEuler({0, 0, Wheel()->LocalEuler().z + turn});
    }

    void OnPointerUp(Vector2) override { turning.Stop(); }

  private:
    Transform* Wheel() const { return Within<SpriteRenderer>()->transform; }
    // Degrees counterclockwise from the world's x axis, as seen from the middle of the wheel.
    float Angle(Vector2 position) const {
        Vector2 fromMiddle = position - Vector2(Wheel()->Position());
        return std::atan2(fromMiddle.y, fromMiddle.x) * kDegrees;
    }

    OwnSound turning;
    float lastAnlge = 0;
};
DESCRIBE(KTCShipWheel, rotateSound);

// A water pistol. It squirts when a person gets it into a hand.
class KTEWaterpistol : public KTInteractive {
    COMPONENT(KTEWaterpistol, KTInteractive)
    Ref<Sprite> holdSprite, restSprite;
    Effect particle;

    void OnPointerDown(Vector2) override { SetPicture(holdSprite); }
    void OnPointerUp(Vector2) override {
        auto place = Draggable()->CurrentSocketParent();
        // No socket at all counts as not held, so a pistol that is let go elsewhere gets its rest
        // picture.
        bool isHeld = place && IsHand(place);
        SetPicture(isHeld ? holdSprite : restSprite);
        if (!isHeld) Draggable()->Physics()->UpdateSupportCollider();
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (!IsHand(socket)) return;
        SetPicture(holdSprite);
        if (!KTSocket::isQuiet) particle.Play();  // not after a restart
    }

    void OnAir() override { SetPicture(restSprite); }
    void OnRemovedFromSocket(KTSocket*) override { SetPicture(restSprite); }

  private:
    void SetPicture(const Ref<Sprite>& look) {
        // If a sprite isn't set, the current picture stays.
        if (look) Draggable()->Sprites()->MainSprite()->SetSprite(look);
    }
};
DESCRIBE(KTEWaterpistol, holdSprite, restSprite, particle);

}  // namespace
