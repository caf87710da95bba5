#include <mutex>
#include <optional>

#include "behaviours/machines/photo.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/draw/written.h"
#include "engine/files/files.h"

// Tools of ./play --tools that watch the town while somebody plays.
namespace {

// Shows the last error on the screen, until it is tapped.
class Logger : public KTBehaviour {
    COMPONENT(Logger, KTBehaviour)
    Ref<GameObject> console;  // may be null
    Ref<IText> message;       // may be null

    void Start() override {
        errorListener.emplace([this](LogLevel level, const std::string& text) { LogReceived(level, text); }, false);
    }

    void Update() override {
        auto news = TakeNews();  // what is shown may log errors of its own, so nothing is locked any more
        if (news.empty()) return;
        if (message) message->SetText(news);
        if (console) console->SetActive(true);
    }

    void Clear() {
        {
            std::scoped_lock lock(mutex);
            errorCount = 0;
        }
        if (console) console->SetActive(false);
    }

  private:
    std::string TakeNews() {  // "" for none
        std::scoped_lock lock(mutex);
        if (!std::exchange(hasNewError, false)) return "";
        return errorCount > 1 ? std::to_string(errorCount) + " errors, the last: " + lastError : lastError;
    }

    void LogReceived(LogLevel level, const std::string& text) {  // from any thread
        if (level != LogLevel::Error) return;
        std::scoped_lock lock(mutex);
        lastError = text;
        hasNewError = true;
        ++errorCount;
    }

    std::mutex mutex;
    std::string lastError;
    int errorCount = 0;
    bool hasNewError = false;
    std::optional<LogListener> errorListener;
};
DESCRIBE(Logger, console, message).NotSaved();
METHODS(Logger, Clear);

// Logs what happens while its thing is dragged over sockets. After it was dropped into one, its z stays 0.
class CustomScript : public KTBehaviour {
    COMPONENT(CustomScript, KTBehaviour)
    void Start() override {
        auto thing = Get<KTDraggableObject>();
        Listen(thing->OnPointerDrag, &Self::HandleDrag);
        Listen(thing->OnOverSocketEnter, &Self::HandleSocketEnter);
        Listen(thing->OnOverSocketExit, &Self::HandleSocketExit);
        Listen(thing->OnOverSocketDrag, &Self::HandleSocketDrag);
        Listen(thing->OnOverSocketUp, &Self::HandleSocketUp);
    }

    void LateUpdate() override {
        if (isIn) SetLocalPositionZ(0);
    }

  private:
    void HandleDrag() { LogInfo("drag"); }
    void HandleSocketEnter(KTSocket* socket) { LogInfo("socket enter " + socket->GetName()); }
    void HandleSocketExit(KTSocket* socket) { LogInfo("socket exit " + socket->GetName()); }
    void HandleSocketDrag(KTSocket* socket) { LogInfo("socket drag " + socket->GetName()); }
    void HandleSocketUp(KTSocket* socket) {
        LogInfo("socket up " + socket->GetName());
        isIn = true;
    }

    bool isIn = false;
};
DESCRIBE(CustomScript).NotSaved().NotInContent("whatever a tester picks up gets it");

// The space bar saves a picture of one thing, without what is around it.
class CaptureImage : public KTBehaviour {
    COMPONENT(CaptureImage, KTBehaviour)
    Ref<GameObject> target;         // whatever a finger holds takes its place, if there is a name to show
    Ref<IText> name;                // shows the name of the target; may be null
    int width = 512, height = 512;  // pixels

    void Update() override {
        for (auto* held : KTCameraManager::Instance()->GetCurrentObjects()) {
            auto* thing = As<KTDraggableObject>(held);
            if (name && thing && thing->gameObject != target) SetTarget(thing);
        }
        if (target && Input::KeyPressed("Space")) SavePicture();
    }

  private:
    void SetTarget(KTDraggableObject* thing) {
        target = thing->gameObject;
        name->SetText(thing->GetName());
        if (!thing->Get<CustomScript>()) target->Add<CustomScript>();
    }

    void SavePicture() {
        auto capture = KTEPhotograf::TakePhotograf(width, height, target);
        if (!capture) return;
        auto png = capture->EncodePng();
        auto file = Folders::Data() / (std::filesystem::path(target->name).filename().string() + ".png");
        LogInfo(file.string());
        ReplaceFile(file, {reinterpret_cast<const char*>(png.data()), png.size()});
    }
};
DESCRIBE(CaptureImage, target, name, width, height).NotSaved();

WITHOUT_EFFECT(TEMPGAME, SpritesChecker, TrackMouseMovement, EngineComponentsFixer);

}  // namespace
