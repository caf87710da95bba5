/*
 * Plays animation clips as the states of a controller. The clock hands awake animators their
 * seconds; Advance looks for a transition to take, and PlayState then moves the time on, sets the
 * tracked properties, tells the state's behaviours and calls the clip's events, in this order. Any
 * of these may run code that changes the state halfway. For that reason stateChanges grows
 * whenever a state is entered or left, and the loops stop once it differs from the value they
 * started with.
 */
#include "engine/animate/animator.h"

#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "engine/object/unused_fields.h"
#include "engine/scene/frame.h"

// Saved rooms know these fields by numbers, see the table in src/serialization/engine_components.cpp.
DESCRIBE_WITH_UNUSED(Animator, controller, UNUSED_FIELD(Vector3, rootPosition), UNUSED_FIELD(Quaternion, rootRotation),
                     UNUSED_FIELD(bool, applyRootMotion), UNUSED_FIELD(bool, layersAffectMassCenter),
                     UNUSED_FIELD(bool, logWarnings, true), fireEvents, UNUSED_FIELD(float, feetPivotActive, 1), speed,
                     UNUSED_FIELD(float, recorderStartTime, -1), UNUSED_FIELD(float, recorderStopTime, -1), updateMode,
                     cullingMode);

// Advances the animators that have something to do. An animator that stands still costs nothing.
struct AnimatorClock {
    enum class Phase { Frame, Physics };
    static inline List<Animator*> awakeAnimators;  // null: it has fallen asleep since then

    static void Advance(Phase phase) {
        // Goes by index and asks for the size each time, because an animation may wake further
        // animators, which are added to the end while this runs.
        for (size_t i = 0; i < awakeAnimators.size(); ++i) {
            auto* animator = awakeAnimators[i];
            if (!animator || PhaseOf(*animator) != phase) continue;
            RunGuarded(animator, "an animation", [&] {
                bool isUnscaled = animator->updateMode == AnimatorUpdateMode::UnscaledTime;
                animator->Advance(isUnscaled ? Time::kFrame : Time::Delta());
            });
        }
        std::erase(awakeAnimators, nullptr);
    }

    static Phase PhaseOf(const Animator& animator) {
        return animator.updateMode == AnimatorUpdateMode::AnimatePhysics ? Phase::Physics : Phase::Frame;
    }
};
static const AtFrame animate(Frame::AdvanceAnimators, [] { AnimatorClock::Advance(AnimatorClock::Phase::Frame); });
static const AtFrame animateInPhysics(Frame::AnimateBodies,
                                      [] { AnimatorClock::Advance(AnimatorClock::Phase::Physics); });

void Animator::Wake() {
    // isAwake keeps an animator from being in the list twice. One that isn't enabled is left out,
    // and OnEnable wakes it later.
    if (isAwake || !ActiveAndEnabled()) return;
    isAwake = true;
    AnimatorClock::awakeAnimators.push_back(this);
}

void Animator::Sleep() {
    if (!isAwake) return;
    isAwake = false;
    // Leaves a gap rather than erasing, since Advance may be going through the list right now and
    // its indices have to stay valid.
    std::ranges::replace(AnimatorClock::awakeAnimators, this, nullptr);
}

void Animator::OnEnable() {
    if (!state && controller && !controller->states.empty()) EnterState(controller->states[0], 0);
    Wake();
}

void Animator::OnDisable() {
    Sleep();
    // If only this component was switched off, the state is kept and goes on later; if the object
    // is inactive, the next OnEnable starts from the controller's first state.
    if (!gameObject->ActiveInHierarchy()) LeaveState();
}

void Animator::OnFieldsRead() {
    if (controller != playingController) LeaveState();
    if (ActiveAndEnabled()) OnEnable();
}

void Animator::SetSpeed(float to) {
    speed = to;
    Wake();
}

// ---- parameters

