#include "behaviours/characters/visibility.h"

#include "core/game/camera_bounds.h"
#include "core/game/game_manager.h"

DESCRIBE(KTEVisibility, isVisibleStatus, width).NotSaved().NotInContent("code makes it");
EVENTS(KTEVisibility, onVisibility, onDestroy);

bool KTEVisibility::IsObjectVisible() const {
    auto& view = KTCameraBounds::Instance()->Rect();
    float x = WorldPosition().x;
    return x + width / 2 > view.xMin() && x - width / 2 < view.xMax();
}

void KTEVisibility::Update() {
    if (!KTGameManager::GameStarted()) return;
    auto status = IsObjectVisible() ? VisibleStatus::Visible : VisibleStatus::Invisible;
    if (status == isVisibleStatus) return;
    isVisibleStatus = status;
    if (status == VisibleStatus::Visible)
        ObjBecameVisible();
    else
        ObjBecameInvisible();
}

void KTEVisibility::ObjBecameVisible() {
    CancelAfter(&Self::ObjectBecameInvisible);
    onVisibility(true);
}

void KTEVisibility::ObjBecameInvisible() {
    CancelAfter(&Self::ObjectBecameInvisible);
    if (gameObject->ActiveInHierarchy()) After(1, &Self::ObjectBecameInvisible);
}
