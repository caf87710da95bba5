#include "engine/animate/animator.h"

#include "engine/draw/camera.h"
#include "engine/scene/frame.h"

// Saved rooms know these fields by numbers, see the table in src/serialization/engine_components.cpp.
DESCRIBE(Animator, controller, rootPosition, rootRotation, applyRootMotion, layersAffectMassCenter, logWarnings,
         fireEvents, feetPivotActive, speed, recorderStartTime, recorderStopTime, updateMode, cullingMode);

// Advances the animators that have something to do. An animator that stands still costs nothing.
struct AnimatorClock {
    static inline std::vector<Animator*> ticking;

    static void Tick(bool inPhysics) {
        for (size_t i = 0; i < ticking.size(); ++i) {
            auto* animator = ticking[i];
            if (animator && (animator->updateMode == AnimatorUpdateMode::AnimatePhysics) == inPhysics)
                Guarded(animator, "an animation", [&] {
                    bool unscaled = animator->updateMode == AnimatorUpdateMode::UnscaledTime;
                    animator->Advance(unscaled ? Time::kFrame : Time::Delta());
                });
        }
        std::erase(ticking, nullptr);
    }

    static void Remove(Animator* animator) {
        if (std::exchange(animator->ticking, false))
            std::replace(ticking.begin(), ticking.end(), animator, (Animator*)nullptr);
    }
};
static const AtFrame animate(Frame::Animate, 1, [] { AnimatorClock::Tick(false); });
static const AtFrame animateInPhysics(Frame::Physics, -1, [] { AnimatorClock::Tick(true); });

void Animator::Wake() {
    if (ticking || !ActiveAndEnabled()) return;
    ticking = true;
    AnimatorClock::ticking.push_back(this);
}

void Animator::OnEnable() {
    if (!state && controller && !controller->states.empty()) Enter(controller->states[0], 0);
    Wake();
}

void Animator::OnDisable() {
    AnimatorClock::Remove(this);
    if (!gameObject->ActiveInHierarchy()) Leave();
}

void Animator::OnFieldsRead() {
    if (controller != playing) Leave();
    if (ActiveAndEnabled()) OnEnable();
}

void Animator::SetSpeed(float to) {
    speed = to;
    Wake();
}

// -------------------------------------------------------------------------------------------------------- parameters

void Animator::SetParameter(std::string_view name, float value, bool isTrigger) {
    Wake();
    auto known = std::find_if(parameters.begin(), parameters.end(), [&](auto& p) { return p.name == name; });
    if (known == parameters.end()) known = parameters.insert(known, {std::string(name)});
    known->value = value;
    known->isTrigger = known->isTrigger || isTrigger;
}

void Animator::SetTrigger(std::string_view parameter) { SetParameter(parameter, 1, true); }

float Animator::GetFloat(std::string_view name) const {
    for (auto& parameter : parameters)
        if (parameter.name == name) return parameter.value;
    return 0;
}

static bool Holds(const AnimatorCondition& condition, float value) {
    switch (condition.test) {
        case AnimatorCondition::If: return value != 0;
        case AnimatorCondition::IfNot: return value == 0;
        case AnimatorCondition::Greater: return value > condition.value;
        case AnimatorCondition::Less: return value < condition.value;
        case AnimatorCondition::Equal: return value == condition.value;
        case AnimatorCondition::NotEqual: return value != condition.value;
    }
    return false;
}

// ------------------------------------------------------------------------------------------------------------ states

static const AnimatorState* FindState(const AnimatorController& controller, std::string_view name) {
    for (auto& state : controller.states)
        if (state.name == name) return &state;
    size_t dot = name.rfind('.');
    return dot == name.npos ? nullptr : FindState(controller, name.substr(dot + 1));
}

void Animator::Play(std::string_view name, float from) {
    auto* next = controller ? FindState(*controller, name) : nullptr;
    if (next) {
        Enter(*next, from);
        return;
    }
    std::vector<std::string> names;
    if (controller)
        for (auto& known : controller->states) names.push_back(known.name);
    LogErrorOnce(Describe() + " has no state " + std::string(name) + DidYouMean(name, names));
}

void Animator::Enter(const AnimatorState& next, float from) {
    Leave();
    playing = controller;
    state = &next;
    fresh = true;
    int mark = ++entered;
    time = next.clip ? from * next.clip->length : 0;
    for (auto& name : next.behaviours) {
        auto* type = Type::Find(name);
        if (type && type->make && type->Is(TypeOf<AnimatorStateBehaviour>()))
            behaviours.push_back(As<AnimatorStateBehaviour>(detail::OwnedByRefs(type->make())));
        else
            LogErrorOnce(Describe() + " has a state with the behaviour " + name + ", which is none");
    }
    for (size_t i = 0; i < behaviours.size() && mark == entered; ++i)
        Guarded(this, "OnStateEnter", [&, behaviour = behaviours[i]] { behaviour->OnStateEnter(this); });
    Wake();
}

void Animator::Leave() {
    if (!state) return;
    ++entered;
    auto left = std::move(behaviours);
    behaviours.clear();
    bound.clear();
    state = nullptr;
    playing = nullptr;
    for (auto& behaviour : left) Guarded(this, "OnStateExit", [&] { behaviour->OnStateExit(this); });
}

const std::string& Animator::StateName() const {
    static const std::string none;
    return state ? state->name : none;
}

float Animator::NormalizedTime() const {
    float length = state && state->clip ? state->clip->length : 0;
    return length > 0 ? float(time / length) : state ? 1 : 0;
}

float Animator::StateLength() const {
    if (!state || !state->clip) return 0;
    return state->speed == 0 ? state->clip->length : state->clip->length / std::abs(state->speed);
}

