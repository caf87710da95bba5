#include "engine/machine/state_machine.h"

// ------------------------------------------------------------------------------------------------------- the machine

void Fsm::PackActions() {
    for (auto& state : states) {
        for (auto& action : state.actions)
            if (action) state.actionData.Add(*action);
        state.actions.clear();
    }
}

void StateMachineFSM::OnFieldsRead() {
    bool runs = state >= 0;
    Leave();
    if (fsmTemplate && fsm.states.empty()) {
        auto own = std::move(fsm.variables);
        fsm = fsmTemplate->fsm;
        fsm.usedInTemplate = fsmTemplate;
        own.EachList([&](auto& list) {
            for (auto& variable : list) {
                if (auto* same = fsm.variables.Find<std::decay_t<decltype(variable)>>(variable.name))
                    same->Assign(variable);
            }
        });
    }
    fsm.PackActions();
    actions.clear();
    if (runs) Begin();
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
    Leave();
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
                Guarded(this, "Initialise", [&] { action->Initialise(); });
            }
        }
    }
    if (!fsm.activeStateName.empty() && Switch(std::string(fsm.activeStateName))) return;
    Switch(fsm.startState.empty() ? fsm.states[0].name : fsm.startState);
}

void StateMachineFSM::SetState(const std::string& name) {
    if (state >= 0)
        Switch(name);
    else
        fsm.activeStateName = name;
}

void StateMachineFSM::SendEvent(std::string_view event) {
    if (ActiveAndEnabled()) events.emplace_back(event);
}

// False when there is no such state.
bool StateMachineFSM::Switch(const std::string& name) {
    auto next = std::find_if(fsm.states.begin(), fsm.states.end(), [&](auto& s) { return s.name == name; });
    if (next == fsm.states.end()) {
        std::vector<std::string> names;
        for (auto& known : fsm.states) names.push_back(known.name);
        LogErrorOnce(Describe() + " has no state " + name + DidYouMean(name, names));
        return false;
    }
    Leave();
    fsm.activeStateName = next->name;
    if (!ActiveAndEnabled()) return true;  // OnExit switched the machine off: it will go on in this state
    state = int(next - fsm.states.begin());
    rests = false;
    for (auto& action : actions[state]) action->entered = action->finished = false;
    RunActions(false);
    return true;
}

void StateMachineFSM::Leave() {
    if (state < 0) return;
    ++switches;
    for (auto action : actions[std::exchange(state, -1)])
        if (action->entered) Guarded(this, "OnExit", [&] { action->OnExit(); });
}

// Enters the actions that haven't begun. If update is true, it updates the others.
void StateMachineFSM::RunActions(bool update) {
    int mark = switches;
    for (size_t i = 0; mark == switches && i < actions[state].size(); ++i) {
        auto action = actions[state][i];
        if (!std::exchange(action->entered, true))
            Guarded(this, "OnEnter", [&] { action->OnEnter(); });
        else if (update && !action->finished)
            Guarded(this, "OnUpdate", [&] { action->OnUpdate(); });
        if (mark == switches && !action->finished && fsm.states[state].isSequence) return;
    }
}

bool StateMachineFSM::Follow(const std::vector<FsmTransition>& transitions, const std::string& event) {
    for (auto& transition : transitions)
        if (transition.fsmEvent.name == event) return Switch(std::string(transition.toState));
    return false;
}

void StateMachineFSM::Update() {
    if (state < 0 || (rests && events.empty())) return;
    int mark = switches;
    Answer(mark);
    if (state >= 0) RunActions(true);
    Answer(mark);  // events that the actions have sent
}

void StateMachineFSM::Answer(int mark) {
    while (state >= 0) {
        if (!events.empty()) {
            auto event = std::move(events.front());
            events.erase(events.begin());
            if (!Follow(fsm.globalTransitions, event)) Follow(fsm.states[state].transitions, event);
        } else {
            bool finished =
                std::all_of(actions[state].begin(), actions[state].end(), [](auto& a) { return a->finished; });
            if (!finished) return;
            if (!Follow(fsm.states[state].transitions, "FINISHED")) {
                rests = true;
                return;
            }
        }
        if (switches - mark <= fsm.maxLoopCount) continue;
        events.clear();
        LogErrorOnce(Describe() + " runs in circles around its state " + fsm.activeStateName);
        return;
    }
}

void StateMachineFSM::Missing(std::string_view variable) const {
    LogErrorOnce(Describe() + " has no variable " + std::string(variable) + " of that kind");
}
