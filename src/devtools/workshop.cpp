// Scripts of the scene Workshop, for what the engine can do and content alone can't show.
#include "engine/device/device.h"
#include "engine/device/http.h"
#include "engine/device/language.h"
#include "engine/draw/camera.h"
#include "engine/draw/text_mesh.h"

namespace {

// Shows a photograph of what its camera sees at this moment.
class WorkshopPhotographer : public Component {
    COMPONENT(WorkshopPhotographer, Component)
    Ref<Camera> camera;
    Ref<SpriteRenderer> photo;

    void Photograph() {
        auto picture = camera->Photograph(300, 300);
        photo->SetSprite(Sprite::Create(picture, {0, 0, 300, 300}));
    }

    void Start() override { Photograph(); }
};
DESCRIBE(WorkshopPhotographer, camera, photo);
METHODS(WorkshopPhotographer, Photograph);

// Shows the seconds of game time. Stop() stops the time, or lets it go on.
class WorkshopClock : public Component {
    COMPONENT(WorkshopClock, Component)
    Ref<Transform> hand;
    void Update() override { hand->SetLocalEuler({0, 0, -6 * float(std::fmod(Time::Now(), 60))}); }
    void Stop() { Time::SetStopped(!Time::IsStopped()); }
};
DESCRIBE(WorkshopClock, hand);
METHODS(WorkshopClock, Stop);

// Shows facts about the device, and fetches a page from the web. A second Fetch() meanwhile cancels the first.
class WorkshopDevice : public Component {
    COMPONENT(WorkshopDevice, Component)
    std::string address;
    Ref<TextMesh> facts, progress;

    void Start() override {
        const char* network[] = {"none", "mobile", "local"};
        facts->SetText("Language: " + std::string(NameOf(LanguageOf(Device::Language()))) +
                       "\nMemory: " + std::to_string(Device::MemorySizeMB() / 1024) +
                       " GB\nNetwork: " + network[int(Network::Reachable())]);
    }

    void Fetch() {
        if (request && !request->IsDone()) {
            request->Cancel();
            return;
        }
        request = HttpRequest::Get(address, {.seconds = 20});
        StartRoutine(YFetch());
    }

    Routine YFetch() {
        for (; !request->IsDone(); co_await NextFrame())
            progress->SetText(std::to_string(int(request->Progress() * 100)) + " %");
        auto& error = request->Error();
        progress->SetText(error.empty() ? std::to_string(request->Body().size()) + " bytes" : error.substr(0, 40));
    }

  private:
    std::shared_ptr<HttpRequest> request;
};
DESCRIBE(WorkshopDevice, address, facts, progress);
METHODS(WorkshopDevice, Fetch);

}  // namespace
