#include "engine/animate/tween.h"

#include "engine/math/random.h"
#include "engine/scene/frame.h"

using Four = std::array<float, 4>;
enum class Way { To, From, By, Punch, Shake };

struct Tween::Running {
    // What the caller asked for. Two tweens of one object with equal requests are the same.
    struct Request {
        TweenKind kind;
        Way way;
        Four goal, start;          // start: only for Tween::Value
        std::array<bool, 4> axes;  // false: the tween doesn't change this one
        float seconds, speed = 0, delay = 0;
        ::Ease ease = ::Ease::OutExpo;
        LoopType loop = LoopType::None;
        bool local = false, fullWay = false, unscaled = false;
        std::string name;
        std::array<Callback, 3> calls;
        size_t setter = 0;  // only for Tween::Value: a number for its function
        bool operator==(const Request&) const = default;
    };

    // One value that changes: the object's place, or the colour of one component.
    struct Part {
        Ref<IColored> colored;
        Four from, to;
        Four landing;  // the end as it was asked for: a turn may go to -90, and end as 270
    };

    Request asked;
    Ref<GameObject> object;
    std::function<void(const Four&)> set;
    std::vector<Part> parts;
    float length = 0;   // seconds
    double passed = 0;  // in seconds
    bool begun = false, back = false, paused = false;
    bool over = false, arrived = false;  // arrived: it is over because its time was
    Vector3 offset;                      // of punches and shakes, only while drawing
    Vector3 rest, shown;                 // the local place without and with offset, while drawing

    bool Sways() const { return asked.way >= Way::Punch; }
    bool IsResting() const { return paused || !object || !object->ActiveInHierarchy(); }
    void Step();
    bool Begin();
    void Apply(float time);
    void Sway(float time);
    void Shift();
    void Settle();
    void Notify(int moment) const;
    void Stop();
    void Forget();

    Four Read(const Part& part) const;
    void Write(const Part& part, const Four& value) const;
    Vector3 Place(bool local) const;
    void SetPlace(Vector3 place, bool local) const;
};

namespace {

std::vector<std::shared_ptr<Tween::Running>> tweens;

Four Pack(Vector3 v) { return {v.x, v.y, v.z, 0}; }
Four Pack(Color c) { return {c.r, c.g, c.b, c.a}; }
Vector3 ToVector(const Four& v) { return {v[0], v[1], v[2]}; }
Color ToColor(const Four& v) { return {v[0], v[1], v[2], v[3]}; }

}  // namespace

// ---------------------------------------------------------------------------------------------------- what is moved

Vector3 Tween::Running::Place(bool local) const {
    auto* transform = object->transform;
    switch (asked.kind) {
        case TweenKind::Move:
        case TweenKind::SwayPosition: return local ? transform->LocalPosition() : transform->Position();
        case TweenKind::Rotate:
        case TweenKind::SwayRotation: return local ? transform->LocalEuler() : transform->Euler();
        default: return transform->LocalScale();
    }
}

void Tween::Running::SetPlace(Vector3 place, bool local) const {
    auto* transform = object->transform;
    switch (asked.kind) {
        case TweenKind::Move:
        case TweenKind::SwayPosition: return local ? transform->SetLocalPosition(place) : transform->SetPosition(place);
        case TweenKind::Rotate:
        case TweenKind::SwayRotation: return local ? transform->SetLocalEuler(place) : transform->SetEuler(place);
        default:
            transform->SetLocalScale(place);
            return;
    }
}

Four Tween::Running::Read(const Part& part) const {
    if (asked.kind == TweenKind::Value) return asked.start;
    if (asked.kind == TweenKind::Color) return part.colored ? Pack(part.colored->GetColor()) : Four{};
    return Pack(Place(asked.local));
}

void Tween::Running::Write(const Part& part, const Four& value) const {
    if (asked.kind == TweenKind::Value)
        Guarded(object, "a tween's setter", [&] { set(value); });
    else if (asked.kind != TweenKind::Color)
        SetPlace(ToVector(value), asked.local);
    else if (part.colored)
        part.colored->SetColor(ToColor(value));
}

// ------------------------------------------------------------------------------------------------------- its course

