#include "core/game/game_manager.h"
#include "core/game/runtime_sprites.h"
#include "core/script.h"

// Objects that are only there once the town has started, or only on devices that are fast enough.
namespace {

// The start menu has two backgrounds. A slow device keeps the plain one, all others the one that moves in depth.
class KTCMainMenuChanger : public Component {
    COMPONENT(KTCMainMenuChanger, Component)
    Ref<Transform> paralax, noParalax;

    void Awake() override {
        bool isSlow = KTGameManager::IsLowEndDevice();
        auto unused = isSlow ? paralax : noParalax;
        auto kept = isSlow ? noParalax : paralax;
        if (unused) PutAway(unused);
        if (!kept) return;
        kept->SetLocalPosition({});
        for (auto* picture : kept->gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) picture->SetEnabled(true);
    }

  private:
    // Content may refer to objects in the background, so only the pictures are destroyed that a room reads when needed.
    static void PutAway(Transform* background) {
        background->SetLocalPosition({0, 100, 0});
        for (auto* resource : background->gameObject->AllWithin<RuntimeResourceBase>(Inactive::Include)) {
            resource->Unload();
            DestroyPicture(resource);
        }
        for (auto* sprite : background->gameObject->AllWithin<RuntimeSprite>(Inactive::Include)) DestroyPicture(sprite);
    }

    static void DestroyPicture(Component* resource) {
        auto picture = resource->Get<SpriteRenderer>();
        if (!picture) return;
        Destroy(resource);
        Destroy(picture);
    }
};
DESCRIBE(KTCMainMenuChanger, paralax, noParalax).NotSaved();

// Hides other objects until the game has started.
class KTEDisableUntilGameStarts : public Component {
    COMPONENT(KTEDisableUntilGameStarts, Component)
    List<Ref<GameObject>> targets;

    void Awake() override { SetTargets(false); }
    void Start() override { StartRoutine(WaitForGame()); }

  private:
    void SetTargets(bool on) {
        for (auto& target : targets) SetShown(target, on);
    }

    Routine WaitForGame() {
        while (!KTGameManager::GameStarted()) co_await NextFrame();
        co_await NextFrame();
        SetTargets(true);
    }
};
DESCRIBE(KTEDisableUntilGameStarts, targets).NotSaved();

// Makes one of two templates: the simple one on a slow device, else the full one.
class SaveNoSavePrefabLoader : public Component {
    COMPONENT(SaveNoSavePrefabLoader, Component)
    Ref<GameObject> _lowEndPrefab, _highEndPrefab;

    void Awake() override {
        if (auto prefab = KTGameManager::IsLowEndDevice() ? _lowEndPrefab : _highEndPrefab)
            Instantiate(prefab, transform)->hideFlags |= GameObject::DontSave;  // each start makes it anew
    }
};
DESCRIBE(SaveNoSavePrefabLoader, _lowEndPrefab, _highEndPrefab).NotSaved();

}  // namespace
