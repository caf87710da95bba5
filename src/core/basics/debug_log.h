#pragma once
#include "engine/object/object.h"

// Writes messages of the game logic into the log. Each line names the object in context.
struct KTCDebugLogDisplayer {
    static inline bool flagWriter = true;
    static void OwnPrinter(std::string_view message, const Object* context = nullptr);
    static void OwnPrinterWarning(std::string_view message, const Object* context = nullptr);
    static void OwnPrinterError(std::string_view message, const Object* context = nullptr);
};
