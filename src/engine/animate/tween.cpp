/*
 * Builds tweens, changes their settings, and stops or pauses them; it moves nothing itself. A verb
 * such as MoveTo packs its arguments into a Request of four numbers, puts a new Running into the
 * shared list Running::all, and returns a Tween that shares it. The settings then write into that
 * same Request, so they can be chained. Stopping and pausing go through the list and only set a
 * state or a flag in the tweens that match.
 */
#include "engine/animate/running_tween.h"

using Motion = Tween::Running::Motion;
using Numbers = Tween::Running::Numbers;
using Space = Tween::Running::Space;

static constexpr std::array<bool, 4> kAllNumbers{true, true, true, true}, kOnlyAlpha{false, false, false, true};

// ---- verbs

static Tween Run(Tween::Target target, TweenKind kind, Motion motion, Numbers goal, std::array<bool, 4> changesNumber,
                 float seconds) {
    // Checked before anything is created, so a failed call leaves no entry in the list.
    if (!target.object) throw NullReference("there is no object to move");
    auto tween = std::make_shared<Tween::Running>();
    tween->object = target.object;
    // The empty braces are start, which only RunValue fills. Speed, delay, ease and the rest keep
    // the defaults of Request until a setting changes them.
    tween->request = {kind, motion, goal, {}, changesNumber, seconds};
    Tween::Running::all.push_back(tween);
    return Tween(tween);
}

// Turns a goal into four numbers and a mask. OnlyX(5) becomes the goal {5, 0, 0, 0} with {true,
// false, false, false}: the zeros for y and z are not goals. The fourth number is always off,
// because a vector has only three.
static Tween Run(Tween::Target target, TweenKind kind, Motion motion, const TweenGoal& along, float seconds) {
    return Run(target, kind, motion, ToNumbers(along.value), {along.x, along.y, along.z, false}, seconds);
}

template <class T>
static Tween RunValue(Tween::Target target, Numbers from, Numbers to, float seconds, std::function<void(T)> set,
                      T (*unpack)(const Numbers&)) {
    Tween tween = Run(target, TweenKind::Value, Motion::To, to, kAllNumbers, seconds);
    // Run has just added the new tween at the end of the list, so back() is this one. Nothing may
    // be added between these two lines.
    auto& running = *Tween::Running::all.back();
    running.request.start = from;
    // A std::function can't be compared with another, so the tween's own address stands for it.
    // Two tweens that exist at the same time therefore never have equal requests here, even with
    // the same numbers.
    running.request.setterNumber = size_t(&running);
    // Hides the type T: the tween handles only Numbers, and unpack turns them into a float,
    // Vector3 or Color just before the caller's function gets them.
    running.setValue = [set = std::move(set), unpack](auto& value) { set(unpack(value)); };
    return tween;
}

Tween Tween::MoveTo(Target t, TweenGoal place, float s) { return Run(t, TweenKind::Move, Motion::To, place, s); }
Tween Tween::MoveFrom(Target t, TweenGoal place, float s) { return Run(t, TweenKind::Move, Motion::From, place, s); }
Tween Tween::MoveBy(Target t, TweenGoal offset, float s) { return Run(t, TweenKind::Move, Motion::By, offset, s); }
Tween Tween::ScaleTo(Target t, TweenGoal scale, float s) { return Run(t, TweenKind::Scale, Motion::To, scale, s); }
Tween Tween::ScaleFrom(Target t, TweenGoal scale, float s) { return Run(t, TweenKind::Scale, Motion::From, scale, s); }
Tween Tween::RotateTo(Target t, TweenGoal degrees, float s) {
    return Run(t, TweenKind::Rotate, Motion::To, degrees, s);
}
Tween Tween::RotateBy(Target t, TweenGoal turns, float s) {
    // Turns become degrees: OnlyZ(0.5) asks for 180 degrees around z. The mask stays as it was, so
    // x and y remain free.
    turns.value *= 360;
    return Run(t, TweenKind::Rotate, Motion::By, turns, s).Local();
}

Tween Tween::ColorTo(Target t, Color color, float s) {
    return Run(t, TweenKind::Color, Motion::To, ToNumbers(color), kAllNumbers, s);
}
Tween Tween::FadeTo(Target t, float alpha, float s) {
    // The zeros for red, green and blue are only placeholders; the mask marks alpha alone as
    // changing.
    return Run(t, TweenKind::Color, Motion::To, {0, 0, 0, alpha}, kOnlyAlpha, s);
}

Tween Tween::PunchPosition(Target t, Vector3 amount, float s) {
    return Run(t, TweenKind::SwayPosition, Motion::Punch, amount, s);
}
Tween Tween::PunchRotation(Target t, Vector3 degrees, float s) {
    return Run(t, TweenKind::SwayRotation, Motion::Punch, degrees, s).Local();
}
Tween Tween::PunchScale(Target t, Vector3 amount, float s) {
    return Run(t, TweenKind::SwayScale, Motion::Punch, amount, s);
}
Tween Tween::ShakePosition(Target t, Vector3 amount, float s) {
    return Run(t, TweenKind::SwayPosition, Motion::Shake, amount, s);
}
Tween Tween::ShakeRotation(Target t, Vector3 degrees, float s) {
    return Run(t, TweenKind::SwayRotation, Motion::Shake, degrees, s).Local();
}
Tween Tween::ShakeScale(Target t, Vector3 amount, float s) {
    return Run(t, TweenKind::SwayScale, Motion::Shake, amount, s);
}

