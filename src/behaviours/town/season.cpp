#include "behaviours/town/season.h"

DESCRIBE(ShowsSeason);

void ShowsSeason::ChangeEverywhere(int season) {
    for (auto* display : GameObject::FindAll<ShowsSeason>(Inactive::Include)) display->ShowSeason(season);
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
