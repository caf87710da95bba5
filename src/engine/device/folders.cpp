/*
 * Chooses the folders in which the app keeps its data, and loads, changes and saves its
 * preferences there. Paths are built from base on each call, and a missing folder is made. The
 * preferences are read once into memory, answered from there, and written whole to both files
 * after a change; SetBase drops them so that they are read again from the new place.
 */
#include <SDL.h>

#include <nlohmann/json.hpp>
#include <optional>

#include "engine/device/background_copy.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/files/files.h"

namespace fs = std::filesystem;
using Json = nlohmann::json;

// ---- folders

namespace {

fs::path base;
std::optional<Json> preferences;  // read on first use

fs::path Folder(const fs::path& name) {
    if (base.empty()) {
        // SDL hands over a string that the caller must free; null means that it found no place.
        std::unique_ptr<char, void (*)(void*)> own(SDL_GetPrefPath("", "toy-town"), SDL_free);
        base = own ? fs::path(own.get()) : fs::temp_directory_path() / "toy-town";
        if (!own) LogWarning("There is no home folder: what is saved in " + base.string() + " may soon be gone");
    }
    std::error_code error;
    fs::create_directories(base / name, error);
    if (error) LogErrorOnce("can't make the folder " + (base / name).string() + ": " + error.message());
    return base / name;
}

}  // namespace

// A folder of this app alone.
static fs::path OwnFolder(const char* name) {
    // A sibling app gets a level of its own, named after it, above "data" or "cache"; the first
    // app has these folders directly in base.
    return Folder(Apps::IsSibling() ? fs::path(Apps::thisApp) / name : name);
}

fs::path Folders::Data() { return OwnFolder("data"); }
fs::path Folders::Cache() { return OwnFolder("cache"); }
fs::path Folders::Shared() { return Folder("shared"); }
void Folders::SetBase(fs::path folder) {
    base = std::move(folder);
    preferences.reset();
}

// ---- preferences

namespace {

fs::path PreferencesFile() { return Folders::Data() / "preferences.json"; }
// A second copy, in case that the first file is damaged.
fs::path SecondFile() { return Folders::Data() / "preferences.copy.json"; }

// Nothing when three tries fail.
std::optional<std::string> TryToRead(const fs::path& file) {
    // A missing file isn't a failure: ReadFileIfExists returns "" for it, and the loop ends at the
    // first try.
    std::string problem;
    for (int tries = 0; tries < 3; ++tries) {
        try {
            return ReadFileIfExists(file);
        } catch (const std::system_error& refusal) { problem = refusal.what(); }
    }
    LogError(problem);
    return {};
}

bool mayWrite = true;  // false when a file couldn't be read: it may be sound, so it isn't replaced

Json& AllPreferences() {
    if (preferences) return *preferences;
    preferences = Json::object();
    mayWrite = true;
    for (auto& file : {PreferencesFile(), SecondFile()}) {
        auto text = TryToRead(file);
        // Stays false after a failed reading if neither file yields an object; changes then live
        // in memory alone.
        mayWrite &= text.has_value();
        std::error_code error;
        if (!text || !fs::exists(file, error)) continue;
        auto json = Json::parse(*text, nullptr, false);
        if (json.is_object()) {
            mayWrite = true;
            *preferences = std::move(json);
            return *preferences;
        }
        // Under another name the damaged content survives the next Write. The rename replaces an
        // earlier .damaged file, so there is at most one for each of the two files.
        auto aside = file;
        aside += ".damaged";
        fs::rename(file, aside, error);
        LogWarning("the preferences were damaged; they now lie in " + aside.string());
    }
    return *preferences;
}

void Write() {
    if (!mayWrite || BackgroundCopy::IsCopy()) return;  // the copy's preferences may be old
    // Without replace, text that isn't valid UTF-8 would make dump throw.
    auto text = AllPreferences().dump(2, ' ', false, Json::error_handler_t::replace);
    if (ReplaceFile(PreferencesFile(), text)) ReplaceFile(SecondFile(), text);
}

template <class T>
void Change(const std::string& key, const T& value) {
    // [] adds null for a new key, which differs from the value and so gets written. A value equal
    // to the stored one causes no writing.
    Json& setting = AllPreferences()[key];
    if (setting == Json(value)) return;
    setting = value;
    Write();
}

// hasType is asked before get<T>, which would throw if, say, text were read as a number.
template <class T>
T Get(const std::string& key, T defaultValue, bool (Json::*hasType)() const noexcept) {
    auto& settings = AllPreferences();
    auto setting = settings.find(key);
    return setting != settings.end() && ((*setting).*hasType)() ? setting->template get<T>() : defaultValue;
}

}  // namespace

bool Preferences::Has(const std::string& key) { return AllPreferences().contains(key); }
std::string Preferences::GetString(const std::string& key, std::string defaultValue) {
    return Get(key, defaultValue, &Json::is_string);
}
int Preferences::GetInt(const std::string& key, int defaultValue) {
    return Get(key, defaultValue, &Json::is_number_integer);
}
float Preferences::GetFloat(const std::string& key, float defaultValue) {
    return Get(key, defaultValue, &Json::is_number);
}
void Preferences::Set(const std::string& key, const std::string& value) { Change(key, value); }
void Preferences::Set(const std::string& key, int value) { Change(key, value); }
void Preferences::Set(const std::string& key, float value) { Change(key, value); }

void Preferences::Delete(const std::string& key) {
    // erase returns the number of removed keys, so an absent key causes no writing.
    if (AllPreferences().erase(key)) Write();
}

void Preferences::DeleteAll() {
    if (AllPreferences().empty()) return;
    preferences = Json::object();
    Write();
}