Animator::Parameter& Animator::SetParameter(std::string_view name, float value) {
    Wake();
    auto parameter = std::ranges::find(parameters, name, &Parameter::name);
    if (parameter == parameters.end()) parameter = parameters.insert(parameter, {std::string(name)});
    parameter->value = value;
    return *parameter;
}

void Animator::SetTrigger(std::string_view name) { SetParameter(name, 1).isTrigger = true; }

float Animator::GetFloat(std::string_view name) const {
    for (auto& parameter : parameters)
        if (parameter.name == name) return parameter.value;
    // An unknown parameter counts as 0, so IfNot holds for it and If doesn't.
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

// ---- states

static const AnimatorState* FindState(const AnimatorController& controller, std::string_view name) {
    for (auto& state : controller.states)
        if (state.name == name) return &state;
    // The whole name is tried first and then what follows the last dot: for "Base.Walk", a state
    // "Walk" is found, too.
    size_t dot = name.rfind('.');
    return dot == name.npos ? nullptr : FindState(controller, name.substr(dot + 1));
}

void Animator::Play(std::string_view name, float from) {
    auto* newState = controller ? FindState(*controller, name) : nullptr;
    if (newState) {
        EnterState(*newState, from);
        return;
    }
    List<std::string> names;
    if (controller)
        for (auto& candidate : controller->states) names.push_back(candidate.name);
    LogErrorOnce(Describe() + " has no state " + std::string(name) + DidYouMean(name, names));
}

void Animator::EnterState(const AnimatorState& newState, float from) {
    LeaveState();
    playingController = controller;
    state = &newState;
    isStateNew = true;
    // The number of this entry: if OnStateEnter changes the state, the counter moves on and the
    // loop below leaves the rest alone.
    int changesBefore = ++stateChanges;
    playedSeconds = newState.clip ? from * newState.clip->length : 0;
    for (auto& name : newState.behaviours) {
        auto* type = Type::Find(name);
        if (type && type->make && type->Is(TypeOf<AnimatorStateBehaviour>()))
            stateBehaviours.push_back(As<AnimatorStateBehaviour>(detail::OwnedByRefs(type->make())));
        else
            LogErrorOnce(Describe() + " has a state with the behaviour " + name + ", which is none");
    }
    for (size_t i = 0; i < stateBehaviours.size() && changesBefore == stateChanges; ++i)
        RunGuarded(this, "OnStateEnter", [&, behaviour = stateBehaviours[i]] { behaviour->OnStateEnter(this); });
    Wake();
}

void Animator::LeaveState() {
    if (!state) return;
    ++stateChanges;
    // Taken out first, since OnStateExit may enter a state that fills the list with its own
    // behaviours. By then state is null already.
    auto oldBehaviours = std::exchange(stateBehaviours, {});
    boundTracks.clear();
    state = nullptr;
    playingController = nullptr;
    for (auto& behaviour : oldBehaviours) RunGuarded(this, "OnStateExit", [&] { behaviour->OnStateExit(this); });
}

const std::string& Animator::StateName() const {
    static const std::string none;
    return state ? state->name : none;
}

float Animator::NormalizedTime() const {
    if (!state) return 0;
    float length = state->clip ? state->clip->length : 0;
    // Grows beyond 1 in a loop: 5 seconds in a clip of 2 give 2.5. Without a length the state
    // counts as ended.
    return length > 0 ? float(playedSeconds / length) : 1;
}

float Animator::StateLength() const {
    if (!state || !state->clip) return 0;
    return state->speed == 0 ? state->clip->length : state->clip->length / std::abs(state->speed);
}

// ---- playing

static bool IsFarFromCameras(Vector2 place) {
    constexpr float kFar = 20;  // in units: no object is larger, and no camera moves faster
    return Camera::Main() && !Camera::IsAreaSeen({place.x - kFar, place.y - kFar, 2 * kFar, 2 * kFar});
}

void Animator::Advance(float seconds) {
    // Even at speed 0 a new state gets a step, so that its pose is set before the animator sleeps.
    // SetSpeed wakes it again.
    if (!state || (speed == 0 && !isStateNew)) {
        Sleep();
        return;
    }
    bool isLoop = state->clip && state->clip->loop;
    bool isAway = !isStateNew && isLoop && IsFarFromCameras(transform->Position());
    if (isAway && OnlyShowsClip()) {
        // Time counts upwards even when playing backwards; ShowClip and CallEvents turn it round.
        playedSeconds += seconds * std::abs(speed * state->speed);
        return;
    }
    auto isVisible = [](auto* renderer) { return renderer->IsVisible(); };
    bool isSeen = !isAway && (cullingMode == AnimatorCullingMode::AlwaysAnimate ||
                              gameObject->AnyWithin<Renderer>(Inactive::Skip, isVisible));
    // Here time stands still, too; in the other modes an unseen animator goes on in all but its
    // properties.
    if (!isSeen && cullingMode == AnimatorCullingMode::CullCompletely) return;
    if (!isStateNew) {
        // After a step that nobody saw, the end isn't accepted yet, so the last pose is still set
        // once the animator is seen, before it sleeps.
        bool hasEnded = !isLoop && !wasUnseen && NormalizedTime() >= 1;
        bool hasNewState = EnterNextState(playingController->anyState) || EnterNextState(state->transitions);
        if (!hasNewState && hasEnded && stateBehaviours.empty()) {
            Sleep();  // until SetParameter wakes it
            return;
        }
        if (!state) return;  // OnStateEnter has switched it off
    }
    PlayState(seconds, isSeen);
}

// Nobody sees a clip that is far from all cameras. If nothing else depends on its state, only its time goes on.
bool Animator::OnlyShowsClip() const {
    return state->clip->events.empty() && stateBehaviours.empty() && state->transitions.empty() &&
           playingController->anyState.empty();
}

void Animator::PlayState(float seconds, bool isSeen) {
    int changesBefore = stateChanges;
    const auto* clip = state->clip.get();
    bool isFirst = isStateNew;
    isStateNew = false;
    if (isFirst && clip) {
        // The parameter holds a share of the clip: 0.25 skips the first half second of 2 seconds.
        // playedBefore is read after this, so events in the skipped part aren't called.
        if (!state->offset.empty()) playedSeconds += GetFloat(state->offset) * clip->length;
        for (auto& track : clip->tracks) boundTracks.push_back({&track, Property(gameObject, track.property)});
    }
    double playedBefore = playedSeconds;
    if (!isFirst) playedSeconds += seconds * std::abs(speed * state->speed);
    if (!clip)
        playedSeconds = 0;
    else if (!clip->loop)
        playedSeconds = std::min(playedSeconds, double(clip->length));
    wasUnseen = !isSeen;
    if (isSeen && clip) ShowClip();
    for (size_t i = 0; i < stateBehaviours.size() && changesBefore == stateChanges; ++i)
        RunGuarded(this, "OnStateUpdate", [&, behaviour = stateBehaviours[i]] { behaviour->OnStateUpdate(this); });
    if (changesBefore == stateChanges && clip && fireEvents) CallEvents(playedBefore, isFirst);
}

bool Animator::EnterNextState(const List<AnimatorTransition>& transitions) {
    for (auto& transition : transitions) {
        // A negative time means no waiting if there are conditions; without any it means the end
        // of the clip.
        float after = transition.after < 0 && transition.when.empty() ? 1 : transition.after;
        if (NormalizedTime() < after) continue;
        List<Parameter*> triggers;
        bool holds = std::ranges::all_of(transition.when, [&](auto& condition) {
            for (auto& parameter : parameters)
                if (parameter.name == condition.parameter && parameter.isTrigger) triggers.push_back(&parameter);
            return Holds(condition, GetFloat(condition.parameter));
        });
        // Conditions without a trigger may stay true, so they can't lead from a state to itself.
        if (!holds || (transition.to == state->name && triggers.empty())) continue;
        // Used up only when the transition is taken, and before Play, because OnStateEnter may set
        // the same trigger again.
        for (auto* trigger : triggers) trigger->value = 0;
        Play(transition.to);
        return true;
    }
    return false;
}

// Sets the properties of all tracks to their values at this time.
void Animator::ShowClip() {
    double length = state->clip->length;
    float clipTime = float(playedSeconds);
    if (state->clip->loop && length > 0) {
        // In a clip of 2 seconds, 5 seconds are 2.5 rounds, which gives 0.5 * 2 = 1 second.
        double rounds = playedSeconds / length;
        clipTime = float((rounds - std::floor(rounds)) * length);
    }
    if (speed * state->speed < 0) clipTime = float(length) - clipTime;
    int changesBefore = stateChanges;
    auto tracks = std::exchange(boundTracks, {});  // setting a property may run code that changes the state
    for (auto& track : tracks) {
        // The remaining tracks belong to a state that was left; a new one binds its own.
        if (changesBefore != stateChanges) return;
        if (track.property && !track.track->keys.empty()) ShowTrack(track, clipTime);
    }
    if (changesBefore == stateChanges) boundTracks = std::move(tracks);
}

void Animator::ShowTrack(BoundTrack& bound, float clipTime) {
    auto& [track, property, shownKey] = bound;
    auto& keys = track->keys;
    // Finds the first key after now, so the keys have to be sorted by time. The small addition
    // counts a key as reached that rounding would just miss. Before the first key, that key's
    // value is used already.
    auto nextKey = std::ranges::upper_bound(keys, clipTime + 1e-4f, {}, &AnimationKey::time);
    const auto& key = nextKey == keys.begin() ? *nextKey : nextKey[-1];
    if (property.IsSmooth()) {
        auto numbers = key.numbers;
        // The next key is later than this one, so the division is never by 0. At 1.5 seconds,
        // between 10 at 1 and 20 at 2, an even progress of 0.5 gives 15.
        if (nextKey != keys.begin() && nextKey != keys.end()) {
            float progress = Eased(track->ease, (clipTime - key.time) / (nextKey->time - key.time));
            for (size_t i = 0; i < numbers.size(); ++i) numbers[i] += (nextKey->numbers[i] - numbers[i]) * progress;
        }
        property.Set(numbers);
        return;
    }
    // Values that jump are set when the key changes, so what other code sets meanwhile stays until
    // the next key.
    if (shownKey == &key) return;
    shownKey = &key;
    auto& type = property.GetValueType();
    if (type.kind == Kind::Reference) {
        if (!key.asset && !key.text.empty()) key.asset = Assets::Load(*type.type, key.text);
        property.Set(key.asset.get());
    } else if (key.text.empty() && property.Count()) {
        property.Set(key.numbers);
    } else {
        property.Set(key.text);
    }
}

// Calls the events from "from" up to now. In a loop they come again in every round. The first step of a state also
// calls those at "from" itself.
void Animator::CallEvents(double from, bool isFirst) {
    auto clip = state->clip;  // a method may change the state
    int changesBefore = stateChanges;
    double until = playedSeconds, length = clip->length;
    bool isBackwards = speed * state->speed < 0;
    // Starts in the round of "from". With length 2 and an event at 0.5, from 1.9 to 2.6: round 0
    // gives 0.5, which is past, round 1 gives 2.5, which is called, and round 2 would begin at 4,
    // so the loop ends.
    for (double round = length > 0 ? std::floor(from / length) : 0; round * length <= until; ++round) {
        for (auto& event : clip->events) {
            double eventTime = round * length + (isBackwards ? length - event.time : event.time);
            if (eventTime > until || eventTime < from || (eventTime == from && !isFirst)) continue;
            gameObject->SendMessage(event.method, event.argument);
            if (changesBefore != stateChanges || !state) return;
        }
        // Without a length each round would begin at 0 and the loop wouldn't end.
        if (length <= 0 || !clip->loop) return;
    }
}
