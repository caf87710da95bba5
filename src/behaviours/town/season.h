#pragma once
#include "core/script.h"

// The base of everything that shows the season: a display, the trees in a garden, the view from a window. The whole
// town has the same season. The number of spring is 0, of winter 3.
class ShowsSeason : public KTBehaviour {
    COMPONENT(ShowsSeason, KTBehaviour)

    static void ChangeEverywhere(int season);  // also in things that are hidden now

  protected:
    ShowsSeason() = default;
    virtual void ShowSeason(int season) = 0;
};
