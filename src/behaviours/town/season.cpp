#include "behaviours/town/season.h"

DESCRIBE(ShowsSeason);

void ShowsSeason::ChangeSeason(int season) {
    if (!HasSeasonOfTown()) {
        ShowSeason(season);
        return;
    }
    for (auto* display : GameObject::FindAll<ShowsSeason>(Inactive::Include))
        if (display->HasSeasonOfTown()) display->ShowSeason(season);
}

namespace {

// A view with one child for each season. It shows the child of the current one.
class SeasonView : public ShowsSeason {
    COMPONENT(SeasonView, ShowsSeason)
  protected:
    void ShowSeason(int season) override { ShowOnlyChild(transform, season); }
};
DESCRIBE(SeasonView).NotSaved();

}  // namespace
