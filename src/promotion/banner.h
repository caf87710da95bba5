#pragma once
#include "promotion/configuration.h"
#include "promotion/working.h"

// The base of what shows the apps of one group. Apps on this device are left out. A banner follows its group: it shows
// the apps in the start room, while the configuration has that group.
class BaseBanner : public WorkingBehaviour {
    COMPONENT(BaseBanner, WorkingBehaviour)
    std::string room;  // its name, if it isn't the start room
    std::string _groupKey = "SideBanner";
    int _shownGamesNumber = 4;            // the first apps of the group
    bool showsAll = false;                // also the others, later
    float _changeDisplayedGameDelay = 2;  // seconds until another app is shown
    // Options of an app, and of the group.
    std::string _newGamePropertyKey = "new_game", _enabledPropertyKey = "enabled",
                _randomizeItemsPropertyKey = "randomize_order", _orderNewGames = "order_new";
    Event<bool> Display;  // whether it has apps to show, each time that it could begin

    void OnDestroy() override { showing.Stop(); }

  protected:
    BaseBanner() = default;
    void Follow(const std::string& kind);  // call it in Start. kind: for analytics
    Routine Present(GamesGroup group);
    virtual bool ShouldShow(const GamesGroup& /*group*/) const { return true; }
    virtual bool ShouldShowGame(const GameInfo& game) const = 0;
    virtual Routine Activate(GamesGroup group, List<GameInfo> games) = 0;
    virtual void Deactivate() = 0;

  private:
    void Refresh();
    bool IsInItsRoom() const;
    Routine Show();

    std::string kind;
    RoutineHandle showing;
};
