#include "serialization/assets/asset_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <stdexcept>
#include <utility>

#include "engine/files/files.h"
#include "engine/object/log.h"

namespace fs = std::filesystem;

namespace {

// The file begins with the number of entries. An entry is one byte for its kind and four bytes for its hash. Unless it
// is empty, four bytes for the length of its data follow, and the data.
constexpr int64_t kCount = 4, kEmptyHead = 5, kHead = 9;
constexpr int32_t kMostEntries = 1'000'000;

using Head = std::array<char, kHead>;

Head HeadOf(const AssetFile::AssetMetadata& entry) {
    Head head{char(entry.typeId)};
    std::memcpy(&head[1], &entry.assetHashCode, 4);
    std::memcpy(&head[5], &entry.dataSize, 4);
    return head;
}

int64_t SizeOfHead(uint8_t typeId) { return typeId == AssetFile::Nothing ? kEmptyHead : kHead; }

// The checksum at the end of the index.
uint32_t SumOf(std::string_view heads) {
    uint32_t sum = 2166136261;
    for (char byte : heads) sum = (sum ^ uint8_t(byte)) * 16777619;
    return sum;
}

}  // namespace

AssetFile::AssetFile(fs::path database, fs::path lockFile)
    : databaseFile(std::move(database)),
      indexFile(fs::path(databaseFile).replace_extension(".index")),
      lockFile(std::move(lockFile)) {}

bool AssetFile::TryLock() {
    if (IsLocked()) {
        LogInfo("Database already locked!");
        return true;
    }
    isBusy = false;
    if (!lock.Lock(lockFile)) {
        isBusy = errno == EAGAIN;
        return false;
    }
    try {
        file = OpenOrCreate(databaseFile);
        if (file < 0) Fail("it can't be opened");
        LoadChanges();
    } catch (const std::exception& error) {
        LogErrorOnce(error.what());
        Unlock();
        return false;
    }
    LogInfo("Locked database file!");
    return true;
}

void AssetFile::Unlock() {
    if (IsLocked()) close(file);
    file = -1;
    if (!lock.IsLocked()) return;
    lock.Unlock();
    LogInfo("Unlocked database file!");
}

// ---- reading

void AssetFile::LoadChanges() {
    struct stat status;
    if (fstat(file, &status) != 0) Fail("it can't be read");
    entries.clear();
    committedCount = 0;
    int64_t length = status.st_size;
    auto indexedEntries = ReadIndex();
    if (length == 0 && indexedEntries.empty()) {
        Commit();
        return;
    }

    int32_t count = -1;
    ReadAt(0, &count, sizeof(count));
    if (count > std::min<int64_t>(kMostEntries, (length - kCount) / kEmptyHead)) count = -1;
    ReadEntries(count, length);
    auto isSame = [](auto& a, auto& b) { return a.assetHashCode == b.assetHashCode; };
    bool isWhole = int32_t(entries.size()) == count && indexedEntries.size() <= entries.size() &&
                   std::equal(indexedEntries.begin(), indexedEntries.end(), entries.begin(), isSame);
    if (!isWhole) {
        Repair(indexedEntries, count, length);
        return;
    }
    committedCount = entries.size();
    if (indexedEntries != entries) WriteIndex();
    if (End() == length) return;
    LogInfo(Name() + ": an app ended while it was adding something, which is dropped");
    SetLength(End());
}

// Reads count entries, or as many as there are when count is negative.
void AssetFile::ReadEntries(int32_t count, int64_t length) {
    while (int32_t(entries.size()) < (count < 0 ? kMostEntries : count) && ReadEntry(length)) {}
}

// Reads the next entry. False when there is none, or when it is damaged.
bool AssetFile::ReadEntry(int64_t length) {
    Head head;
    int64_t entryStart = End();
    int64_t bytesLeft = length - entryStart;
    if (ReadAt(entryStart, head.data(), kHead) < size_t(kEmptyHead)) return false;
    AssetMetadata entry{0, uint8_t(head[0]), 0, entryStart + kEmptyHead};
    std::memcpy(&entry.assetHashCode, &head[1], 4);
    if (entry.typeId != Nothing) {
        std::memcpy(&entry.dataSize, &head[5], 4);
        entry.streamPosition = entryStart + kHead;
        if (bytesLeft < kHead || entry.dataSize < 0 || entry.dataSize > bytesLeft - kHead) return false;
    }
    entries.push_back(entry);
    return true;
}

