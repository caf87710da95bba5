/*
 * Takes a machine through its states: one is active at a time, its actions get OnEnter, OnUpdate
 * and OnExit, and events wait in a queue until their transitions are followed. Begin makes the
 * actions from the packed data and enters a state; SwitchTo is the one way into a state and
 * LeaveState the one way out. Actions may change the state from inside their own calls, so
 * LeaveState counts in stateChanges, and RunActions compares that count before it uses activeState
 * again.
 */
#include "engine/machine/state_machine.h"

DESCRIBE(FsmTransition, fsmEvent, toState, linkConstraint);
DESCRIBE(FsmState, name, position, isSequence, transitions, actionData, actions).ContentOnly({"actions"});

// When content was edited, the machine gets the new states, but keeps its active state and the values of its variables.
static void KeepState(void* played, const void* edited) {
    Fsm& fsm = *static_cast<Fsm*>(played);
    Fsm oldFsm = std::exchange(fsm, *static_cast<const Fsm*>(edited));
    auto isActive = [&](auto& state) { return state.name == oldFsm.activeStateName; };
    // If the edit removed or renamed the active state, the content's activeStateName stays; if
    // that is empty, Begin takes the start state.
    if (std::ranges::any_of(fsm.states, isActive)) fsm.activeStateName = oldFsm.activeStateName;
    oldFsm.variables.arrayVariables.clear();  // they are settings, so those of the content count
    fsm.variables.AssignFrom(oldFsm.variables);
}
DESCRIBE(Fsm, usedInTemplate, name, startState, states, events, globalTransitions, variables, maxLoopCount,
         manualUpdate, keepDelayedEventsOnStateExit, preprocessed, ExposedEvents, RestartOnEnable, EnableDebugFlow,
         activeStateName, mouseEvents, handleLevelLoaded, handleTriggerEnter2D, handleTriggerExit2D,
         handleTriggerStay2D, handleCollisionEnter2D, handleCollisionExit2D, handleCollisionStay2D, handleTriggerEnter,
         handleTriggerExit, handleTriggerStay, handleCollisionEnter, handleCollisionExit, handleCollisionStay,
         handleParticleCollision, handleControllerColliderHit, handleJointBreak, handleJointBreak2D, handleOnGUI,
         handleFixedUpdate, handleLateUpdate, handleApplicationEvents, handleUiEvents, handleLegacyNetworking,
         handleAnimatorMove, handleAnimatorIK)
    .KeepPlayed(KeepState);
DESCRIBE(FsmTemplate, category, fsm);
DESCRIBE(StateMachineFSM, fsm, fsmTemplate, eventHandlerComponentsAdded);
METHODS(StateMachineFSM, SendEvent);

// ---- the machine

void Fsm::PackActions() {
    // The list is cleared after packing, so a second call, as for a copy of an already packed
    // template, adds no action twice.
    for (auto& state : states) {
        for (auto& action : state.actions)
            if (action) state.actionData.Add(*action);
        state.actions.clear();
    }
}

void StateMachineFSM::OnFieldsRead() {
    // Must be asked before LeaveState, which sets activeState to -1.
    bool wasRunning = IsRunning();
    LeaveState();
    if (fsmTemplate && fsm.states.empty()) {
        // Copying the template overwrites all of fsm, so the object's own variables are set aside
        // first. Only those that the template also has, by kind and name, get their values back.
        auto ownVariables = std::move(fsm.variables);
        fsm = fsmTemplate->fsm;
        fsm.usedInTemplate = fsmTemplate;
        fsm.variables.AssignFrom(ownVariables);
    }
    fsm.PackActions();
    actionsOfStates.clear();
    if (wasRunning) Begin();
}

void StateMachineFSM::Start() {
    hasStarted = true;
    Begin();
}

void StateMachineFSM::OnEnable() {
    if (hasStarted) Begin();
}

void StateMachineFSM::OnDisable() {
    waitingEvents.clear();
    LeaveState();
    // LeaveState keeps the name, so without RestartOnEnable the next Begin enters the same state
    // again.
    if (fsm.RestartOnEnable) fsm.activeStateName.clear();
}

// Content can only name objects. The class of a variable tells which component of the object is meant.
static void FindMeantComponents(FsmVariables& variables) {
    for (auto& variable : variables.objectVariables) {
        auto* type = Type::Find(variable.typeName);
        // A value that already is a component is no GameObject, so later calls of Begin leave it
        // alone.
        auto* object = As<GameObject>(variable.value);
        if (!type || !object) continue;
        if (auto meant = object->Get(*type)) variable.value = meant.get();
    }
}

// Begins in the state that was active when the room was saved or the machine was switched off, else in the start state.
void StateMachineFSM::Begin() {
    if (fsm.states.empty()) return;
    FindMeantComponents(fsm.variables);
    // The actions outlast switching off and on, so Initialise isn't repeated until OnFieldsRead
    // has emptied this list.
    if (actionsOfStates.empty()) {
        for (auto& state : fsm.states) actionsOfStates.push_back(state.actionData.Make());
        for (auto& actions : actionsOfStates) {
            for (auto& action : actions) {
                // Comes before ErrorCheck and Initialise, because settings that name a variable
                // look it up through machine.
                action->machine = this;
                if (auto wrong = action->ErrorCheck(); !wrong.empty())
                    LogError(Describe() + ", " + action->GetType().name + ": " + wrong);
                RunGuarded(this, "Initialise", [&] { action->Initialise(); });
            }
        }
    }
    // If the remembered state no longer exists, SwitchTo logs that and the start state is tried
    // instead.
    if (!fsm.activeStateName.empty() && SwitchTo(std::string(fsm.activeStateName))) return;
    SwitchTo(fsm.startState.empty() ? fsm.states[0].name : fsm.startState);
}

