#pragma once
#include "core/game/singletons.h"
#include "engine/ui/selectable.h"
#include "promotion/configuration.h"
#include "promotion/files.h"
#include "promotion/redirect.h"
#include "shell/panels.h"

// A small message with a picture, which may have a button.
class UIPopUpBalloonOrvella : public UIPopup {
    COMPONENT(UIPopUpBalloonOrvella, UIPopup)
    Ref<Text> Message;
    Ref<Button> Ok;
    Ref<Image> icon;
    void ShowPopup(const std::string& message, const Ref<Sprite>& picture, std::function<void()> whenOk);  // or none
};

// Shows the family's other apps: a strip in the start room, and a screen with all of them. A child may look at them,
// and go to those that are on this device; only a grown-up gets out to the others.
class OrvellaSystem : public MonoSingleton<OrvellaSystem> {
    COMPONENT(OrvellaSystem, MonoSingleton<OrvellaSystem>)
    Ref<GameObject> PromotionScreenProvider;  // the screen's template
    Ref<UIPopUpBalloonOrvella> balloon;       // the same for what tells of new towns
    std::vector<std::string> hosts;           // whose pages a grown-up may be led to

    Event<> ConfigurationChanged;
    const OrvellaConfiguration& Configuration() const { return configuration; }
    const BundleIdentifierShortner& ShortNames() const { return shortNames; }
    Ref<WebTamrix> Files() const { return Get<WebTamrix>(); }

    // In the player's language; a key that nobody translates is the text itself. Never longer than a few lines.
    std::string Translate(const std::string& key) const;

    // The games of a group as they are shown: without this app, and without those of which nothing sound is known.
    Pending<std::vector<GameInfo>> LoadInfosAsync(const GamesGroup& group);

    // A copy of a view's template, in the shape that the host gives it.
    template <class T>
    Ref<T> Create(const Ref<T>& view, const Ref<Transform>& parent) {
        return CreateView(view->gameObject, parent)->template Get<T>();
    }

    void ShowPromotionScreen();  // one at a time
    void ListenGameClick(const GamesGroup& group, const GameInfo& game, const Customizer& customizer);
    void ListenImpression(const GamesGroup& group, const GameInfo& game, const Customizer& customizer);
    void AddRedirectHandler(std::unique_ptr<IOrvellaRedirectHandler> handler);
    void NoteDisplay(const std::string& banner, bool isShown) { displays[banner] = isShown ? "is_shown" : "hidden"; }

    void Start() override;

  private:
    struct Clicked {
        GamesGroup group;
        GameInfo game;
        Customizer customizer;
    };

    GameObject* CreateView(GameObject* view, Transform* parent);
    void HandleRoomChange();
    void UpdateConfig();
    Routine YUpdateConfig();
    Routine YLoadInfos(GamesGroup group, std::shared_ptr<Answer<std::vector<GameInfo>>> answer);
    IOrvellaRedirectHandler* HandlerFor(const GamesGroup& group, const GameInfo& game) const;  // null for none
    void Redirect();
    void ReportState();

    OrvellaConfiguration configuration;
    BundleIdentifierShortner shortNames;
    std::map<std::string, std::string> translations;
    std::map<std::string, std::string> layouts;   // of views, by their templates' names
    std::map<std::string, std::string> displays;  // what the banners showed since the start room was entered
    bool wasAtStart = false, hasNews = false;
    Ref<UIPopUpBalloonOrvella> news;  // while it is told in the start room
    Ref<GameObject> screen;
    Clicked clicked;                                                          // what the grown-ups' question is about
    std::vector<std::unique_ptr<IOrvellaRedirectHandler>> _redirectHandlers;  // the lowest Order first
    RoutineHandle updating;
};
