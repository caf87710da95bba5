/*
 * Finds and makes the app's folders, reads and replaces whole files, and keeps the preferences as
 * one JSON object in two files. The folders hang from base, which is chosen on first use or given
 * by SetBase. Each preference call goes through AllPreferences, which loads the object once; a
 * change is made in memory and then written out whole by Write. base, preferences and mayWrite are
 * shared without a lock, so one thread at a time may use them.
 */
#include <SDL.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>
#include <nlohmann/json.hpp>
#include <optional>

#include "engine/device/background_copy.h"
#include "engine/device/device.h"
#include "engine/device/services.h"

namespace fs = std::filesystem;
using Json = nlohmann::json;

// ---- folders

namespace {

fs::path base;
std::optional<Json> preferences;  // read on first use

fs::path Folder(const fs::path& name) {
    if (base.empty()) {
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
    return Folder(Apps::IsSibling() ? fs::path(Apps::thisApp) / name : name);
}

fs::path Folders::Data() { return OwnFolder("data"); }
fs::path Folders::Cache() { return OwnFolder("cache"); }
fs::path Folders::Shared() { return Folder("shared"); }
void Folders::SetBase(fs::path folder) {
    base = std::move(folder);
    // The next access then reads the preferences below the new folder instead of keeping those of
    // the old one.
    preferences.reset();
}

std::string ReadFile(const fs::path& file) {
    try {
        return ReadFileIfExists(file);
    } catch (const std::system_error&) { return ""; }
}

std::string ReadFileIfExists(const fs::path& file) {
    // Takes errno as it is now, so it must directly follow the call that failed.
    auto fail = [&] { throw fs::filesystem_error("it can't be read", file, {errno, std::generic_category()}); };
    // O_NONBLOCK is needed before fstat can tell the kind of file: opening a pipe that has no
    // writer would otherwise block.
    int handle = open(file.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    if (handle < 0 && (errno == ENOENT || errno == ENOTDIR || errno == ELOOP)) return "";
    if (handle < 0) fail();
    struct Closing {
        ~Closing() { close(handle); }
        int handle;
    } closing{handle};
    struct stat status;
    if (fstat(handle, &status) != 0) fail();
    if (!S_ISREG(status.st_mode)) return "";  // not a pipe, which could let us wait for ever
    constexpr off_t kLongest = 1 << 28;       // many times what the town writes; more may not fit into the memory
    if (status.st_size > kLongest) return "";
    std::string content(size_t(status.st_size), 0);
    for (size_t done = 0; done < content.size();) {
        auto count = read(handle, &content[done], content.size() - done);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) fail();
        // The file has become shorter since fstat. Cutting content to what was read also ends the
        // loop.
        if (count == 0) content.resize(done);
        done += size_t(count);
    }
    return content;
}

// Writes a draft beside the file and renames it over the old one, which happens in one step within
// a folder: a reader finds the old content or the new, not a part. The folder must exist. Within
// one process the draft's name is the same for each call on a file, so two threads must not
// replace the same file at once.
bool ReplaceFile(const fs::path& file, std::string_view content) {
    auto draft = file;
    draft += "." + std::to_string(getpid()) + ".new";  // sibling apps may write the same file at the same time
    int handle = open(draft.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    bool written = handle >= 0;
    for (size_t done = 0; written && done < content.size();) {
        auto count = write(handle, content.data() + done, content.size() - done);
        if (count < 0 && errno == EINTR) continue;
        written = count > 0;
        done += written ? size_t(count) : 0;
    }
    // The bytes must be on the disk before the rename, or a power cut could leave the file's name
    // with missing content.
    written = written && fsync(handle) == 0;
    // Kept because close may change errno.
    int problem = errno;
    if (handle >= 0) close(handle);
    if (written && std::rename(draft.c_str(), file.c_str()) == 0) return true;
    LogError("can't write " + file.string() + ": " + std::strerror(written ? errno : problem));
    unlink(draft.c_str());
    return false;
}

// ---- preferences

namespace {

fs::path PreferencesFile() { return Folders::Data() / "preferences.json"; }
// A second copy, in case that the first file is damaged.
fs::path SecondFile() { return Folders::Data() / "preferences.copy.json"; }

// Nothing when three tries fail.
std::optional<std::string> TryToRead(const fs::path& file) {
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

// Loads on the first call: the first file that holds a JSON object wins. A missing file reads as
// "" and is passed over, so a first start gets an empty object and may write.
Json& AllPreferences() {
    if (preferences) return *preferences;
    preferences = Json::object();
    mayWrite = true;
    for (auto& file : {PreferencesFile(), SecondFile()}) {
        auto text = TryToRead(file);
        mayWrite &= text.has_value();
        std::error_code error;
        if (!text || !fs::exists(file, error)) continue;
        // With false, bad JSON gives a discarded value instead of an exception. That isn't an
        // object, and neither is a sound array or number, so these count as damaged too.
        auto json = Json::parse(*text, nullptr, false);
        if (json.is_object()) {
            mayWrite = true;
            *preferences = std::move(json);
            return *preferences;
        }
        auto aside = file;
        aside += ".damaged";
        fs::rename(file, aside, error);
        LogWarning("the preferences were damaged; they now lie in " + aside.string());
    }
    return *preferences;
}

void Write() {
    if (!mayWrite || BackgroundCopy::IsCopy()) return;  // the copy's preferences may be old
    auto text = AllPreferences().dump(2, ' ', false, Json::error_handler_t::replace);
    if (ReplaceFile(PreferencesFile(), text)) ReplaceFile(SecondFile(), text);
}

// A value of another type counts as absent: with 0.5 stored, GetInt returns its default, while
// GetFloat also accepts a stored 3.
template <class T>
void Change(const std::string& key, const T& value) {
    Json& setting = AllPreferences()[key];
    if (setting == Json(value)) return;
    setting = value;
    Write();
}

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
    if (AllPreferences().erase(key)) Write();
}

void Preferences::DeleteAll() {
    if (AllPreferences().empty()) return;
    // The files aren't deleted: Write puts an empty object into both.
    preferences = Json::object();
    Write();
}
