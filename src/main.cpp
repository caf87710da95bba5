#include <SDL_loadso.h>
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string_view>
#include <thread>
#include <utility>

#include "core/game/game_manager.h"
#include "core/game/general_game_manager.h"
#include "core/persistence/auto_save.h"
#include "engine/audio/audio.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/draw/screen.h"
#include "engine/math/random.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "shell/desktop_app.h"
#include "shell/permission_handler.h"

namespace {

struct Options {
    std::string scene, data, picture;
    Vector2Int size{1280, 720};
    int frames = 60;
    bool tools = false;
};

// False when the argument isn't understood.
bool ReadOption(std::string_view argument, Options& options) {
    std::string value(argument.substr(std::min(argument.find('=') + 1, argument.size())));
    if (argument.starts_with("--size=")) {
        bool areNumbers = std::sscanf(value.c_str(), "%dx%d", &options.size.x, &options.size.y) == 2;
        return areNumbers && options.size.x > 0 && options.size.y > 0;
    }
    if (argument.starts_with("--frames="))  // before the first one, the balloon hides the town
        return std::sscanf(value.c_str(), "%d", &options.frames) == 1 && options.frames > 0;
    if (argument.starts_with("--data=")) {
        options.data = value;
        return !value.empty();
    }
    if (argument.starts_with("--app=")) {
        Apps::thisApp = value;
        bool isHere = !Apps::IsSibling(value) || !Content::Find("apps/" + value + "/scenes/Town.json").empty();
        return isHere && DesktopApp::IsAppName(value);
    }
    if (argument.starts_with("--picture=")) {
        options.picture = value;
        return !value.empty();
    }
    if (argument == "--tools") {
        options.tools = true;
        return true;
    }
    if (argument.starts_with("-")) return false;
    options.scene = argument;
    return true;
}

// Keeps the game at thirty frames a second. After a long halt, the game doesn't hurry to catch up.
class Pace {
  public:
    void WaitForNextFrame() {
        nextFrame += kFrame;
        auto now = Clock::now();
        if (now > nextFrame + 5 * kFrame) nextFrame = now;
        std::this_thread::sleep_until(nextFrame);
    }

  private:
    using Clock = std::chrono::steady_clock;
    static constexpr auto kFrame = std::chrono::nanoseconds(1'000'000'000 / 30);
    Clock::time_point nextFrame = Clock::now();
};

// Writes all messages into log.txt, beside the saves. The terminal shows only errors and warnings.
class LogFile {
  private:
    void Write(LogLevel level, const std::string& text) {
        const char* mark = "";
        if (level == LogLevel::Error) mark = "error: ";
        if (level == LogLevel::Warning) mark = "warning: ";
        file << mark << text << std::endl;
        if (level != LogLevel::Info && IsNews(text)) std::fprintf(stderr, "%s%s\n", mark, text.c_str());
    }

    // A disk that is full, or can only be read, refuses many files, but only the first error is shown.
    bool IsNews(const std::string& text) {
        bool isOfDisk = text.find(std::strerror(ENOSPC)) != text.npos;
        for (auto* begin : {"DISK IS FULL", "Nothing is saved", "can't write"}) isOfDisk |= text.starts_with(begin);
        return !isOfDisk || !std::exchange(hasToldOfDisk, true);
    }

    // A new file, because a town that is still open goes on writing into its own until it has ended.
    static std::ofstream NewFile() {
        auto path = Folders::Data() / "log.txt";
        std::error_code error;
        std::filesystem::remove(path, error);
        return std::ofstream(path);
    }

