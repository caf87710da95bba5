/*
 * Passes messages of three severities on to the engine's log while one shared flag is set, and
 * drops them otherwise.
 */
#include "core/basics/debug_log.h"

void KTCDebugLogDisplayer::OwnPrinter(std::string_view message, const Object* context) {
    if (flagWriter) LogInfo(message, context);
}
void KTCDebugLogDisplayer::OwnPrinterWarning(std::string_view message, const Object* context) {
    if (flagWriter) LogWarning(message, context);
}
void KTCDebugLogDisplayer::OwnPrinterError(std::string_view message, const Object* context) {
    if (flagWriter) LogError(message, context);
}