// ----------------------------------------------------------------------------------------------------------- playing

static bool IsFarFromCameras(Vector2 place) {
    constexpr float kFar = 20;  // in units: no object is larger, and no camera moves faster
    return Camera::Main() && !Camera::Sees({place.x - kFar, place.y - kFar, 2 * kFar, 2 * kFar}, -1);
}

void Animator::Advance(float seconds) {
    if (!state || (speed == 0 && !fresh)) {
        AnimatorClock::Remove(this);
        return;
    }
    // Nobody sees a loop that is far from all cameras. If nothing else depends on it, only its time goes on.
    bool isAway = !fresh && state->clip && state->clip->loop && IsFarFromCameras(transform->Position());
    bool isPlain = isAway && state->clip->events.empty() && behaviours.empty() && state->transitions.empty();
    if (isPlain && playing->anyState.empty()) {
        time += seconds * std::abs(speed * state->speed);
        return;
    }
    auto isShown = [](auto* part) { return part->IsVisible(); };
    bool seen = !isAway && (cullingMode == AnimatorCullingMode::AlwaysAnimate ||
                            gameObject->EachBelow<Renderer>(Inactive::Skip, isShown));
    if (!seen && cullingMode == AnimatorCullingMode::CullCompletely) return;
    bool hadEnded = !fresh && !stale && NormalizedTime() >= 1 && !(state->clip && state->clip->loop);
    if (!fresh && !Follow(playing->anyState) && !Follow(state->transitions) && hadEnded && behaviours.empty()) {
        AnimatorClock::Remove(this);
        return;
    }                    // SetParameter wakes it again
    if (!state) return;  // OnStateEnter has switched it off

    int mark = entered;
    bool first = std::exchange(fresh, false);
    if (first && state->clip) {
        if (!state->offset.empty()) time += GetFloat(state->offset) * state->clip->length;
        for (auto& track : state->clip->tracks) bound.push_back({&track, Property(gameObject, track.property)});
    }
    double before = time;
    if (!first) time += seconds * std::abs(speed * state->speed);
    if (!state->clip)
        time = 0;
    else if (!state->clip->loop)
        time = std::min(time, double(state->clip->length));
    stale = !seen;
    if (seen) Sample();
    for (size_t i = 0; i < behaviours.size() && mark == entered; ++i)
        Guarded(this, "OnStateUpdate", [&, behaviour = behaviours[i]] { behaviour->OnStateUpdate(this); });
    if (mark == entered && state && state->clip && fireEvents) CallEvents(before, first);
}

bool Animator::Follow(const std::vector<AnimatorTransition>& transitions) {
    for (auto& transition : transitions) {
        float after = transition.after < 0 && transition.when.empty() ? 1 : transition.after;
        if (NormalizedTime() < after) continue;
        std::vector<Parameter*> triggers;
        bool holds = std::all_of(transition.when.begin(), transition.when.end(), [&](auto& condition) {
            for (auto& parameter : parameters)
                if (parameter.name == condition.parameter && parameter.isTrigger) triggers.push_back(&parameter);
            return Holds(condition, GetFloat(condition.parameter));
        });
        // Conditions without a trigger may stay true, so they can't lead from a state to itself.
        if (!holds || (transition.to == state->name && triggers.empty())) continue;
        for (auto* trigger : triggers) trigger->value = 0;
        Play(transition.to);
        return true;
    }
    return false;
}

void Animator::Sample() {
    if (!state->clip) return;
    double length = state->clip->length;
    double rounds = length > 0 ? time / length : 0;
    float at = float(time);
    if (state->clip->loop && length > 0) at = float((rounds - std::floor(rounds)) * length);
    if (speed * state->speed < 0) at = float(length) - at;
    int mark = entered;
    auto tracks = std::exchange(bound, {});  // setting a property may run code that changes the state
    for (auto& [track, property, shown] : tracks) {
        if (mark != entered) return;
        if (!property || track->keys.empty()) continue;
        auto next = std::upper_bound(track->keys.begin(), track->keys.end(), at + 1e-4f,
                                     [](float t, auto& key) { return t < key.time; });
        auto& key = next == track->keys.begin() ? *next : next[-1];
        if (property.IsSmooth()) {
            auto numbers = key.numbers;
            if (&key != &*next && next != track->keys.end()) {
                float way = Eased(track->ease, (at - key.time) / (next->time - key.time));
                for (size_t i = 0; i < numbers.size(); ++i) numbers[i] += (next->numbers[i] - numbers[i]) * way;
            }
            property.Set(numbers);
        } else if (std::exchange(shown, &key) != &key) {
            auto& type = property.GetValueType();
            if (type.kind == Kind::Reference) {
                if (!key.asset && !key.text.empty()) key.asset = Assets::Load(*type.type, key.text);
                property.Set(key.asset.get());
            } else if (key.text.empty() && property.Count())
                property.Set(key.numbers);
            else
                property.Set(key.text);
        }
    }
    if (mark == entered) bound = std::move(tracks);
}

// Calls the events of the time that has just been played. In a loop they come again in every round.
void Animator::CallEvents(double from, bool first) {
    auto clip = state->clip;  // a method may change the state
    int mark = entered;
    double to = time, length = clip->length;
    bool backwards = speed * state->speed < 0;
    for (double round = length > 0 ? std::floor(from / length) : 0; round * length <= to; ++round) {
        for (auto& event : clip->events) {
            double at = round * length + (backwards ? length - event.time : event.time);
            if (at > to || at < from || (at == from && !first)) continue;
            gameObject->SendMessage(event.method, event.argument);
            if (mark != entered || !state) return;
        }
        if (length <= 0 || !clip->loop) return;
    }
}
