#include "engine/device/background_copy.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <utility>
#include <vector>

#include "engine/object/object.h"

namespace {

struct Call {
    void (*before)();
    void (*inCopy)();
};
std::vector<Call>& AllCalls() {
    static std::vector<Call> calls;
    return calls;
}

pid_t worker = 0;
bool isCopy = false, hasSucceeded = false;

}  // namespace

bool BackgroundCopy::IsAtWork() {
    int result = 0;
    if (!worker || waitpid(worker, &result, WNOHANG) == 0) return worker;
    hasSucceeded = result == 0;
    if (!hasSucceeded) LogWarning("what was begun beside the game has failed");
    worker = 0;
    return false;
}

bool BackgroundCopy::HasSucceeded() { return hasSucceeded; }

void BackgroundCopy::AddCalls(void (*before)(), void (*inCopy)()) { AllCalls().push_back({before, inCopy}); }
bool BackgroundCopy::IsCopy() { return isCopy; }

bool BackgroundCopy::Run(bool (*work)()) {
    constexpr unsigned kMostSeconds = 600;  // enough for a slow device, but a copy that hangs ends
    if (isCopy || IsAtWork()) return false;
    for (auto& call : AllCalls())
        if (call.before) call.before();
    worker = fork();
    if (worker < 0) {
        worker = 0;
        return false;
    }
    if (worker > 0) return true;
    isCopy = true;
    for (int ending : {SIGTERM, SIGINT, SIGALRM}) std::signal(ending, SIG_DFL);
    alarm(kMostSeconds);
    [[maybe_unused]] int priority = nice(5);
    bool isDone = false;
    RunGuarded(nullptr, "work beside the game", [&] {
        for (auto& call : AllCalls())
            if (call.inCopy) call.inCopy();
        isDone = work();
    });
    _exit(isDone ? 0 : 1);  // skips what the game does at its end
}

void BackgroundCopy::Stop() {
    if (!worker) return;
    hasSucceeded = false;
    kill(worker, SIGKILL);
    waitpid(std::exchange(worker, 0), nullptr, 0);
}
