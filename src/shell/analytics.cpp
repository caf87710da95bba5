#include "shell/analytics.h"

#include "core/game/surroundings.h"
#include "engine/device/services.h"
#include "engine/scene/game_object.h"

DESCRIBE(FBAnalytics)
.NotSaved();
DESCRIBE(FBManager)
.NotSaved().Needs<FBAnalytics>();

namespace {

Ref<FBManager> instance;

std::string WithoutBlanks(std::string name) {
    std::replace(name.begin(), name.end(), ' ', '_');
    return name;
}

const struct : ISurroundings {
    void LogRoom(const std::string& room) const override {
        if (instance) instance->Analytics()->LogRoom(room);
    }
    void LogPlay() const override { Log(FBAnalytics::PLAY); }
    void LogReset() const override { Log(FBAnalytics::RESET); }
    static void Log(const char* event) {
        if (instance) instance->Analytics()->LogNewEvent(event);
    }
} surroundings;

}  // namespace

Ref<FBManager> FBManager::Instance() { return instance; }
void FBManager::Awake() { instance = this; }

void FBAnalytics::LogNewEvent(const std::string& name) { AnalyticsService::LogEvent(WithoutBlanks(name)); }

void FBAnalytics::LogRoom(const std::string& room) {
    auto name = WithoutBlanks(room);
    AnalyticsService::SetScreen(name, name + "Activity");
    LogNewEvent(ROOM + name);
}
