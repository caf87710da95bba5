/*
 * Serves apps, store, permissions and analytics from local files, the preferences and the system.
 * Functions that return a Pending get it from AnswerSoon, which fills it at the beginning of the
 * next frame. Permissions are preferences whose keys begin with "permission."; analytics go as
 * lines of JSON to a log in the data folder, but only if AnalyticsAllowed is 1 and this isn't the
 * background copy. launchedApp links Launch with HasEnded.
 */
#include "engine/device/services.h"

#include <SDL.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/device/background_copy.h"
#include "engine/device/device.h"
#include "engine/device/main_thread.h"

namespace fs = std::filesystem;

namespace {

// The answer isn't there yet when the function returns, so a caller has to wait for it. The action
// shares its ownership and can fill it even if the caller has dropped it.
template <class T>
Pending<T> AnswerSoon(T value, std::string error = "") {
    auto answer = std::make_shared<Answer<T>>();
    RunOnMainThread([=] { *answer = {true, value, error}; });
    return answer;
}

}  // namespace

// ---- apps and the store

static constexpr auto kFirst = "toy.town";
std::string Apps::thisApp = kFirst;
static pid_t launchedApp = 0;
bool Apps::IsSibling(const std::string& app) { return app != kFirst; }

std::vector<std::string> Apps::Installed() {
    std::vector<std::string> names;
    std::error_code error;
    for (auto& entry : fs::directory_iterator(Folders::Shared() / "apps", error))
        if (access(entry.path().c_str(), X_OK) == 0) names.push_back(entry.path().filename());
    // Launch looks names up with binary_search, which needs this order.
    std::sort(names.begin(), names.end());
    return names;
}

bool Apps::Launch(const std::string& identifier) {
    auto installed = Installed();  // the name may come from the network: only what is in the folder is started
    // Reported when the name isn't installed. posix_spawn returns its error number instead of
    // setting errno, so problem can hold either.
    int problem = ENOENT;
    if (std::binary_search(installed.begin(), installed.end(), identifier)) {
        auto program = (Folders::Shared() / "apps" / identifier).string();
        auto screen = Device::ScreenSize();  // the app opens in the same size
        auto size = "--size=" + std::to_string(screen.x) + "x" + std::to_string(screen.y);
        char* arguments[] = {program.data(), size.data(), nullptr};
        problem = posix_spawn(&launchedApp, program.c_str(), nullptr, nullptr, arguments, environ);
    }
    if (problem) LogError("can't start the app " + identifier + ": " + std::strerror(problem));
    return problem == 0;
}

// waitpid gives 0 while the app runs, its id once it has ended, and -1 on later calls, as it is
// then already collected; so the answer stays true until the next Launch.
bool Apps::HasEnded() { return !launchedApp || waitpid(launchedApp, nullptr, WNOHANG) != 0; }

bool OpenPage(const std::string& address) {
    if (!address.starts_with("https://") && !address.starts_with("http://")) {
        LogError("not a page of the web: " + address);
        return false;
    }
    LogInfo("opens " + address);
    // Without a screen nothing is opened, yet this counts as success.
    return !Device::HasScreen() || SDL_OpenURL(address.c_str()) == 0;
}

bool Store::OpenPageOf(const std::string& app) { return OpenPage("https://store.example/apps/" + app); }
Pending<bool> Store::PrepareReview() { return AnswerSoon(true); }

Pending<bool> Store::ShowReview() {
    LogInfo("the store asks for a review");
    return AnswerSoon(true);
}

Pending<std::string> Store::InstallReferrer() {
    std::string text;
    std::ifstream file(Folders::Data() / "referrer.txt");
    std::getline(file, text);
    // getline fails for a missing or an empty file; a line without a newline at its end still
    // counts.
    return AnswerSoon(text, file ? "" : "the store knows no referrer");
}

// ---- permissions

namespace {
std::string Setting(const std::string& permission) { return Preferences::GetString("permission." + permission); }
}  // namespace

bool Permissions::IsGranted(const std::string& name) { return Setting(name).empty(); }
bool Permissions::IsBlocked(const std::string& name) { return Setting(name) == "blocked"; }

// An empty setting means granted and "blocked" means blocked; other text gives Denied. "ask" is
// deleted first, and what GetString returns for the absent entry then decides.
Pending<Permissions::Outcome> Permissions::Ask(const std::string& name) {
    if (Setting(name) == "ask") Preferences::Delete("permission." + name);
    if (IsGranted(name)) return AnswerSoon(Granted);
    return AnswerSoon(IsBlocked(name) ? Blocked : Denied);
}

bool Permissions::OpenSettings() {
    LogInfo("the device shows this app's settings");
    return true;
}

// ---- analytics

namespace {

constexpr auto kAllowed = "AnalyticsAllowed";
fs::path EventLog() { return Folders::Data() / "events.log"; }

void Record(const nlohmann::ordered_json& line) {
    if (!AnalyticsService::IsAllowed() || BackgroundCopy::IsCopy()) return;
    std::error_code error;
    // For a missing file file_size sets error and returns the largest number, which would count as
    // full without !error. Above 1048576 bytes the log starts anew with this line.
    bool full = fs::file_size(EventLog(), error) > 1 << 20 && !error;
    std::ofstream(EventLog(), full ? std::ios::trunc : std::ios::app)
        << line.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace) << "\n";
}

}  // namespace

Pending<bool> AnalyticsService::Start() { return AnswerSoon(true); }
bool AnalyticsService::IsAllowed() { return Preferences::GetInt(kAllowed) == 1; }

void AnalyticsService::Allow(bool on) {
    Preferences::Set(kAllowed, int(on));
    std::error_code error;
    // Withdrawing the permission also removes what was logged before.
    if (!on) fs::remove(EventLog(), error);
}

void AnalyticsService::LogEvent(const std::string& name, const std::vector<Parameter>& parameters) {
    nlohmann::ordered_json line = {{"event", name}};
    // ordered_json keeps the parameters in their order after "event"; if a name comes twice, the
    // last value stays.
    for (auto& parameter : parameters) std::visit([&](auto& value) { line[parameter.name] = value; }, parameter.value);
    Record(line);
}

void AnalyticsService::SetUserProperty(const std::string& name, const std::string& value) {
    Record({{"property", name}, {"value", value}});
}

void AnalyticsService::SetScreen(const std::string& name, const std::string& screenClass) {
    Record({{"screen", name}, {"class", screenClass}});
}
