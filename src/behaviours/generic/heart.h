#pragma once
#include "core/objects/interactive.h"

// A heart that waits, hidden, somewhere in a room until it is its turn to be found. A touch makes it jump for joy, and
// then it waits again.
class KTEHeart : public KTInteractive {
    COMPONENT(KTEHeart, KTInteractive)
    static void GenereateHearts();  // up to three more, while fewer than five can be seen

    void EnableMe();

    void Awake() override;
    void OnDestroy() override;
    void OnPointerDown(Object*, Vector2) override;

  private:
    void Show(bool on);
    void Hide();
    Routine YLeave();
};
