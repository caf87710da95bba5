#include "engine/device/background_copy.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <string>
#include <utility>
#include <vector>

#include "engine/object/object.h"
#include "engine/scene/frame.h"

namespace {

struct Call {
    void (*before)();
    void (*inCopy)();
};
std::vector<Call>& AllCalls() {
    static std::vector<Call> calls;
    return calls;
}

constexpr char kResultMark = '\1';  // in the log, at the start of the line with the result

pid_t worker = 0;
int logPipe = -1;         // reads the standard error of the worker
std::string unendedLine;  // of its log
bool isCopy = false, hasSucceeded = false;
bool hasHung = false;  // then the next copy would hang, too, and the game would wait for it
const AtReset tryAgain([] { hasHung = false; });

// True when the copy has logged something new, or has ended. If it waits, it returns only then.
bool HasNews(bool waits, void (*meanwhile)()) {
    constexpr int kPause = 50;  // milliseconds
    pollfd news{logPipe, POLLIN, 0};
    while (poll(&news, 1, waits ? kPause : 0) <= 0) {
        if (!waits) return false;
        kill(worker, SIGCONT);  // a copy that something has halted wouldn't even hear its alarm
        if (meanwhile) meanwhile();
    }
    return true;
}

// Logs again what the copy has logged until now, or until its end.
void RepeatLog(bool untilEnd, void (*meanwhile)() = nullptr) {
    while (HasNews(untilEnd, meanwhile)) {
        std::array<char, 4096> text;
        auto length = read(logPipe, text.data(), text.size());
        if (length < 0 && errno == EINTR) continue;
        if (length <= 0) return;
        unendedLine.append(text.data(), size_t(length));
        for (size_t end; (end = unendedLine.find('\n')) != unendedLine.npos; unendedLine.erase(0, end + 1)) {
            auto line = std::string_view(unendedLine).substr(0, end);
            if (line.starts_with(kResultMark))
                BackgroundCopy::result = line.substr(1);
            else
                RepeatLogLine(line);
        }
    }
}

void CloseLog() {
    close(std::exchange(logPipe, -1));
    unendedLine.clear();
}

void FinishWork(int result) {
    RepeatLog(true);
    CloseLog();
    hasSucceeded = result == 0;
    hasHung |= WIFSIGNALED(result) && WTERMSIG(result) == SIGALRM;
    if (!hasSucceeded) LogWarning("what was begun beside the game has failed");
    worker = 0;
}

}  // namespace

bool BackgroundCopy::IsAtWork() {
    if (!worker) return false;
    RepeatLog(false);
    int result = -1;
    if (waitpid(worker, &result, WNOHANG) == 0) return true;
    FinishWork(result);
    return false;
}

bool BackgroundCopy::Await(void (*meanwhile)()) {
    RepeatLog(true, meanwhile);  // first, because a copy whose log nobody reads may wait for ever
    int result = -1;
    while (waitpid(worker, &result, 0) < 0 && errno == EINTR) {}
    FinishWork(result);
    return WIFEXITED(result);
}

bool BackgroundCopy::HasSucceeded() { return hasSucceeded; }

void BackgroundCopy::AddCalls(void (*before)(), void (*inCopy)()) { AllCalls().push_back({before, inCopy}); }
bool BackgroundCopy::IsCopy() { return isCopy; }

bool BackgroundCopy::Run(const std::function<bool()>& work) {
    constexpr unsigned kMostSeconds = 60;  // enough for a slow device, but a copy that hangs ends
    if (isCopy || IsAtWork()) return false;
    for (auto& call : AllCalls())
        if (call.before) call.before();
    std::array<int, 2> ends;
    if (hasHung || pipe2(ends.data(), O_CLOEXEC) != 0) return false;
    auto [readEnd, writeEnd] = ends;
    std::signal(SIGCHLD, SIG_DFL);  // otherwise the system may forget whether the copy succeeded
    worker = fork();
    if (worker != 0) {
        close(writeEnd);
        if (worker > 0) {
            logPipe = readEnd;
            return true;
        }
        close(readEnd);
        worker = 0;
        return false;
    }
    isCopy = true;
    close(readEnd);  // otherwise the copy would wait for a reader, when the game has ended
    dup2(writeEnd, STDERR_FILENO);
    LogOnlyToStandardError();
    for (int ending : {SIGTERM, SIGINT, SIGALRM}) std::signal(ending, SIG_DFL);
    for (int ignored : {SIGPIPE, SIGHUP}) std::signal(ignored, SIG_IGN);  // a terminal that closes may tell it twice
    alarm(kMostSeconds);
    bool isDone = false;
    RunGuarded(nullptr, "work beside the game", [&] {
        for (auto& call : AllCalls())
            if (call.inCopy) call.inCopy();
        isDone = work();
    });
    std::fprintf(stderr, "%c%s\n", kResultMark, result.c_str());
    _exit(isDone ? 0 : 1);  // skips what the game does at its end
}

void BackgroundCopy::Stop() {
    if (!worker) return;
    hasSucceeded = false;
    kill(worker, SIGKILL);
    waitpid(std::exchange(worker, 0), nullptr, 0);
    CloseLog();
}
