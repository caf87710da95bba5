#include "shell/permission_handler.h"

#include "core/game/surroundings.h"
#include "engine/device/device.h"
#include "engine/device/services.h"

DESCRIBE(PermissionHandler)
.NotSaved();

namespace {
const char* const kStorage = "WRITE_EXTERNAL_STORAGE";
Ref<PermissionHandler> instance;
const struct : ISurroundings {
    bool MaySave() const override { return PermissionHandler::IsNotPermissionBlocked(); }
} surroundings;
}  // namespace

Ref<PermissionHandler> PermissionHandler::Instance() { return instance; }
bool PermissionHandler::IsNotPermissionBlocked() { return !Permissions::IsBlocked(kStorage); }
void PermissionHandler::Awake() { instance = this; }
void PermissionHandler::Start() { StartRoutine(StartUp()); }

Routine PermissionHandler::StartUp() {
    co_await FrameEnd();  // whoever wants to hear of it has joined by then
    auto answer = Permissions::Ask(kStorage);
    co_await Until([=] { return answer->done; });
    bool granted = answer->value == Permissions::Granted;
    Preferences::Set("DisableSave", granted ? 2 : 1);
    granted ? OnRequestCompleted(this) : OnDisableSave();
}
