/*
 * Loads the configuration, texts and layouts for promoting other apps, builds the banners from
 * them and decides what a tap on an app does. Start begins the first update, and each piece of
 * news from the file store begins another: it waits for all files, replaces the stored data,
 * rebuilds the banners and then raises ConfigurationChanged. Views get their games from
 * LoadInfosAsync and pass taps to ListenGameClick, which opens an installed app at once or keeps
 * the game in clickedGame for Redirect. There the first willing handler takes over.
 */
#include "promotion/system.h"

#include "core/basics/named_events.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/device/device.h"
#include "engine/device/language.h"
#include "engine/scene/content.h"
#include "engine/ui/selectable.h"
#include "map/app_places.h"
#include "promotion/layouts.h"
#include "shell/main_canvas.h"
#include "shell/parental_gate.h"
#include "ui/interface_button.h"

DESCRIBE(OrvellaSystem::ProviderVariant, Variant, Provider);
DESCRIBE(OrvellaSystem, PromotionScreenProvider, ParentalGateProvider, VerticalBannerProvider, HorizontalBannerProvider,
         CornerBanners, CornerVariantPropertyKey, canvas, balloon, hosts, UseParentalGateKey, UrlPropertyKey,
         FallbackConfigurationKey, IdentifierShortnerKey, LocalPathInProvider, DefaultTranslationFile,
         TranslationFolders)
    .NotSaved()
    .Needs<WebTamrix>()
    .Ignores({"UrlSchemeKey", "AndroidConfigurationKey", "AmazonConfigurationKey", "IosConfigurationKey",
              "HuaweiConfigurationKey"});  // of other devices
EVENTS(OrvellaSystem, ConfigurationChanged);

DESCRIBE(UIPopUpBalloonOrvella, Message, Ok, icon, shownScale).NotSaved();

void UIPopUpBalloonOrvella::ShowPopup(const std::string& message, const Ref<Sprite>& picture,
                                      std::function<void()> whenOk) {
    Show();
    Message->SetText(message);
    icon->SetSprite(picture);
    Ok->gameObject->SetActive(bool(whenOk));
    // The balloon may be shown again with another action; without this, the earlier one would run
    // as well.
    Ok->onClick.Clear();
    if (whenOk)
        Ok->onClick.Add(this, [this, whenOk] {
            gameObject->SetActive(false);
            whenOk();
        });
    Tween::ScaleTo(this, {shownScale, shownScale}, 0.5f).Ease(Ease::OutElastic);
}

void OrvellaSystem::Start() {
    Files()->localPath = LocalPathInProvider;
    Listen(Files()->OnNews, &Self::UpdateConfig);
    Listen(KTCameraManager::Instance()->onRoomAfterChanged, &Self::HandleRoomChange);
    KTInterfaceButton::SubscribeToClick(KTInterfaceButton::ButtonType::Orvella, this, &Self::ShowPromotionScreen);
    for (auto& handler : RedirectHandlers::CreateHandlers()) AddRedirectHandler(std::move(handler));
    for (auto& handler : _redirectHandlers) handler->Initialize(this);
    UpdateConfig();
}

// ---- the configuration

void OrvellaSystem::UpdateConfig() {
    // An update still waiting for its files is dropped, so two of them never replace the
    // configuration and banners in turns.
    updating.Stop();
    updating = StartRoutine(YUpdateConfig());
}

std::string OrvellaSystem::ConfigurationKey() const {
    constexpr std::string_view kApp = "{0}";
    auto key = FallbackConfigurationKey;
    if (auto place = key.find(kApp); place != key.npos) key.replace(place, kApp.size(), Apps::thisApp);
    return key;
}

