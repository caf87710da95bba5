/*
 * Keeps the list of scenes and loads new ones in steps. Load and LoadInBackground only queue a
 * load, and RunLoading carries it on: another thread parses the file, the objects are built into a
 * scene that is asleep, and ShowScene wakes it, in Mode::Alone after unloading the old ones. A
 * normal load does all this in one call, while a background load may take many. Its caller shares
 * the Loading state, and can follow the progress there and hold back the last step.
 */
#include "engine/scene/scene.h"

#include <chrono>
#include <future>
#include <nlohmann/json.hpp>

#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "engine/scene/lifecycle.h"
#include "engine/scene/stay_alive.h"

namespace {

constexpr auto kKept = "(kept)";  // the scene that stays when others are unloaded

List<Scene*> scenes;
Scene* active = nullptr;

struct Load {
    std::string name;
    Scene::Mode mode;
    std::shared_ptr<Scene::Loading> state = std::make_shared<Scene::Loading>();
    std::shared_ptr<ContentReader> reader;
    std::future<bool> parsed;
    Scene* scene = nullptr;
    int built = 0;
    bool inBackground = false;
};
// Pointers, so that a Load stays where it is when code that runs during a load queues another.
List<std::unique_ptr<Load>> loads;

Scene* Kept() {
    for (auto* scene : scenes)
        if (scene->name == kKept) return scene;
    return Scene::Create(kKept);
}

// Reads the scene's file on another thread.
void StartParsing(Load& load) {
    std::string file = "scenes/" + load.name + ".json";
    auto path = Content::Find(file);
    if (path.empty()) {
        load.state->failure = "there is no scene " + load.name;
        LogError(load.state->failure + DidYouMean(load.name, Content::NamesIn("scenes", ".json")));
        load.state->done = true;
        return;
    }
    load.reader = std::make_shared<ContentReader>(file);
    // The thread has its own pointer to the reader and its own copy of the path, so it uses
    // nothing of the Load itself.
    load.parsed =
        std::async(std::launch::async, [reader = load.reader, path] { return reader->Parse(ReadFile(path)); });
}

// The last step of a load: the new scene begins, alone or beside the others.
void ShowScene(Load& load) {
    if (load.mode == Scene::Mode::Alone) {
        // Loaded returns a copy, so Unload may change the list of scenes meanwhile. The new scene
        // is still asleep and therefore not in it.
        for (auto* scene : Scene::Loaded())  // without those that are still being read
            if (scene->name != kKept) Scene::Unload(scene);
    }
    // Before WakeUp, so that objects created by the waking components go into the new scene.
    Scene::SetActive(load.scene);
    load.scene->WakeUp();
    load.reader->Finish();
    load.state->progress = 1;
    load.state->done = true;
}

// Goes on with a load: in the background only for a while, so that the frame doesn't take too long.
void Continue(Load& load) {
    using Clock = std::chrono::steady_clock;
    constexpr auto kSlice = std::chrono::milliseconds(28);  // per frame: meanwhile only a spinner moves
    // A normal load has no deadline and builds all its objects in this one call.
    auto deadline = load.inBackground ? Clock::now() + kSlice : Clock::time_point::max();
    auto& state = *load.state;
    if (!load.reader) StartParsing(load);
    if (state.done) return;
    if (load.parsed.valid()) {
        bool isParsed = load.parsed.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        // A background load looks again in the next call. A normal one waits here in short pieces,
        // with StayAlive between them.
        if (load.inBackground && !isParsed) return;
        while (load.parsed.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready) StayAlive();
        // After get the future is no longer valid, so later calls skip this block and go on with
        // the objects.
        if (!load.parsed.get()) {
            state.failure = "scene " + load.name + " can't be read";
            state.done = true;
            return;
        }
        load.scene = Scene::CreateAsleep(load.name);
    }
    int count = load.reader->Count();
    // The time is checked only between objects, so a slow one can exceed it. built tells the next
    // call where to go on.
    while (load.built < count && Clock::now() < deadline) {
        load.reader->BuildNext(nullptr, load.scene);
        if (!load.inBackground) StayAlive();
        ++load.built;
    }
    // 50 of 200 objects give 0.225. A scene without objects is at 0.9 at once.
    state.progress = 0.9f * (count ? float(load.built) / count : 1);
    if (load.built == count && state.canFinish) ShowScene(load);
}

// An error ends only this load. Unless the new scene is shown already, the old one stays.
void ContinueGuarded(Load& load) {
    if (RunGuarded(nullptr, "loading the scene " + load.name, [&] { Continue(load); })) return;
    load.state->done = true;
    // WakeUp sets awake before anything else, so an error from then on finds the new scene shown.
    // It is kept, and the load doesn't count as failed.
    if (load.scene && load.scene->IsAwake()) return;
    load.state->failure = "scene " + load.name + " can't be built";
    if (load.scene) Scene::Unload(load.scene);
}

}  // namespace

