#include "core/basics/debug_log.h"

namespace {
std::string Line(std::string_view message, const Object* context) {
    return std::string(message) + (context ? " (" + context->Describe() + ")" : "");
}
}  // namespace

void KTCDebugLogDisplayer::OwnPrinter(std::string_view message, const Object* context) {
    if (flagWriter) LogInfo(Line(message, context));
}
void KTCDebugLogDisplayer::OwnPrinterWarning(std::string_view message, const Object* context) {
    if (flagWriter) LogWarning(Line(message, context));
}
void KTCDebugLogDisplayer::OwnPrinterError(std::string_view message, const Object* context) {
    if (flagWriter) LogError(Line(message, context));
}
