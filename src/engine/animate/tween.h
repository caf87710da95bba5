#pragma once
#include "engine/animate/colored.h"
#include "engine/animate/ease.h"
#include "engine/scene/game_object.h"

enum class LoopType { None, Restart, PingPong };
ENUM(LoopType, None, Restart, PingPong)

enum class TweenKind { Move, Rotate, Scale, Color, Value, SwayPosition, SwayRotation, SwayScale };

// Coordinates of which some may be left free for other motion: {1, 2}, {1, 2, 3}, OnlyX(1).
struct Along {
    Vector3 value;
    bool x = true, y = true, z = true;

    Along(float x, float y) : value(x, y), z(false) {}
    Along(float x, float y, float z) : value(x, y, z) {}
    Along(Vector2 v) : Along(v.x, v.y) {}
    Along(Vector3 v) : value(v) {}
    Along(Vector3 v, bool x, bool y, bool z) : value(v), x(x), y(y), z(z) {}
    bool operator==(const Along&) const = default;
};
inline Along OnlyX(float x) { return {{x, 0, 0}, true, false, false}; }
inline Along OnlyY(float y) { return {{0, y, 0}, false, true, false}; }
inline Along OnlyZ(float z) { return {{0, 0, z}, false, false, true}; }

// Motion that runs by itself.
//
//     Tween::MoveTo(gameObject, landing, 0.5f).Ease(Ease::OutSine).Then(this, &Self::Landed);
//     co_await Tween::ScaleTo(lid, OnlyY(0), 0.3f);
//
// It begins in this frame, after all updates, or when its delay is over. Then, and not before, it reads where the
// object is and takes the place of a running tween of the same kind; one that asks for the very same as the running one
// is dropped instead. A tween that was replaced or stopped calls nobody any more. While the object is switched off its
// tweens rest. Without a word they take one second, in the world's coordinates, and ease out exponentially.
class Tween {
  public:
    Tween() = default;

    // Who is meant: an object, or the one that a component is on.
    struct Target {
        Target(GameObject* object) : object(object) {}
        Target(const Component* component) : object(component ? component->gameObject : nullptr) {}
        template <class T>
        Target(const Ref<T>& ref) : Target(ref.get()) {}
        GameObject* object;
    };

    static Tween MoveTo(Target target, Along place, float seconds = 1);
    static Tween MoveFrom(Target target, Along place, float seconds = 1);  // jumps there and comes back
    static Tween MoveBy(Target target, Along way, float seconds = 1);
    static Tween RotateTo(Target target, Along degrees, float seconds = 1);  // the short way
    static Tween RotateTo(Target target, float degrees, float seconds = 1) {
        return RotateTo(target, OnlyZ(degrees), seconds);
    }
    static Tween RotateBy(Target target, Along wholeTurns, float seconds = 1);
    static Tween RotateBy(Target target, float wholeTurns, float seconds = 1) {
        return RotateBy(target, OnlyZ(wholeTurns), seconds);
    }
    static Tween ScaleTo(Target target, Along scale, float seconds = 1);
    static Tween ScaleFrom(Target target, Along scale, float seconds = 1);
    // The colours of everything at the object and below it.
    static Tween ColorTo(Target target, Color color, float seconds = 1);
    static Tween FadeTo(Target target, float alpha, float seconds = 1);

    // Out of rest and back into it: a punch swings, a shake trembles until it has died out (a looped one never does).
    // They are for the eye alone: whoever reads or sets the place, also in a hook, has the one without them.
    static Tween PunchPosition(Target target, Vector3 amount, float seconds = 1);
    static Tween PunchRotation(Target target, Vector3 degrees, float seconds = 1);
    static Tween PunchScale(Target target, Vector3 amount, float seconds = 1);
    static Tween ShakePosition(Target target, Vector3 amount, float seconds = 1);
    static Tween ShakeRotation(Target target, Vector3 degrees, float seconds = 1);
    static Tween ShakeScale(Target target, Vector3 amount, float seconds = 1);

