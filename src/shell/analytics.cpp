#include "shell/analytics.h"

#include "engine/device/services.h"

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

}  // namespace

Ref<FBManager> FBManager::Instance() { return instance; }
void FBManager::Awake() { instance = this; }

void FBAnalytics::LogNewEvent(const std::string& name) { AnalyticsService::LogEvent(WithoutBlanks(name)); }

void FBAnalytics::LogRoom(const std::string& room) {
    auto name = WithoutBlanks(room);
    AnalyticsService::SetScreen(name, name + "Activity");
    LogNewEvent(ROOM + name);
}