void StateMachineFSM::SetState(const std::string& name) {
    if (IsRunning())
        SwitchTo(name);
    else
        fsm.activeStateName = name;
}

void StateMachineFSM::SendEvent(std::string_view event) {
    if (ActiveAndEnabled()) waitingEvents.emplace_back(event);
}

void StateMachineFSM::HandleEventsNow() {
    if (!waitsForEvent || !waitingEvents.empty()) HandleEvents(stateChanges);
}

// False when there is no such state.
bool StateMachineFSM::SwitchTo(const std::string& name) {
    auto newState = std::ranges::find_if(fsm.states, [&](auto& state) { return state.name == name; });
    if (newState == fsm.states.end()) {
        List<std::string> names;
        for (auto& state : fsm.states) names.push_back(state.name);
        LogErrorOnce(Describe() + " has no state " + name + DidYouMean(name, names));
        return false;
    }
    LeaveState();
    // If an OnExit calls SetState, the machine isn't running at that moment, so the name is only
    // stored, and this line overwrites it.
    fsm.activeStateName = newState->name;
    if (!ActiveAndEnabled()) return true;  // OnExit switched the machine off: it will go on in this state
    activeState = int(newState - fsm.states.begin());
    waitsForEvent = false;
    // The same action objects serve every visit to the state, so the marks of the last visit must
    // go.
    for (auto& action : actionsOfStates[activeState]) action->entered = action->finished = false;
    RunActions(BegunActions::Skip);
    return true;
}

void StateMachineFSM::LeaveState() {
    if (!IsRunning()) return;
    auto& ended = actionsOfStates[activeState];
    // Set before the OnExit calls, so that they find the machine stopped and can't leave the state
    // a second time.
    activeState = -1;
    ++stateChanges;
    // In a sequence, actions that were never reached have not been entered and get no OnExit.
    for (auto action : ended)
        if (action->entered) RunGuarded(this, "OnExit", [&] { action->OnExit(); });
}

// Enters the actions of the state that haven't begun, and may update the others. An action may change the state.
void StateMachineFSM::RunActions(BegunActions begun) {
    int changesBefore = stateChanges;
    // The count is compared first: after a change activeState may be -1 or belong to another
    // state, whose actions the inner SwitchTo has already run.
    for (size_t i = 0; changesBefore == stateChanges && i < actionsOfStates[activeState].size(); ++i) {
        auto action = actionsOfStates[activeState][i];
        if (!action->entered) {
            // Marked before the call, so an OnEnter that changes the state still gets its OnExit.
            action->entered = true;
            RunGuarded(this, "OnEnter", [&] { action->OnEnter(); });
        } else if (begun == BegunActions::Update && !action->finished) {
            RunGuarded(this, "OnUpdate", [&] { action->OnUpdate(); });
        }
        // A sequence stops at its first unfinished action. If A finishes in OnEnter, B is entered
        // in the same pass, but C waits until B has finished.
        if (changesBefore == stateChanges && !action->finished && fsm.states[activeState].isSequence) return;
    }
}

bool StateMachineFSM::FollowTransition(const List<FsmTransition>& transitions, const std::string& event) {
    for (auto& transition : transitions)
        if (transition.fsmEvent.name == event) return SwitchTo(std::string(transition.toState));
    return false;
}

void StateMachineFSM::Update() {
    if (!IsRunning() || (waitsForEvent && waitingEvents.empty())) return;
    // Both calls of HandleEvents count from here, so changes made by the actions in between also
    // count towards maxLoopCount.
    int changesBefore = stateChanges;
    HandleEvents(changesBefore);
    if (IsRunning()) RunActions(BegunActions::Update);
    HandleEvents(changesBefore);  // those that the actions have sent
}

void StateMachineFSM::HandleEvents(int changesBeforeUpdate) {
    while (IsRunning() && HandleNextEvent()) {
        // With maxLoopCount 1000 the 1001st change stops the loop. The machine stays in the state
        // it has reached and goes on in the next update.
        if (stateChanges - changesBeforeUpdate <= fsm.maxLoopCount) continue;
        waitingEvents.clear();
        LogErrorOnce(Describe() + " runs in circles around its state " + fsm.activeStateName);
        return;
    }
}

// False when there is nothing to handle. The event "FINISHED" comes last.
bool StateMachineFSM::HandleNextEvent() {
    auto& transitions = fsm.states[activeState].transitions;
    if (!waitingEvents.empty()) {
        auto event = std::move(waitingEvents.front());
        waitingEvents.erase(waitingEvents.begin());
        // Global transitions come first. An event that matches neither list is used up without
        // effect.
        if (!FollowTransition(fsm.globalTransitions, event)) FollowTransition(transitions, event);
        return true;
    }
    // Also true for a state without actions, which therefore finishes at once.
    if (!std::ranges::all_of(actionsOfStates[activeState], [](auto& action) { return action->finished; })) return false;
    // Without a transition to follow, Update rests until an event arrives.
    waitsForEvent = !FollowTransition(transitions, "FINISHED");
    return !waitsForEvent;
}

void StateMachineFSM::ReportMissing(std::string_view variable) const {
    LogErrorOnce(Describe() + " has no variable " + std::string(variable) + " of that kind");
}
