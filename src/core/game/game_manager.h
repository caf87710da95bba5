#pragma once
#include <filesystem>

#include "core/basics/timed_events.h"
#include "core/game/singletons.h"
#include "engine/draw/camera.h"

// Runs the main scene. It wakes the managers before any other component of the scene gets Awake, finds out whether
// rooms can be saved, updates the managers in every frame, and saves and restores the town around a pause.
class KTGameManager : public MonoSingleton<KTGameManager> {
    COMPONENT(KTGameManager, MonoSingleton<KTGameManager>)

    Ref<GameObject> loadObject;  // covers what the camera sees while rooms are saved or restored
    std::string GameName = "default";
    uint32_t gameHash = 0;
    List<Ref<IManager>> managers;
    Ref<Camera> gameCamera;
    bool enableSharing = false;  // rooms are saved, restored and shared with sibling apps
    bool IsPaused = false;
    bool hasLastSaveSucceeded = true;
    bool listenToFocusUnfocus = true;

    Event<Object*> focused, unfocused;  // focused: before the town is restored; unfocused: before it is saved
    Event<Object*> onBeforeReset;
    Event<Object*> onFoundPath;  // the shared folder is known
    TimedEventsDispatcher eventsDispatcher;

    static const std::filesystem::path& SharedFolder();
    static bool GameStarted();
    bool IsRestoring() const { return bool(loadingData); }  // fingers must not take things: these would exist twice
    // False without enableSharing. Also false if the disk was nearly full, or the shared folder read-only, at the
    // start, and still is.
    bool MaySave();
    static bool IsLowEndDevice();
    // The first manager of exactly that class.
    template <class T>
    Ref<T> GetManager() const {
        for (auto& manager : managers)
            if (manager && &manager->GetType() == &TypeOf<T>()) return static_cast<T*>(manager.get());
        return nullptr;
    }

    void ShowCoverNow();  // hides the town behind a picture until it is restored: for work that is longer than a frame
    void ApplicationPause();
    void ApplicationUnpause();
    void ResetGame();  // deletes every save and starts the scene again
    static void Reset();

    void Awake() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnDisable() override;

  private:
    void CallManagers(const char* hook, void (IManager::*call)());
    void DecideSharing();
    void ObtainedPathCallback();
    Routine YStart();
    Routine LoadData();
    void ShowCover();  // from the next picture on

    static bool HasSpace();

    bool gameStarted = false;
    bool isFolderReadOnly = false, isDiskFull = false;
    RoutineHandle loadingData;
};
