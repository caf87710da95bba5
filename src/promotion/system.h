#pragma once
#include "core/game/singletons.h"
#include "promotion/configuration.h"
#include "promotion/files.h"

// Shows the family's other apps: a strip in the start room, and a screen with all of them. A child may look at them;
// only a grown-up gets out to one.
class OrvellaSystem : public MonoSingleton<OrvellaSystem> {
    COMPONENT(OrvellaSystem, MonoSingleton<OrvellaSystem>)
    Ref<GameObject> PromotionScreenProvider;  // the screen's template
    std::vector<std::string> hosts;           // whose pages a grown-up may be led to

    Event<> ConfigurationChanged;
    const OrvellaConfiguration& Configuration() const { return configuration; }
    Ref<WebTamrix> Files() const { return Get<WebTamrix>(); }

    // In the player's language; a key that nobody translates is the text itself. Never longer than a few lines.
    std::string Translate(const std::string& key) const;

    // The games of a group as they are shown: without this app, and without those of which nothing sound is known.
    Pending<std::vector<GameInfo>> LoadInfosAsync(const GamesGroup& group);

    void ShowPromotionScreen();  // one at a time
    void ListenGameClick(const GamesGroup& group, const GameInfo& game, const Customizer& customizer);
    void ListenImpression(const GameInfo& game, const Customizer& customizer);  // counts the first one of each

    void Start() override;

  private:
    struct Clicked {
        GamesGroup group;
        GameInfo game;
        Customizer customizer;
    };
    struct Batch {
        std::string placement, games;
    };

    void UpdateConfig();
    Routine YUpdateConfig();
    Routine YLoadInfos(GamesGroup group, std::shared_ptr<Answer<std::vector<GameInfo>>> answer);
    void GoToClicked();
    void Redirect();
    void SendBatches();
    Routine YReportInstall();

    OrvellaConfiguration configuration;
    std::map<std::string, std::string> translations;
    Ref<GameObject> screen;
    Clicked clicked;  // what the grown-ups' question is about
    std::vector<Batch> batches;
    std::set<std::string> seen;
    RoutineHandle updating;
};
