#pragma once
#include "engine/device/services.h"
#include "engine/scene/component.h"

// Tells the analytics service what is played. Nothing is sent before a grown-up allows it, or when
// RuntimeGameInformations switches it off.
class FBAnalytics : public Component {
    COMPONENT(FBAnalytics, Component)
    static constexpr const char *RESET = "btn_reset", *PLAY = "btn_play", *MENU = "btn_menu", *ROOM = "room_";

    void Initialize();  // once the service is ready
    void LogNewEvent(const std::string& name);
    void LogNewEvent(const std::string& name, const std::string& parameter, const std::string& value);
    void LogRoom(const std::string& room);
    void SetNewUserProperty(const std::string& name, const std::string& value);

  private:
    bool isEnabled = false;
};

// Sends events with typed parameters to the service. The events wait in order until the service is ready. They are
// dropped when the service can't be used. Its object stays when another scene takes the place of this one.
class AnalyticsEventsManager : public Component {
    COMPONENT(AnalyticsEventsManager, Component)
    using Parameters = List<AnalyticsService::Parameter>;
    static Ref<AnalyticsEventsManager> Instance();  // null until a scene has one

    void InvokeSimpleEvent(const std::string& name) { InvokeCustomEvent(name, {}); }
    void InvokeCustomEvent(const std::string& name, Parameters parameters);

    void Awake() override;

  private:
    void AssignValueToUser();
    Routine SendWaiting();
    List<std::pair<std::string, Parameters>> waiting;
};

// Starts the analytics service. All others report what is played through LogEvent:
// FBManager::LogEvent("room", "Home", "bath").
class FBManager : public Component {
    COMPONENT(FBManager, Component)
    enum class AnalyticsLoadState { Initializing, Initialized, ErrorToInitialize };
    static Ref<FBManager> Instance();  // null in scenes that report nothing
    static AnalyticsLoadState analyticsLoadState;

    Ref<FBAnalytics> Analytics() const { return Get<FBAnalytics>(); }
    // Logs a new event, if the scene has an FBManager.
    template <class... Texts>
    static void LogEvent(const Texts&... event) {
        if (auto manager = Instance()) manager->Analytics()->LogNewEvent(event...);
    }

    void Awake() override;
    void Start() override;

  private:
    Routine YStart();
};
