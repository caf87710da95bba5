#pragma once
#include "engine/animate/ease.h"
#include "engine/animate/property.h"
#include "engine/scene/asset.h"

// An animation clip: values of objects that change with time. In content:
//
//     {"tracks": [["Lid.turn", [0, 0], [0.5, 40], [1, 0]],
//                 ["SpriteRenderer.sprite", [0, "box"], [0.5, "box open"]]],
//      "events": [[0.5, "OnLidOpen"], [0.9, "Say", "boo"]], "loop": true}
//
// A track has the name of a property (see property.h), then its values: [seconds, value]. Between two of them, numbers
// change evenly, or with the track's ease.
struct AnimationKey {
    RECORD(AnimationKey)
    float time = 0;
    Property::Numbers numbers{};
    std::string text;           // instead of numbers: a text, or an asset's name
    mutable Ref<Object> asset;  // the asset with that name, loaded when it is first shown
};
struct AnimationTrack {
    RECORD(AnimationTrack)
    std::string property;
    Ease ease = Ease::Linear;
    List<AnimationKey> keys;
};
// Calls a method by name on the components of the animator's object.
struct AnimationEvent {
    RECORD(AnimationEvent)
    float time = 0;
    std::string method;
    Argument argument;
};
class AnimationClip : public Asset {
    ASSET(AnimationClip, Asset)
    List<AnimationTrack> tracks;
    List<AnimationEvent> events;  // sorted by time
    float length = 0;             // in seconds; 0: up to the last key or event
    bool loop = false;
    void OnFieldsRead() override;
};

// In content a text: "open", "!open", "count > 3", "count == 2". Parameters needn't be declared anywhere else.
struct AnimatorCondition {
    RECORD(AnimatorCondition)
    enum Test : int32_t { If, IfNot, Greater, Less, Equal, NotEqual };
    std::string parameter;
    Test test = If;
    float value = 0;
};
struct AnimatorTransition {
    RECORD(AnimatorTransition)
    std::string to;
    List<AnimatorCondition> when;  // all must be true
    float after = -1;              // not before this part of the state's length. Below 0: at any time, or
                                   // at the state's end if it has no condition
};
struct AnimatorState {
    RECORD(AnimatorState)
    std::string name;
    Ref<AnimationClip> clip;
    float speed = 1;     // below 0: backwards, from the end
    std::string offset;  // a parameter with the part of the clip (0 to 1) at which it begins
    List<AnimatorTransition> transitions;
    List<std::string> behaviours;  // classes of AnimatorStateBehaviour
};
class AnimatorController : public Asset {
    ASSET(AnimatorController, Asset)
    List<AnimatorState> states;  // it starts in the first
    List<AnimatorTransition> anyState;
};

class Animator;
// Code that runs with a state. Every animator has its own object of it.
class AnimatorStateBehaviour : public Asset {
    ASSET(AnimatorStateBehaviour, Asset)
    virtual void OnStateEnter(Animator*) {}
    virtual void OnStateUpdate(Animator*) {}
    virtual void OnStateExit(Animator*) {}
};

enum class AnimatorUpdateMode { Normal, AnimatePhysics, UnscaledTime };
// What an animator does while no camera sees anything of its object: go on, go on without moving it, or halt.
enum class AnimatorCullingMode { AlwaysAnimate, CullUpdateTransforms, CullCompletely };

// Plays the states of a controller. When its object is switched off and on again, it starts anew with the first state.
// When only the animator is switched off, or its speed is 0, it pauses.
class Animator : public Component {
    COMPONENT(Animator, Component)

    // Starts a state at a part of its length, 0 to 1. StateName() changes at once, the objects change later in this
    // frame. The name may have the name of a layer before it: "Base Layer.open".
    void Play(std::string_view state, float from = 0);

    void SetBool(std::string_view parameter, bool value) { SetParameter(parameter, value); }
    void SetInteger(std::string_view parameter, int value) { SetParameter(parameter, float(value)); }
    void SetFloat(std::string_view parameter, float value) { SetParameter(parameter, value); }
    void SetTrigger(std::string_view parameter);  // true until a transition uses it
    void ResetTrigger(std::string_view parameter) { SetParameter(parameter, 0); }
    float GetFloat(std::string_view parameter) const;
    bool GetBool(std::string_view parameter) const { return GetFloat(parameter) != 0; }

    const std::string& StateName() const;
    bool IsInState(std::string_view name) const { return StateName() == name; }
    float NormalizedTime() const;  // 1 at the end; a loop goes on to 2, 3, …
    float StateLength() const;     // seconds at the state's own speed

    float Speed() const { return speed; }
    void SetSpeed(float speed);
    Ref<AnimatorController> Controller() const { return controller; }

    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override;

  private:
    friend struct AnimatorClock;
    struct BoundTrack {
        const AnimationTrack* track;
        Property property;
        const AnimationKey* shownKey = nullptr;  // for values that jump: the key that was set last
    };
    struct Parameter {
        std::string name;
        float value = 0;
        bool isTrigger = false;
    };

    Parameter& SetParameter(std::string_view name, float value);
    void Wake();
    void Sleep();
    void EnterState(const AnimatorState& newState, float from);
    void LeaveState();
    bool EnterNextState(const List<AnimatorTransition>& transitions);  // false: no transition is due
    void Advance(float seconds);
    bool OnlyShowsClip() const;
    void PlayState(float seconds, bool isSeen);
    void ShowClip();
    void ShowTrack(BoundTrack& bound, float clipTime);
    void CallEvents(double from, bool isFirst);

    Ref<AnimatorController> controller;
    bool fireEvents = true;
    float speed = 1;
    AnimatorUpdateMode updateMode = AnimatorUpdateMode::Normal;
    AnimatorCullingMode cullingMode = AnimatorCullingMode::AlwaysAnimate;

    Ref<AnimatorController> playingController;  // keeps the state alive
    const AnimatorState* state = nullptr;
    double playedSeconds = 0;  // of the clip, all rounds together
    bool isStateNew = false;   // nothing of it was shown yet
    bool wasUnseen = false;    // by all cameras in the last step, so nothing was set
    int stateChanges = 0;      // to notice a change of the state inside a call
    List<BoundTrack> boundTracks;
    List<Parameter> parameters;
    List<Ref<AnimatorStateBehaviour>> stateBehaviours;
    bool isAwake = false;  // AnimatorClock advances it
};
