#pragma once
#include "engine/object/object.h"

// What game logic reports. A line names the object that it is about.
struct KTCDebugLogDisplayer {
    static inline bool flagWriter = true;
    static void OwnPrinter(std::string_view message, const Object* context = nullptr);
    static void OwnPrinterWarning(std::string_view message, const Object* context = nullptr);
    static void OwnPrinterError(std::string_view message, const Object* context = nullptr);
};
