/*
 * Lets several apps work side by side on one shared folder. Install writes a shell script for each
 * app that starts this same program under that app's name. CloseOpenApp takes a lock in the
 * folder, and asks the process that holds it to end. AddContent and Title look up the content and
 * the displayed name of the app that is running.
 */
#include "shell/desktop_app.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <set>

#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/scene/record_json.h"
#include "engine/scene/stay_alive.h"
#include "shell/map_data.h"

namespace fs = std::filesystem;

bool DesktopApp::IsAppName(const std::string& name) {
    auto isPart = [](char letter) { return std::islower(letter) || std::isdigit(letter) || letter == '.'; };
    // An empty name passes all_of but has no dot, so front and back are never reached for it.
    // toy.town is accepted; town, .town and toy..town are not.
    return std::ranges::all_of(name, isPart) && name.find('.') != name.npos && name.front() != '.' &&
           name.back() != '.' && name.find("..") == name.npos;
}

void DesktopApp::AddContent() {
    if (auto own = Content::Find("apps/" + Apps::thisApp); !own.empty()) Content::AddRoot(own);
}

std::string DesktopApp::Title() {
    MapData family;
    FromJson(ReadFile(Content::Find("map_data/map_data.json")), family);
    for (auto& app : family.games)
        if (app.android_app_id == Apps::thisApp) return app.game_name;
    return Apps::thisApp;
}

// The text as one argument for the command shell, whatever characters it has.
static std::string Quoted(const std::string& text) {
    std::string quoted = "'";
    for (char letter : text) {
        // A quote ends the quoted part, is added escaped, and a new part begins: it's becomes
        // 'it'\''s'.
        if (letter == '\'')
            quoted += "'\\''";
        else
            quoted += letter;
    }
    return quoted + "'";
}

static void InstallStarter(const std::string& app) {
    auto starter = Folders::Shared() / "apps" / app;
    // With exec the program takes the place of the shell, and "$@" hands on whatever other
    // arguments the script was given.
    auto text = "#!/bin/sh\nexec " + Quoted(fs::read_symlink("/proc/self/exe")) + " --app=" + app +
                " --data=" + Quoted(Folders::Shared().parent_path()) + " \"$@\"\n";
    std::error_code error;
    fs::create_directories(starter.parent_path(), error);
    if (ReadFile(starter) != text && !ReplaceFile(starter, text)) return;
    fs::permissions(starter, fs::perms::owner_all, error);
    if (error) LogError("the other apps can't start " + app + ": " + error.message());
}

void DesktopApp::Install() {
    if (access(Folders::Shared().c_str(), W_OK) != 0) return;  // the town says that nothing is saved
    std::set<std::string> apps{Apps::thisApp, "toy.town"};
    for (auto& name : Content::NamesIn("apps", "/scenes/Town.json")) apps.insert(name);
    for (auto& app : apps) InstallStarter(app);
}

bool DesktopApp::CloseOpenApp() {
    // The lock belongs to the process and would be lost if it closed any descriptor of this file,
    // so the descriptor stays open until the process ends.
    int file = open((Folders::Shared() / "open.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);  // never closed
    if (file < 0) return true;  // then the apps can't share anything there, either
    struct flock lock {};
    lock.l_type = F_WRLCK;
    constexpr int kStep = 50'000, kMostSteps = 400;  // microseconds; 20 seconds for the open app
    pid_t askedApp = 0;
    for (int step = 0; step < kMostSteps; ++step) {
        if (fcntl(file, F_SETLK, &lock) == 0) return true;
        // F_GETLK overwrites the struct with the holder's data, so it gets a copy and lock stays
        // as it is for the next try.
        auto holder = lock;
        bool isHeld = fcntl(file, F_GETLK, &holder) == 0 && holder.l_type != F_UNLCK;
        // For a process that isn't visible from here, l_pid is 0 or less, and kill would end many processes at once.
        if (isHeld && holder.l_pid > 0 && holder.l_pid != askedApp) {
            // Remembered so that the same holder isn't signalled at every step. If another app
            // takes the lock next, it is asked in turn.
            askedApp = holder.l_pid;
            kill(askedApp, SIGTERM);
        }
        StayAlive();
        usleep(kStep);
    }
    return false;
}