OrvellaSystem::ConfigFiles OrvellaSystem::RequestConfigFiles() const {
    ConfigFiles files;
    files.ownConfiguration = Files()->GetFileAsync<OrvellaConfiguration>(ConfigurationKey());
    files.commonConfiguration = Files()->GetFileAsync<OrvellaConfiguration>("Configuration.json");
    files.shortNamesFile = Files()->GetFileAsync<BundleIdentifierShortner>(IdentifierShortnerKey);
    // The language is the outer loop, so a text in the player's language beats an English one from
    // any folder. With Spanish the order is texts/English.json, news/English.json,
    // texts/Spanish.json, news/Spanish.json, and the last file that has a key wins.
    for (auto& file : {DefaultTranslationFile, Language() + ".json"})
        for (auto& folder : TranslationFolders)
            files.texts.push_back(Files()->GetFileAsync<TranslationData>(folder + "/" + file));
    for (std::string view : {"Tile", "SmallTile", "Section", "Header", "Corner", "FramedCorner", "Wide"})
        files.layouts.emplace_back("promotion/" + view,
                                   Files()->GetFileAsync({"layouts/" + view + ".json", Layout::IsValid}));
    return files;
}

Routine OrvellaSystem::YUpdateConfig() {
    auto files = RequestConfigFiles();
    for (auto& file : {files.ownConfiguration, files.commonConfiguration, files.shortNamesFile})
        co_await UntilDone(file);
    for (auto& text : files.texts) co_await UntilDone(text);
    for (auto& [view, layout] : files.layouts) co_await UntilDone(layout);
    ReadTextsAndLayouts(files);
    auto& newest = files.ownConfiguration->value.empty() ? files.commonConfiguration : files.ownConfiguration;
    // If both files are empty, the configuration of an earlier update stays in use, and the
    // banners are still rebuilt below.
    if (newest->value.empty()) {
        LogError("Failed to get cross promo config " + ConfigurationKey());
    } else {
        // The older configuration is kept for the comparison. On the first load it has no groups,
        // so a new player isn't told that every town is new. The |= keeps news that hasn't been
        // shown yet when a later update brings none.
        auto older = std::exchange(configuration, ParseJson<OrvellaConfiguration>(newest->value));
        hasNews |= !older.Groups.empty() && configuration.HasMoreThan(older);
    }
    CreateBanners();
    ConfigurationChanged();
    // The news may arrive while the player is already in the start room, where no room change
    // would bring up the balloon.
    HandleRoomChange();
}

std::string OrvellaSystem::Language() {
    auto chosen = Preferences::GetString("language");
    return chosen.empty() ? std::string(NameOf(LanguageOf(Device::Language()))) : chosen;
}

void OrvellaSystem::ReadTextsAndLayouts(const ConfigFiles& files) {
    // An empty file leaves the earlier short names in place. Texts and layouts are cleared instead
    // and read anew, so entries that are no longer in the files disappear.
    if (!files.shortNamesFile->value.empty())
        shortNames = ParseJson<BundleIdentifierShortner>(files.shortNamesFile->value);
    translations.clear();
    for (auto& file : files.texts) {
        if (file->value.empty()) continue;
        for (auto& entry : ParseJson<TranslationData>(file->value).Entries) translations[entry.Key] = entry.Translation;
    }
    layouts.clear();
    for (auto& [view, layout] : files.layouts)
        if (!layout->value.empty()) layouts[view] = Layout::ApplyTo(view, layout->value);
}

// The component of that class in a copy of a template. Templates come from content, so the log tells when it is
// missing.
static KTBehaviour* FindIn(GameObject* copy, const std::string& type) {
    for (auto* part : copy->AllWithin<KTBehaviour>())
        if (part->GetType().Is(*Type::Find(type))) return part;
    LogError("Game object " + copy->name + " does not have a " + type + " on it!");
    return nullptr;
}

GameObject* OrvellaSystem::CreateView(GameObject* view, Transform* parent) {
    auto shape = layouts.find(Content::TemplateName(*view));
    return shape == layouts.end() ? Instantiate(view, parent) : Content::Build(shape->second, parent);
}

// A missing option, or a name that no banner has, leads to the first banner. The check for an
// empty variant keeps a missing option from choosing a banner that has no name itself.
Ref<GameObject> OrvellaSystem::ChosenCornerBanner() const {
    auto variant = configuration.Text(CornerVariantPropertyKey);
    for (auto& banner : CornerBanners)
        if (!variant.empty() && banner.Variant == variant) return banner.Provider;
    return CornerBanners.empty() ? nullptr : CornerBanners[0].Provider;
}

