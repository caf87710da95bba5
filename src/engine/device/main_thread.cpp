/*
 * Collects actions under a lock and runs them once a frame on the main thread; a reset throws away
 * those still waiting.
 */
#include "engine/device/main_thread.h"

#include <mutex>
#include <utility>
#include <vector>

#include "engine/object/object.h"
#include "engine/scene/frame.h"

namespace {

struct Queue {
    std::mutex mutex;
    std::vector<std::function<void()>> actions;
};
Queue& Waiting() {
    static auto& queue = *new Queue;  // never deleted: other threads may use it until the program has ended
    return queue;
}

// Frees the lock before an action runs, so an action may itself call RunOnMainThread; the new one
// then waits for the next frame.
std::vector<std::function<void()>> TakeAll() {
    std::scoped_lock lock(Waiting().mutex);
    return std::exchange(Waiting().actions, {});
}

const AtFrame run(Frame::HandleAnswers, [] {
    for (auto& action : TakeAll()) RunGuarded(nullptr, "an action for the main thread", action);
});
const AtReset forgetTasks([] { TakeAll(); });

}  // namespace

void RunOnMainThread(std::function<void()> action) {
    std::scoped_lock lock(Waiting().mutex);
    Waiting().actions.push_back(std::move(action));
}
