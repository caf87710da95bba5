#pragma once
#include "core/script.h"

// Something that goes on by itself as long as its room is seen, and begins anew when that comes into view again:
// announcements, running lights, trucks behind a window.
class WhileShown : public KTBehaviour {
    COMPONENT(WhileShown, KTBehaviour)

    void RoomShown(bool shown) override;

  protected:
    WhileShown() = default;
    virtual Routine Play() = 0;
};
