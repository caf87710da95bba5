#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/physics/rigidbody.h"
#include "locations/amusement/score_game.h"

// Fruit, clocks and bombs fall, and a bucket that follows the finger catches them.
namespace {

// Lets things fall while the game is played. They begin at the height of this object.
class KTCVimble1FruitGameSpawner : public Component {
    COMPONENT(KTCVimble1FruitGameSpawner, Component)
    Ref<Transform> limitLeft, limitRight;  // between these two; null: this object
    Vector2 spawnIntervall{0.5f, 1};       // seconds between two things, from and to
    Ref<Transform> parent;
    List<Ref<GameObject>> items;
    float tilt = 180;  // degrees: the most that a thing leans to a side

    void StartSpawnLoop() {
        isSpawning = true;
        if (!loop) loop = StartRoutine(SpawnLoop());
    }

    void StopSpawnLoop() { isSpawning = false; }  // one more thing falls

  private:
    Routine SpawnLoop() {
        while (isSpawning && !items.empty()) {
            co_await Seconds(Random::Range(spawnIntervall.x, spawnIntervall.y));
            auto chosen = RandomOf(items);
            if (!chosen) continue;
            auto* item = Instantiate(chosen.get(), parent.get());
            item->hideFlags |= GameObject::DontSave;
            float left = (limitLeft ? limitLeft.get() : transform)->Position().x;
            float right = (limitRight ? limitRight.get() : transform)->Position().x;
            item->transform->SetPosition({Random::Range(left, right), transform->Position().y, 0});
            item->transform->SetLocalEuler({0, 0, Random::Range(-tilt, tilt)});
        }
    }

    bool isSpawning = false;
    RoutineHandle loop;
};

// The game, with the sounds of what is caught.
class KTCVimble1FruitGame : public KTCVimble1Game {
    COMPONENT(KTCVimble1FruitGame, KTCVimble1Game)
    Ref<KTCVimble1FruitGameSpawner> spawner;
    Ref<AudioClip> bombSound, clockSound;
    List<Ref<AudioClip>> fruitSounds;  // the second is for the first one of a streak, the third for the second …
    float streakTime = 1.5f;

  protected:
    void HandleStart() override {
        if (spawner) spawner->StartSpawnLoop();
    }

    void HandleStop() override {
        if (spawner) spawner->StopSpawnLoop();
    }

    void HandlePoint(bool /*flies*/) override {
        size_t caught = size_t(streak.AddEvent(streakTime));
        if (!fruitSounds.empty()) PlaySound(fruitSounds[std::min(caught, fruitSounds.size() - 1)]);
    }

    void HandleTime(int value) override { PlaySound(value < 0 ? bombSound : clockSound); }

  private:
    Streak streak;
};

// The bucket. It follows a finger that is held anywhere on this object.
class KTCVimble1FruitGameBucket : public KTInteractive {
    COMPONENT(KTCVimble1FruitGameBucket, KTInteractive)
    Ref<Transform> moveTarget;
    Ref<Transform> limitLeft, limitRight;
    List<Ref<AudioClip>> collisionSounds;

    void OnPointerHold(Vector2 position) override {
        if (!moveTarget || !limitLeft || !limitRight) return;
        auto picture = moveTarget->gameObject->Within<SpriteRenderer>();
        if (!picture) picture = Within<SpriteRenderer>();
        float half = picture ? picture->GetBounds().Size().x / 2 : 0;
        Vector3 place = moveTarget->Position();
        float left = limitLeft->Position().x + half;
        float right = limitRight->Position().x - half;
        moveTarget->SetPosition({Clamp(position.x, left, std::max(left, right)), place.y, place.z});
    }

    void PlayCollisionSound() { PlaySound(RandomOf(collisionSounds)); }
};

// A falling fruit, clock or bomb. It is caught only if it comes into the bucket from above. Any other trigger removes
// it, and one named "Disable" lets it first fall through everything.
class KTCVimble1FruitGameItem : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1FruitGameItem, KTBehaviour)
    int pointPrize = 1;
    int timePrize = 0;  // seconds
    // Seconds until it vanishes by itself. If this is set, all triggers but those of the moving bucket let it pass, so
    // that it can fall among the things of a room.
    float fallTime = 0;

    void Start() override {
        if (fallTime) Destroy(gameObject, fallTime);
    }

    void OnTriggerEnter2D(Collider2D* trigger) override {
        if (isInBucket || !trigger->IsTrigger()) return;
        auto bucket = trigger->Above<KTCVimble1FruitGameBucket>();
        if (fallTime && (!bucket || trigger->transform != bucket->moveTarget)) return;
        if (trigger->gameObject->name == "Disable")
            FallThrough();
        else if (bucket)
            HandleInBucket(*bucket, *trigger);
        else
            Destroy(gameObject);
    }

    void OnCollisionEnter2D(const Collision2D& collision) override {  // it bounces off the rim
        if (auto bucket = collision.otherObject->Get<KTCVimble1FruitGameBucket>()) bucket->PlayCollisionSound();
    }

    void AddPoint() {  // gives the game what it is worth
        auto game = Above<KTCVimble1FruitGame>();
        if (game && pointPrize) game->AddPointFrom(pointPrize, WorldPosition());
        if (game && timePrize) game->AddTimeFrom(timePrize, WorldPosition());
    }

    void Unparent() { transform->SetParent(nullptr); }

  private:
    void FallThrough() {
        constexpr int kInFront = 200;
        for (auto* collider : gameObject->AllWithin<Collider2D>()) collider->SetEnabled(false);
        if (auto group = Get<SortingGroup>()) group->SetSortingOrder(kInFront);
        Destroy(gameObject, 1);
    }

    void HandleInBucket(KTCVimble1FruitGameBucket& bucket, const Collider2D& trigger) {
        if (trigger.transform->Position().y >= WorldPosition().y) return;
        isInBucket = true;
        if (fallTime) bucket.PlayCollisionSound();  // otherwise it lands on the bottom of the bucket
        if (bucket.moveTarget) Tween::PunchScale(bucket.moveTarget, {0.12f, -0.12f, 0}, 0.4f);
        AddPoint();
        KTUtilities::SetParent(this, trigger.transform);
        auto body = Within<Rigidbody2D>(Inactive::Include);
        if (body && !fallTime) body->AddForce({0, -1}, ForceMode2D::Impulse);
        Destroy(gameObject, fallTime ? 0.3f : 1);
    }

    bool isInBucket = false;
};

DESCRIBE(KTCVimble1FruitGameSpawner, limitLeft, limitRight, spawnIntervall, parent, items, tilt).NotSaved();
METHODS(KTCVimble1FruitGameSpawner, StartSpawnLoop, StopSpawnLoop);
DESCRIBE(KTCVimble1FruitGame, spawner, bombSound, clockSound, fruitSounds, streakTime).NotSaved();
DESCRIBE(KTCVimble1FruitGameBucket, moveTarget, limitLeft, limitRight, collisionSounds).NotSaved();
DESCRIBE(KTCVimble1FruitGameItem, pointPrize, timePrize, fallTime).NotSaved();
METHODS(KTCVimble1FruitGameItem, AddPoint, Unparent);
WITHOUT_EFFECT(KTCVimble1FruitGameFruit);

}  // namespace
