#include "core/basics/game_informations.h"
#include "core/basics/jingle.h"
#include "core/game/game_manager.h"
#include "engine/device/device.h"
#include "engine/draw/text_mesh.h"
#include "shell/extension_packs.h"
#include "shell/permission_handler.h"
#include "shell/volume.h"

namespace {

// The loading scene: waits until the game may begin, then brings the main scene, or a lighter one for small devices,
// while a spinner turns and a text counts up to 100%.
class LoadGame : public KTBehaviour {
    COMPONENT(LoadGame, KTBehaviour)

    int SceneToLoad = 1, lowEndScene = 2;  // places in content/scenes.json
    Ref<TextMesh> ProgressText;
    Ref<Transform> LoadingImage;
    float Rotation = 8;  // degrees a second
    Ref<SpriteRenderer> backgroundSpriteRenderer;
    Ref<AudioClip> jingle;  // plays meanwhile

    void Awake() override {
        if (!Scene::NameOf(lowEndScene).empty() && KTGameManager::IsLowEndDevice()) SceneToLoad = lowEndScene;
        auto informations = RuntimeGameInformations::Instance();
        if (!backgroundSpriteRenderer) {
            LogError("BackgroundSpriteRenderer is not assigned", this);
            return;
        }
        if (auto& picture = AssetContentManager::nextPack.picture) {
            backgroundSpriteRenderer->SetSprite(picture);
            return;
        }
        if (!informations || !informations->loadingScreenMainSprite) {
            LogError("RuntimeGameInformations.Instance.loadingScreenMainSprite is not assigned", informations);
            return;
        }
        // Only the renderer keeps the picture, so that the picture leaves the memory together with this scene.
        backgroundSpriteRenderer->SetSprite(std::exchange(informations->loadingScreenMainSprite, nullptr));
    }

    void Start() override {
        Listen(PermissionHandler::Instance()->OnRequestCompleted, &Self::PermissionManager_OnRequestCompleted);
        Listen(PermissionHandler::Instance()->OnDisableSave, &Self::PermissionManager_OnDisableSave);
    }

    void PermissionManager_OnRequestCompleted() {
        LogInfo("### Load Game. Permission granted.");
        StartLoading();
    }

    void PermissionManager_OnDisableSave() {
        LogInfo("### PermissionManager : OnDisableSave");
        StartLoading();
    }

    void StartLoading() {
        PermissionHandler::Instance()->OnRequestCompleted.RemoveAll(this);
        PermissionHandler::Instance()->OnDisableSave.RemoveAll(this);
        Volume::Restore();
        Jingle::Start(jingle);
        StartRoutine(Load());
    }

    Routine Load() {
        co_await NextFrame();
        auto& pack = AssetContentManager::nextPack;
        if (!pack.scene.empty()) co_await Seconds(1);  // so that the pack's picture is seen
        LoadPack(pack.scene);
        while (loading->progress < 0.9f) {
            if (loading->done && !pack.scene.empty()) {  // the pack can't be read
                pack = {};
                LoadPack("");
            }
            ShowProgress(loading->progress);
            co_await NextFrame();
        }
        for (float shown = loading->progress; shown < 1;) {
            shown = MoveTowards(shown, 1, Time::Delta());
            co_await NextFrame();
        }
        ShowProgress(1);
        co_await NextFrame();  // so that the 100% is seen
        loading->canFinish = true;
    }

    void LoadPack(const std::string& pack) {
        if (pack.empty()) LogInfo("Loading scene with index: " + std::to_string(SceneToLoad));
        loading = Scene::LoadInBackground(pack.empty() ? Scene::NameOf(SceneToLoad) : pack);
        loading->canFinish = false;
    }

    void ShowProgress(float progress) {
        if (ProgressText) ProgressText->SetText(std::to_string(int(progress * 100)) + "%");
    }

    void Update() override {
        if (loading && LoadingImage) LoadingImage->SetLocalEuler({0, 0, turned += Rotation * Time::Delta()});
    }

  private:
    std::shared_ptr<Scene::Loading> loading;
    float turned = 0;
};
DESCRIBE(LoadGame, SceneToLoad, lowEndScene, ProgressText, LoadingImage, Rotation, backgroundSpriteRenderer, jingle)
    .NotSaved();

}  // namespace
