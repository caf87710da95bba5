#include "engine/machine/state_machine.h"

// ---- the machine

void Fsm::PackActions() {
    for (auto& state : states) {
        for (auto& action : state.actions)
            if (action) state.actionData.Add(*action);
        state.actions.clear();
    }
}

void StateMachineFSM::OnFieldsRead() {
    bool isRunning = state >= 0;
    LeaveState();
    if (fsmTemplate && fsm.states.empty()) {
        auto ownVariables = std::move(fsm.variables);
        fsm = fsmTemplate->fsm;
        fsm.usedInTemplate = fsmTemplate;
        fsm.variables.AssignFrom(ownVariables);
    }
    fsm.PackActions();
    actions.clear();
    if (isRunning) Begin();
}

void StateMachineFSM::Start() {
    hasStarted = true;
    Begin();
}

void StateMachineFSM::OnEnable() {
    if (hasStarted) Begin();
}

void StateMachineFSM::OnDisable() {
    events.clear();
    LeaveState();
    if (fsm.RestartOnEnable) fsm.activeStateName.clear();
}

// Begins in the state that was active when the room was saved or the machine was switched off, else in the start state.
void StateMachineFSM::Begin() {
    if (fsm.states.empty()) return;
    if (actions.empty()) {
        for (auto& state : fsm.states) actions.push_back(state.actionData.Make());
        for (auto& list : actions) {
            for (auto& action : list) {
                action->machine = this;
                if (auto wrong = action->ErrorCheck(); !wrong.empty())
                    LogError(Describe() + ", " + action->GetType().name + ": " + wrong);
                RunGuarded(this, "Initialise", [&] { action->Initialise(); });
            }
        }
    }
    if (!fsm.activeStateName.empty() && SwitchTo(std::string(fsm.activeStateName))) return;
    SwitchTo(fsm.startState.empty() ? fsm.states[0].name : fsm.startState);
}

void StateMachineFSM::SetState(const std::string& name) {
    if (state >= 0)
        SwitchTo(name);
    else
        fsm.activeStateName = name;
}

void StateMachineFSM::SendEvent(std::string_view event) {
    if (ActiveAndEnabled()) events.emplace_back(event);
}

// False when there is no such state.
bool StateMachineFSM::SwitchTo(const std::string& name) {
    auto newState = std::ranges::find_if(fsm.states, [&](auto& state) { return state.name == name; });
    if (newState == fsm.states.end()) {
        std::vector<std::string> names;
        for (auto& state : fsm.states) names.push_back(state.name);
        LogErrorOnce(Describe() + " has no state " + name + DidYouMean(name, names));
        return false;
    }
    LeaveState();
    fsm.activeStateName = newState->name;
    if (!ActiveAndEnabled()) return true;  // OnExit switched the machine off: it will go on in this state
    state = int(newState - fsm.states.begin());
    isIdle = false;
    for (auto& action : actions[state]) action->entered = action->finished = false;
    RunActions(BegunActions::Skip);
    return true;
}

void StateMachineFSM::LeaveState() {
    if (state < 0) return;
    auto& ended = actions[state];
    state = -1;
    ++switches;
    for (auto action : ended)
        if (action->entered) RunGuarded(this, "OnExit", [&] { action->OnExit(); });
}

// Enters the actions of the state that haven't begun, and may update the others. An action may change the state.
void StateMachineFSM::RunActions(BegunActions begun) {
    int switchesBefore = switches;
    for (size_t i = 0; switchesBefore == switches && i < actions[state].size(); ++i) {
        auto action = actions[state][i];
        if (!action->entered) {
            action->entered = true;
            RunGuarded(this, "OnEnter", [&] { action->OnEnter(); });
        } else if (begun == BegunActions::Update && !action->finished) {
            RunGuarded(this, "OnUpdate", [&] { action->OnUpdate(); });
        }
        if (switchesBefore == switches && !action->finished && fsm.states[state].isSequence) return;
    }
}

bool StateMachineFSM::FollowTransition(const std::vector<FsmTransition>& transitions, const std::string& event) {
    for (auto& transition : transitions)
        if (transition.fsmEvent.name == event) return SwitchTo(std::string(transition.toState));
    return false;
}

void StateMachineFSM::Update() {
    if (state < 0 || (isIdle && events.empty())) return;
    int switchesBefore = switches;
    HandleEvents(switchesBefore);
    if (state >= 0) RunActions(BegunActions::Update);
    HandleEvents(switchesBefore);  // those that the actions have sent
}

void StateMachineFSM::HandleEvents(int switchesBefore) {
    while (state >= 0) {
        if (!events.empty()) {
            auto event = std::move(events.front());
            events.erase(events.begin());
            if (!FollowTransition(fsm.globalTransitions, event)) FollowTransition(fsm.states[state].transitions, event);
        } else {
            auto isFinished = [](auto& action) { return action->finished; };
            if (!std::all_of(actions[state].begin(), actions[state].end(), isFinished)) return;
            if (!FollowTransition(fsm.states[state].transitions, "FINISHED")) {
                isIdle = true;
                return;
            }
        }
        if (switches - switchesBefore <= fsm.maxLoopCount) continue;
        events.clear();
        LogErrorOnce(Describe() + " runs in circles around its state " + fsm.activeStateName);
        return;
    }
}

void StateMachineFSM::ReportMissing(std::string_view variable) const {
    LogErrorOnce(Describe() + " has no variable " + std::string(variable) + " of that kind");
}
