#include "shell/analytics.h"

DESCRIBE(FBAnalytics)
.NotSaved();
DESCRIBE(FBManager)
.NotSaved().Needs<FBAnalytics>();

namespace {
Ref<FBManager> instance;
}

Ref<FBManager> FBManager::Instance() { return instance; }
void FBManager::Awake() { instance = this; }

void FBAnalytics::LogNewEvent(std::string name) {
    std::replace(name.begin(), name.end(), ' ', '_');
    LogInfo("analytics: " + name);
}

void FBAnalytics::LogRoom(const std::string& name, float) { LogNewEvent(ROOM + name); }
