/*
 * Moves running tweens on by a frame and writes their values to transforms, colours or a setter.
 * AdvanceAll calls Advance on each tween that isn't over or resting; after its delay, Begin stops
 * rivals and ReadParts fixes the start and end of each part. Then Apply writes the value for the
 * time that has passed. Punches and shakes only compute swayOffset there: ShowOffsets adds it
 * before drawing, and HideOffsets takes it away again. Handlers run in the middle of this and may
 * stop tweens or add new ones, so the state is checked again after them.
 */
#include "engine/animate/running_tween.h"

#include "engine/math/random.h"
#include "engine/scene/frame.h"

// ---- what is moved

Vector3 Tween::Running::ReadVector(Space space) const {
    auto* transform = object->transform;
    bool isLocal = space == Space::Local;
    switch (request.kind) {
        case TweenKind::Move:
        case TweenKind::SwayPosition: return isLocal ? transform->LocalPosition() : transform->Position();
        case TweenKind::Rotate:
        case TweenKind::SwayRotation: return isLocal ? transform->LocalEuler() : transform->Euler();
        // Scale is read and written locally, whatever the space.
        default: return transform->LocalScale();
    }
}

void Tween::Running::WriteVector(Vector3 place, Space space) const {
    auto* transform = object->transform;
    bool isLocal = space == Space::Local;
    switch (request.kind) {
        case TweenKind::Move:
        case TweenKind::SwayPosition:
            if (isLocal)
                transform->SetLocalPosition(place);
            else
                transform->SetPosition(place);
            return;
        case TweenKind::Rotate:
        case TweenKind::SwayRotation:
            if (isLocal)
                transform->SetLocalEuler(place);
            else
                transform->SetEuler(place);
            return;
        default: transform->SetLocalScale(place);
    }
}

Tween::Running::Numbers Tween::Running::Read(const Part& part) const {
    // A value tween has nothing in the scene to read, so its start comes from the request, also
    // for numbers it doesn't change.
    if (request.kind == TweenKind::Value) return request.start;
    if (request.kind == TweenKind::Color) return part.colored ? ToNumbers(part.colored->GetColor()) : Numbers{};
    return ToNumbers(ReadVector(request.space));
}

void Tween::Running::Write(const Part& part, const Numbers& value) const {
    if (request.kind == TweenKind::Value)
        RunGuarded(object, "a tween's setter", [&] { setValue(value); });
    else if (request.kind != TweenKind::Color)
        WriteVector(ToVector(value), request.space);
    else if (part.colored)
        part.colored->SetColor(ToColor(value));
}

// ---- its course

// Stops running tweens of the same kind. False when one of them is equal to this one.
bool Tween::Running::Begin() {
    for (auto& tween : all) {
        // This tween is still waiting when Advance calls Begin, so it doesn't find itself here.
        bool hasCourse = tween->state == State::Moving || tween->state == State::Arrived;
        if (!hasCourse || tween->object != object || tween->request.kind != request.kind) continue;
        if (tween->request == request) return false;  // also when that one arrived in this frame
        tween->Stop();
    }
    state = State::Moving;
    // Sways keep this time. For the others, ReadParts may replace it.
    roundSeconds = request.seconds;
    if (!Sways()) ReadParts();
    return true;
}

// Computes from where to where each part goes, and how long that takes at the speed that was asked for.
void Tween::Running::ReadParts() {
    if (request.kind == TweenKind::Color) {
        // Each coloured component gets its own part, as each may start from another colour. Other
        // kinds have a single part without one.
        for (auto* colored : object->AllWithin<IColored>(Inactive::Include)) parts.push_back({colored});
    } else {
        parts.emplace_back();
    }
    bool takesShortWay = request.kind == TweenKind::Rotate && request.motion != Motion::By && !request.fullWay;
    float distance = 0;
    for (auto& part : parts) {
        part.from = part.to = Read(part);
        for (int i = 0; i < 4; ++i) {
            if (!request.changesNumber[i]) continue;
            part.to[i] = request.motion == Motion::By ? part.from[i] + request.goal[i] : request.goal[i];
        }
        if (request.motion == Motion::From) std::swap(part.from, part.to);
        // Kept before the short way changes the end. From 350 to 10 degrees the tween runs up to
        // 370, but the last write sets the 10 that was asked for.
        part.requestedEnd = part.to;
        if (takesShortWay)
            for (int i = 0; i < 3; ++i) part.to[i] = part.from[i] + DeltaAngle(part.from[i], part.to[i]);
        float square = 0;
        for (int i = 0; i < 4; ++i) square += (part.to[i] - part.from[i]) * (part.to[i] - part.from[i]);
        // The part with the longest way decides, so all parts arrive together. A distance of 5 at
        // speed 2 takes 2.5 seconds.
        distance = std::max(distance, std::sqrt(square));
    }
    if (request.speed > 0) roundSeconds = distance / request.speed;
}

