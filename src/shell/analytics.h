#pragma once
#include "engine/scene/component.h"

// Tells the analytics service what is played. Here that service is the log.
class FBAnalytics : public Component {
    COMPONENT(FBAnalytics, Component)
    static constexpr const char *RESET = "btn_reset", *PLAY = "btn_play", *ROOM = "room_";

    void LogNewEvent(std::string name);
    void LogRoom(const std::string& name, float seconds = 0);
};

class FBManager : public Component {
    COMPONENT(FBManager, Component)
    static Ref<FBManager> Instance();  // null in scenes that report nothing
    Ref<FBAnalytics> Analytics() const { return Get<FBAnalytics>(); }

    void Awake() override;
};