// Stops running tweens of the same kind. False when one of them is equal to this one.
bool Tween::Running::Begin() {
    for (auto& other : tweens) {
        if (!other->begun || other->object != object || other->asked.kind != asked.kind) continue;
        if (other->over && !other->arrived) continue;
        if (other->asked == asked) return false;  // also when that one arrived in this frame
        other->Stop();
    }
    begun = true;
    length = asked.seconds;
    if (Sways()) return true;

    if (asked.kind != TweenKind::Color)
        parts.emplace_back();
    else
        for (auto* colored : object->AllBelow<IColored>(Inactive::Include)) parts.push_back({colored});
    float distance = 0;
    for (auto& part : parts) {
        part.from = part.to = Read(part);
        for (int i = 0; i < 4; ++i)
            if (asked.axes[i]) part.to[i] = asked.way == Way::By ? part.from[i] + asked.goal[i] : asked.goal[i];
        if (asked.way == Way::From) std::swap(part.from, part.to);
        part.landing = part.to;
        if (asked.kind == TweenKind::Rotate && asked.way != Way::By && !asked.fullWay)
            for (int i = 0; i < 3; ++i) part.to[i] = part.from[i] + DeltaAngle(part.from[i], part.to[i]);
        float square = 0;
        for (int i = 0; i < 4; ++i) square += (part.to[i] - part.from[i]) * (part.to[i] - part.from[i]);
        distance = std::max(distance, std::sqrt(square));
    }
    if (asked.speed > 0) length = distance / asked.speed;
    return true;
}

void Tween::Running::Step() {
    constexpr float kRounding = 1e-4f;  // of times that are sums of frames
    passed += asked.unscaled ? Time::kFrame : Time::Delta();
    if (!begun) {
        if (passed <= asked.delay + kRounding) return;
        passed -= asked.delay;
        if (!Begin()) {
            over = true;
            return;
        }
        Notify(0);
        if (over || !object) return;
    }
    bool ends = passed >= length - kRounding;
    float time = ends ? 1 : float(passed / length);
    Sways() ? Sway(time) : Apply(time);
    Notify(1);
    if (over || !ends) return;
    if (asked.loop == LoopType::None) over = arrived = true;
    if (asked.loop == LoopType::PingPong) back = !back;
    passed = std::max(passed - length, 0.0);
    if (passed >= length) passed = 0;  // at most one round in a frame
    Notify(2);
}

void Tween::Running::Apply(float time) {
    float way = Eased(asked.ease, back ? 1 - time : time);
    bool starts = back && time == 1, lands = !back && time == 1;
    for (auto& part : parts) {
        Four value = Read(part);
        for (int i = 0; i < 4; ++i) {
            if (asked.axes[i])
                value[i] = starts  ? part.from[i]
                           : lands ? part.landing[i]
                                   : part.from[i] + (part.to[i] - part.from[i]) * way;
        }
        Write(part, value);
    }
}

void Tween::Running::Sway(float time) {
    Vector3 amount = ToVector(asked.goal);
    float strength = asked.loop == LoopType::None ? 1 - time : 1;
    if (asked.way == Way::Punch)
        offset = amount * (std::sin(3 * kPi * time) * (1 - time));
    else
        offset = amount * Vector3(Random::Range(-1, 1), Random::Range(-1, 1), Random::Range(-1, 1)) * strength;
}

void Tween::Running::Shift() {
    rest = Place(true);
    SetPlace(Place(asked.local) + offset, asked.local);
    shown = Place(true);
}

// Takes the offset away after drawing, unless somebody has moved the object meanwhile.
void Tween::Running::Settle() {
    if (object && Place(true) == shown) SetPlace(rest, true);
}

void Tween::Running::Notify(int moment) const {
    auto& handler = asked.calls[moment].handler;
    if (Object* owner = handler.Owner()) Guarded(owner, "a tween's handler", [&] { handler(); });
}

void Tween::Running::Stop() { over = true; }

// The functions may hold the tween while the tween holds them, so it must drop them.
void Tween::Running::Forget() {
    asked.calls = {};
    set = nullptr;
}

// Punches and shakes are added to the object's place only while the frame is drawn, so game code never sees them.
static std::vector<std::shared_ptr<Tween::Running>> swaying;