// Makes the banners anew, because another corner banner may have been chosen, and the host may have sent new layouts.
void OrvellaSystem::CreateBanners() {
    for (auto& banner : std::exchange(banners, {}))
        if (banner) DestroyNow(banner);
    // FindIn serves only for its log entry here. A copy without a BaseBanner stays in the list and
    // is destroyed with the others at the next update.
    for (auto& banner : {ChosenCornerBanner(), HorizontalBannerProvider, VerticalBannerProvider})
        if (banner) FindIn(banners.emplace_back(CreateView(banner, canvas ? canvas.get() : transform)), "BaseBanner");
}

// Shows the message about new towns in the start room, at most once in a run.
void OrvellaSystem::HandleRoomChange() {
    auto room = KTCameraManager::Instance()->CurrentRoom();
    bool isAtStart = room && KTGeneralGameManager::Instance()->IsStartRoom(room);
    if (isAtStart && balloon && hasNews) {
        hasNews = false;
        newsMessage = Instantiate(balloon.get(), transform);
        // Without its template the balloon can't be made again, even if a later update sets
        // hasNews.
        balloon = nullptr;
        newsMessage->ShowPopup(Translate("new_towns"), Assets::Load<Sprite>("promotion/more"),
                               [this] { ShowPromotionScreen(); });
    }
    if (newsMessage && !isAtStart) Destroy(newsMessage->gameObject);
    if (wasAtStart && !isAtStart) ReportState();
    wasAtStart = isAtStart;
}

// A banner without a RecordDisplay since the last report counts as error_not_shown, which tells it
// apart from one that was hidden on purpose. Clearing the map at the end makes the next visit
// start from nothing.
void OrvellaSystem::ReportState() {
    auto shown = [&](const char* banner) {
        auto display = bannerDisplays.find(banner);
        return display == bannerDisplays.end() ? "error_not_shown" : display->second;
    };
    bool isOnline = Network::Reachable() != Reachability::None;
    AnalyticsService::LogEvent("orvella_state",
                               {{"orvella_corner_shown", shown("corner")},
                                {"orvella_vertical_shown", shown("vertical")},
                                {"orvella_horizontal_shown", shown("horizontal")},
                                {"internet_state", isOnline ? "internet_is_working" : "internet_is_not_working"}});
    bannerDisplays.clear();
}

std::string OrvellaSystem::Translate(const std::string& key, const std::string& missing) const {
    constexpr size_t kMostBytes = 240;
    auto translation = translations.find(key);
    std::string text = translation == translations.end() ? missing : translation->second;
    if (text.size() <= kMostBytes) return text;
    // Up to 240 bytes stay, and the ellipsis comes on top. If a two-byte letter fills bytes 239
    // and 240, counted from 0, text[240] is a continuation byte, so end steps back to 239 and the
    // whole letter is dropped.
    size_t end = kMostBytes;
    while (end > 0 && (text[end] & 0xc0) == 0x80) --end;  // not inside of a letter's bytes
    return text.substr(0, end) + "…";
}

Pending<List<GameInfo>> OrvellaSystem::LoadInfosAsync(const GamesGroup& group, const OrderOptions& order) {
    auto answer = std::make_shared<Answer<List<GameInfo>>>();
    StartRoutine(LoadInfos(group, order, answer));
    return answer;
}

// Moves new games to the front. Each changes places with the first game that isn't new.
static void PutNewFirst(List<GameInfo>& games, const std::string& newGame) {
    auto isNew = [&](const GameInfo& game) { return game.IsTrue(newGame); };
    // With N1 and N2 new, A B N1 C N2 becomes N1 B A C N2 and then N1 N2 A C B. New games keep
    // their order among themselves, but old ones may not. When no new game is left, nothing moves.
    for (auto place = games.begin(); place != games.end(); ++place) {
        auto next = std::find_if(place, games.end(), isNew);
        if (next != games.end()) std::iter_swap(place, next);
    }
}

