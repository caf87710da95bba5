#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

#include "engine/object/event.h"

// The machine that the town runs on.
struct Device {
    static int MemorySizeMB();
    static int64_t FreeSpaceMB(const std::filesystem::path& folder);  // the folder needn't exist yet
    static bool HasScreen();  // known once a window is open, though it may be one that nobody can see
    static float DotsPerInch();
    static std::string OperatingSystem();  // "Linux 6.1"
    static std::string Model();            // of the machine; never a name or number of this one
    static std::string Language();         // "en" or "pt-BR"; language.h has the names
    static void Quit();                    // after this frame; reports a pause first
    static bool IsQuitting();
    static void KeepAwake(bool on);

    // The app went to the background (true) or came back (false); and gained (true) or lost the focus. Only changes
    // are reported.
    static Event<bool> onPause, onFocus;
    static void ReportPause(bool paused);  // from the window, and from tests
    static bool IsPaused();

    // Takes in what the window reports: fingers, keys, focus, closing. For the main loop, before every frame. While
    // the app is paused it waits for the next report.
    static void ReadWindow();

    // For tests of small devices: a size to pretend, or -1 for the real one.
    static void PretendMemorySizeMB(int size);
    static void PretendFreeSpaceMB(int64_t size);
};

struct Folders {
    static std::filesystem::path Data();  // this app's own files; made on first use
    static std::filesystem::path Cache();
    static std::filesystem::path Shared();              // one that sibling apps see, too
    static void SetBase(std::filesystem::path folder);  // all of them below it: for tests and --data
};

std::string ReadFile(const std::filesystem::path& file);  // "" when it can't be read
// "" only when there is no such file. One that can't be read just now throws a std::system_error: what it holds may be
// sound, and mustn't be replaced.
std::string ReadSaved(const std::filesystem::path& file);

// Writes a file as a whole: whatever happens meanwhile, afterwards it holds either the old or the new content. False,
// and a line in the log, when that fails.
bool ReplaceFile(const std::filesystem::path& file, std::string_view content);

// Small settings that outlive the app, written at once.
struct Preferences {
    static bool Has(const std::string& key);
    static std::string GetString(const std::string& key, std::string otherwise = "");
    static int GetInt(const std::string& key, int otherwise = 0);
    static float GetFloat(const std::string& key, float otherwise = 0);
    static void Set(const std::string& key, const std::string& value);
    static void Set(const std::string& key, int value);
    static void Set(const std::string& key, float value);
    static void Delete(const std::string& key);
    static void DeleteAll();
};
