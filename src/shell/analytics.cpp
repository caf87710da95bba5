/*
 * Passes on what happens in the game to the analytics service. FBManager starts the service in a
 * routine and keeps the outcome in analyticsLoadState. FBAnalytics sends simple events and room
 * visits once Initialize has enabled it, while AnalyticsEventsManager holds back events with typed
 * parameters until that outcome is known. The references analytics and eventPipe, set in Awake,
 * are how the rest of the code finds the two managers.
 */
#include "shell/analytics.h"

#include "core/basics/game_informations.h"
#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "engine/device/device.h"
#include "engine/math/random.h"
#include "engine/scene/scene.h"

DESCRIBE(FBAnalytics).NotSaved();
METHODS(FBAnalytics, LogRoom);
METHOD_AS(FBAnalytics, LogNewEvent, [](FBAnalytics& analytics, std::string name) { analytics.LogNewEvent(name); });
DESCRIBE(FBManager).NotSaved().Needs<FBAnalytics>();
DESCRIBE(AnalyticsEventsManager).NotSaved().Ignores({"analyticEventPipe"});
METHODS(AnalyticsEventsManager, InvokeSimpleEvent);

namespace {

Ref<FBManager> analytics;
Ref<AnalyticsEventsManager> eventPipe;

std::string ReplaceLetters(std::string name, std::string_view unwanted = " ") {
    for (char& letter : name)
        if (unwanted.find(letter) != unwanted.npos) letter = '_';
    return name;
}

const struct : ISurroundings {
    void LogRoom(const std::string& room) const override {
        if (analytics) analytics->Analytics()->LogRoom(room);
    }
    void LogStartRoomLeft() const override { Log(FBAnalytics::PLAY, "MainScreen", "play"); }
    void LogReset() const override { Log(FBAnalytics::RESET, "InGameScreen", "reset"); }
    static void Log(const char* event, const char* screen, const char* button) {
        // A button is reported twice: as an event of its own, and as hud with the screen as
        // parameter and the button as value.
        FBManager::LogEvent(event);
        FBManager::LogEvent("hud", screen, button);
    }
} analyticsAround;

}  // namespace

// ---- the service

FBManager::AnalyticsLoadState FBManager::analyticsLoadState{};
Ref<FBManager> FBManager::Instance() { return analytics; }
void FBManager::Awake() { analytics = this; }
void FBManager::Start() { StartRoutine(YStart()); }

Routine FBManager::YStart() {
    analyticsLoadState = AnalyticsLoadState::Initializing;
    auto answer = AnalyticsService::Start();
    co_await UntilDone(answer);
    // Runs before the state changes, so the first-session event goes out ahead of those held in
    // SendWaiting.
    if (answer->value) Analytics()->Initialize();
    analyticsLoadState = answer->value ? AnalyticsLoadState::Initialized : AnalyticsLoadState::ErrorToInitialize;
}

// ---- typed events

Ref<AnalyticsEventsManager> AnalyticsEventsManager::Instance() { return eventPipe; }

void AnalyticsEventsManager::Awake() {
    if (eventPipe) {  // the scene is loaded again
        Destroy(gameObject);
        return;
    }
    eventPipe = this;
    Scene::KeepAcrossScenes(gameObject);
    AssignValueToUser();
}

// Puts the device into a random group, and keeps it there. The group says nothing about the owner of the device.
void AnalyticsEventsManager::AssignValueToUser() {
    constexpr auto kStored = "UserGroup";
    if (!Preferences::Has(kStored)) Preferences::Set(kStored, Random::Value());
}

void AnalyticsEventsManager::InvokeCustomEvent(const std::string& name, Parameters parameters) {
    // Without an FBManager there may be nothing to end the Initializing state, so the event is
    // refused instead of queued.
    if (!analytics) {
        LogError("The analytics service failed to initialise", this);
        return;
    }
    auto isNull = [](auto& parameter) {
        auto* text = std::get_if<std::string>(&parameter.value);
        return text && text->empty();
    };
    // One empty text drops the whole event. Values of other types pass.
    if (std::ranges::any_of(parameters, isNull)) {
        LogError("Parameter null!", this);
        return;
    }
    waiting.emplace_back(name, std::move(parameters));
    // Only the event that enters an empty list starts a routine. A second or third one, added
    // while that routine waits, is sent by it as well.
    if (waiting.size() == 1) StartRoutine(SendWaiting());
}

Routine AnalyticsEventsManager::SendWaiting() {
    using State = FBManager::AnalyticsLoadState;
    co_await Until([] { return FBManager::analyticsLoadState != State::Initializing; });
    // The list is taken out as a whole before sending, so an event added from then on finds it
    // empty and starts a new routine.
    for (auto& [name, parameters] : std::exchange(waiting, {}))
        if (FBManager::analyticsLoadState == State::Initialized) AnalyticsService::LogEvent(name, parameters);
}

// ---- the events

void FBAnalytics::Initialize() {
    constexpr auto kFirstSession = "FirstSessionFetched";
    auto informations = RuntimeGameInformations::Instance();
    isEnabled = informations && informations->isFBAnalyticsEnabled;
    if (!isEnabled) return;
    // Without permission the mark isn't set either, so the event gets another chance at a later
    // Initialize.
    if (!Preferences::Has(kFirstSession) && AnalyticsService::IsAllowed()) {
        AnalyticsService::LogEvent(
            "first_session", {{"device_model", Device::Model()}, {"operating_system", Device::OperatingSystem()}});
        Preferences::Set(kFirstSession, 1);
    }
    SetNewUserProperty("low_ram_device", KTGameManager::IsLowEndDevice() ? "true" : "false");
}

void FBAnalytics::LogNewEvent(const std::string& name) {
    if (isEnabled) AnalyticsService::LogEvent(ReplaceLetters(name));
}

void FBAnalytics::LogNewEvent(const std::string& name, const std::string& parameter, const std::string& value) {
    // Replaces parentheses too, unlike the form with a name alone: play (new) becomes play__new_.
    if (isEnabled)
        AnalyticsService::LogEvent(ReplaceLetters(name, " ()"),
                                   {{ReplaceLetters(parameter, " ()"), ReplaceLetters(value, " ()")}});
}

void FBAnalytics::LogRoom(const std::string& room) {
    if (!isEnabled) return;
    auto name = ReplaceLetters(room);
    // Living Room gives the screen Living_Room with Living_RoomActivity, and then the event
    // room_Living_Room.
    AnalyticsService::SetScreen(name, name + "Activity");
    LogNewEvent(ROOM + name);
}

void FBAnalytics::SetNewUserProperty(const std::string& name, const std::string& value) {
    if (isEnabled) AnalyticsService::SetUserProperty(name, value);
}