// The parameters are copies because the routine can go on after its caller has returned, when
// references might be dangling.
Routine OrvellaSystem::LoadInfos(GamesGroup group, OrderOptions order, std::shared_ptr<Answer<List<GameInfo>>> answer) {
    List<Pending<std::string>> files;
    for (auto& item : group.Items) files.push_back(Files()->GetFileAsync<GameInfo>(item.GameInfoKey));
    // Games on this device are shown without waiting for the host's. Those come later.
    bool isAnyHere = std::ranges::any_of(files, [](auto& file) { return !file->value.empty(); });
    if (!isAnyHere)
        for (auto& file : files) co_await UntilDone(file);
    // files and group.Items have the same order, so one index serves both. Games without data are
    // skipped, so the answer can be shorter than the group. A file still on its way isn't logged
    // as an error, nor is one missing while offline.
    for (size_t i = 0; i < files.size(); ++i) {
        if (!files[i]->value.empty())
            answer->value.push_back(ParseJson<GameInfo>(files[i]->value));
        else if (files[i]->done && Network::Reachable() != Reachability::None)
            LogError("Could not get game info! " + group.Items[i].GameInfoKey);
    }
    // Shuffling has to come first, or it would scatter the new games again.
    if (group.IsTrue(order.randomize)) KTUtilities::Shuffle(answer->value);
    if (group.IsTrue(order.newFirst)) PutNewFirst(answer->value, order.newGame);
    answer->done = true;
}

void OrvellaSystem::ShowPromotionScreen() {
    if (screen) return;
    if (!PromotionScreenProvider) {
        LogError("Could not load integrated view prefab!");
        return;
    }
    screen = Instantiate(PromotionScreenProvider, transform);
    // The component may sit deeper in the copy. From here on its object stands for the open screen
    // in the check at the top.
    if (auto* view = FindIn(screen, "PromotionScreen")) screen = view->gameObject;
}

// ---- taps on other apps

void OrvellaSystem::AddRedirectHandler(std::unique_ptr<IOrvellaRedirectHandler> handler) {
    // Finds the first handler with a higher Order, so equal ones stay in the order they were
    // added: into 1, 5, 5 a 3 goes before the first 5, and another 5 goes to the end. The search
    // ends before the move, because isLater reads the new handler.
    auto isLater = [&](auto& present) { return present->Order() > handler->Order(); };
    auto place = std::ranges::find_if(_redirectHandlers, isLater);
    _redirectHandlers.insert(place, std::move(handler));
}

IOrvellaRedirectHandler* OrvellaSystem::HandlerFor(const GamesGroup& group, const GameInfo& game) const {
    for (auto& handler : _redirectHandlers)
        if (handler->ShouldUse(configuration, group, game)) return handler.get();
    return nullptr;
}

void OrvellaSystem::ListenImpression(const GamesGroup& group, const GameInfo& game, const Customizer& customizer) {
    if (auto* handler = HandlerFor(group, game)) handler->Impression(configuration, group, game, customizer);
}

void OrvellaSystem::ListenGameClick(const GamesGroup& group, const GameInfo& game, const Customizer& customizer) {
    GPSAppHandler::GetInstalledApplications();
    if (GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier)) {
        GPSAppHandler::SaveAndOpenApp(game.BundleIdentifier);
        return;
    }
    if (Network::Reachable() == Reachability::None) {
        if (auto& canvas = UICanvasMainScene::Instance()) canvas->ConnectionError();
        return;
    }
    // While a gate is open, another tap must not replace the game in clickedGame that it asks
    // about.
    if (gate) return;
    clickedGame = {group, game, customizer};
    // A group has to switch the option off to skip the question; an unset option counts as on.
    if (!group.IsTrueOrUnset(UseParentalGateKey))
        Redirect();
    else if (ParentalGateProvider)
        ShowGate();
    else
        AskGrownUps()->OnAnswered.Add(this, &Self::Redirect);
}

void OrvellaSystem::ShowGate() {
    gate = As<ParentalGate>(FindIn(Instantiate(ParentalGateProvider, transform), "ParentalGate"));
    if (gate) Listen(gate->OnSolved, &Self::Redirect);
}

// The handler is chosen only now, because an update may have changed the configuration since the
// tap.
void OrvellaSystem::Redirect() {
    auto& [group, game, customizer] = clickedGame;
    auto* handler = HandlerFor(group, game);
    if (!handler)
        LogError("Could not find redirect handler!");
    else
        handler->Redirect(configuration, group, game, customizer);
}
