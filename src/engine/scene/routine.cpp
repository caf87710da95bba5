/*
 * Runs coroutines in steps that are spread over the frames. Start and Run wrap one in a
 * RunningRoutine; Launch puts it into runningRoutines and runs it at once up to its first wait.
 * There await_transform notes what it waits for, and later Resume or ResumeLate checks whether
 * that is over and calls Step again. Stopping marks a routine and destroys its coroutines, but its
 * entry stays until the next sweep, at the end of ResumeWhere or in Clear.
 */
#include "engine/scene/routine.h"

#include <algorithm>
#include <unordered_map>

#include "engine/scene/frame.h"
#include "engine/scene/game_object.h"

// The number of routines of each component. Switching off a component without routines must be quick.
static std::unordered_map<const Component*, int> routineCounts;

// A started routine.
struct RunningRoutine {
    List<Routine> stack;     // the routine itself, then those that it waits for with co_await, the innermost last
    Component* const owner;  // null: belongs to no object
    std::string tag;
    Routines::Segment segment = Routines::Segment::Update;
    Wait wait;
    double wakeTime = 0;   // when a wait for seconds ends
    int waitingSince = 0;  // the frame in which it began to wait
    bool isStepping = false, isStopped = false;

    explicit RunningRoutine(Component* owner = nullptr) : owner(owner) {
        if (owner) ++routineCounts[owner];
    }

    RunningRoutine(const RunningRoutine&) = delete;
    // Erasing at 0 lets StopAll tell by the key alone whether a component has routines.
    ~RunningRoutine() {
        if (owner && --routineCounts[owner] == 0) routineCounts.erase(owner);
    }

    static void Push(RunningRoutine& running, Routine inner) {
        // Must be set before the first resume, because await_transform reaches the running routine
        // through it.
        inner.handle.promise().running = &running;
        running.stack.push_back(std::move(inner));
    }

    static std::shared_ptr<RunningRoutine> Launch(std::shared_ptr<RunningRoutine> routine, Routine body);
    void Step();
    void Stop() {
        isStopped = true;
        // A coroutine must not be destroyed while it runs. One that stops itself is therefore only
        // marked, and Step unwinds it once resume has returned.
        if (!isStepping) Unwind();
    }

    // Innermost first, so that the locals of a waiting routine outlive those of the one it waits
    // for.
    void Unwind() {
        while (!stack.empty()) stack.pop_back();
    }
};

namespace {
List<std::shared_ptr<RunningRoutine>> runningRoutines;
}  // namespace

std::shared_ptr<RunningRoutine> RunningRoutine::Launch(std::shared_ptr<RunningRoutine> routine, Routine body) {
    if (!body.handle) return nullptr;
    Push(*routine, std::move(body));
    runningRoutines.push_back(routine);
    routine->Step();
    // A body that never waits is over by now, so its handle is false from the start.
    return routine->isStopped ? nullptr : routine;
}

// Resumes the innermost coroutine until one really waits. When the outer one awaits another, the
// stack grows from 1 to 2, and the loop resumes the new one at once. When that is done, it is
// popped and the outer one goes on, still in the same step.
void RunningRoutine::Step() {
    isStepping = true;
    RunGuarded(owner, "a routine", [&] {
        try {
            while (!stack.empty() && !isStopped) {
                size_t depth = stack.size();
                // A copy, because the resumed code may push onto the stack and so move its
                // elements.
                auto handle = stack.back().handle;
                handle.resume();
                if (handle.done()) {
                    // Taken before pop_back, which destroys the coroutine together with its
                    // promise.
                    auto failure = handle.promise().failure;
                    stack.pop_back();
                    // With no waiting routine left to go on, the error leaves this one. Otherwise
                    // it is handed to the waiting routine, whose co_await throws it in
                    // await_resume, where it can be caught.
                    if (failure && (stack.empty() || isStopped)) std::rethrow_exception(failure);
                    if (failure) stack.back().handle.promise().innerFailure = failure;
                } else if (stack.size() == depth) {
                    break;  // it waits
                }
            }
        } catch (...) {
            isStopped = true;
            throw;
        }
    });
    isStepping = false;
    if (stack.empty()) isStopped = true;
    if (isStopped) Unwind();
}

Routine::promise_type::Suspend Routine::promise_type::await_transform(Wait wait) {
    running->waitingSince = Time::FrameCount();
    running->wakeTime = Time::Now() + wait.seconds;
    running->wait = std::move(wait);
    return {false};
}

Routine::promise_type::Suspend Routine::promise_type::await_transform(Routine inner) {
    if (!inner.handle) return {true};
    RunningRoutine::Push(*running, std::move(inner));
    return {false, this};
}

