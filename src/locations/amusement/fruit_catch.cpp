#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/amusement/score_game.h"

// Fruit, clocks and bombs fall, and a bucket that follows the finger catches them.
namespace {

// Lets things fall while the game is played.
class KTCVimble1FruitGameSpawner : public Component {
    COMPONENT(KTCVimble1FruitGameSpawner, Component)
    Ref<Transform> limitLeft, limitRight;  // things fall from between these two
    Vector2 spawnIntervall{0.5f, 1};       // seconds between two things, from and to
    Ref<Transform> parent;
    List<Ref<GameObject>> items;

    void StartSpawnLoop() { loop = StartRoutine(SpawnLoop()); }
    void StopSpawnLoop() { loop.Stop(); }
    void BeforeSave() override { DestroyChildren(parent); }

  private:
    Routine SpawnLoop() {
        while (!items.empty()) {
            co_await Seconds(Random::Range(spawnIntervall.x, spawnIntervall.y));
            auto* item = Instantiate(RandomOf(items).get(), parent.get());
            item->hideFlags |= GameObject::DontSave;
            Vector2 left = limitLeft->Position(), right = limitRight->Position();
            item->transform->SetPosition(Vector3(Lerp(left, right, Random::Value()), 0));
            item->transform->SetLocalEuler({0, 0, Random::Range(-40, 40)});
        }
    }

    RoutineHandle loop;
};

// The game, with the sounds of what is caught.
class KTCVimble1FruitGame : public KTCVimble1Game {
    COMPONENT(KTCVimble1FruitGame, KTCVimble1Game)
    Ref<KTCVimble1FruitGameSpawner> spawner;
    Ref<AudioClip> bombSound, clockSound;
    List<Ref<AudioClip>> fruitSounds;  // for the first one of a streak, the second …
    float streakTime = 1.5f;

  protected:
    void HandleStart() override { spawner->StartSpawnLoop(); }
    void HandleStop() override { spawner->StopSpawnLoop(); }
    void HandlePoint() override {
        size_t caught = size_t(streak.AddEvent(streakTime));
        if (!fruitSounds.empty()) PlaySoundHere(fruitSounds[std::min(caught, fruitSounds.size()) - 1]);
    }

    void HandleTime(int value) override { PlaySoundHere(value < 0 ? bombSound : clockSound); }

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
        auto picture = moveTarget->gameObject->Within<SpriteRenderer>();
        float half = picture ? picture->GetBounds().Size().x / 2 : 0;
        Vector3 place = moveTarget->Position();
        float left = limitLeft->Position().x + half;
        float right = limitRight->Position().x - half;
        moveTarget->SetPosition({std::clamp(position.x, left, std::max(left, right)), place.y, place.z});
    }
};

// A falling fruit, clock or bomb. It is caught only if it comes into the bucket from above.
class KTCVimble1FruitGameItem : public KTBehaviour, public IContacts {
    COMPONENT(KTCVimble1FruitGameItem, KTBehaviour)
    int pointPrize = 1;
    int timePrize = 0;  // seconds

    void Awake() override { Destroy(gameObject, 6); }
    void OnTriggerEnter2D(Collider2D* collider) override {
        auto bucket = collider->Above<KTCVimble1FruitGameBucket>();
        if (isInBucket || !bucket || collider->transform != bucket->moveTarget) return;
        if (collider->transform->Position().y > WorldPosition().y) return;
        isInBucket = true;
        bucket->PlaySoundHere(RandomOf(bucket->collisionSounds));
        Tween::PunchScale(bucket->moveTarget, {0.12f, -0.12f, 0}, 0.4f);
        auto game = Above<KTCVimble1FruitGame>();
        if (game && pointPrize) game->AddPoint(pointPrize, WorldPosition());
        if (game && timePrize) game->AddTime(timePrize, WorldPosition());
        KTUtilities::SetParent(this, bucket->moveTarget.get());
        Destroy(gameObject, 0.3f);
    }

  private:
    bool isInBucket = false;
};

DESCRIBE(KTCVimble1FruitGameSpawner, limitLeft, limitRight, spawnIntervall, parent, items).NotSaved();
DESCRIBE(KTCVimble1FruitGame, spawner, bombSound, clockSound, fruitSounds, streakTime).NotSaved();
DESCRIBE(KTCVimble1FruitGameBucket, moveTarget, limitLeft, limitRight, collisionSounds).NotSaved();
DESCRIBE(KTCVimble1FruitGameItem, pointPrize, timePrize).NotSaved();

}  // namespace
