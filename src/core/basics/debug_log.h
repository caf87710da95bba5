#pragma once
#include "engine/object/object.h"

// For scripts of partners. The town itself calls LogInfo, LogWarning and LogError (engine/object/log.h).
struct KTCDebugLogDisplayer {
    static inline bool flagWriter = true;
    static void OwnPrinter(std::string_view message, const Object* context = nullptr);
    static void OwnPrinterWarning(std::string_view message, const Object* context = nullptr);
    static void OwnPrinterError(std::string_view message, const Object* context = nullptr);
};
