#pragma once
#include "engine/animate/ease.h"
#include "engine/draw/colored.h"
#include "engine/scene/game_object.h"

enum class LoopType { None, Restart, PingPong };

enum class TweenKind { Move, Rotate, Scale, Color, Value, SwayPosition, SwayRotation, SwayScale };

// A goal for some or all coordinates. The others stay free for other motion: {1, 2}, {1, 2, 3}, OnlyX(1).
struct TweenGoal {
    Vector3 value;
    bool x = true, y = true, z = true;

    TweenGoal(float x, float y) : value(x, y), z(false) {}
    TweenGoal(float x, float y, float z) : value(x, y, z) {}
    TweenGoal(Vector2 v) : TweenGoal(v.x, v.y) {}
    TweenGoal(Vector3 v) : value(v) {}
    TweenGoal(Vector3 v, bool x, bool y, bool z) : value(v), x(x), y(y), z(z) {}
    bool operator==(const TweenGoal&) const = default;
};
inline TweenGoal OnlyX(float x) { return {{x, 0, 0}, true, false, false}; }
inline TweenGoal OnlyY(float y) { return {{0, y, 0}, false, true, false}; }
inline TweenGoal OnlyZ(float z) { return {{0, 0, z}, false, false, true}; }

// A motion of an object, or a change of its colour, that runs by itself.
//
//     Tween::MoveTo(gameObject, landing, 0.5f).Ease(Ease::OutSine).Then(this, &Self::Landed);
//     co_await Tween::ScaleTo(lid, OnlyY(0), 0.3f);
//
// A tween begins in this frame, after all updates, or when its delay is over. At that moment it reads the object's
// place, and replaces a running tween of the same kind. When it is equal to the running one, the new tween is dropped
// instead. Replaced and stopped tweens make no more calls. Tweens pause while their object is switched off. They take
// one second, use world coordinates and Ease::OutExpo, if you don't say otherwise. But RotateBy, PunchRotation and
// ShakeRotation always turn the object as seen from its parent.
class Tween {
  public:
    Tween() = default;

    // The object that moves: given directly, or by one of its components.
    struct Target {
        Target(GameObject* object) : object(object) {}
        Target(const Component* component) : object(component ? component->gameObject : nullptr) {}
        template <class T>
        Target(const Ref<T>& ref) : Target(ref.get()) {}
        template <class T>
        Target(Maybe<T> found) : Target(found.get()) {}
        GameObject* object;
    };

    static Tween MoveTo(Target target, TweenGoal place, float seconds = 1);
    static Tween MoveFrom(Target target, TweenGoal place, float seconds = 1);  // jumps there and comes back
    static Tween MoveBy(Target target, TweenGoal offset, float seconds = 1);
    static Tween RotateTo(Target target, TweenGoal degrees, float seconds = 1);  // the short way
    static Tween RotateTo(Target target, float degrees, float seconds = 1) {
        return RotateTo(target, OnlyZ(degrees), seconds);
    }

    static Tween RotateBy(Target target, TweenGoal wholeTurns, float seconds = 1);
    static Tween RotateBy(Target target, float wholeTurns, float seconds = 1) {
        return RotateBy(target, OnlyZ(wholeTurns), seconds);
    }

    static Tween ScaleTo(Target target, TweenGoal scale, float seconds = 1);
    static Tween ScaleFrom(Target target, TweenGoal scale, float seconds = 1);
    // These change the colours of the object and of everything below it.
    static Tween ColorTo(Target target, Color color, float seconds = 1);
    static Tween FadeTo(Target target, float alpha, float seconds = 1);

    // A punch swings and comes to rest. A shake trembles and comes to rest, but not when it is looped. Both are only
    // drawn: code that reads or sets the object's place, also in a hook, works with the place without them.
    static Tween PunchPosition(Target target, Vector3 amount, float seconds = 1);
    static Tween PunchRotation(Target target, Vector3 degrees, float seconds = 1);
    static Tween PunchScale(Target target, Vector3 amount, float seconds = 1);
    static Tween ShakePosition(Target target, Vector3 amount, float seconds = 1);
    static Tween ShakeRotation(Target target, Vector3 degrees, float seconds = 1);
    static Tween ShakeScale(Target target, Vector3 amount, float seconds = 1);

