#pragma once
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/scene/routine.h"

// What a phone offers beside its screen and sound. Each has a form that works on a desktop.

// What is answered some frames later. A routine waits for it: co_await Ended(answer);
template <class T>
struct Answer {
    bool done = false;
    T value{};
    std::string error;  // "" when all went well
};
template <class T>
using Pending = std::shared_ptr<const Answer<T>>;
template <class T>
Wait Ended(const Pending<T>& answer) {
    return Until([=] { return answer->done; });
}

// The apps of this device, by identifier. On a desktop they are the programs in Folders::Shared()/apps.
struct Apps {
    static std::string own;  // this app's identifier
    // It was started under another name than the first town's, and keeps files of its own.
    static bool IsSibling(const std::string& app = own);
    static std::vector<std::string> Installed();
    static bool Launch(const std::string& identifier);  // false, and a line in the log, when it can't be started
};

// Shows a page in the browser. Only http and https; false for anything else. Without a screen it is only logged.
bool OpenPage(const std::string& address);

struct Store {
    static bool OpenPageOf(const std::string& app);
    // A window that asks for a review: the store prepares it, then shows it if it thinks it fit. On a desktop a line
    // in the log.
    static Pending<bool> PrepareReview();
    static Pending<bool> ShowReview();
    // What the link said that led to the installation. On a desktop the text of Folders::Data()/referrer.txt.
    static Pending<std::string> InstallReferrer();
};

// By name: "WRITE_EXTERNAL_STORAGE". On a desktop all is granted, unless the preference "permission.NAME" says
// otherwise: "ask" (granted when it is asked for), "denied" or "blocked".
struct Permissions {
    enum Outcome { Granted, Denied, Blocked };  // blocked: the player won't be asked again
    static bool IsGranted(const std::string& name);
    static bool IsBlocked(const std::string& name);
    static Pending<Outcome> Ask(const std::string& name);
    // Shows where the device lets the player change his mind. On a desktop a line in the log.
    static bool OpenSettings();
};

// Counts what is played with. Off until a grown-up allows it; nothing in it may tell whose device it is. On a desktop
// the events are lines in Folders::Data()/events.log.
struct AnalyticsService {
    struct Parameter {
        std::string name;
        std::variant<std::string, int64_t, double> value;
    };

    static Pending<bool> Start();  // value: whether the service can be used
    static bool IsAllowed();
    static void Allow(bool on);  // off: what was collected is deleted, too
    static void LogEvent(const std::string& name, const std::vector<Parameter>& parameters = {});
    static void SetUserProperty(const std::string& name, const std::string& value);
    static void SetScreen(const std::string& name, const std::string& screenClass);
};
