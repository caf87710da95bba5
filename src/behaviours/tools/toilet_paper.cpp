/*
 * Keeps a roll's picture in step with isEmpty, which Start applies and the two Change methods set.
 */
#include "behaviours/tools/toilet_paper.h"

#include "core/game/debug_log.h"

DESCRIBE(KTEToiletPaper, fullSprite, emptySprite, holderSprite, isEmpty, spawner);

void KTEToiletPaper::Start() {
    spawner = Below<KTClickSpawner>();
    // A roll that gets destroyed turns full, so it doesn't come back as an empty core.
    Listen(Draggable()->OnDestroyEvent, &Self::ChangeToFull);
    if (!holderSprite)
        KTCDebugLogDisplayer::OwnPrinterError("Please set up your toiletpaper properly (holderSprite)!", this);
    isEmpty ? ChangeToEmpty() : ChangeToFull();
}

void KTEToiletPaper::ChangeToEmpty() {
    isEmpty = true;
    ShowPicture(Draggable(), emptySprite);
}

void KTEToiletPaper::ChangeToFull() {
    isEmpty = false;
    ShowPicture(Draggable(), fullSprite);
}
