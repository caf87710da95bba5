#pragma once
#include "core/objects/behaviour.h"

// A heart that waits, hidden, somewhere in a room until it is its turn to be found.
class KTEHeart : public KTBehaviour {
    COMPONENT(KTEHeart, KTBehaviour)
    static void GenereateHearts();  // up to three more, while fewer than five can be seen

    void EnableMe();

    void Awake() override;
    void OnDestroy() override;

  private:
    void Show(bool on);
};
