/*
 * Stores each content in a file with a random name and keeps an index, written as JSON, that ties
 * keys to these names. AddFile writes the new file first, then the index, and last deletes what
 * the index no longer names, so a crash between two steps leaves an index whose files are still
 * there. The constructor reads the index back, drops entries that have no file and clears away
 * leftovers.
 */
#include "engine/device/file_cache.h"

#include <random>
#include <set>

#include "engine/files/files.h"
#include "engine/scene/record_json.h"

DESCRIBE(FileCacheService::CacheEntry, Key, Hash, FileBytes);
DESCRIBE(FileCacheService::CacheFile, Entries);

namespace fs = std::filesystem;

static constexpr auto kIndex = "CacheFile.json";

// The bytes as a GUID is written: the first three groups have their bytes in reverse order.
std::string FileCacheService::CacheEntry::FileName() const {
    constexpr int kHyphen = -1;
    std::string name;
    // Bytes 0 to 15 give 03020100-0504-0706-0809-0a0b0c0d0e0f. at() throws when the list is too
    // short, so the constructor checks the size before it asks for a name.
    for (int index : {3, 2, 1, 0, kHyphen, 5, 4, kHyphen, 7, 6, kHyphen, 8, 9, kHyphen, 10, 11, 12, 13, 14, 15}) {
        char digits[3] = "-";
        if (index != kHyphen) std::snprintf(digits, sizeof digits, "%02x", unsigned(FileBytes.at(index)) & 255);
        name += digits;
    }
    return name;
}

FileCacheService::FileCacheService(const fs::path& parent) : folder(parent / "CacheFilesV2") {
    auto text = ReadFile(folder / kIndex);
    if (!text.empty() && !FromJson(text, index)) LogError("Exception while reading cache file:" + text.substr(0, 200));
    std::erase_if(index.Entries, [&](auto& entry) {
        std::error_code error;
        return entry.FileBytes.size() != 16 || !fs::is_regular_file(folder / entry.FileName(), error);
    });
    DeleteStrays();
}

// The pointer leads into index.Entries, so it holds only until the entries change.
const FileCacheService::CacheEntry* FileCacheService::Find(const std::string& key) const {
    for (auto& entry : index.Entries)
        if (entry.Key == key) return &entry;
    return nullptr;
}

std::string FileCacheService::Read(const std::string& key) const {
    auto* entry = Find(key);
    return entry ? ReadFile(folder / entry->FileName()) : "";
}

std::string FileCacheService::HashOf(const std::string& key) const {
    auto* entry = Find(key);
    return entry ? entry->Hash : "";
}

bool FileCacheService::AddFile(const std::string& key, const std::string& hash, std::string_view content) {
    CacheEntry entry{.Key = key, .Hash = hash};
    std::random_device dice;
    for (int i = 0; i < 16; ++i) entry.FileBytes.push_back(int(dice() & 255));
    std::error_code error;
    fs::create_directories(folder, error);
    if (!ReplaceFile(folder / entry.FileName(), content)) return false;

    // Kept for a failed Save: the old index is then still on the disk, and the entries in memory
    // must match it, or DeleteStrays would delete files that it names.
    auto oldEntries = index.Entries;
    std::erase_if(index.Entries, [&](auto& earlier) { return earlier.Key == key; });
    index.Entries.push_back(entry);
    ForgetOldest();
    bool isSaved = Save();
    if (!isSaved) index.Entries = oldEntries;
    DeleteStrays();
    return isSaved;
}

// Keeps only the newest entries, as many as have room.
void FileCacheService::ForgetOldest() {
    size_t bytes = 0;
    // Counts from the newest back. With files of 10, 20 and 15 MB, the oldest first, 15 fits but
    // 35 is above 32, so i is 1 and the first two entries go. Their files stay until DeleteStrays.
    for (size_t i = index.Entries.size(); i-- > 0;) {
        std::error_code error;
        auto size = fs::file_size(folder / index.Entries[i].FileName(), error);
        // On an error file_size returns the largest number, which would ruin the sum.
        if (!error) bytes += size;
        if (bytes <= kMostBytes) continue;
        index.Entries.erase(index.Entries.begin(), index.Entries.begin() + long(i) + 1);
        return;
    }
}

void FileCacheService::DeleteAllCachedFiles() {
    index.Entries.clear();
    std::error_code error;
    fs::remove_all(folder, error);
    if (error) LogError("can't delete " + folder.string() + ": " + error.message());
}

bool FileCacheService::Save() const { return ReplaceFile(folder / kIndex, ToJson(index)); }

// Deletes files that belong to no key: old versions, and what a crash left behind.
void FileCacheService::DeleteStrays() const {
    std::set<std::string> keptFiles{kIndex};
    for (auto& entry : index.Entries) keptFiles.insert(entry.FileName());
    std::error_code error;
    for (auto& file : fs::directory_iterator(folder, error))
        if (!keptFiles.contains(file.path().filename())) fs::remove(file.path(), error);
}