// Whether the file holds the entry where the index has it.
bool AssetFile::IsInPlace(const AssetMetadata& entry) const {
    Head head;
    auto size = size_t(SizeOfHead(entry.typeId));
    return ReadAt(entry.streamPosition - int64_t(size), head.data(), size) == size &&
           std::memcmp(head.data(), HeadOf(entry).data(), size) == 0;
}

// Whether the entry's data can be kept, in a damaged file of this length.
bool AssetFile::IsDataGood(size_t index, int64_t length) const {
    auto& entry = entries[index];
    if (entry.streamPosition + entry.dataSize > length) return false;
    if (IsInPlace(entry)) return true;
    // When the next entry stands where it should, only this entry's head can be damaged.
    return index + 1 < entries.size() ? IsInPlace(entries[index + 1]) : End() == length;
}

// Empty when the index is missing or damaged.
List<AssetFile::AssetMetadata> AssetFile::ReadIndex() const {
    std::string heads = ReadFileIfExists(indexFile);
    uint32_t sum = 0;
    if (heads.size() % kHead != sizeof(sum)) return {};
    std::memcpy(&sum, &heads[heads.size() - sizeof(sum)], sizeof(sum));
    heads.resize(heads.size() - sizeof(sum));
    if (sum != SumOf(heads)) return {};
    List<AssetMetadata> indexedEntries;
    int64_t end = kCount;
    for (const char* head = heads.data(); head < heads.data() + heads.size(); head += kHead) {
        AssetMetadata entry{0, uint8_t(head[0]), 0, end + SizeOfHead(uint8_t(head[0]))};
        std::memcpy(&entry.assetHashCode, head + 1, 4);
        std::memcpy(&entry.dataSize, head + 5, 4);
        if (entry.dataSize < 0) return {};
        end = entry.streamPosition + entry.dataSize;
        indexedEntries.push_back(entry);
    }
    return indexedEntries;
}

void AssetFile::WriteIndex() const {
    std::string heads;
    for (auto& entry : entries) heads.append(HeadOf(entry).data(), kHead);
    uint32_t sum = SumOf(heads);
    heads.append(reinterpret_cast<char*>(&sum), sizeof(sum));
    ReplaceFile(indexFile, heads);
}

// Rewrites a damaged file. Every asset in the index keeps its number, and its data if that is still there.
void AssetFile::Repair(const List<AssetMetadata>& indexedEntries, int32_t count, int64_t length) {
    if (!indexedEntries.empty()) {
        entries = indexedEntries;
        ReadEntries(count, length);
    }
    KeepDamagedCopy();
    int64_t firstDamagedByte = count < 0 ? 0 : End();
    auto readable = int32_t(entries.size());
    int lostCount = std::max(count, readable) - readable;  // a damaged count may be negative
    List<bool> hasData;
    for (size_t i = 0; i < entries.size(); ++i) {
        auto& entry = entries[i];
        if (!IsInPlace(entry)) firstDamagedByte = std::min(firstDamagedByte, entry.streamPosition);
        hasData.push_back(IsDataGood(i, length));
        if (entry.typeId != Nothing && !hasData[i]) ++lostCount;
    }
    Rewrite([&](size_t i) { return hasData[i]; }, count);
    LogError(Name() + ", byte " + std::to_string(firstDamagedByte) + ": it is damaged; " + std::to_string(lostCount) +
             " of " + std::to_string(entries.size()) + " assets are lost");
}