    // Any value; set receives it every frame. It belongs to the target like every other tween.
    static Tween Value(Target target, float from, float to, float seconds, std::function<void(float)> set);
    static Tween Value(Target target, Vector3 from, Vector3 to, float seconds, std::function<void(Vector3)> set);
    static Tween Value(Target target, Color from, Color to, float seconds, std::function<void(Color)> set);

    // Settings, given before it begins.
    Tween& Speed(float perSecond);  // in place of the time: units, degrees or scale
    Tween& Delay(float seconds);
    Tween& Ease(::Ease ease);
    Tween& Loop(LoopType type = LoopType::Restart);
    Tween& PingPong() { return Loop(LoopType::PingPong); }
    Tween& Local();     // within the parent
    Tween& FullWay();   // RotateTo turns by the plain difference of the angles, however many turns that is
    Tween& Unscaled();  // goes on while game time stands still
    Tween& Named(std::string name);

    // Whom to call: when it begins (after the delay), in every frame, and at the end (of each swing, when it loops).
    // One of
    //     (this, &Self::Landed, arguments …)    a method, which may be a routine
    //     (object, "Landed", argument)          every method of that name on the object's components
    //     (this, function), (function)          called while this, or else the object that moves, is there
    template <class... A>
    Tween& AtStart(A&&... call) {
        return Call(0, Handle(std::forward<A>(call)...));
    }
    template <class... A>
    Tween& Each(A&&... call) {
        return Call(1, Handle(std::forward<A>(call)...));
    }
    template <class... A>
    Tween& Then(A&&... call) {
        return Call(2, Handle(std::forward<A>(call)...));
    }

    // Until it is over, replaced or stopped.
    explicit operator bool() const;
    operator Wait() const;
    void Stop();

    static void Stop(Target target);  // all of its own, not those of what is below it
    static void Stop(Target target, TweenKind kind);
    static void Stop(Target target, std::string_view name);
    static void StopNamed(std::string_view name);  // in the whole town
    static void StopAll();
    static void Pause(Target target);
    static void Resume(Target target);

    struct Running;
    explicit Tween(std::shared_ptr<Running> running) : running(std::move(running)) {}

  private:
    // Whom to call, and a number that tells one request from another. What a function holds can't be compared, so each
    // function has a number of its own.
    struct Callback {
        Handler<void()> handler;
        size_t mark = 0;
        bool operator==(const Callback&) const = default;
    };
    template <class T>
    static size_t MarkOf(const T& value) {
        if constexpr (requires { std::hash<T>()(value); })
            return std::hash<T>()(value);
        else if constexpr (requires { value.get(); })
            return std::hash<const void*>()(value.get());
        else
            return 0;
    }
    template <class... T>
    static size_t Mark(const T&... values) {
        size_t mark = 0;
        ((mark = mark * 31 + MarkOf(values)), ...);
        return mark;
    }

    template <class C, class R, class B, class... P, class... A>
    static Callback Handle(C* owner, R (B::*method)(P...), A... arguments) {
        auto bytes = std::string_view(reinterpret_cast<const char*>(&method), sizeof(method));
        return {{owner,
                 [owner, method, ... held = Held(arguments)] {
                     if constexpr (std::same_as<R, Routine>)
                         owner->StartRoutine((owner->*method)(held...));
                     else
                         (owner->*method)(held...);
                 }},
                Mark(bytes, arguments...)};
    }
    static Callback Handle(Target receiver, std::string method, Argument argument = {});
    static Callback Handle(Object* owner, std::function<void()> function);
    Callback Handle(std::function<void()> function) const;
    // An object given as an argument may be gone by the time of the call: then it is null.
    template <class A>
    static auto Held(A argument) {
        if constexpr (std::convertible_to<A, const Object*> && std::is_pointer_v<A>)
            return Ref(argument);
        else
            return argument;
    }
    Tween& Call(int moment, Callback callback);

    std::shared_ptr<Running> running;
};
