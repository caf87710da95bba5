#pragma once
#include "core/game/behaviour.h"

// Something that loads what it shows. AnimateWork and GameObjectEnabledWork tell the player that it is still loading.
class WorkingBehaviour : public KTBehaviour {
    COMPONENT(WorkingBehaviour, KTBehaviour)
    Event<WorkingBehaviour*, bool> StateChanged;  // with the new IsWorking()
    bool IsWorking() const { return isWorking; }

  protected:
    void SetIsWorking(bool working);

  private:
    bool isWorking = false;
};