    bool hasToldOfDisk = false;
    std::ofstream file = NewFile();
    LogListener listener{[this](LogLevel level, const std::string& text) { Write(level, text); }, false};
};

// Opens the loudspeakers. It hides the page of text that the sound libraries write when there is no sound device.
void OpenSpeakers() {
    int terminal = dup(STDERR_FILENO);
    int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
    dup2(nowhere, STDERR_FILENO);
    bool isOpen = Speakers::Open();
    dup2(terminal, STDERR_FILENO);
    close(terminal);
    close(nowhere);
    if (!isOpen) std::fputs("warning: there are no loudspeakers here, so the town stays silent\n", stderr);
}

// Shows a bar with tools for testers. Children never see it.
void ShowTools() {
    static Ref<GameObject> bar;  // gone after a change of scenes
    if (!bar && KTGameManager::GameStarted()) bar = Instantiate(Content::Template("tools/Bar"));
}

// False also when the player is asked something first: then the picture shows that.
bool IsTownLoading(const Options& options) {
    bool isTown = options.scene.empty() || KTGameManager::Instance();
    return isTown && !KTGameManager::GameStarted() && !GameObject::FindAny<UIPopUpPermission>();
}

int TakePicture(const Options& options) {
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (!Screen::OpenHidden(options.size)) return 1;
    do { Frame::Advance(); } while (IsTownLoading(options));
    if (options.tools) ShowTools();
    Frame::Advance(options.frames);
    return Screen::Save(options.picture) ? 0 : 1;
}

// A new folder without saves. It is deleted when the program ends.
struct FreshFolder {
    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("town_" + std::to_string(std::random_device()()));
    ~FreshFolder() { std::filesystem::remove_all(path); }
};

// SDL ends the town in peace after SIGTERM and SIGINT, but not when its terminal or the whole screen goes away.
void SaveWhenLoggedOut() {
    bool isIgnored = std::signal(SIGHUP, [](int) { raise(SIGTERM); }) == SIG_IGN;
    if (isIgnored) std::signal(SIGHUP, SIG_IGN);  // by nohup
    std::signal(SIGPIPE, SIG_IGN);                // a warning may find no reader any more

    using Handler = int (*)(void*);
    auto* xlib = SDL_LoadObject("libX11.so.6");
    auto* setHandler = xlib ? SDL_LoadFunction(xlib, "XSetIOErrorHandler") : nullptr;
    if (!setHandler) return;
    reinterpret_cast<Handler (*)(Handler)>(setHandler)([](void*) {
        AutoSave::SaveWithoutScreen();
        _exit(1);  // as Xlib would, but what else ends the town needs the screen
        return 0;
    });
}

int Play(const Options& options) {
    if (!Screen::Open(DesktopApp::Title(), options.size) || !Device::HasScreen()) {
        std::fputs("There is no screen to play on. ./test leaves pictures of the town in build/test/pictures.\n",
                   stderr);
        return 1;
    }
    if (options.scene.empty()) Frame::Advance(2);  // the picture of the loading scene covers the open town
    if (!DesktopApp::CloseOpenApp()) {
        std::fputs("Another town is still open, and doesn't close.\n", stderr);
        return 1;
    }
    SaveWhenLoggedOut();
    DesktopApp::Install();
    OpenSpeakers();
    AutoSave::Start();
    Random::Seed(std::random_device()());
    for (Pace pace; !Device::IsQuitting(); pace.WaitForNextFrame()) {
        Device::ReadWindowEvents();
        if (options.tools) ShowTools();
        if (!Device::IsPaused()) Frame::Advance();
    }
    AutoSave::SaveBeforeEnd();
    Device::ReportPause(true);
    std::_Exit(0);  // all is saved; taking the town apart would take seconds, and the next town waits for this end
}

}  // namespace

int main(int argc, char** argv) {
    Options options;
    for (int i = 1; i < argc; ++i) {
        if (ReadOption(argv[i], options)) continue;
        std::fprintf(stderr, "%s isn't understood; ./play --help says what is.\n", argv[i]);
        return 2;
    }
    std::optional<FreshFolder> fresh;  // a picture shows the town as it is shipped
    if (!options.picture.empty() && options.data.empty()) options.data = fresh.emplace().path;
    if (!options.data.empty()) {
        std::error_code error;
        std::filesystem::create_directories(options.data, error);
        if (error) {
            std::fprintf(stderr, "%s can't be a folder for the town: %s\n", options.data.c_str(),
                         error.message().c_str());
            return 2;
        }
        Folders::SetBase(std::filesystem::absolute(options.data));
    }
    LogFile log;
    DesktopApp::AddContent();
    auto town = Assets::Load<KTGeneralGameManager>("Rooms");
    if (town && !Content::Find("scenes/rooms/" + options.scene + ".json").empty()) {
        town->startRoom = {options.scene};
        options.scene = "Town";
    }
    if (!options.scene.empty() && Content::Find("scenes/" + options.scene + ".json").empty()) {
        auto hint = DidYouMean(options.scene, Content::NamesIn("scenes/rooms", ".json"));
        std::fprintf(stderr, "There is no room %s%s\n", options.scene.c_str(), hint.c_str());
        return 2;
    }
    if (options.scene.empty())
        Scene::Load(0);
    else
        Scene::Load(options.scene);
    return options.picture.empty() ? Play(options) : TakePicture(options);
}