void Tween::Running::Advance(int frames) {
    constexpr float kRounding = 1e-4f;  // of times that are sums of frames
    passedSeconds += float(frames) * (request.unscaled ? Time::kFrame : Time::Delta());
    if (state == State::Waiting) {
        if (passedSeconds <= request.delay + kRounding) return;
        // The time beyond the delay already counts for the first round.
        passedSeconds -= request.delay;
        if (!Begin()) {
            Stop();
            return;
        }
        Notify(Moment::Start);
        // The handler may have stopped the tween or destroyed its object.
        if (IsOver() || !object) return;
    }
    // If a round takes no time, this is true at once, and the division below is never reached.
    bool ends = passedSeconds >= roundSeconds - kRounding;
    float partOfRound = ends ? 1 : float(passedSeconds / roundSeconds);
    if (Sways())
        Sway(partOfRound);
    else
        Apply(partOfRound);
    Notify(Moment::Frame);
    if (IsOver() || !ends) return;
    // The state, direction and time are all set before the End handler runs, so it finds the tween
    // ready for what comes next.
    if (request.loop == LoopType::None) state = State::Arrived;
    if (request.loop == LoopType::PingPong) goesBack = !goesBack;
    // The rest goes into the next round: 0.51 seconds of a 0.5 second round leave 0.01. The
    // rounding can let a round end slightly early, hence the limit at 0.
    passedSeconds = std::max(passedSeconds - roundSeconds, 0.0);
    if (passedSeconds >= roundSeconds) passedSeconds = 0;  // at most one round in a frame
    Notify(Moment::End);
}

void Tween::Running::Apply(float partOfRound) {
    // On the way back the same curve is run in reverse: after a quarter of the round it is at
    // Eased(0.75).
    float progress = Eased(request.ease, goesBack ? 1 - partOfRound : partOfRound);
    for (auto& part : parts) {
        // Read anew in every frame, so that a tween of x alone keeps what others do to y and z.
        Numbers value = Read(part);
        for (int i = 0; i < 4; ++i) {
            if (!request.changesNumber[i]) continue;
            if (partOfRound < 1)
                value[i] = part.from[i] + (part.to[i] - part.from[i]) * progress;
            else
                value[i] = goesBack ? part.from[i] : part.requestedEnd[i];
        }
        Write(part, value);
    }
}

void Tween::Running::Sway(float partOfRound) {
    Vector3 amount = ToVector(request.goal);
    if (request.motion == Motion::Punch) {
        // One and a half swings that get weaker: halfway through, the sine is -1 and the offset is
        // minus half the goal. It is 0 at both ends.
        swayOffset = amount * (std::sin(3 * kPi * partOfRound) * (1 - partOfRound));
        return;
    }
    // A single shake fades out over its round; a looping one keeps its full strength.
    float strength = request.loop == LoopType::None ? 1 - partOfRound : 1;
    swayOffset = amount * Vector3(Random::Range(-1, 1), Random::Range(-1, 1), Random::Range(-1, 1)) * strength;
}

void Tween::Running::Notify(Moment moment) const {
    auto& handler = request.callsByMoment[size_t(moment)].handler;
    if (Object* owner = handler.Owner()) RunGuarded(owner, "a tween's handler", [&] { handler(); });
}

// The functions may hold the tween while the tween holds them, so it must drop them.
void Tween::Running::DropFunctions() {
    request.callsByMoment = {};
    setValue = nullptr;
}

void Tween::Running::AdvanceAll(int frames) {
    auto& tweens = all;
    for (size_t i = 0, count = tweens.size(); i < count; ++i) {  // handlers may add some, which begin in the next frame
        // A copy, because a handler that adds a tween can move the list's elements in memory.
        auto tween = tweens[i];
        if (!tween->IsOver() && !tween->IsResting()) tween->Advance(frames);
    }
    // Removed only after the loop, which goes by index.
    std::erase_if(tweens, [](auto& tween) {
        bool isGone = tween->IsOver() || !tween->object;
        if (isGone) tween->DropFunctions();
        return isGone;
    });
}
static const AtFrame advanceTweens(Frame::AdvanceTweens, [] { Tween::Running::AdvanceAll(1); });
static const AtReset dropTweens([] {
    // The list is emptied first, so whatever happens while the functions are dropped can't disturb
    // this loop.
    for (auto& tween : std::exchange(Tween::Running::all, {})) tween->DropFunctions();
});

// ---- punches and shakes

// Their offsets are added to the object's place only while the frame is drawn, so game code never sees them.
static List<std::shared_ptr<Tween::Running>> swayingTweens;

void Tween::Running::ShowOffset() {
    placeWithoutOffset = ReadVector(Space::Local);
    WriteVector(ReadVector(request.space) + swayOffset, request.space);
    // Read back instead of computed, so that the exact comparison in HideOffset also holds when
    // the transform rounds the value.
    placeWithOffset = ReadVector(Space::Local);
}

// Takes the offset away after drawing, unless somebody has moved the object meanwhile.
void Tween::Running::HideOffset() {
    if (object && ReadVector(Space::Local) == placeWithOffset) WriteVector(placeWithoutOffset, Space::Local);
}

static void ShowOffsets() {
    for (auto& tween : Tween::Running::all) {
        if (tween->state == Tween::Running::State::Moving && tween->Sways() && tween->object) {
            tween->ShowOffset();
            swayingTweens.push_back(tween);
        }
    }
}

static void HideOffsets() {
    // Last shown, first hidden. If one tween moves an object from 0 to 1 and a second from 1 to 3,
    // the second must restore 1 before the first recognises its own place and restores 0.
    for (; !swayingTweens.empty(); swayingTweens.pop_back()) swayingTweens.back()->HideOffset();
}

static const AtFrame showOffsets(Frame::ShowSwaying, ShowOffsets), hideOffsets(Frame::HideSwaying, HideOffsets);
