/*
 * Collects actions under a lock and runs them when a frame begins.
 */
#include "core/game/main_thread.h"

#include <mutex>

#include "engine/object/object.h"
#include "engine/scene/frame.h"

namespace {

std::mutex queueLock;
std::vector<std::function<void()>> queued;

void RunQueued() {
    std::vector<std::function<void()>> executing;
    {
        std::lock_guard lock(queueLock);
        // The actions run after the lock is released, so they may queue others, which wait for the
        // next frame.
        executing.swap(queued);
    }
    for (auto& action : executing) Guarded(nullptr, "a queued action", action);
}
const AtFrame queue(Frame::Begin, 0, RunQueued);

}  // namespace

void EventProcessor::QueueEvent(std::function<void()> action) {
    std::lock_guard lock(queueLock);
    queued.push_back(std::move(action));
}
