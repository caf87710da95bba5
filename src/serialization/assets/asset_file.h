#pragma once
#include <cerrno>
#include <cstdint>
#include <functional>
#include <span>
#include <string>

#include "engine/object/list.h"
#include "serialization/assets/file_lock.h"

// The file with the pictures and sounds of all sibling apps, each stored once. An asset's number is its place in the
// file, counted from 1. No other asset gets that number until Clear. A crash while writing never loses committed
// assets. A second file, the index, lists the assets: when the first is damaged or lost, every number still means the
// same asset, and only the lost data is missing. All functions but TryLock throw an error that names the file.
class AssetFile {
  public:
    enum : uint8_t { Nothing, Texture, Clip };  // kinds of data
    struct AssetMetadata {
        int32_t assetHashCode;
        uint8_t typeId;
        int32_t dataSize;
        int64_t streamPosition;
        bool operator==(const AssetMetadata&) const = default;
    };

    AssetFile(std::filesystem::path database, std::filesystem::path lockFile);
    ~AssetFile() { Unlock(); }

    // Locks the file against the other apps, and reads which assets they added. False while another app has the lock
    // (then IsBusy is true), and when the file can't be opened.
    bool TryLock();
    bool IsBusy() const { return isBusy; }
    void Unlock();
    bool IsLocked() const { return file >= 0; }

    // The assets that the last TryLock found, and those appended since.
    const List<AssetMetadata>& Entries() const { return entries; }
    List<uint8_t> Read(const AssetMetadata& entry) const;

    void Append(uint8_t typeId, int32_t hash, std::span<const uint8_t> data = {});
    void Commit();  // makes the appended assets permanent
    bool HasUncommitted() const { return entries.size() > committedCount; }
    // Removes the data of unneeded assets, if that halves the file. They keep their numbers. index is counted from 0.
    void KeepOnlyData(const std::function<bool(size_t index)>& isNeeded);
    int64_t Size() const { return End(); }
    void Clear();

    const std::string& Name() const { return databaseFile.native(); }

  private:
    void LoadChanges();
    void ReadEntries(int32_t count, int64_t length);
    bool ReadEntry(int64_t length);
    bool IsInPlace(const AssetMetadata& entry) const;
    bool IsDataGood(size_t index, int64_t length) const;
    List<AssetMetadata> ReadIndex() const;
    void WriteIndex() const;
    void Repair(const List<AssetMetadata>& indexedEntries, int32_t count, int64_t length);
    void Rewrite(const std::function<bool(size_t index)>& hasData, int32_t leastCount = 0);
    void KeepDamagedCopy() const;
    void CommitEntries();
    size_t ReadAt(int64_t position, void* to, size_t size) const;
    void SetLength(int64_t length);
    void Write(int64_t position, const void* data, size_t size);
    void Flush();
    int64_t End() const;  // the byte after the last entry
    [[noreturn]] void Fail(const std::string& what, int error = errno) const;

    const std::filesystem::path databaseFile, indexFile, lockFile;
    FileLock lock;
    bool isBusy = false;
    int file = -1;
    List<AssetMetadata> entries;
    size_t committedCount = 0;
};
