#pragma once
#include <string>

// The family's apps on a desktop, where each is this program under a name of its own.
struct DesktopApp {
    static bool IsName(const std::string& name);  // "toy.farm": it also names folders
    // Each has content of its own in content/apps/NAME, which comes before what all have.
    static void FindContent();
    static std::string Title();
    // From now on the map leads to this app and to all whose content comes with it.
    static void Install();
    // As on a phone, one app is open at a time: the one that was is asked to save and end. False when it doesn't.
    static bool ComeToFront();
};
