/*
 * Passes a season to every ShowsSeason, on inactive objects too. SeasonView takes it as a child's
 * index, so its children must stand in season order.
 */
#include "behaviours/generic/season.h"

DESCRIBE(ShowsSeason);

void ShowsSeason::ChangeEverywhere(int season) {
    for (auto* one : GameObject::FindAll<ShowsSeason>(Inactive::Include)) one->ShowSeason(season);
}

namespace {

// Has a child for each season.
class SeasonView : public ShowsSeason {
    COMPONENT(SeasonView, ShowsSeason)
  protected:
    void ShowSeason(int season) override { ShowOnlyChild(transform, season); }
};
DESCRIBE(SeasonView)
.NotSaved();

}  // namespace
