#include "shell/permission_handler.h"

DESCRIBE(PermissionHandler)
.NotSaved();

namespace {
Ref<PermissionHandler> instance;
}

Ref<PermissionHandler> PermissionHandler::Instance() { return instance; }
void PermissionHandler::Awake() { instance = this; }
void PermissionHandler::Start() { StartRoutine(StartUp()); }

Routine PermissionHandler::StartUp() {
    co_await FrameEnd();  // whoever wants to hear of it has joined by then
    OnRequestCompleted(this);
}