    // Changes any value: set gets it in every frame. The tween belongs to the target: it pauses and stops with it.
    static Tween Value(Target target, float from, float to, float seconds, std::function<void(float)> set);
    static Tween Value(Target target, Vector3 from, Vector3 to, float seconds, std::function<void(Vector3)> set);
    static Tween Value(Target target, Color from, Color to, float seconds, std::function<void(Color)> set);

    // Settings. Call them before the tween begins.
    Tween& Speed(float perSecond);  // instead of the time: units, degrees or scale per second
    Tween& Delay(float seconds);
    Tween& Ease(::Ease ease);
    Tween& Loop(LoopType type = LoopType::Restart);
    Tween& PingPong() { return Loop(LoopType::PingPong); }
    Tween& Local();     // in the parent's coordinates
    Tween& FullWay();   // RotateTo doesn't take the short way: from 0 to 720 degrees are two turns
    Tween& Unscaled();  // goes on while game time stands still
    Tween& Named(std::string name);

    // What to call when the tween begins (after the delay), in every frame, and at the end (of each round, when it
    // loops). One of
    //     (this, &Self::Landed, arguments …)    a method, which may be a routine
    //     (object, "Landed", argument)          every method of that name on the object's components
    //     (this, function), (function)          called only while this, or else the moved object, exists
    template <class... A>
    Tween& AtStart(A&&... call) {
        return Call(Moment::Start, MakeCallback(std::forward<A>(call)...));
    }

    template <class... A>
    Tween& EachFrame(A&&... call) {
        return Call(Moment::Frame, MakeCallback(std::forward<A>(call)...));
    }

    template <class... A>
    Tween& Then(A&&... call) {
        return Call(Moment::End, MakeCallback(std::forward<A>(call)...));
    }

    // True until the tween is over, replaced or stopped. A routine can co_await this moment.
    explicit operator bool() const;
    operator Wait() const;
    void Stop();

    static void Stop(Target target);  // all tweens of the object, but not of objects below it
    static void Stop(Target target, TweenKind kind);
    static void Stop(Target target, std::string_view name);
    static void StopNamed(std::string_view name);  // in the whole town
    static void StopAll();
    static void Pause(Target target);
    static void Resume(Target target);

    struct Running;
    explicit Tween(std::shared_ptr<Running> running) : running(std::move(running)) {}

  private:
    enum class Moment { Start, Frame, End };
    // What to call. Two callbacks are equal when they call the same method with equal arguments.
    struct Callback {
        Handler<void()> handler;
        List<Argument> arguments;
        bool operator==(const Callback&) const = default;
    };

    template <class C, class R, class B, class... P, class... A>
    static Callback MakeCallback(C* owner, R (B::*method)(P...), A... arguments) {
        auto call = [owner, method, ... held = RefIfObject(arguments)] {
            if constexpr (std::same_as<R, Routine>)
                owner->StartRoutine((owner->*method)(held...));
            else
                (owner->*method)(held...);
        };
        return {{owner, method, call}, {Argument(arguments)...}};
    }

    static Callback MakeCallback(Target receiver, std::string method, Argument argument = {});
    static Callback MakeCallback(Object* owner, std::function<void()> function);
    Callback MakeCallback(std::function<void()> function) const;
    // An object that is an argument may be destroyed before the call: then the argument is null.
    template <class A>
    static auto RefIfObject(A argument) {
        if constexpr (std::convertible_to<A, const Object*> && std::is_pointer_v<A>)
            return Ref(argument);
        else
            return argument;
    }

    Tween& Call(Moment moment, Callback callback);

    std::shared_ptr<Running> running;
};
