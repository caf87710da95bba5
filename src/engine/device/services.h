#pragma once
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/scene/routine.h"

// The services of a phone, besides screen and sound. Each has a simple version for the desktop.

// A service's answer, which comes some frames later. A routine can wait for it: co_await UntilDone(answer);
template <class T>
struct Answer {
    bool done = false;
    T value{};
    std::string error;  // "" when all went well
};
template <class T>
using Pending = std::shared_ptr<const Answer<T>>;
template <class T>
Wait UntilDone(const Pending<T>& answer) {
    return Until([=] { return answer->done; });
}

// The apps of this device, by identifier. On a desktop they are the programs in Folders::Shared()/apps.
struct Apps {
    static std::string thisApp;  // its identifier
    // True for every app but the first town. A sibling keeps its files in a folder of its own.
    static bool IsSibling(const std::string& app = thisApp);
    static std::vector<std::string> Installed();
    static bool Launch(const std::string& identifier);  // false, and a line in the log, when it can't be started
    static bool HasEnded();                             // whether the app that was launched last has already ended
};

// Shows a page in the browser. Only http and https; false for anything else. Without a screen it is only logged.
bool OpenPage(const std::string& address);

struct Store {
    static bool OpenPageOf(const std::string& app);
    // The store's window that asks for a review. Prepare it before it is shown. The store decides whether the player
    // really sees it. On a desktop it is a line in the log.
    static Pending<bool> PrepareReview();
    static Pending<bool> ShowReview();
    // The text in the link that led to the installation. On a desktop the first line of Folders::Data()/referrer.txt.
    static Pending<std::string> InstallReferrer();
};

// The device's permissions, by name: "WRITE_EXTERNAL_STORAGE". On a desktop all are granted, unless the preference
// "permission.NAME" is "ask" (granted when the app asks), "denied" or "blocked".
struct Permissions {
    enum Outcome { Granted, Denied, Blocked };  // blocked: the player won't be asked again
    static bool IsGranted(const std::string& name);
    static bool IsBlocked(const std::string& name);
    static Pending<Outcome> Ask(const std::string& name);
    // Opens the device's settings, where the player can change permissions. On a desktop it is a line in the log.
    static bool OpenSettings();
};

// Counts what is played with. It is off until a grown-up allows it. Events must not tell whose device it is. On a
// desktop they are lines in Folders::Data()/events.log.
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
