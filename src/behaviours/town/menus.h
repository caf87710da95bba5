#pragma once
#include "core/basics/user_interface.h"
#include "ui/hearts_bar.h"

// The interface over all rooms: the hearts bar, which is KTHeartsUI::Instance, and the canvas with the buttons.
KTUserInterface* FindOverlayCanvas();  // null when there is none
// Shows or hides both. Either may be null.
void ShowMenus(const Ref<KTHeartsUI>& hearts, const Ref<KTUserInterface>& canvas, bool on);
