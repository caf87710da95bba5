#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

namespace {

// A game: sweets and coal fall from above, and a boot that follows the finger from side to side catches them. Coal
// takes a sweet away. The game begins when its object is switched on, and ends when there are enough sweets.
class FruitGame : public Component {
    COMPONENT(FruitGame, Component)
    int candiesToCollect = 0;
    int chanceToSpawnCoal = 0;  // percent
    float xSpawnLimit = 0;      // units to each side
    float candySpawnRate = 0;   // seconds from one sweet or coal to the next
    float candySpawnHeight = 0;
    Ref<Transform> screen;  // its middle is the middle of the game, which the boot can't leave; null: that of the world
    List<Ref<Sprite>> candySprites;
    Ref<GameObject> boot, candy, coal;

    void OnEnable() override {
        isPlaying = true;
        candiesCollected = 0;
        FollowFingers();
        StartRoutine(YCandySpawner());
    }

    void OnDisable() override { IgnoreFingers(); }

    void Catch(int sweets) {
        candiesCollected += sweets;
        Tween::PunchScale(boot, {0.1f, 0.1f, 0.1f}, 0.6f);
        if (candiesCollected == candiesToCollect) HandleGameOver();
    }

  private:
    void FollowFingers() {
        IgnoreFingers();
        auto& camera = KTCameraManager::Instance();
        if (!camera) return;
        Listen(camera->onPointerDown, &Self::HandleMouseDown);
        Listen(camera->onPointerUp, &Self::HandleMouseUp);
    }

    void IgnoreFingers() {
        auto& camera = KTCameraManager::Instance();
        if (!camera) return;
        Unlisten(camera->onPointerDown, &Self::HandleMouseDown);
        Unlisten(camera->onPointerUp, &Self::HandleMouseUp);
    }

    void HandleMouseDown() {
        following.Stop();
        following = StartRoutine(YFollowMouse());
    }

    void HandleMouseUp() { following.Stop(); }
    Routine YFollowMouse() {
        while (boot) {
            auto position = boot->transform->Position();
            position.x = KTUtilities::PointerWorldPosition().x;
            if (screen) position.x = Clamp(position.x, InWorld({-xSpawnLimit, 0}).x, InWorld({xSpawnLimit, 0}).x);
            boot->transform->SetPosition(position);
            co_await NextFrame();
        }
    }

    Routine YCandySpawner() {
        while (isPlaying) {
            bool isCoal = Random::Index(100) < chanceToSpawnCoal;
            SpawnItem(isCoal ? coal : candy, isCoal);
            co_await Seconds(candySpawnRate);
        }
    }

    void SpawnItem(const Ref<GameObject>& item, bool isCoal) {
        auto* drop = Instantiate(item, transform);
        drop->hideFlags |= GameObject::DontSave;
        drop->transform->SetPosition(InWorld({Random::Range(-xSpawnLimit, xSpawnLimit), candySpawnHeight}));
        if (!isCoal && !candySprites.empty()) drop->Within<SpriteRenderer>()->SetSprite(RandomOf(candySprites));
    }

    Vector3 InWorld(Vector2 place) const { return screen ? screen->TransformPoint(Vector3(place)) : Vector3(place); }
    void HandleGameOver() {
        IgnoreFingers();
        StopAllRoutines();
        isPlaying = false;
    }

    bool isPlaying = false;
    int candiesCollected = 0;
    RoutineHandle following;
};
DESCRIBE(FruitGame, candiesToCollect, chanceToSpawnCoal, xSpawnLimit, candySpawnRate, candySpawnHeight, screen,
         candySprites, boot, candy, coal)
    .NotSaved();

// A sweet or a piece of coal that falls. After five seconds it is gone.
class FruitGameFruit : public Component, public IContacts {
    COMPONENT(FruitGameFruit, Component)
    enum class Type { Coal, Candy };
    Type type{};

    void Awake() override { Destroy(gameObject, 5); }
    void OnTriggerEnter2D(Collider2D* touched) override {
        auto game = Above<FruitGame>();
        if (!game || !game->boot || !touched->transform->IsWithin(game->boot->transform)) return;
        game->Catch(type == Type::Candy ? 1 : -1);
        Destroy(gameObject);
    }
};
DESCRIBE(FruitGameFruit, type).NotSaved();

}  // namespace
