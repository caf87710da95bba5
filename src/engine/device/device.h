#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

#include "engine/files/files.h"  // reads and writes what is in Folders
#include "engine/math/vector.h"
#include "engine/object/event.h"

// The machine that the town runs on.
struct Device {
    static int MemorySizeMB();
    static int64_t FreeSpaceMB(const std::filesystem::path& folder);  // the folder needn't exist yet
    static bool HasScreen();         // right only once a window is open; false for an invisible one
    static Vector2Int ScreenSize();  // in pixels; the window sets it, or a test without a window
    static void SetScreenSize(Vector2Int pixels);
    static float DotsPerInch();
    static std::string OperatingSystem();  // "Linux 6.1"
    static std::string Model();            // kind of device; nothing that identifies this one
    static std::string Language();         // "en" or "pt-BR"; language.h has the names
    static void Quit();                    // after this frame, the main loop reports a pause and ends
    static bool IsQuitting();
    static void KeepAwake(bool on);

    // The app went to the background (true) or came back (false); and gained (true) or lost the focus. Only changes
    // are reported.
    static Event<bool> onPause, onFocus;
    static void ReportPause(bool isPaused);  // from the window, and from tests
    static bool IsPaused();

    // Reads the window's events: fingers, keys, focus, closing. The main loop calls it before every frame. While the
    // app is paused, it waits for the next event.
    static void ReadWindowEvents();
    static void SkipTouches();  // until the next frame's picture is seen

    // For tests of small devices: a size to pretend, or -1 for the real one.
    static void PretendMemorySizeMB(int size);
    static void PretendFreeSpaceMB(int64_t size);
};

struct Folders {
    static std::filesystem::path Data();  // this app's own files; made on first use
    static std::filesystem::path Cache();
    static std::filesystem::path Shared();              // the same for all sibling apps
    static void SetBase(std::filesystem::path folder);  // the parent of all three: for tests and --data
};

// Small settings of this app. They are saved at once, and read again at the next start.
struct Preferences {
    static bool Has(const std::string& key);
    static std::string GetString(const std::string& key, std::string defaultValue = "");
    static int GetInt(const std::string& key, int defaultValue = 0);
    static float GetFloat(const std::string& key, float defaultValue = 0);
    static void Set(const std::string& key, const std::string& value);
    static void Set(const std::string& key, int value);
    static void Set(const std::string& key, float value);
    static void Delete(const std::string& key);
    static void DeleteAll();
};
