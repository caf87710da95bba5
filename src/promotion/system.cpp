#include "promotion/system.h"

#include "core/game/camera_manager.h"
#include "core/game/utilities.h"
#include "engine/animate/tween.h"
#include "engine/device/device.h"
#include "engine/scene/content.h"
#include "engine/ui/selectable.h"
#include "map/places.h"
#include "promotion/layouts.h"
#include "promotion/links.h"
#include "shell/main_canvas.h"
#include "shell/parental_gate.h"
#include "shell/translation.h"
#include "ui/interface_button.h"

DESCRIBE(OrvellaSystem, PromotionScreenProvider, balloon, hosts)
.NotSaved().Needs<WebTamrix>();

DESCRIBE(UIPopUpBalloonOrvella, Message, Ok, icon)
.NotSaved();

void UIPopUpBalloonOrvella::ShowPopup(const std::string& message, const Ref<Sprite>& picture,
                                      std::function<void()> whenOk) {
    Show();
    Message->SetText(message);
    icon->SetSprite(picture);
    Ok->gameObject->SetActive(bool(whenOk));
    Ok->onClick.Clear();
    if (whenOk) Ok->onClick.Add(this, whenOk);
    Tween::ScaleFrom(this, {0, 0}, 0.5f).Ease(Ease::OutElastic);
}

void OrvellaSystem::Start() {
    Listen(Files()->OnNews, &Self::UpdateConfig);
    Listen(KTCameraManager::Instance()->onRoomAfterChanged, &Self::HandleRoomChange);
    Listen(Device::onPause, &Self::SendBatches);
    KTInterfaceButton::SubscribeToClick(KTInterfaceButton::ButtonType::Orvella, this, &Self::ShowPromotionScreen);
    UpdateConfig();
    StartRoutine(YReportInstall());
}

// ---------------------------------------------------------------------------------------------------- what there is

void OrvellaSystem::UpdateConfig() {
    updating.Stop();
    updating = StartRoutine(YUpdateConfig());
}

Routine OrvellaSystem::YUpdateConfig() {
    auto own = Files()->GetFileAsync<OrvellaConfiguration>("configurations/" + Apps::own + ".json");
    auto all = Files()->GetFileAsync<OrvellaConfiguration>("Configuration.json");
    auto names = Files()->GetFileAsync<BundleIdentifierShortner>("BundleIdentifierShortner.json");
    std::vector<Pending<std::string>> texts;  // the later ones count
    for (auto& language : {std::string("English"), TranslationManager::CurrentLanguage()})
        for (auto* folder : {"texts/", "news/"})  // the town's own, and what only the host has
            texts.push_back(Files()->GetFileAsync<TranslationData>(folder + language + ".json"));
    std::vector<std::pair<std::string, Pending<std::string>>> shapes;
    for (std::string view : {"Tile", "SmallTile", "Section", "Header", "Corner", "Wide"})
        shapes.emplace_back("promotion/" + view, Files()->GetFileAsync("layouts/" + view + ".json", Layout::IsSound));
    for (auto& file : {own, all, names}) co_await Ended(file);
    for (auto& text : texts) co_await Ended(text);
    for (auto& [view, shape] : shapes) co_await Ended(shape);

    auto& read = own->value.empty() ? all : own;
    if (read->value.empty()) co_return;
    auto before = std::exchange(configuration, ParseJson<OrvellaConfiguration>(read->value));
    hasNews |= !before.Groups.empty() && configuration.HasMoreThan(before);
    if (!names->value.empty()) shortNames = ParseJson<BundleIdentifierShortner>(names->value);
    translations.clear(), layouts.clear();
    for (auto& text : texts) {
        if (text->value.empty()) continue;
        for (auto& [key, translation] : ParseJson<TranslationData>(text->value).Entries)
            translations[key] = translation;
    }
    for (auto& [view, shape] : shapes)
        if (!shape->value.empty()) layouts[view] = Layout::Of(view, shape->value);
    ConfigurationChanged();
    HandleRoomChange();
}