Routine::promise_type::Suspend Routine::promise_type::await_transform(RoutineHandle awaited) {
    if (!awaited) return {true};
    // The handle holds only a weak pointer, so waiting for a routine doesn't keep it in memory.
    return await_transform(Wait{Wait::Condition, 0, [awaited] { return !awaited; }});
}

RoutineHandle::operator bool() const {
    auto routine = running.lock();
    // A routine that has ended may stay in memory until the next sweep, so the mark counts as
    // well.
    return routine && !routine->isStopped;
}

void RoutineHandle::Stop() {
    if (auto routine = running.lock()) routine->Stop();
}

RoutineHandle Routines::Start(Routine routine, Component* owner) {
    auto started = std::make_shared<RunningRoutine>(owner);
    return RoutineHandle(RunningRoutine::Launch(std::move(started), std::move(routine)));
}

RoutineHandle Routines::Run(Routine routine, std::string_view tag, Segment segment) {
    auto started = std::make_shared<RunningRoutine>();
    // Set before Launch, because the body already runs in there and could call StopTagged.
    started->tag = tag;
    started->segment = segment;
    return RoutineHandle(RunningRoutine::Launch(std::move(started), std::move(routine)));
}

int Routines::StopTagged(std::string_view tag) {
    int stoppedCount = 0;
    // Goes over a copy: Stop destroys coroutines, and the destructors of their locals may start
    // other routines.
    for (auto& routine : std::vector(runningRoutines)) {
        if (!routine->owner && !routine->isStopped && routine->tag == tag) {
            routine->Stop();
            ++stoppedCount;
        }
    }
    return stoppedCount;
}

Routine Over(float seconds, std::function<void(float)> step) {
    // The first call already counts as a frame. When seconds is as long as ten frames, the parts
    // are 0.1, 0.2 and so on, with 1 in the tenth call. With 0 seconds this time is past at once,
    // so nothing is divided by 0.
    double lastFrameTime = Time::Now() + seconds - Time::kFrame;
    for (float part = 0; part < 1; co_await NextFrame()) {
        part = Time::IsPast(lastFrameTime) ? 1 : 1 - (lastFrameTime - Time::Now()) / seconds;
        step(part);
    }
}

void Routines::StopAll(const Component* owner) {
    if (!routineCounts.contains(owner)) return;
    // By index, as the list may grow meanwhile. The copied pointer keeps the routine in memory
    // during its Stop.
    for (size_t i = 0; i < runningRoutines.size(); ++i)
        if (runningRoutines[i]->owner == owner) std::shared_ptr(runningRoutines[i])->Stop();
}

static void ResumeWhere(Routines::Segment segment, auto isDue) {
    // n is fixed, because routines started during this loop had their first step in Launch.
    for (size_t i = 0, n = runningRoutines.size(); i < n; ++i) {
        auto routine = runningRoutines[i];
        if (routine->isStopped || routine->segment != segment || !isDue(*routine)) continue;
        routine->Step();
    }
    // One that is still stepping stays in the list: its own Step unwinds it, and a later sweep
    // removes it.
    std::erase_if(runningRoutines, [](auto& routine) { return routine->isStopped && !routine->isStepping; });
}

static bool IsFrameWaitOver(RunningRoutine& routine) {
    // A wait that began in this frame can't end in it, even when Resume comes right afterwards.
    if (routine.waitingSince == Time::FrameCount()) return false;
    auto& wait = routine.wait;
    if (wait.until == Wait::Frame) return true;
    if (wait.until == Wait::Time) return Time::IsPast(routine.wakeTime);
    if (wait.until != Wait::Condition) return false;
    bool isMet = false;
    bool isAnswered = RunGuarded(routine.owner, "the condition of a routine", [&] { isMet = wait.done(); });
    // A condition that throws ends its routine. Otherwise it would be asked again in the next
    // frame.
    if (!isAnswered) routine.Stop();
    return isMet;
}

void Routines::Resume(Wait::Point point) {
    if (point == Wait::Frame) {
        ResumeWhere(Segment::Update, IsFrameWaitOver);
        return;
    }
    auto isWaitingForIt = [&](auto& routine) { return routine.wait.until == point; };
    // For these points both segments are served in one call, Update first.
    for (auto segment : {Segment::Update, Segment::LateUpdate}) ResumeWhere(segment, isWaitingForIt);
}

void Routines::ResumeLate() { ResumeWhere(Segment::LateUpdate, IsFrameWaitOver); }

// Routines that have ended still count until the next sweep.
int Routines::Count() { return int(runningRoutines.size()); }

void Routines::Clear() {
    for (auto& routine : std::vector(runningRoutines)) routine->Stop();
    std::erase_if(runningRoutines, [](auto& routine) { return !routine->isStepping; });
}
