#pragma once
#include "core/objects/behaviour.h"

// Stands where a character is, or was before it went to wait in the menu strip, and tells whether that place is seen:
// at once when it comes into view, after a second when it has left it.
class KTEVisibility : public KTBehaviour {
    COMPONENT(KTEVisibility, KTBehaviour)
    enum class VisibleStatus { Unknown, Visible, Invisible };

    Event<bool> onVisibility;
    Event<> onDestroy;
    VisibleStatus isVisibleStatus = VisibleStatus::Unknown;  // Unknown: the next look tells it again
    float width = 1;

    bool IsObjectVisible() const;
    void ObjBecameVisible();
    void ObjBecameInvisible();  // tells it after a second, unless it is seen again by then

    void Update() override;
    void OnDestroy() override { onDestroy(); }

  private:
    void ObjectBecameInvisible() { onVisibility(false); }
};