// Writes all entries into a new file, with data only where hasData is true. Adds empty entries until
// there are leastCount.
void AssetFile::Rewrite(const std::function<bool(size_t index)>& hasData, int32_t leastCount) {
    auto draftFile = databaseFile;
    AssetFile draft(draftFile += ".new", lockFile);
    draft.file = open(draftFile.c_str(), O_RDWR | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    if (draft.file < 0) draft.Fail("it can't be made");
    try {
        for (size_t i = 0; i < entries.size(); ++i) {
            auto& entry = entries[i];
            if (hasData(i) && entry.typeId != Nothing)
                draft.Append(entry.typeId, entry.assetHashCode, Read(entry));
            else
                draft.Append(Nothing, entry.assetHashCode);
        }
        while (int32_t(draft.entries.size()) < leastCount) draft.Append(Nothing, -1 - int32_t(draft.entries.size()));
        draft.CommitEntries();
    } catch (...) {
        unlink(draftFile.c_str());
        throw;
    }
    fs::rename(draftFile, databaseFile);
    std::swap(file, draft.file);
    entries = std::move(draft.entries);
    committedCount = entries.size();
    WriteIndex();
}

void AssetFile::KeepOnlyData(const std::function<bool(size_t index)>& isNeeded) {
    int64_t neededSize = 0;
    for (size_t i = 0; i < entries.size(); ++i) neededSize += isNeeded(i) ? entries[i].dataSize : 0;
    if (neededSize > End() / 2) return;
    Rewrite(isNeeded);
}

void AssetFile::KeepDamagedCopy() const {
    constexpr uintmax_t kLongest = 1 << 30;  // bytes; a larger copy might leave no room to save the town
    std::error_code error;
    if (fs::file_size(databaseFile, error) > kLongest) {
        LogWarning(Name() + ": it is too long to be kept as it was");
        return;
    }
    auto damagedCopy = databaseFile;
    damagedCopy += ".damaged";
    try {
        CopyFile(databaseFile, damagedCopy);
        LogWarning(Name() + ": as it was it now lies in " + damagedCopy.string());
    } catch (const std::system_error& problem) {
        LogWarning(Name() + ": it can't be kept as it was: " + problem.what());
        fs::remove(damagedCopy, error);  // a part of it would only fill the disk
    }
}

// Returns how many bytes it has read: less than size at the end of the file.
size_t AssetFile::ReadAt(int64_t position, void* to, size_t size) const {
    size_t bytesRead = 0;
    while (bytesRead < size) {
        auto count = pread(file, static_cast<char*>(to) + bytesRead, size - bytesRead, position + int64_t(bytesRead));
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail("it can't be read");
        if (count == 0) break;
        bytesRead += size_t(count);
    }
    return bytesRead;
}

List<uint8_t> AssetFile::Read(const AssetMetadata& entry) const {
    if (!IsLocked()) Fail("it is read without its lock", 0);
    List<uint8_t> data(size_t(entry.dataSize));
    if (ReadAt(entry.streamPosition, data.data(), data.size()) < data.size())
        Fail("it ends within the asset at byte " + std::to_string(entry.streamPosition), 0);
    return data;
}

// ---- writing

void AssetFile::Append(uint8_t typeId, int32_t hash, std::span<const uint8_t> data) {
    int64_t headStart = End();
    int64_t dataStart = headStart + SizeOfHead(typeId);
    AssetMetadata entry{hash, typeId, int32_t(data.size()), dataStart};
    Write(headStart, HeadOf(entry).data(), size_t(dataStart - headStart));
    Write(dataStart, data.data(), data.size());
    entries.push_back(entry);
}

void AssetFile::Commit() {
    CommitEntries();
    if (!entries.empty()) WriteIndex();
}

// The count makes the entries valid, so it is written last.
void AssetFile::CommitEntries() {
    try {
        SetLength(End());
        Flush();
        auto count = int32_t(entries.size());
        Write(0, &count, sizeof(count));
        Flush();
        committedCount = entries.size();
    } catch (...) {
        entries.resize(committedCount);
        throw;
    }
}

void AssetFile::Clear() {
    fs::remove(indexFile);  // first, because the index would bring the assets back
    SetLength(0);
    entries.clear();
    committedCount = 0;
    Commit();
}

int64_t AssetFile::End() const {
    return entries.empty() ? kCount : entries.back().streamPosition + entries.back().dataSize;
}

void AssetFile::SetLength(int64_t length) {
    if (ftruncate(file, length) != 0) Fail("its length can't be changed");
}

void AssetFile::Write(int64_t position, const void* data, size_t size) {
    for (size_t bytesWritten = 0; bytesWritten < size;) {
        auto count = pwrite(file, static_cast<const char*>(data) + bytesWritten, size - bytesWritten,
                            position + int64_t(bytesWritten));
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) Fail("it can't be written");
        bytesWritten += size_t(count);
    }
}

void AssetFile::Flush() {
    if (fdatasync(file) != 0) Fail("it can't be written");
}

void AssetFile::Fail(const std::string& what, int error) const {
    throw std::runtime_error(Name() + ": " + what + (error ? std::string(", ") + std::strerror(error) : ""));
}
