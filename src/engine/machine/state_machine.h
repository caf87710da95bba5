#pragma once
#include "engine/machine/action_data.h"

// State machines that content gives to objects: states with actions, and events that lead from one state to another.
//
//     "StateMachineFSM": {"fsm": {
//         "variables": {"boolVariables": [["isDown", false]]},
//         "states": [
//             {"name": "Up", "transitions": [["OnPointerDown", "Down"]],
//              "actions": [{"type": "SetValueAction", "variable": "$isDown", "value": false}]},
//             {"name": "Down", "transitions": [["OnPointerDown", "Up"]], "actions": [ … ]}]}}

class StateMachineFSM;

// Something that a state does, like waiting or playing an animation. The described fields of a subclass are its
// settings: plain fields, variables of variables.h, or records of both. Machines never share actions.
class FsmStateAction : public Asset {
    ASSET(FsmStateAction, Asset)

    virtual void Initialise() {}                           // once, before the machine starts
    virtual void OnEnter() {}                              // its state begins
    virtual void OnUpdate() {}                             // every frame from then on, until it has finished
    virtual void OnExit() {}                               // its state ends, finished or not
    virtual std::string ErrorCheck() const { return ""; }  // what is wrong with its settings, for the log

    void Finish() { finished = true; }
    void Send(const FsmEvent& event) const;  // to its own machine; without a name nothing is sent
    GameObject* Owner(const FsmOwnerDefault& which) const;

    // A setting has a value of its own, or names a variable of the machine. If there is no such variable, IsNone is
    // true.
    template <class V>
    V* VariableOf(const V& setting) const;  // the variable that holds the value, or null
    template <class V>
    bool IsNone(const V& setting) const {
        return !VariableOf(setting);
    }

    template <class V>
    typename V::Value Get(const V& setting) const {
        V* held = VariableOf(setting);
        return held ? *static_cast<typename V::Value*>(held->Raw()) : typename V::Value();
    }

    template <class V>
    void Set(const V& setting, typename V::Value value) const {
        if (V* held = VariableOf(setting)) *static_cast<typename V::Value*>(held->Raw()) = std::move(value);
    }

    // For settings of any type. VariableOf returns the variable that the setting names, or null. Copy puts the
    // setting's value into another variable. It fails when the types differ.
    NamedVariable* VariableOf(const FsmVar& setting) const;
    bool Copy(const FsmVar& from, NamedVariable& to) const;
    // Exchanges the values of two properties, and stores them in the variables that belong to them. False, and nothing
    // done, when their types differ.
    bool SwapProperties(FsmProperty& one, FsmProperty& other) const;

    Ref<StateMachineFSM> machine;
    bool entered = false, finished = false;
};

struct FsmTransition {
    RECORD(FsmTransition)
    enum class CustomLinkConstraint : uint8_t { None, LockLeft, LockRight };
    FsmEvent fsmEvent;  // "FINISHED" comes when all actions have finished
    std::string toState;
    CustomLinkConstraint linkConstraint{};
};

struct FsmState {
    RECORD(FsmState)
    std::string name;
    Rect position;
    bool isSequence = false;  // one action after the other
    List<FsmTransition> transitions;
    ActionData actionData;
    List<Ref<FsmStateAction>> actions;  // from content; PackActions moves them into actionData
};

