/*
 * Keeps the list of handlers for taps on other apps, and defines two of them. Static registration
 * objects put factories into one shared list, from which CreateHandlers builds new handlers. The
 * default one fills in the names in a page's address and opens it. The town's one reuses that
 * step, passes on a note about the tap, and gathers shown apps in batches until a timer, a tap or
 * a pause sends them. Both need Initialize first, because it sets their system.
 */
#include "promotion/redirect.h"

#include "engine/device/device.h"
#include "promotion/links.h"
#include "promotion/system.h"

// A static inside a function is built at its first use, so handlers can register from static
// constructors in other source files, in whatever order those run.
static List<RedirectHandlers::Make>& Makers() {
    static List<RedirectHandlers::Make> makers;
    return makers;
}

void RedirectHandlers::Add(Make make) { Makers().push_back(make); }

List<std::unique_ptr<IOrvellaRedirectHandler>> RedirectHandlers::CreateHandlers() {
    List<std::unique_ptr<IOrvellaRedirectHandler>> handlers;
    for (auto make : Makers()) handlers.push_back(make());
    return handlers;
}

// ---- the page

static const RedirectHandlerImplementation<DefaultOrvellaRedirectHandler> theDefault;

void DefaultOrvellaRedirectHandler::Redirect(const OrvellaConfiguration& configuration, const GamesGroup& group,
                                             const GameInfo& game, const Customizer& customizer) {
    OpenPageOf(configuration, group, game, customizer);
}

// The address and many values in it come from the host, so the finished address is checked.
bool DefaultOrvellaRedirectHandler::OpenPageOf(const OrvellaConfiguration& configuration, const GamesGroup& group,
                                               const GameInfo& game, const Customizer& customizer,
                                               const std::string& data) const {
    // The group's own address wins over the configuration's. With neither, nothing is opened.
    auto address = group.Text(system->UrlPropertyKey);
    if (address.empty()) address = configuration.Text(system->UrlPropertyKey);
    if (address.empty()) {
        LogError("Group " + group.GroupKey + " and orvellaconfig " + configuration.PublicName +
                 " is missing property: " + system->UrlPropertyKey);
        return false;
    }
    SimpleVarReplacer replacer;
    // Adds an app id under two names: com.abc.game under the plain one, and comabcgame under the
    // one with _URL_SAFE.
    auto add = [&](const std::string& name, const std::string& app) {
        replacer.AddEntry(name, app);
        replacer.AddEntry(name + "_URL_SAFE", RemoveLetter(app, '.'));
    };
    add("APPLICATION_IDENTIFIER", Apps::thisApp);
    add("TARGET_IDENTIFIER", game.BundleIdentifier);
    replacer.AddEntry("SENDER", customizer.FullPath);
    for (auto& [key, value] : game.StringOptions) {
        // Only options written in braces become names: {X} adds X. The size is tested first,
        // because an empty key has no front or back.
        if (key.size() >= 2 && key.front() == '{' && key.back() == '}')
            replacer.AddEntry(key.substr(1, key.size() - 2), value);
    }
    // Added last, so an option's value may contain {ORVELLA_DATA} too. Without data that name
    // stays in the address.
    if (!data.empty()) replacer.AddEntry("ORVELLA_DATA", data);
    auto page = WebHosts{system->hosts}.AllowedAddress(replacer.Replace(address));
    if (page.empty()) LogWarning("there is no page of " + game.BundleIdentifier + " that may be opened");
    return !page.empty() && OpenPage(page);
}

// ---- the town

namespace {

// The town's own handler. It tells the other app where its link was tapped, and tells analytics what was shown and
// tapped.
class OrvellaEventsHandler : public DefaultOrvellaRedirectHandler {
  public:
    // Lower than the default's, which is the largest int, so this handler comes before it.
    int Order() const override { return 1000; }
    void Initialize(OrvellaSystem* of) override;
    void Redirect(const OrvellaConfiguration& configuration, const GamesGroup& group, const GameInfo& game,
                  const Customizer& customizer) override;
    void Impression(const OrvellaConfiguration& configuration, const GamesGroup& group, const GameInfo& game,
                    const Customizer& customizer) override;

