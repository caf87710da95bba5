#pragma once
#include "core/game/behaviour.h"

// A probe at a person's place in the room. It stays there while the person waits in the menu strip. It tells at once
// when the camera sees the place, and after one second when the camera doesn't see it any more.
class KTEVisibility : public KTBehaviour {
    COMPONENT(KTEVisibility, KTBehaviour)
    enum class VisibleStatus { Unknown, Visible, Invisible };

    Event<bool> onVisibility;
    Event<> onDestroy;
    VisibleStatus isVisibleStatus = VisibleStatus::Unknown;  // Unknown: the next Update tells it again
    float width = 1;

    bool IsObjectVisible() const;
    void ObjBecameVisible();
    void ObjBecameInvisible();  // tells it after a second, unless the camera is back by then

    void Update() override;
    void OnDestroy() override { onDestroy(); }

  private:
    void ObjectBecameInvisible() { onVisibility(false); }
};