Scene* Scene::CreateAsleep(std::string name) {
    auto* scene = new Scene;
    scene->name = std::move(name);
    scenes.push_back(scene);
    return scene;
}

Scene* Scene::Create(std::string name) {
    auto* scene = CreateAsleep(std::move(name));
    scene->awake = true;
    return scene;
}

void Scene::WakeUp() {
    awake = true;
    // A list of its own, because the components that wake up may change roots.
    List<GameObject*> objects;
    for (auto* root : roots) objects.push_back(root->gameObject);
    Lifecycle::UpdateActive(objects);
}

Scene* Scene::Active() {
    // Unload clears the pointer when it removes the active scene, so a new one may be needed here
    // at any time.
    if (!active) active = Create("");
    return active;
}

void Scene::SetActive(Scene* scene) { active = scene; }
List<Scene*> Scene::Loaded() {
    List<Scene*> loaded;
    for (auto* scene : scenes)
        if (scene->awake) loaded.push_back(scene);
    return loaded;
}

Scene* Scene::Templates() {
    // It isn't in scenes, so Loaded doesn't list it and loading in Mode::Alone leaves it as it is.
    static auto* templates = [] {
        auto* scene = new Scene;
        scene->name = "(templates)";
        return scene;
    }();
    return templates;
}

void Scene::Unload(Scene* scene) {
    scene->ending = true;
    while (!scene->roots.empty()) {
        auto* root = scene->roots.back();
        ::DestroyNow(root->gameObject);
        // Makes sure that the loop comes to an end, even if the root is still in the list.
        std::erase(scene->roots, root);
    }
    if (scene == active) active = nullptr;
    std::erase(scenes, scene);
    delete scene;
}

void Scene::Load(std::string_view name, Mode mode) {
    auto load = std::make_unique<::Load>();
    load->name = name;
    load->mode = mode;
    loads.push_back(std::move(load));
}

void Scene::Load(int number, Mode mode) { Load(NameOf(number), mode); }

std::string Scene::NameOf(int number) {
    // The last two arguments turn exceptions off and allow comments in the file. Text that can't
    // be parsed is no array, so it takes the same way as a number out of range.
    auto names = nlohmann::json::parse(ReadFile(Content::Find("scenes.json")), nullptr, false, true);
    bool isNamed = names.is_array() && number >= 0 && number < int(names.size()) && names[number].is_string();
    return isNamed ? names[number].get<std::string>() : "";
}

std::shared_ptr<Scene::Loading> Scene::LoadInBackground(std::string_view name, Mode mode) {
    Load(name, mode);
    loads.back()->inBackground = true;
    return loads.back()->state;
}

void Scene::KeepAcrossScenes(GameObject* object) { object->MoveToScene(Kept()); }

void Scene::RunLoading() {
    // The size is read anew each time, so a load that is queued meanwhile is carried on in this
    // same call.
    for (size_t i = 0; i < loads.size(); ++i) ContinueGuarded(*loads[i]);
    std::erase_if(loads, [](auto& load) { return load->state->done; });
}

void Scene::Clear() {
    // The threads must be through with their files before the loads are dropped.
    for (auto& load : loads)
        if (load->parsed.valid()) load->parsed.wait();
    // Scenes that are only half built are in scenes as well, so the next loop unloads them, too.
    loads.clear();
    while (!scenes.empty()) Unload(scenes.back());
    // Only the objects go. The scene itself stays, because Templates() keeps the same pointer for
    // good.
    auto& templates = Templates()->roots;
    while (!templates.empty()) ::DestroyNow(templates.back()->gameObject);
}
