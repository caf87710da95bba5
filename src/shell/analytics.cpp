#include "shell/analytics.h"

#include "core/basics/game_informations.h"
#include "core/basics/surroundings.h"
#include "core/game/game_manager.h"
#include "engine/device/device.h"
#include "engine/math/random.h"
#include "engine/scene/game_object.h"

DESCRIBE(FBAnalytics).NotSaved();
DESCRIBE(FBManager).NotSaved().Needs<FBAnalytics>();
DESCRIBE(AnalyticsEventsManager).NotSaved();

namespace {

Ref<FBManager> analytics;
Ref<AnalyticsEventsManager> eventPipe;

std::string Plain(std::string name, std::string_view unwanted = " ") {
    for (char& letter : name)
        if (unwanted.find(letter) != unwanted.npos) letter = '_';
    return name;
}

const struct : ISurroundings {
    void LogRoom(const std::string& room) const override {
        if (analytics) analytics->Analytics()->LogRoom(room);
    }
    void LogPlay() const override { Log(FBAnalytics::PLAY, "MainScreen", "play"); }
    void LogReset() const override { Log(FBAnalytics::RESET, "InGameScreen", "reset"); }
    static void Log(const char* event, const char* screen, const char* button) {
        FBManager::Tell(event);
        FBManager::Tell("hud", screen, button);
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
    co_await Ended(answer);
    if (answer->value) Analytics()->Initialize();
    analyticsLoadState = answer->value ? AnalyticsLoadState::Initialized : AnalyticsLoadState::ErrorToInitialize;
}

// ---- typed events

Ref<AnalyticsEventsManager> AnalyticsEventsManager::Instance() { return eventPipe; }

void AnalyticsEventsManager::Awake() {
    eventPipe = this;
    AssignValueToUser();
}

// Puts the device into a random group, and keeps it there. The group says nothing about the owner of the device.
void AnalyticsEventsManager::AssignValueToUser() {
    constexpr auto kStored = "UserGroup";
    if (!Preferences::Has(kStored)) Preferences::Set(kStored, Random::Value());
}

void AnalyticsEventsManager::InvokeCustomEvent(const std::string& name, Parameters parameters) {
    waiting.emplace_back(name, std::move(parameters));
    if (waiting.size() == 1) StartRoutine(Send());
}

Routine AnalyticsEventsManager::Send() {
    using State = FBManager::AnalyticsLoadState;
    co_await Until([] { return FBManager::analyticsLoadState != State::Initializing; });
    for (auto& [name, parameters] : std::exchange(waiting, {}))
        if (FBManager::analyticsLoadState == State::Initialized) AnalyticsService::LogEvent(name, parameters);
}

// ---- the events

void FBAnalytics::Initialize() {
    constexpr auto kFirstSession = "FirstSessionFetched";
    auto informations = RuntimeGameInformations::Instance();
    isEnabled = informations && informations->isFBAnalyticsEnabled;
    if (!isEnabled) return;
    if (!Preferences::Has(kFirstSession) && AnalyticsService::IsAllowed()) {
        AnalyticsService::LogEvent(
            "first_session", {{"device_model", Device::Model()}, {"operating_system", Device::OperatingSystem()}});
        Preferences::Set(kFirstSession, 1);
    }
    SetNewUserProperty("low_ram_device", KTGameManager::IsLowEndDevice() ? "true" : "false");
}

void FBAnalytics::LogNewEvent(const std::string& name) {
    if (isEnabled) AnalyticsService::LogEvent(Plain(name));
}

void FBAnalytics::LogNewEvent(const std::string& name, const std::string& parameter, const std::string& value) {
    if (isEnabled) AnalyticsService::LogEvent(Plain(name, " ()"), {{Plain(parameter, " ()"), Plain(value, " ()")}});
}

void FBAnalytics::LogRoom(const std::string& room) {
    if (!isEnabled) return;
    auto name = Plain(room);
    AnalyticsService::SetScreen(name, name + "Activity");
    LogNewEvent(ROOM + name);
}

void FBAnalytics::SetNewUserProperty(const std::string& name, const std::string& value) {
    if (isEnabled) AnalyticsService::SetUserProperty(name, value);
}
