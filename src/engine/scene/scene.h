#pragma once
#include "engine/scene/game_object.h"

// A tree of objects that comes and goes as one. Several may be loaded; new objects go into the active one.
class Scene {
  public:
    std::string name;
    std::vector<Transform*> roots;  // in order; change it through the transforms

    // Objects of a scene sleep until all of it has been read; those of templates sleep for ever, and so does what is
    // made in a scene that is being left.
    bool IsAwake() const { return awake && !ending; }
    void WakeUp();

    static Scene* Create(std::string name, bool awake = true);
    static Scene* Active();
    static void SetActive(Scene* scene);
    static std::vector<Scene*> Loaded();  // without the templates
    static Scene* Templates();
    static void Unload(Scene* scene);  // destroys its objects now

    // content/scenes/NAME.json, by name or by its number in content/scenes.json. Takes effect at the end of this
    // frame: the code that asks runs on. Alone: all other scenes go, but for kept objects.
    enum class Mode { Alone, Beside };
    static void Load(std::string_view name, Mode mode = Mode::Alone);
    static void Load(int number, Mode mode = Mode::Alone);
    static std::string NameOf(int number);  // "" when there is none

    // Reads the scene over several frames. progress grows to 0.9 and waits there until allow is set.
    struct Loading {
        float progress = 0;
        bool allow = true, done = false;
        std::string failure;  // then done, and the old scene stays
    };
    static std::shared_ptr<Loading> LoadInBackground(std::string_view name, Mode mode = Mode::Alone);

    // Moves the object, which must be a root, to where changes of scene don't reach it.
    static void Keep(GameObject* object);

    // Rooms were restored: what is new starts, and all else hears WhenLoaded.
    static void TellLoaded();
    static void TellBeforeSave();

    // For the frame.
    static void RunLoading();
    static void Clear();

  private:
    bool awake = false, ending = false;
};
