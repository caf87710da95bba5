#include "behaviours/animation/frame_animation.h"
#include "behaviours/animation/sprite_animation.h"
#include "behaviours/vehicles/ground.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

namespace {

// A toy car that is wound up while a finger carries it. Put on a floor, it rolls to the floor's right end.
class KTEToyCar : public KTInteractive {
    COMPONENT(KTEToyCar, KTInteractive)
    Ref<KTEObjectAnimation> anim;
    Ref<AudioClip> movingSound;

    void Start() override {
        motor = LoopSound(movingSound);
        StopAnimation();  // it may have been saved on its way
        StopWhenThrownAway(*this, &Self::Stop);
    }

    void BeforeSave() override { ComeOutOfCover(Draggable()); }
    void OnPointerDown(Vector2) override { Stop(); }

    void OnPointerUp(Vector2 position) override { dropHeight = position.y; }
    void OnGroundDroped(const Collision2D& collision) override {
        if (std::abs(collision.otherObject->transform->Position().y - dropHeight) <= 0.15f) HandleDrop(collision.other);
    }

    void OnGroundPlaced(Collider2D* ground) override { HandleDrop(ground); }

    void PlayAnimation() {
        if (anim) anim->PlayTheAnimation();
        motor.SetPlaying(true);
    }

    void StopAnimation() {
        motor.Stop();
        if (!anim) return;
        anim->StopAnimation();
        anim->ResetAnimation();
    }

  private:
    void Stop() {
        StopAllRoutines();
        StopAnimation();
    }

    void HandleDrop(Collider2D* ground) {
        StopAllRoutines();
        if (ground->gameObject->Layer() != PhysicsLayer::L_FLOOR()) return;
        float front = Draggable()->Physics()->DraggableCollider()->GetBounds().Max().x;
        float end = RightEnd(ground);
        auto* room = KTGeneralGameManager::Instance()->RoomAt(WorldPosition().x);  // the player may be elsewhere
        if (room) end = std::min(end, room->rightLimit);
        StartRoutine(YMoveCar(end - (front - WorldPosition().x)));
    }

    float RightEnd(Collider2D* ground) const {
        if (!As<PolygonCollider2D>(ground)) return ground->GetBounds().Max().x;
        Vector2 position = WorldPosition();
        while (ground->Contains(position)) position.x += 0.25f;
        return position.x;
    }

    Routine YMoveCar(float target) {
        PlayAnimation();
        while (std::abs(WorldPosition().x - target) > 0.1f) {
            SetWorldPositionX(MoveTowards(WorldPosition().x, target, 2 * Time::Delta()));
            co_await NextFrame();
        }
        StopAnimation();
    }

    float dropHeight = 0;
    OwnSound motor;
};
DESCRIBE(KTEToyCar, anim, movingSound);
METHODS(KTEToyCar, PlayAnimation, StopAnimation);

// A toy car that drives off after a tap, along the road on which it stands. It stops at the end of the road or of the
// view. Its picture looks to the right.
class KTECar : public KTInteractive {
    COMPONENT(KTECar, KTInteractive)
    float speed = 3, damp = 0;     // units a second, and how much slower it gets each second
    bool randomDirection = false;  // else it drives to the side where it looks
    float stoppingOffset = 0.2f;
    Ref<AudioClip> sound;
    bool loop = false;
    List<Ref<SpriteRenderer>> wheels;

    Delegate OnStarted, OnStopped;  // not called when a finger stops it

    void Start() override {
        motor = loop ? LoopSound(sound) : KeepSound(sound);
        pictures = Within<KTESpriteAnimation>(Inactive::Include);
        StopWhenThrownAway(*this, &Self::Stop);
        SetRunning(false);
    }

    void BeforeSave() override { ComeOutOfCover(Draggable()); }
    void OnPointerDown(Vector2) override { Stop(); }
    void OnTapped(Vector2) override { Tap(); }
    void Tap() {
        Stop();
        auto road = transform->Parent();
        if (road && road->gameObject->Get<Collider2D>()) StartRoutine(YMoveCar(road->gameObject->Get<Collider2D>()));
    }

    void Stop() {
        StopAllRoutines();
        SetRunning(false);
    }

  private:
    void SetRunning(bool runs) {
        motor.PlayOrStop(runs);
        if (!pictures) return;
        pictures->SetActive(runs);
        if (runs)
            pictures->PlayAnimation();
        else
            pictures->StopAnimation();
    }

    Routine YMoveCar(Ref<Collider2D> road) {
        if (randomDirection) SetScale({Random::Index(2) ? 1.f : -1.f, 1});
        float velocity = speed * Scale().x;  // a small car is slower
        OnStarted(this);
        SetRunning(true);
        while (GoesOn(road, velocity < 0)) {
            SetWorldPositionX(WorldPosition().x + velocity * Time::Delta());
            for (auto& wheel : wheels)
                if (wheel) Turn(wheel);
            velocity = MoveTowards(velocity, 0, damp * Time::Delta());
            if (velocity == 0) Stop();
            co_await NextFrame();
        }
        SetRunning(false);
        ComeOutOfCover(Draggable());
        OnStopped(this);
    }

    static void Turn(SpriteRenderer* wheel) {
        float speed = 360 * (2 - wheel->transform->LocalScale().x);  // degrees a second: a large wheel is slower
        wheel->transform->SetLocalEuler(wheel->transform->LocalEuler() - Vector3(0, 0, speed * Time::Delta()));
    }

    bool GoesOn(Collider2D* road, bool toLeft) {
        Bounds car = Draggable()->Sprites()->MainSprite()->GetBounds();
        auto& cameras = KTCameraManager::Instance();
        auto view = cameras->GameCamera()->View();
        auto room = cameras->CurrentRoom();
        float front = toLeft ? car.Min().x : car.Max().x;
        float carried = As<EdgeCollider2D>(road) ? WorldPosition().x : front;  // on an edge, half the car may hang over
        return front > std::max(room->leftLimit, view.x) && front < std::min(room->rightLimit, view.XMax()) &&
               GroundGoesOn(road, {carried, car.Min().y}, toLeft, stoppingOffset);
    }

    OwnSound motor;
    Ref<KTESpriteAnimation> pictures;
};
DESCRIBE_WITH_UNUSED(KTECar, speed, damp, randomDirection, stoppingOffset, sound, loop, UNUSED_FIELD(bool, isMoving),
                     wheels);
METHODS(KTECar, Tap, Stop);
EVENTS(KTECar, OnStarted, OnStopped);

}  // namespace
