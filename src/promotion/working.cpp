/*
 * Keeps the state of whether something is loading, and lets other components on screen follow it.
 * A change through SetIsWorking raises StateChanged, on which one follower switches objects on or
 * off and the other sets a bool of an animator. Both need their _workingBehaviour set before
 * Start.
 */
#include "promotion/working.h"

#include "core/basics/named_events.h"
#include "engine/animate/animator.h"

DESCRIBE(WorkingBehaviour).NotSaved();
EVENTS(WorkingBehaviour, StateChanged);

// The new value is stored before the event goes out, so a listener that calls IsWorking already
// sees it. Setting the same value again raises nothing.
void WorkingBehaviour::SetIsWorking(bool working) {
    if (std::exchange(isWorking, working) != working) StateChanged(this, working);
}

namespace {

// Switches objects on or off when something begins to load, and when it has loaded.
class GameObjectEnabledWork : public KTBehaviour {
    COMPONENT(GameObjectEnabledWork, KTBehaviour)
    struct ActiveState {
        RECORD(ActiveState)
        Ref<GameObject> Target;
        bool State = false;
    };
    Ref<WorkingBehaviour> _workingBehaviour;
    List<ActiveState> _working, _notWorking;  // while it loads, and otherwise

    void Start() override {
        Listen(_workingBehaviour->StateChanged, &Self::WorkStateChanged);
        // StateChanged tells only of changes, so the state at the start has to be applied by hand.
        WorkStateChanged(_workingBehaviour, _workingBehaviour->IsWorking());
    }

  private:
    void WorkStateChanged(WorkingBehaviour*, bool isWorking) {
        // Nothing is undone from the other list: an object shown only while loading needs true in
        // _working and false in _notWorking.
        for (auto& [target, state] : isWorking ? _working : _notWorking)
            if (target) target->SetActive(state);
    }
};
DESCRIBE(GameObjectEnabledWork::ActiveState, Target, State);
DESCRIBE(GameObjectEnabledWork, _workingBehaviour, _working, _notWorking).NotSaved();

// Tells an animator whether something loads.
class AnimateWork : public KTBehaviour {
    COMPONENT(AnimateWork, KTBehaviour)
    Ref<WorkingBehaviour> _workingBehaviour;
    Ref<Animator> _loadingAnimator;
    std::string _isWorkingAnimatorKey = "IsLoading";  // a bool of the animator

    void Start() override {
        Listen(_workingBehaviour->StateChanged, &Self::WorkStateChanged);
        WorkStateChanged(_workingBehaviour, _workingBehaviour->IsWorking());
    }

  private:
    void WorkStateChanged(WorkingBehaviour*, bool isWorking) {
        _loadingAnimator->SetBool(_isWorkingAnimatorKey, isWorking);
    }
};
DESCRIBE(AnimateWork, _workingBehaviour, _loadingAnimator, _isWorkingAnimatorKey)
    .NotSaved()
    .NotInContent("the town's views show that they load by GameObjectEnabledWork");

}  // namespace