Tween Tween::Value(Target t, float from, float to, float s, std::function<void(float)> set) {
    return RunValue(
        t, {from}, {to}, s, std::move(set), +[](const Numbers& v) { return v[0]; });
}
Tween Tween::Value(Target t, Vector3 from, Vector3 to, float s, std::function<void(Vector3)> set) {
    return RunValue(t, ToNumbers(from), ToNumbers(to), s, std::move(set), ToVector);
}
Tween Tween::Value(Target t, Color from, Color to, float s, std::function<void(Color)> set) {
    return RunValue(t, ToNumbers(from), ToNumbers(to), s, std::move(set), ToColor);
}

// ---- settings

Tween& Tween::Speed(float perSecond) {
    // Like the other settings, this needs a tween that a verb has made: a Tween made by the
    // default constructor has no Running to write to.
    running->request.speed = perSecond;
    return *this;
}
Tween& Tween::Delay(float seconds) {
    running->request.delay = seconds;
    return *this;
}
Tween& Tween::Ease(::Ease ease) {
    running->request.ease = ease;
    return *this;
}
Tween& Tween::Loop(LoopType type) {
    running->request.loop = type;
    return *this;
}
Tween& Tween::Local() {
    running->request.space = Space::Local;
    return *this;
}
Tween& Tween::FullWay() {
    running->request.fullWay = true;
    return *this;
}
Tween& Tween::Unscaled() {
    running->request.unscaled = true;
    return *this;
}
Tween& Tween::Named(std::string name) {
    running->request.name = std::move(name);
    return *this;
}
Tween& Tween::Call(Moment moment, Callback callback) {
    // There is one place for each moment, so a second Then replaces the first instead of adding to
    // it.
    running->request.callsByMoment[size_t(moment)] = std::move(callback);
    return *this;
}

Tween::Callback Tween::MakeCallback(Target receiver, std::string method, Argument argument) {
    // Goes through the template for methods, with SendMessage as the method. The name and the
    // argument thus become compared arguments: "Landed" and "Opened" on one object give different
    // callbacks.
    return MakeCallback(receiver.object, &GameObject::SendMessage, std::move(method), std::move(argument));
}
Tween::Callback Tween::MakeCallback(Object* owner, std::function<void()> function) {
    return {{owner, std::move(function)}, {}};
}
Tween::Callback Tween::MakeCallback(std::function<void()> function) const {
    // No owner was given, so the moved object becomes the owner of the function.
    return MakeCallback(running->object.get(), std::move(function));
}

// False for a default Tween, for one that has arrived or was stopped, and when the object is gone.
// A paused tween still counts as true, so a routine that awaits it keeps waiting.
Tween::operator bool() const { return running && !running->IsOver() && running->object; }
Tween::operator Wait() const {
    // The condition holds a copy of the Tween, which keeps the Running alive for as long as the
    // routine waits, even when the list no longer has it.
    return {Wait::Condition, 0, [tween = *this] { return !tween; }};
}

// ---- stopping

static void ForAll(auto matches, auto act) {
    // act must not add or remove tweens while the loop runs. The callers below only set a state or
    // a flag.
    for (auto& tween : Tween::Running::all)
        if (matches(*tween)) act(*tween);
}

void Tween::Stop() {
    if (running) running->Stop();
}
void Tween::Stop(Target target) {
    ForAll([&](auto& t) { return t.object == target.object; }, [](auto& t) { t.Stop(); });
}
void Tween::Stop(Target target, TweenKind kind) {
    // The kind must match exactly: stopping Move leaves a PunchPosition going, since that is
    // SwayPosition. ColorTo and FadeTo share the kind Color and stop together.
    ForAll([&](auto& t) { return t.object == target.object && t.request.kind == kind; }, [](auto& t) { t.Stop(); });
}
void Tween::Stop(Target target, std::string_view name) {
    ForAll([&](auto& t) { return t.object == target.object && t.request.name == name; }, [](auto& t) { t.Stop(); });
}
void Tween::StopNamed(std::string_view name) {
    ForAll([&](auto& t) { return t.request.name == name; }, [](auto& t) { t.Stop(); });
}
void Tween::StopAll() {
    ForAll([](auto&) { return true; }, [](auto& t) { t.Stop(); });
}
void Tween::Pause(Target target) {
    // Reaches only tweens that are in the list now; one made later for the same object starts
    // unpaused.
    ForAll([&](auto& t) { return t.object == target.object; }, [](auto& t) { t.isPaused = true; });
}
void Tween::Resume(Target target) {
    ForAll([&](auto& t) { return t.object == target.object; }, [](auto& t) { t.isPaused = false; });
}
