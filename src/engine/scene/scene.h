#pragma once
#include "engine/scene/game_object.h"

// A tree of objects that is loaded and unloaded as a whole. Several can be loaded. New objects go into the active one.
class Scene {
  public:
    std::string name;
    List<Transform*> roots;  // in order; change it through the transforms

    // Objects run no hooks while their scene is asleep. A scene sleeps until all of it has been read, and again while
    // it is being unloaded. The scene of the templates always sleeps.
    bool IsAwake() const { return awake && !ending; }
    void WakeUp();

    static Scene* Create(std::string name);
    static Scene* CreateAsleep(std::string name);
    static Scene* Active();
    static void SetActive(Scene* scene);
    static List<Scene*> Loaded();  // without the templates and scenes that are still being read
    static Scene* Templates();
    static void Unload(Scene* scene);  // destroys its objects now

    // Loads content/scenes/NAME.json, by name or by its number in content/scenes.json, at the end of this frame.
    // Mode::Alone unloads all other scenes, except for objects that KeepAcrossScenes has moved.
    enum class Mode { Alone, Beside };
    static void Load(std::string_view name, Mode mode = Mode::Alone);
    static void Load(int number, Mode mode = Mode::Alone);
    static std::string NameOf(int number);  // "" when there is none

    // Reads the scene over several frames. progress grows to 0.9 and waits there while canFinish is false.
    struct Loading {
        float progress = 0;
        bool canFinish = true, done = false;
        std::string failure;  // if not "": done is true, and the old scene stays
    };
    static std::shared_ptr<Loading> LoadInBackground(std::string_view name, Mode mode = Mode::Alone);

    // Moves the object, with all below it, into a scene that stays when others are unloaded.
    static void KeepAcrossScenes(GameObject* object);

    // Call it after rooms were restored: new components get Start, then all components get WhenLoaded.
    static void TellLoaded();
    static void TellPaused();
    static void TellBeforeSave();

  private:
    friend class Frame;
    static void RunLoading();
    static void Clear();

    bool awake = false, ending = false;
};