class FsmTemplate;
struct Fsm {
    RECORD(Fsm)
    Ref<FsmTemplate> usedInTemplate;
    std::string name, startState;  // startState "": the first
    List<FsmState> states;
    List<FsmEvent> events;
    List<FsmTransition> globalTransitions;  // from every state
    FsmVariables variables;
    int32_t maxLoopCount = 1000;  // most changes of state in one frame; more are an endless loop
    bool RestartOnEnable = true;
    std::string activeStateName;
    // Only kept for saved rooms, like all fields below.
    bool manualUpdate = false, keepDelayedEventsOnStateExit = false, preprocessed = false, EnableDebugFlow = false;
    List<FsmEvent> ExposedEvents;
    // Which relays the object has (see relays.cpp).
    bool mouseEvents = false, handleLevelLoaded = false;
    bool handleTriggerEnter2D = false, handleTriggerExit2D = false, handleTriggerStay2D = false;
    bool handleCollisionEnter2D = false, handleCollisionExit2D = false, handleCollisionStay2D = false;
    bool handleTriggerEnter = false, handleTriggerExit = false, handleTriggerStay = false;
    bool handleCollisionEnter = false, handleCollisionExit = false, handleCollisionStay = false;
    bool handleParticleCollision = false, handleControllerColliderHit = false, handleJointBreak = false;
    bool handleJointBreak2D = false, handleOnGUI = false, handleFixedUpdate = false, handleLateUpdate = false;
    bool handleApplicationEvents = false;
    enum class UiEvents : int32_t { None };
    UiEvents handleUiEvents{};
    bool handleLegacyNetworking = false, handleAnimatorMove = false, handleAnimatorIK = false;

    void PackActions();
};
OPEN_ENUM(Fsm::UiEvents)

// A machine that many objects use.
class FsmTemplate : public Asset {
    ASSET(FsmTemplate, Asset)
    std::string category;
    Fsm fsm;
    void OnFieldsRead() override { fsm.PackActions(); }
};

class StateMachineFSM : public Component {
    COMPONENT(StateMachineFSM, Component)

    // The machine handles the event in its next update, so a variable that is set right after this call already counts.
    // A machine that is switched off ignores events.
    void SendEvent(std::string_view event);
    void HandleEventsNow();  // without the next update, for which a save doesn't wait
    // Changes the state at once, without a transition. A machine that doesn't run yet will begin in this state.
    void SetState(const std::string& name);
    const std::string& ActiveStateName() const { return fsm.activeStateName; }

    // Variables by type and name: Get<FsmBool>("isOn"). A missing one is logged, and its value is empty.
    template <class V>
    V* Find(std::string_view variable) {
        return fsm.variables.Find<V>(variable);
    }

    template <class V>
    typename V::Value Get(std::string_view variable) {
        V* held = Find<V>(variable);
        if (held) return *static_cast<typename V::Value*>(held->Raw());
        ReportMissing(variable);
        return typename V::Value();
    }

    template <class V>
    void Set(std::string_view variable, typename V::Value value) {
        if (V* held = Find<V>(variable))
            *static_cast<typename V::Value*>(held->Raw()) = std::move(value);
        else
            ReportMissing(variable);
    }

    Fsm fsm;
    Ref<FsmTemplate> fsmTemplate;  // gives the states when fsm has none; fsm's variables then replace the template's
    bool eventHandlerComponentsAdded = false;

    void OnEnable() override;
    void Start() override;
    void Update() override;
    void OnDisable() override;
    void OnFieldsRead() override;

  private:
    void ReportMissing(std::string_view variable) const;
    void Begin();
    bool SwitchTo(const std::string& name);
    void LeaveState();
    enum class BegunActions { Skip, Update };
    void RunActions(BegunActions begun);
    void HandleEvents(int changesBeforeUpdate);
    bool HandleNextEvent();
    bool IsRunning() const { return activeState >= 0; }
    bool FollowTransition(const List<FsmTransition>& transitions, const std::string& event);

    List<List<Ref<FsmStateAction>>> actionsOfStates;
    int activeState = -1;  // -1: the machine doesn't run
    int stateChanges = 0;  // to notice a change of the state inside a call
    bool hasStarted = false;
    bool waitsForEvent = false;       // all actions have finished
    List<std::string> waitingEvents;  // for the next update
};

template <class V>
V* FsmStateAction::VariableOf(const V& setting) const {
    return setting.useVariable ? machine->Find<V>(setting.name) : const_cast<V*>(&setting);
}
