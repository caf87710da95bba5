#pragma once
#include "core/script.h"

// Whatever shows the season: a display, the trees in a garden, the view from a window. It is the same everywhere; they
// are numbered from spring, 0, to winter, 3.
class ShowsSeason : public KTBehaviour {
    COMPONENT(ShowsSeason, KTBehaviour)

    static void ChangeEverywhere(int season);  // also where it was saved

  protected:
    ShowsSeason() = default;
    virtual void ShowSeason(int season) = 0;
};