  private:
    struct Batch {
        std::string placement, games;
    };
    void SendBatches();
    static Routine ReportInstall();
    List<Batch> batches;
};
const RedirectHandlerImplementation<OrvellaEventsHandler> theTown;

void OrvellaEventsHandler::Initialize(OrvellaSystem* of) {
    DefaultOrvellaRedirectHandler::Initialize(of);
    // A paused app may be ended before the timer fires, so the batches go out now.
    Device::onPause.Add(system, [this](bool isPaused) {
        if (isPaused) SendBatches();
    });
    system->StartRoutine(ReportInstall());
}

void OrvellaEventsHandler::Redirect(const OrvellaConfiguration& configuration, const GamesGroup& group,
                                    const GameInfo& game, const Customizer& customizer) {
    InstallTrackEntry note{Apps::thisApp, customizer.FullPath, customizer.Customizations};
    // A page that wasn't opened leaves no note and no click event.
    if (!OpenPageOf(configuration, group, game, customizer, note.Encode())) return;
    InstallNotes::Add(game.BundleIdentifier, note);
    // Sent first, so that the impressions are logged before the click.
    SendBatches();
    AnalyticsService::LogEvent("click", {{"target_game", game.BundleIdentifier},
                                         {"placement", customizer.FullPath},
                                         {"ab", int64_t(customizer.GetABIndex())}});
}

// Shown games are collected for some seconds, and sent together, as many as fit into one event.
void OrvellaEventsHandler::Impression(const OrvellaConfiguration&, const GamesGroup&, const GameInfo& game,
                                      const Customizer& customizer) {
    constexpr size_t kMostLetters = 100;
    constexpr float kTogether = 6;  // seconds
    if (!AnalyticsService::IsAllowed() || !system->ShortNames().IsValid()) return;
    auto name = system->ShortNames().Shorten(game.BundleIdentifier);
    if (name == game.BundleIdentifier) {
        LogError("Could not get short id for: " + name + " !");
        return;
    }
    auto entry = name + ":" + std::to_string(customizer.GetABIndex());
    auto fits = [&](Batch& batch) {
        // The 1 is for the semicolon: 93 + 1 + 5 = 99 letters still fit, but 94 + 1 + 5 = 100
        // start a new batch.
        return batch.placement == customizer.FullPath && batch.games.size() + 1 + entry.size() < kMostLetters;
    };
    // Only the first entry starts the timer, and later ones go with it. If a tap or a pause
    // empties the list earlier, the timer sends what has come since, or nothing.
    if (batches.empty()) system->After(kTogether, [this] { SendBatches(); });
    auto batch = std::ranges::find_if(batches, fits);
    if (batch == batches.end())
        batches.push_back({customizer.FullPath, entry});
    else
        batch->games += ";" + entry;
}

void OrvellaEventsHandler::SendBatches() {
    // The list is emptied before sending, so each batch goes out once.
    for (auto& [placement, games] : std::exchange(batches, {}))
        AnalyticsService::LogEvent("impression", {{"game_list", games}, {"placement", placement}});
}

// Reports whether a sibling app led to this installation: once, and only if a grown-up allows analytics.
Routine OrvellaEventsHandler::ReportInstall() {
    constexpr auto kFetched = "Fetched";
    // Without permission the mark below isn't set, so a later start can still report.
    if (Preferences::Has(kFetched) || !AnalyticsService::IsAllowed()) co_return;
    auto referrer = Store::InstallReferrer();
    // Marked before the wait, so an app closed meanwhile doesn't try again at its next start.
    Preferences::Set(kFetched, 1);
    co_await UntilDone(referrer);
    auto entry = InstallTrackEntry::Decode(referrer->value);
    // The shared notes are asked only when the store's text can't be decoded.
    if (!entry) entry = InstallNotes::TakeOldest();
    if (!entry) co_return;
    Customizer customizer;
    customizer.FullPath = entry->Sender;
    customizer.Customizations = entry->Customizations;
    AnalyticsService::LogEvent(
        "install",
        {{"sender_game", entry->SenderApp}, {"placement", entry->Sender}, {"ab", int64_t(customizer.GetABIndex())}});
}

}  // namespace
