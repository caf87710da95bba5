#include "engine/scene/routine.h"

#include <algorithm>
#include <unordered_map>

#include "engine/scene/frame.h"
#include "engine/scene/game_object.h"

// The number of routines of each component. Switching off a component without routines must be quick.
static std::unordered_map<const Component*, int> owned;

// A started routine, and the routines that it waits for with co_await, the innermost last.
struct RunningRoutine {
    std::vector<Routine> stack;
    Component* const owner;  // null: belongs to no object
    std::string tag;
    bool late = false;
    Wait wait;
    float due = 0;
    int since = 0;  // the frame in which it began to wait
    bool stepping = false, stopped = false;

    explicit RunningRoutine(Component* owner = nullptr) : owner(owner) {
        if (owner) ++owned[owner];
    }

    RunningRoutine(const RunningRoutine&) = delete;
    ~RunningRoutine() {
        if (owner && --owned[owner] == 0) owned.erase(owner);
    }

    static void Push(RunningRoutine& running, Routine inner) {
        inner.handle.promise().running = &running;
        running.stack.push_back(std::move(inner));
    }

    static std::shared_ptr<RunningRoutine> Launch(std::shared_ptr<RunningRoutine> routine, Routine body);
    void Step();
    void Stop() {
        stopped = true;
        if (!stepping) Unwind();
    }

    void Unwind() {
        while (!stack.empty()) stack.pop_back();
    }
};

namespace {
std::vector<std::shared_ptr<RunningRoutine>> running;
}  // namespace

std::shared_ptr<RunningRoutine> RunningRoutine::Launch(std::shared_ptr<RunningRoutine> routine, Routine body) {
    if (!body.handle) return nullptr;
    Push(*routine, std::move(body));
    running.push_back(routine);
    routine->Step();
    return routine->stopped ? nullptr : routine;
}

void RunningRoutine::Step() {
    stepping = true;
    Guarded(owner, "a routine", [&] {
        try {
            while (!stack.empty() && !stopped) {
                size_t depth = stack.size();
                auto handle = stack.back().handle;
                handle.resume();
                if (handle.done()) {
                    auto failure = handle.promise().failure;
                    stack.pop_back();
                    if (failure && (stack.empty() || stopped)) std::rethrow_exception(failure);
                    if (failure) stack.back().handle.promise().innerFailure = failure;
                } else if (stack.size() == depth) {
                    break;  // it waits
                }
            }
        } catch (...) {
            stopped = true;
            throw;
        }
    });
    stepping = false;
    if (stack.empty()) stopped = true;
    if (stopped) Unwind();
}

Routine::promise_type::Suspend Routine::promise_type::await_transform(Wait wait) {
    running->since = Time::Frame();
    running->due = Time::Now() + wait.seconds;
    running->wait = std::move(wait);
    return {false};
}

Routine::promise_type::Suspend Routine::promise_type::await_transform(Routine inner) {
    if (!inner.handle) return {true};
    RunningRoutine::Push(*running, std::move(inner));
    return {false, this};
}

Routine::promise_type::Suspend Routine::promise_type::await_transform(RoutineHandle other) {
    if (!other) return {true};
    return await_transform(Wait{Wait::Condition, 0, [other] { return !other; }});
}

RoutineHandle::operator bool() const {
    auto routine = running.lock();
    return routine && !routine->stopped;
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
    started->tag = tag;
    started->late = segment == Segment::LateUpdate;
    return RoutineHandle(RunningRoutine::Launch(std::move(started), std::move(routine)));
}

int Routines::Kill(std::string_view tag) {
    int killed = 0;
    for (auto& routine : std::vector(running)) {
        if (!routine->owner && !routine->stopped && routine->tag == tag) {
            routine->Stop();
            ++killed;
        }
    }
    return killed;
}

Routine Over(float seconds, std::function<void(float)> step) {
    float last = Time::Now() + seconds - Time::kFrame;  // when its last frame begins
    for (float part = 0; part < 1; co_await NextFrame())
        step(part = Time::IsPast(last) ? 1 : 1 - (last - Time::Now()) / seconds);
}

void Routines::StopAll(const Component* owner) {
    if (!owned.contains(owner)) return;
    for (size_t i = 0; i < running.size(); ++i)
        if (running[i]->owner == owner) std::shared_ptr(running[i])->Stop();
}

static void ResumeWhere(bool late, auto isDue) {
    for (size_t i = 0, n = running.size(); i < n; ++i) {
        auto routine = running[i];
        if (routine->stopped || routine->late != late || !isDue(*routine)) continue;
        routine->Step();
    }
    std::erase_if(running, [](auto& routine) { return routine->stopped && !routine->stepping; });
}

static bool IsFrameWaitOver(RunningRoutine& routine) {
    if (routine.since == Time::Frame()) return false;
    auto& wait = routine.wait;
    if (wait.until == Wait::Frame) return true;
    if (wait.until == Wait::Time) return Time::IsPast(routine.due);
    if (wait.until != Wait::Condition) return false;
    bool done = false;
    if (!Guarded(routine.owner, "the condition of a routine", [&] { done = wait.done(); })) routine.Stop();
    return done;
}

void Routines::Resume(Wait::Until point) {
    if (point == Wait::Frame)
        ResumeWhere(false, IsFrameWaitOver);
    else
        for (bool late : {false, true}) ResumeWhere(late, [&](auto& routine) { return routine.wait.until == point; });
}

void Routines::ResumeLate() { ResumeWhere(true, IsFrameWaitOver); }

int Routines::Count() { return int(running.size()); }

void Routines::Clear() {
    for (auto& routine : std::vector(running)) routine->Stop();
    std::erase_if(running, [](auto& routine) { return !routine->stepping; });
}
