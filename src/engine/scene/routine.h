#pragma once
#include <coroutine>
#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <utility>

class Component;
class Object;

// Coroutines: code that runs over several frames, written from top to bottom.
//
//     Routine YFalling() {
//         while (!landed) co_await NextFrame();
//         co_await Seconds(0.5f);
//         co_await YBounce();     // runs it to its end; what it throws is thrown here
//     }
//     falling = StartRoutine(YFalling());
//
// A routine belongs to the component that starts it. It ends when the component's object is switched off or destroyed.
// Waits for a frame, a time or a condition last at least one frame.

struct Wait {
    enum Point { Frame, Time, PhysicsStep, FrameEnd, Condition } until = Frame;
    float seconds = 0;
    std::function<bool()> done;  // Condition: asked once a frame
};
inline Wait NextFrame() { return {}; }
inline Wait Seconds(float seconds) { return {Wait::Time, seconds, {}}; }  // 0 still waits for the next frame
inline Wait PhysicsStep() { return {Wait::PhysicsStep, 0, {}}; }
inline Wait FrameEnd() { return {Wait::FrameEnd, 0, {}}; }  // after drawing
inline Wait Until(std::function<bool()> done) { return {Wait::Condition, 0, std::move(done)}; }

struct RunningRoutine;

class [[nodiscard]] Routine {
  public:
    struct promise_type {
        RunningRoutine* running = nullptr;
        std::exception_ptr failure, innerFailure;  // thrown by it, and by the routine that it waited for

        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { failure = std::current_exception(); }

        struct Suspend {
            bool ready;
            promise_type* waiter = nullptr;  // set when it waits for a routine, which may fail
            bool await_ready() const noexcept { return ready; }
            void await_suspend(std::coroutine_handle<>) const noexcept {}
            void await_resume() const {
                auto failed = waiter ? std::exchange(waiter->innerFailure, nullptr) : nullptr;
                if (failed) std::rethrow_exception(failed);
            }
        };
        Suspend await_transform(Wait wait);
        Suspend await_transform(Routine inner);
        Suspend await_transform(class RoutineHandle awaited);  // waits until that one has ended
    };

    Routine() = default;
    Routine(Routine&& o) noexcept : handle(std::exchange(o.handle, {})) {}
    Routine& operator=(Routine&& o) noexcept {
        std::swap(handle, o.handle);
        return *this;
    }

    ~Routine() {
        if (handle) handle.destroy();
    }

  private:
    friend struct RunningRoutine;
    explicit Routine(std::coroutine_handle<promise_type> handle) : handle(handle) {}
    std::coroutine_handle<promise_type> handle;
};

// For the compiler. When a routine goes on, its caller's values may be gone, so it needs copies. The first parameter
// isn't checked: in a member function, it is the object itself.
template <class First, class... Others>
struct std::coroutine_traits<Routine, First, Others...> {
    static_assert(!(std::is_reference_v<Others> || ...), "the parameters of a routine can't be references");
    using promise_type = Routine::promise_type;
};

// Calls step now and in every frame until the seconds are over. Its argument is the part that has passed, at the end 1.
//
//     co_await Over(0.5f, [=](float part) { lid->SetLocalScale(Lerp(open, closed, part)); });
//     StartRoutine(Over(…));  // when the caller doesn't wait for its end
Routine Over(float seconds, std::function<void(float)> step);

// Refers to a started routine: true while it runs. Copies refer to the same routine. Stopping a finished one does
// nothing. A routine that stops itself still runs until its next wait.
class RoutineHandle {
  public:
    RoutineHandle() = default;
    explicit operator bool() const;
    void Stop();

  private:
    friend class Routines;
    explicit RoutineHandle(const std::shared_ptr<RunningRoutine>& running) : running(running) {}
    std::weak_ptr<RunningRoutine> running;
};

// Routines that belong to no object: they go on when objects are destroyed. A handle or a tag stops them.
class Routines {
  public:
    enum class Segment { Update, LateUpdate };
    static RoutineHandle Run(Routine routine, std::string_view tag = {}, Segment segment = Segment::Update);
    static int StopTagged(std::string_view tag);  // returns how many it stopped; the tag must be equal

    static int Count();

  private:
    friend class Frame;
    friend class Component;
    friend struct Lifecycle;
    static RoutineHandle Start(Routine routine, Component* owner);
    static void StopAll(const Component* owner);
    static void Resume(Wait::Point point);  // those that wait for this point of the frame; Frame: the usual ones
    static void ResumeLate();               // those of Segment::LateUpdate
    static void Clear();
};
