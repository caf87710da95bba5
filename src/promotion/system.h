#pragma once
#include "core/game/singletons.h"
#include "engine/ui/selectable.h"
#include "promotion/configuration.h"
#include "promotion/files.h"
#include "promotion/gate.h"
#include "promotion/redirect.h"
#include "shell/panels.h"

// A small message with a picture, which may have a button.
class UIPopUpBalloonOrvella : public UIPopup {
    COMPONENT(UIPopUpBalloonOrvella, UIPopup)
    Ref<Text> Message;
    Ref<Button> Ok;
    Ref<Image> icon;
    float shownScale = 0.5f;  // it swings to this size when it is shown
    void ShowPopup(const std::string& message, const Ref<Sprite>& picture, std::function<void()> whenOk);  // or null
};

// The options of a group that say in which order its games are shown, and the option of a new game.
struct OrderOptions {
    std::string randomize = "randomize_order", newFirst = "order_new", newGame = "new_game";
};

// Shows the family's other apps: a strip in the start room, and a screen with all of them. A child may look at them,
// and open those that are on this device. Only a grown-up can open the pages of the others.
class OrvellaSystem : public MonoSingleton<OrvellaSystem> {
    COMPONENT(OrvellaSystem, MonoSingleton<OrvellaSystem>)
    Ref<GameObject> PromotionScreenProvider;  // the screen's template
    Ref<GameObject> ParentalGateProvider;     // a template with a ParentalGate; null: the app's own question
    // The banners' templates; null: no such banner. Of several corner banners the first is shown, unless the
    // configuration names another one by its option CornerVariantPropertyKey.
    Ref<GameObject> VerticalBannerProvider, HorizontalBannerProvider;
    struct ProviderVariant {
        RECORD(ProviderVariant)
        std::string Variant;
        Ref<GameObject> Provider;
    };
    List<ProviderVariant> CornerBanners;
    std::string CornerVariantPropertyKey;
    Ref<Transform> canvas;               // the parent of all banners; null: this object
    Ref<UIPopUpBalloonOrvella> balloon;  // the template of the message about new towns
    List<std::string> hosts;             // grown-ups can only be led to their pages
    // Options: whether a group asks grown-ups first, and the page of a group or of the whole configuration.
    std::string UseParentalGateKey = "parental_gate", UrlPropertyKey = "click_url";
    // Files. {0} in the first is this app's identifier; without such a file, Configuration.json counts.
    std::string FallbackConfigurationKey = "configurations/{0}.json",
                IdentifierShortnerKey = "Orvella/BundleIdentifierShortner.json", LocalPathInProvider = "Orvella/";
    // Texts: in each folder a file for each language, like Spanish.json. Later folders replace texts of earlier ones.
    std::string DefaultTranslationFile = "English.json";  // for what the player's language lacks
    List<std::string> TranslationFolders{"texts", "news"};

    Event<> ConfigurationChanged;
    const OrvellaConfiguration& Configuration() const { return configuration; }
    const BundleIdentifierShortner& ShortNames() const { return shortNames; }
    Ref<WebTamrix> Files() const { return Get<WebTamrix>(); }

    // The player's language, also when the town itself has no texts in it.
    static std::string Language();
    // The text for a key in that language, or else `missing`. A long text is cut after a few lines.
    std::string Translate(const std::string& key, const std::string& missing = "") const;

    // The games of a group in the order in which they are shown. Games without a sound file are left out.
    Pending<List<GameInfo>> LoadInfosAsync(const GamesGroup& group, const OrderOptions& order = {});

    // A copy of a view's template in its full size, with the host's layout if there is one.
    template <class T>
    Ref<T> Create(const Ref<T>& view, const Ref<Transform>& parent) {
        auto* copy = CreateView(view->gameObject, parent);
        copy->transform->SetLocalScale({1, 1, 1});
        return copy->template Get<T>();
    }

    void ShowPromotionScreen();  // one at a time
    void ListenGameClick(const GamesGroup& group, const GameInfo& game, const Customizer& customizer);
    void ListenImpression(const GamesGroup& group, const GameInfo& game, const Customizer& customizer);
    void AddRedirectHandler(std::unique_ptr<IOrvellaRedirectHandler> handler);
    void RecordDisplay(const std::string& banner, bool isShown) {
        bannerDisplays[banner] = isShown ? "is_shown" : "hidden";
    }

    void Start() override;

  private:
    struct Clicked {
        GamesGroup group;
        GameInfo game;
        Customizer customizer;
    };

    struct ConfigFiles {
        Pending<std::string> ownConfiguration;  // for this app alone
        Pending<std::string> commonConfiguration, shortNamesFile;
        List<Pending<std::string>> texts;                            // later texts replace earlier ones
        List<std::pair<std::string, Pending<std::string>>> layouts;  // by the names of their templates
    };

    GameObject* CreateView(GameObject* view, Transform* parent);
    Ref<GameObject> ChosenCornerBanner() const;  // null for none
    void CreateBanners();
    void HandleRoomChange();
    void UpdateConfig();
    std::string ConfigurationKey() const;  // the file for this app alone
    ConfigFiles RequestConfigFiles() const;
    Routine YUpdateConfig();
    void ReadTextsAndLayouts(const ConfigFiles& files);
    Routine LoadInfos(GamesGroup group, OrderOptions order, std::shared_ptr<Answer<List<GameInfo>>> answer);
    void ShowGate();
    IOrvellaRedirectHandler* HandlerFor(const GamesGroup& group, const GameInfo& game) const;  // null for none
    void Redirect();
    void ReportState();

    OrvellaConfiguration configuration;
    BundleIdentifierShortner shortNames;
    std::map<std::string, std::string> translations;
    std::map<std::string, std::string> layouts;         // of views, by their templates' names
    std::map<std::string, std::string> bannerDisplays;  // since the start room was entered
    List<Ref<GameObject>> banners;
    bool wasAtStart = false;
    bool hasNews = false;                    // new towns, of which the player hasn't been told
    Ref<UIPopUpBalloonOrvella> newsMessage;  // while it is shown in the start room
    Ref<GameObject> screen;
    Ref<ParentalGate> gate;
    Clicked clickedGame;                                               // opens after the grown-ups' question
    List<std::unique_ptr<IOrvellaRedirectHandler>> _redirectHandlers;  // the lowest Order first
    RoutineHandle updating;
};