static void ShowSways() {
    for (auto& tween : tweens) {
        if (tween->begun && !tween->over && tween->Sways() && tween->object) {
            tween->Shift();
            swaying.push_back(tween);
        }
    }
}
static void HideSways() {
    for (; !swaying.empty(); swaying.pop_back()) swaying.back()->Settle();
}
static const AtFrame show(Frame::Draw, -50, ShowSways), hide(Frame::Draw, 1000, HideSways);

static void StepAll() {
    for (size_t i = 0, count = tweens.size(); i < count; ++i) {  // handlers may add some, which begin in the next frame
        auto tween = tweens[i];
        if (!tween->over && !tween->IsResting()) tween->Step();
    }
    std::erase_if(tweens, [](auto& tween) {
        bool gone = tween->over || !tween->object;
        if (gone) tween->Forget();
        return gone;
    });
}

static const AtFrame stepAll(Frame::Animate, 0, StepAll);
static const bool reset = (Frame::AddResetCall([] {
                               for (auto& tween : std::exchange(tweens, {})) tween->Forget();
                           }),
                           true);

// ------------------------------------------------------------------------------------------------------------ verbs

static Tween Run(Tween::Target target, TweenKind kind, Way way, Four goal, std::array<bool, 4> axes, float seconds) {
    if (!target.object) throw NullReference("there is no object to move");
    auto tween = std::make_shared<Tween::Running>();
    tween->object = target.object;
    tween->asked = {kind, way, goal, {}, axes, seconds};
    tweens.push_back(tween);
    return Tween(tween);
}

static Tween Run(Tween::Target target, TweenKind kind, Way way, const Along& along, float seconds) {
    return Run(target, kind, way, Pack(along.value), {along.x, along.y, along.z, false}, seconds);
}

template <class T>
static Tween RunValue(Tween::Target target, Four from, Four to, float seconds, std::function<void(T)> set,
                      T (*unpack)(const Four&)) {
    Tween tween = Run(target, TweenKind::Value, Way::To, to, {true, true, true, true}, seconds);
    auto& running = *tweens.back();
    running.asked.start = from;
    running.asked.setter = size_t(&running);
    running.set = [set = std::move(set), unpack](auto& value) { set(unpack(value)); };
    return tween;
}

Tween Tween::MoveTo(Target t, Along place, float s) { return Run(t, TweenKind::Move, Way::To, place, s); }
Tween Tween::MoveFrom(Target t, Along place, float s) { return Run(t, TweenKind::Move, Way::From, place, s); }
Tween Tween::MoveBy(Target t, Along way, float s) { return Run(t, TweenKind::Move, Way::By, way, s); }
Tween Tween::ScaleTo(Target t, Along scale, float s) { return Run(t, TweenKind::Scale, Way::To, scale, s); }
Tween Tween::ScaleFrom(Target t, Along scale, float s) { return Run(t, TweenKind::Scale, Way::From, scale, s); }
Tween Tween::RotateTo(Target t, Along degrees, float s) { return Run(t, TweenKind::Rotate, Way::To, degrees, s); }
Tween Tween::RotateBy(Target t, Along turns, float s) {
    turns.value *= 360;
    return Run(t, TweenKind::Rotate, Way::By, turns, s).Local();
}

Tween Tween::ColorTo(Target t, Color color, float s) {
    return Run(t, TweenKind::Color, Way::To, Pack(color), {true, true, true, true}, s);
}
Tween Tween::FadeTo(Target t, float alpha, float s) {
    return Run(t, TweenKind::Color, Way::To, {0, 0, 0, alpha}, {false, false, false, true}, s);
}

Tween Tween::PunchPosition(Target t, Vector3 amount, float s) {
    return Run(t, TweenKind::SwayPosition, Way::Punch, amount, s);
}
Tween Tween::PunchRotation(Target t, Vector3 degrees, float s) {
    return Run(t, TweenKind::SwayRotation, Way::Punch, degrees, s).Local();
}
Tween Tween::PunchScale(Target t, Vector3 amount, float s) {
    return Run(t, TweenKind::SwayScale, Way::Punch, amount, s);
}
Tween Tween::ShakePosition(Target t, Vector3 amount, float s) {
    return Run(t, TweenKind::SwayPosition, Way::Shake, amount, s);
}
Tween Tween::ShakeRotation(Target t, Vector3 degrees, float s) {
    return Run(t, TweenKind::SwayRotation, Way::Shake, degrees, s).Local();
}
Tween Tween::ShakeScale(Target t, Vector3 amount, float s) {
    return Run(t, TweenKind::SwayScale, Way::Shake, amount, s);
}

