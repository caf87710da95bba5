#pragma once
#include "core/script.h"

// The base of everything that shows the season: a display, the trees in a garden, the view from a window. The number of
// spring is 0, of winter 3.
class ShowsSeason : public KTBehaviour {
    COMPONENT(ShowsSeason, KTBehaviour)

    // Changes the season of the whole town, also in things that are hidden now. What has a season of its own only
    // changes that.
    void ChangeSeason(int season);

  protected:
    ShowsSeason() = default;
    virtual bool HasSeasonOfTown() const { return true; }
    virtual void ShowSeason(int season) = 0;
};
