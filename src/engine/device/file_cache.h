#pragma once
#include <array>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/object/type.h"

// Keeps downloaded files on the disk, each under a key, which isn't a path. Even after a crash, a key has its old file
// or the new one. Above kMostBytes the oldest files are deleted.
class FileCacheService {
  public:
    explicit FileCacheService(const std::filesystem::path& parent);

    std::string Read(const std::string& key) const;  // "" when there is none
    bool Has(const std::string& key) const { return Find(key); }
    std::string HashOf(const std::string& key) const;  // as given to AddFile: it tells the version
    bool AddFile(const std::string& key, const std::string& hash, std::string_view content);
    void DeleteAllCachedFiles();

    struct CacheEntry {
        RECORD(CacheEntry)
        std::string Key, Hash;
        std::vector<int> FileBytes;  // 16 random ones: the file's name
        std::string FileName() const;
    };
    struct CacheFile {
        RECORD(CacheFile)
        std::vector<CacheEntry> Entries;  // the oldest first
    };

    static constexpr size_t kMostBytes = 32 << 20;

  private:
    const CacheEntry* Find(const std::string& key) const;
    void ForgetOldest();
    bool Save() const;
    void DeleteStrays() const;

    const std::filesystem::path folder;
    CacheFile index;
};
