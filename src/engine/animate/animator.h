#pragma once
#include "engine/animate/ease.h"
#include "engine/animate/property.h"
#include "engine/scene/asset.h"

// A movement that is played again and again. In content:
//
//     {"tracks": [["Lid.turn", [0, 0], [0.5, 40], [1, 0]],
//                 ["SpriteRenderer.sprite", [0, "box"], [0.5, "box open"]]],
//      "events": [[0.5, "OnLidOpen"], [0.9, "Say", "boo"]], "loop": true}
//
// A track names a property (see property.h) and its values by time; numbers go straight from one to the next, or with
// the track's ease.
struct AnimationKey {
    RECORD(AnimationKey)
    float time = 0;
    Property::Numbers numbers{};
    std::string text;           // or a name
    mutable Ref<Object> asset;  // of that name, once it was shown
};
struct AnimationTrack {
    RECORD(AnimationTrack)
    std::string property;
    Ease ease = Ease::Linear;
    std::vector<AnimationKey> keys;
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
    std::vector<AnimationTrack> tracks;
    std::vector<AnimationEvent> events;  // by time
    float length = 0;                    // 0: as long as its tracks and events
    bool loop = false;
    void OnFieldsRead() override;
};

// In content a text: "open", "!open", "count > 3", "count == 2". A parameter exists by being asked for here.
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
    std::vector<AnimatorCondition> when;  // all of them
    float after = -1;                     // not before this part of the state's length; below 0: at any time, or,
                                          // without a condition, at its end
};
struct AnimatorState {
    RECORD(AnimatorState)
    std::string name;
    Ref<AnimationClip> clip;
    float speed = 1;     // below 0: backwards, from the end
    std::string offset;  // a parameter that says how far into the clip it begins, 0 to 1
    std::vector<AnimatorTransition> transitions;
    std::vector<std::string> behaviours;  // classes of AnimatorStateBehaviour
};
class AnimatorController : public Asset {
    ASSET(AnimatorController, Asset)
    std::vector<AnimatorState> states;  // it starts in the first
    std::vector<AnimatorTransition> anyState;
};

class Animator;
// Code that goes with a state. Every animator has its own.
class AnimatorStateBehaviour : public Asset {
    ASSET(AnimatorStateBehaviour, Asset)
    virtual void OnStateEnter(Animator*) {}
    virtual void OnStateUpdate(Animator*) {}
    virtual void OnStateExit(Animator*) {}
};

enum class AnimatorUpdateMode { Normal, AnimatePhysics, UnscaledTime };
ENUM(AnimatorUpdateMode, Normal, AnimatePhysics, UnscaledTime)
// What an animator does while no camera sees anything of its object: go on, go on without moving it, or halt.
enum class AnimatorCullingMode { AlwaysAnimate, CullUpdateTransforms, CullCompletely };
ENUM(AnimatorCullingMode, AlwaysAnimate, CullUpdateTransforms, CullCompletely)

// Plays the states of a controller. Switched off with its object it forgets where it was, and starts anew when it comes
// back; switched off alone, or at speed 0, it halts.
class Animator : public Component {
    COMPONENT(Animator, Component)

    // From its beginning, or from a part of its length on. What the animator tells about its state is true at once; the
    // objects follow in this frame. The name may stand behind its layer's: "Base Layer.open".
    void Play(std::string_view state, float from = 0);

    void SetBool(std::string_view parameter, bool value) { SetParameter(parameter, value); }
    void SetInteger(std::string_view parameter, int value) { SetParameter(parameter, float(value)); }
    void SetFloat(std::string_view parameter, float value) { SetParameter(parameter, value); }
    void SetTrigger(std::string_view parameter);  // until a transition takes it
    void ResetTrigger(std::string_view parameter) { SetParameter(parameter, 0); }
    float GetFloat(std::string_view parameter) const;
    bool GetBool(std::string_view parameter) const { return GetFloat(parameter) != 0; }

    const std::string& StateName() const;
    bool IsInState(std::string_view name) const { return StateName() == name; }
    float NormalizedTime() const;  // 1 at the end; a looping state counts on
    float StateLength() const;     // seconds at the state's own speed

    float Speed() const { return speed; }
    void SetSpeed(float speed);
    Ref<AnimatorController> Controller() const { return controller; }

    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override;

  private:
    friend struct AnimatorClock;
    struct Bound {
        const AnimationTrack* track;
        Property property;
        const AnimationKey* shown = nullptr;  // of values that jump: what was set last
    };
    struct Parameter {
        std::string name;
        float value = 0;
        bool isTrigger = false;
    };

    void SetParameter(std::string_view name, float value, bool isTrigger = false);
    void Enter(const AnimatorState& state, float from);
    void Leave();
    void Advance(float seconds);
    void Sample();
    void CallEvents(double from, bool first);
    bool Follow(const std::vector<AnimatorTransition>& transitions);
    void Wake();

    Ref<AnimatorController> controller;
    Vector3 rootPosition;  // this and what else is never read here is kept for the rooms' files
    Quaternion rootRotation;
    bool applyRootMotion = false, layersAffectMassCenter = false, logWarnings = true, fireEvents = true;
    float feetPivotActive = 1, speed = 1, recorderStartTime = -1, recorderStopTime = -1;
    AnimatorUpdateMode updateMode = AnimatorUpdateMode::Normal;
    AnimatorCullingMode cullingMode = AnimatorCullingMode::AlwaysAnimate;

    Ref<AnimatorController> playing;  // keeps the state alive
    const AnimatorState* state = nullptr;
    double time = 0;     // seconds of the clip that have been played, all rounds together
    bool fresh = false;  // the state's first moment hasn't been shown
    bool stale = false;  // nobody looked when it last went on
    int entered = 0;     // grows with every change of the state, to notice one inside a call
    std::vector<Bound> bound;
    std::vector<Parameter> parameters;
    std::vector<Ref<AnimatorStateBehaviour>> behaviours;  // of the state
    bool ticking = false;                                 // among those that are asked every frame
};