Tween Tween::Value(Target t, float from, float to, float s, std::function<void(float)> set) {
    return RunValue(
        t, {from}, {to}, s, std::move(set), +[](const Four& v) { return v[0]; });
}
Tween Tween::Value(Target t, Vector3 from, Vector3 to, float s, std::function<void(Vector3)> set) {
    return RunValue(t, Pack(from), Pack(to), s, std::move(set), ToVector);
}
Tween Tween::Value(Target t, Color from, Color to, float s, std::function<void(Color)> set) {
    return RunValue(t, Pack(from), Pack(to), s, std::move(set), ToColor);
}

// --------------------------------------------------------------------------------------------------------- settings

Tween& Tween::Speed(float perSecond) {
    running->asked.speed = perSecond;
    return *this;
}
Tween& Tween::Delay(float seconds) {
    running->asked.delay = seconds;
    return *this;
}
Tween& Tween::Ease(::Ease ease) {
    running->asked.ease = ease;
    return *this;
}
Tween& Tween::Loop(LoopType type) {
    running->asked.loop = type;
    return *this;
}
Tween& Tween::Local() {
    running->asked.local = true;
    return *this;
}
Tween& Tween::FullWay() {
    running->asked.fullWay = true;
    return *this;
}
Tween& Tween::Unscaled() {
    running->asked.unscaled = true;
    return *this;
}
Tween& Tween::Named(std::string name) {
    running->asked.name = std::move(name);
    return *this;
}
Tween& Tween::Call(int moment, Callback callback) {
    running->asked.calls[moment] = std::move(callback);
    return *this;
}

Tween::Callback Tween::Handle(Target receiver, std::string method, Argument argument) {
    size_t mark = std::visit([&](auto& value) { return Mark(method, value); }, argument);
    return {{receiver.object, [object = receiver.object, method = std::move(method),
                               argument = std::move(argument)] { object->SendMessage(method, argument); }},
            mark};
}
Tween::Callback Tween::Handle(Object* owner, std::function<void()> function) {
    static size_t functions = 0;
    return {{owner, std::move(function)}, ++functions};
}
Tween::Callback Tween::Handle(std::function<void()> function) const {
    return Handle(running->object.get(), std::move(function));
}

Tween::operator bool() const { return running && !running->over && running->object; }
Tween::operator Wait() const {
    return {Wait::Condition, 0, [tween = *this] { return !tween; }};
}

// --------------------------------------------------------------------------------------------------------- stopping

static void EachOf(auto matches, auto act) {
    for (size_t i = 0; i < tweens.size(); ++i)
        if (auto tween = tweens[i]; matches(*tween)) act(*tween);
}

void Tween::Stop() {
    if (running) running->Stop();
}
void Tween::Stop(Target target) {
    EachOf([&](auto& t) { return t.object == target.object; }, [](auto& t) { t.Stop(); });
}
void Tween::Stop(Target target, TweenKind kind) {
    EachOf([&](auto& t) { return t.object == target.object && t.asked.kind == kind; }, [](auto& t) { t.Stop(); });
}
void Tween::Stop(Target target, std::string_view name) {
    EachOf([&](auto& t) { return t.object == target.object && t.asked.name == name; }, [](auto& t) { t.Stop(); });
}
void Tween::StopNamed(std::string_view name) {
    EachOf([&](auto& t) { return t.asked.name == name; }, [](auto& t) { t.Stop(); });
}
void Tween::StopAll() {
    EachOf([](auto&) { return true; }, [](auto& t) { t.Stop(); });
}
void Tween::Pause(Target target) {
    EachOf([&](auto& t) { return t.object == target.object; }, [](auto& t) { t.paused = true; });
}
void Tween::Resume(Target target) {
    EachOf([&](auto& t) { return t.object == target.object; }, [](auto& t) { t.paused = false; });
}