GameObject* OrvellaSystem::CreateView(GameObject* view, Transform* parent) {
    auto shape = layouts.find(Content::TemplateName(*view));
    return shape == layouts.end() ? Instantiate(view, parent) : Content::Build(shape->second, parent);
}

// The balloon comes where the child chooses a town, once in a day's play.
void OrvellaSystem::HandleRoomChange() {
    auto* room = KTCameraManager::Instance()->CurrentRoom();
    bool isAtStart = room && KTGeneralGameManager::Instance()->IsStartRoom(room);
    if (isAtStart && balloon && std::exchange(hasNews, false))
        Instantiate(std::exchange(balloon, nullptr).get(), transform)
            ->ShowPopup(Translate("new_towns"), Assets::Load<Sprite>("promotion/more"),
                        [this] { ShowPromotionScreen(); });
    if (std::exchange(wasAtStart, isAtStart) && !isAtStart) ReportState();
}

void OrvellaSystem::ReportState() {
    auto shown = [&](const char* banner) {
        auto told = displays.find(banner);
        return told == displays.end() ? "error_not_shown" : told->second;
    };
    bool isOnline = Network::Reachable() != Reachability::None;
    AnalyticsService::LogEvent("orvella_state",
                               {{"orvella_corner_shown", shown("corner")},
                                {"orvella_vertical_shown", shown("vertical")},
                                {"orvella_horizontal_shown", shown("horizontal")},
                                {"internet_state", isOnline ? "internet_is_working" : "internet_is_not_working"}});
    displays.clear();
}

std::string OrvellaSystem::Translate(const std::string& key) const {
    constexpr size_t kMostBytes = 240;
    auto found = translations.find(key);
    std::string text = found == translations.end() ? key : found->second;
    if (text.size() <= kMostBytes) return text;
    size_t end = kMostBytes;
    while (end > 0 && (text[end] & 0xc0) == 0x80) --end;  // not within a letter
    return text.substr(0, end) + "…";
}

Pending<std::vector<GameInfo>> OrvellaSystem::LoadInfosAsync(const GamesGroup& group) {
    auto answer = std::make_shared<Answer<std::vector<GameInfo>>>();
    StartRoutine(YLoadInfos(group, answer));
    return answer;
}

Routine OrvellaSystem::YLoadInfos(GamesGroup group, std::shared_ptr<Answer<std::vector<GameInfo>>> answer) {
    std::vector<Pending<std::string>> files;
    for (auto& item : group.Items) files.push_back(Files()->GetFileAsync<GameInfo>(item.GameInfoKey));
    // Those that only the host has come behind the others.
    bool isAnyHere = std::any_of(files.begin(), files.end(), [](auto& file) { return !file->value.empty(); });
    if (!isAnyHere)
        for (auto& file : files) co_await Ended(file);
    for (auto& file : files) {
        if (file->value.empty()) continue;
        auto game = ParseJson<GameInfo>(file->value);
        if (game.BundleIdentifier != Apps::own) answer->value.push_back(std::move(game));
    }
    if (group.IsTrue("randomize_order")) KTUtilities::Shuffle(answer->value);
    auto isNew = [](const GameInfo& game) { return game.IsTrue("new_game"); };
    if (group.IsTrue("order_new")) std::stable_partition(answer->value.begin(), answer->value.end(), isNew);
    answer->done = true;
}

void OrvellaSystem::ShowPromotionScreen() {
    if (!screen) screen = Instantiate(PromotionScreenProvider, transform);
}

// ---------------------------------------------------------------------------------------------------- out of the town

static bool IsHere(const GameInfo& game) { return GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier); }

void OrvellaSystem::ListenGameClick(const GamesGroup& group, const GameInfo& game, const Customizer& customizer) {
    GPSAppHandler::GetInstalledApplications();
    if (!IsHere(game) && Network::Reachable() == Reachability::None)
        return UICanvasMainScene::Instance()->ConnectionError();
    clicked = {group, game, customizer};
    AskGrownUps()->OnAnswered.Add(this, &Self::GoToClicked);
}

