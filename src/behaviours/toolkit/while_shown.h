#pragma once
#include "core/script.h"

// The base of things that go on by themselves while their room is shown, and begin anew when it's shown again:
// announcements, running lights, trucks behind a window.
class WhileShown : public KTBehaviour {
    COMPONENT(WhileShown, KTBehaviour)

    void OnRoomShownOrHidden(bool shown) override;

  protected:
    WhileShown() = default;
    virtual Routine Play() = 0;
};
