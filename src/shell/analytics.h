#pragma once
#include "engine/scene/component.h"

// Tells the analytics service what is played.
class FBAnalytics : public Component {
    COMPONENT(FBAnalytics, Component)
    static constexpr const char *RESET = "btn_reset", *PLAY = "btn_play", *MENU = "btn_menu", *ROOM = "room_";

    void LogNewEvent(const std::string& name);
    void LogRoom(const std::string& room);
};

class FBManager : public Component {
    COMPONENT(FBManager, Component)
    static Ref<FBManager> Instance();  // null in scenes that report nothing
    Ref<FBAnalytics> Analytics() const { return Get<FBAnalytics>(); }

    void Awake() override;
};