void OrvellaSystem::GoToClicked() {
    IsHere(clicked.game) ? GPSAppHandler::GoTo(clicked.game.BundleIdentifier) : Redirect();
}

// The template comes from outside, and so does much of what is put into it: what counts is where it leads in the end.
void OrvellaSystem::Redirect() {
    constexpr auto kUrlPropertyKey = "click_url";
    auto& [group, game, customizer] = clicked;
    auto address = group.Text(kUrlPropertyKey);
    if (address.empty()) address = configuration.Text(kUrlPropertyKey);
    SimpleVarReplacer replacer;
    auto add = [&](const std::string& name, const std::string& app) {
        replacer.AddEntry(name, app);
        replacer.AddEntry(name + "_URL_SAFE", Without(app, '.'));
    };
    add("APPLICATION_IDENTIFIER", Apps::own);
    add("TARGET_IDENTIFIER", game.BundleIdentifier);
    replacer.AddEntry("SENDER", customizer.FullPath);
    for (auto& [key, value] : game.StringOptions)
        if (key.size() > 2 && key.front() == '{' && key.back() == '}')
            replacer.AddEntry(key.substr(1, key.size() - 2), value);
    InstallTrackEntry note{Apps::own, customizer.FullPath, customizer.Customizations};
    replacer.AddEntry("ORVELLA_DATA", note.Encode());
    auto page = WebHosts{hosts}.Check(replacer.Replace(address));
    if (page.empty()) return LogWarning("there is no page of " + game.BundleIdentifier + " that may be opened");
    InstallNotes::Add(game.BundleIdentifier, note);
    OpenPage(page);
    SendBatches();
    AnalyticsService::LogEvent("click", {{"target_game", game.BundleIdentifier},
                                         {"placement", customizer.FullPath},
                                         {"ab", int64_t(customizer.GetABIndex())}});
}

// ------------------------------------------------------------------------------------------------- for those who count

// A few at a time, for as long as the games' names fit into one event.
void OrvellaSystem::ListenImpression(const GameInfo& game, const Customizer& customizer) {
    constexpr size_t kMostLetters = 100;
    constexpr float kTogether = 6;  // seconds
    auto entry = shortNames.Shorten(game.BundleIdentifier) + ":" + std::to_string(customizer.GetABIndex());
    if (!AnalyticsService::IsAllowed() || !seen.insert(customizer.FullPath + " " + entry).second) return;
    auto fits = [&](Batch& batch) {
        return batch.placement == customizer.FullPath && batch.games.size() + 1 + entry.size() < kMostLetters;
    };
    if (batches.empty()) After(kTogether, &Self::SendBatches);
    auto open = std::find_if(batches.begin(), batches.end(), fits);
    if (open == batches.end())
        batches.push_back({customizer.FullPath, entry});
    else
        open->games += ";" + entry;
}

void OrvellaSystem::SendBatches() {
    CancelAfter(&Self::SendBatches);
    for (auto& [placement, games] : std::exchange(batches, {}))
        AnalyticsService::LogEvent("impression", {{"game_list", games}, {"placement", placement}});
}

// Whether a sibling app has led here: asked once, and only when somebody may count.
Routine OrvellaSystem::YReportInstall() {
    constexpr auto kFetched = "Fetched";
    if (Preferences::Has(kFetched) || !AnalyticsService::IsAllowed()) co_return;
    auto referrer = Store::InstallReferrer();
    Preferences::Set(kFetched, 1);
    co_await Ended(referrer);
    auto entry = InstallTrackEntry::Decode(referrer->value);
    if (!entry) entry = InstallNotes::Use();
    if (!entry) co_return;
    Customizer customizer;
    customizer.FullPath = entry->Sender, customizer.Customizations = entry->Customizations;
    AnalyticsService::LogEvent(
        "install",
        {{"sender_game", entry->SenderApp}, {"placement", entry->Sender}, {"ab", int64_t(customizer.GetABIndex())}});
}
