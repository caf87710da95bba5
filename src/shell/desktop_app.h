#pragma once
#include <string>

// The app that runs now, on a desktop. There, all sibling apps are this same program, each with its own name.
struct DesktopApp {
    static bool IsAppName(const std::string& name);  // "toy.farm": it also names folders
    // Adds the app's own content from content/apps/NAME. It comes before the content that all apps have.
    static void AddContent();
    static std::string Title();
    // Makes it possible to go from the map to this app, and to all apps whose content is shipped with it.
    static void Install();
    // As on a phone, only one app is open at a time. Asks the open app to save and end. False when it doesn't end.
    static bool CloseOpenApp();
};
