/*
 * Starts this test program a second time as a child process and runs steps in it. A socket pair
 * joins the two: Begin sends a step, the loop in the child runs it and answers with one byte, and
 * End waits for that byte. Each Begin therefore needs its End before the next answer means
 * anything.
 */
#include "sibling_app.h"

#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>

namespace {

constexpr int kWire = 100;  // the child's end

// Both processes run the same program, but not at the same address.
const char anchor = 0;
// The step travels as a distance from anchor. With anchor at 0x5000 and the step at 0x1200 it is
// -0x3E00, and a child whose anchor is at 0x9000 calls 0x5200.
int64_t Pack(SiblingApp::Step step) { return reinterpret_cast<intptr_t>(step) - reinterpret_cast<intptr_t>(&anchor); }
SiblingApp::Step Unpack(int64_t offset) {
    return reinterpret_cast<SiblingApp::Step>(reinterpret_cast<intptr_t>(&anchor) + offset);
}

// What the child runs.
TEST(SiblingAppProcess, DISABLED_Runs) {
    std::filesystem::path folder = std::getenv("SIBLING_FOLDER");
    std::string name = std::getenv("SIBLING_NAME");
    SavedTown::WriteContent(folder / name, name);
    Content::AddRoot(folder / name);
    Folders::SetBase(folder / "files");
    for (int64_t step; read(kWire, &step, sizeof step) == sizeof step;) {
        Unpack(step)();
        char failed = HasFailure();
        if (write(kWire, &failed, 1) != 1) break;
    }
    _exit(0);  // without a word
}

}  // namespace

SiblingApp::SiblingApp(const std::filesystem::path& folder, const std::string& name) {
    setenv("SIBLING_FOLDER", folder.c_str(), 1), setenv("SIBLING_NAME", name.c_str(), 1);
    std::string arguments[] = {"tests", "--gtest_also_run_disabled_tests", "--gtest_filter=SiblingAppProcess.*",
                               "--gtest_brief=1"};
    char* list[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), arguments[3].data(), nullptr};
    int ends[2];
    EXPECT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends), 0);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // The copy at kWire loses the close-on-exec flag, so it is the end that the child keeps.
    posix_spawn_file_actions_adddup2(&actions, ends[1], kWire);
    EXPECT_EQ(posix_spawn(&process, "/proc/self/exe", &actions, nullptr, list, environ), 0);
    posix_spawn_file_actions_destroy(&actions);
    // If this copy stayed open, End couldn't see that the child is gone and would wait the full
    // minute.
    close(ends[1]);
    wire = ends[0];
}

SiblingApp::~SiblingApp() {
    close(wire);  // then it ends by itself
    if (process) waitpid(process, nullptr, 0);
}

void SiblingApp::Begin(Step step) {
    int64_t packed = Pack(step);
    EXPECT_EQ(send(wire, &packed, sizeof packed, MSG_NOSIGNAL), ssize_t(sizeof packed));
}

void SiblingApp::End() {
    pollfd answer{wire, POLLIN, 0};
    char failed = 1;
    bool answered = poll(&answer, 1, 60'000) == 1 && read(wire, &failed, 1) == 1;
    EXPECT_TRUE(answered) << "the other app hangs or has ended";
    EXPECT_FALSE(answered && failed) << "in the other app, see above";
}

void SiblingApp::Kill() {
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
    // Tells the destructor not to wait for a process that is already gone.
    process = 0;
}
