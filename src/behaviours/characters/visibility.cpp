/*
 * Compares a stretch of the given width around the object with the camera's left and right edges
 * in each Update, and raises onVisibility when the answer changes. Coming into view is told at
 * once. Leaving it starts a delayed call, which a return into view cancels. All probes share two
 * counters that spread these calls over several frames.
 */
#include "behaviours/characters/visibility.h"

#include "core/game/camera_bounds.h"
#include "core/game/game_manager.h"
#include "core/script.h"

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

static int lastFrame = 0, unseenInFrame = 0;
static const AtReset forgetUnseen([] { lastFrame = unseenInFrame = 0; });

// When the town begins, hundreds of people are out of sight. If all went into the menu strip in one frame, the town
// would stutter.
static float SecondsUntilGone() {
    constexpr int kInOneFrame = 40;
    if (std::exchange(lastFrame, Time::FrameCount()) != Time::FrameCount()) unseenInFrame = 0;
    // Whole-number division: the first 40 calls of a frame wait 1 second, and the 100th gets 99 /
    // 40 = 2, so two kFrame more.
    return 1 + float(unseenInFrame++ / kInOneFrame) * Time::kFrame;
}

void KTEVisibility::ObjBecameInvisible() {
    CancelAfter(&Self::ObjectBecameInvisible);
    if (gameObject->ActiveInHierarchy()) After(SecondsUntilGone(), &Self::ObjectBecameInvisible);
}
