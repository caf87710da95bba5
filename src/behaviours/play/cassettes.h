#pragma once
#include "core/script.h"

// A disc for a player, which finds by it what to show or play.
class KTEDisc : public KTBehaviour {
    COMPONENT(KTEDisc, KTBehaviour)
    int clipIndex = 0;
};
