#include "sibling.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <csignal>

namespace {

sockaddr_un address = {AF_UNIX, {}};
socklen_t addressSize = sizeof(address);
std::filesystem::path folder;
int parent = -1;  // in a sibling: its socket to the test

void Report() {
    bool failed = testing::Test::HasFailure();
    send(parent, &failed, sizeof failed, MSG_NOSIGNAL);
}

pid_t Fork() {
    auto parent = getpid();
    auto process = fork();
    if (process) return process;
    prctl(PR_SET_PDEATHSIG, SIGKILL);   // the process ends with its parent
    if (getppid() != parent) _exit(0);  // the parent may have ended before that call
    return 0;
}

[[noreturn]] void Serve(int wire) {
    auto process = getpid();
    parent = wire;
    char name[4096];
    folder = std::string(name, size_t(std::max<ssize_t>(0, recv(wire, name, sizeof name, 0))));
    send(wire, &process, sizeof process, MSG_NOSIGNAL);
    for (Sibling::Step step; recv(wire, &step, sizeof step, 0) == sizeof step;) {
        step();
        Report();
    }
    _exit(0);
}

}  // namespace

void Sibling::Prepare() {
    auto* name = reinterpret_cast<sockaddr*>(&address);
    int door = socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0);
    // The socket gets no name here, so the system gives it one.
    if (bind(door, name, sizeof(sa_family_t)) || listen(door, 10) || getsockname(door, name, &addressSize))
        throw std::system_error(errno, std::generic_category(), "sibling processes");
    if (Fork()) {
        close(door);
        return;
    }
    signal(SIGCHLD, SIG_IGN);  // the system forgets ended siblings: nobody asks for their exit status
    for (;;) {
        int wire = accept(door, nullptr, nullptr);
        if (!Fork()) Serve(wire);
        close(wire);
    }
}

const std::filesystem::path& Sibling::Folder() { return folder; }

void Sibling::Die() {
    Report();
    kill(getpid(), SIGKILL);
    for (;;) pause();
}

Sibling::Sibling(const std::filesystem::path& folder) : wire(socket(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0)) {
    EXPECT_EQ(connect(wire, reinterpret_cast<sockaddr*>(&address), addressSize), 0);
    send(wire, folder.c_str(), folder.native().size(), MSG_NOSIGNAL);
    EXPECT_EQ(recv(wire, &process, sizeof process, 0), ssize_t(sizeof process));
}

Sibling::~Sibling() {
    if (isBusy) WaitForStep();
    shutdown(wire, SHUT_WR);  // then the sibling ends by itself
    WaitForExit();
    close(wire);
}

void Sibling::StartStep(Step step) {
    EXPECT_EQ(send(wire, &step, sizeof step, MSG_NOSIGNAL), ssize_t(sizeof step));
    isBusy = true;
}

void Sibling::WaitForStep() {
    // A slow machine may need minutes for a step. A sibling that has ended is noticed at once.
    constexpr int kLongest = 15 * 60'000;  // milliseconds
    isBusy = false;
    pollfd answer{wire, POLLIN, 0};
    bool failed = true;
    bool answered = poll(&answer, 1, kLongest) == 1 && recv(wire, &failed, sizeof failed, 0) == sizeof failed;
    EXPECT_TRUE(answered) << "the sibling hangs or has ended";
    if (!answered) Kill();
    EXPECT_FALSE(answered && failed) << "in the sibling, see above";
}

void Sibling::Kill() {
    isBusy = false;
    if (process > 0) kill(process, SIGKILL);
    WaitForExit();
}

void Sibling::WaitForExit() {
    for (char answer; recv(wire, &answer, 1, 0) > 0;) {}
}
