#include "serialization/assets/asset_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <array>
#include <cstring>
#include <stdexcept>
#include <utility>

#include "engine/object/log.h"

namespace {

// The file begins with the number of entries. Each is a byte for its kind and four for its hash; all but empty ones
// go on with the length of the data, and the data.
constexpr int64_t kCount = 4, kEmptyHead = 5, kHead = 9;
constexpr int32_t kMostEntries = 1'000'000;

}  // namespace

AssetFile::AssetFile(std::filesystem::path databaseFile, std::filesystem::path lockFile)
    : databaseFile(std::move(databaseFile)), lockFile(std::move(lockFile)) {}

bool AssetFile::TryLock() {
    if (IsLocked()) return LogInfo("Database already locked!"), true;
    if (!lock.Lock(lockFile)) return false;
    try {
        file = open(databaseFile.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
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
    if (!lock.IsLocked()) return;
    if (IsLocked()) close(std::exchange(file, -1));
    lock.Unlock();
    LogInfo("Unlocked database file!");
}

// -------------------------------------------------------------------------------------------------------- reading

void AssetFile::LoadChanges() {
    struct stat status;
    if (fstat(file, &status) != 0) Fail("it can't be read");
    entries.clear(), committed = 0;
    int64_t length = status.st_size;
    if (length == 0) return Commit();

    int32_t count = -1;
    ReadAt(0, &count, sizeof(count));
    bool sound = count >= 0 && count <= std::min<int64_t>(kMostEntries, (length - kCount) / kEmptyHead);
    int32_t wanted = sound ? count : kMostEntries;  // without a count: as many as there are
    while (int32_t(entries.size()) < wanted && ReadEntry(length)) {}
    committed = entries.size();
    if (sound && int32_t(entries.size()) == count) {
        if (End() == length) return;
        LogInfo(Name() + ": an app ended while it was adding something, which is dropped");
        return SetLength(End());
    }

    LogError(Name() + ", byte " + std::to_string(sound ? End() : 0) + ": it is damaged, " +
             std::to_string(entries.size()) + " assets are left of " +
             (sound ? std::to_string(count) : "an unknown number"));
    SetAside();
    // Rooms still name the lost ones by their numbers, which mustn't come to mean something else.
    while (sound && int32_t(entries.size()) < count) Append(Nothing, -1 - int32_t(entries.size()));
    Commit();
}

// The one behind the last one. False when there is none, or none that is sound.
bool AssetFile::ReadEntry(int64_t length) {
    std::array<char, kHead> head;
    int64_t end = End(), left = length - end;
    if (ReadAt(end, head.data(), kHead) < size_t(kEmptyHead)) return false;
    AssetMetadata entry{0, uint8_t(head[0]), 0, end + kEmptyHead};
    std::memcpy(&entry.assetHashCode, &head[1], 4);
    if (entry.typeId != Nothing) {
        std::memcpy(&entry.dataSize, &head[5], 4);
        entry.streamPosition = end + kHead;
        if (left < kHead || entry.dataSize < 0 || entry.dataSize > left - kHead) return false;
    }
    entries.push_back(entry);
    return true;
}

void AssetFile::SetAside() const {
    auto aside = databaseFile;
    aside += ".damaged";
    std::error_code error;
    std::filesystem::copy_file(databaseFile, aside, std::filesystem::copy_options::overwrite_existing, error);
    LogWarning(error ? "it can't be kept as it was: " + error.message() : "as it was it now lies in " + aside.string());
}

// Answers less than size where the file ends.
size_t AssetFile::ReadAt(int64_t position, void* to, size_t size) const {
    size_t done = 0;
    while (done < size) {
        auto count = pread(file, static_cast<char*>(to) + done, size - done, position + int64_t(done));
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) Fail("it can't be read");
        if (count == 0) break;
        done += size_t(count);
    }
    return done;
}

std::vector<uint8_t> AssetFile::Read(const AssetMetadata& entry) const {
    if (!IsLocked()) Fail("it is read without its lock", 0);
    std::vector<uint8_t> data(size_t(entry.dataSize));
    if (ReadAt(entry.streamPosition, data.data(), data.size()) < data.size())
        Fail("it ends within the asset at byte " + std::to_string(entry.streamPosition), 0);
    return data;
}

// -------------------------------------------------------------------------------------------------------- writing

void AssetFile::Append(uint8_t typeId, int32_t hash, std::span<const uint8_t> data) {
    auto size = int32_t(data.size());
    std::array<char, kHead> head{char(typeId)};
    std::memcpy(&head[1], &hash, 4), std::memcpy(&head[5], &size, 4);
    int64_t end = End(), start = end + (typeId == Nothing ? kEmptyHead : kHead);
    Write(end, head.data(), size_t(start - end));
    Write(start, data.data(), data.size());
    entries.push_back({hash, typeId, size, start});
}

// The count makes the entries valid, so it is written last.
void AssetFile::Commit() {
    try {
        SetLength(End());
        Flush();
        auto count = int32_t(entries.size());
        Write(0, &count, sizeof(count));
        Flush();
        committed = entries.size();
    } catch (...) {
        entries.resize(committed);
        throw;
    }
}

void AssetFile::Clear() {
    SetLength(0);
    entries.clear(), committed = 0;
    Commit();
}

int64_t AssetFile::End() const {
    return entries.empty() ? kCount : entries.back().streamPosition + entries.back().dataSize;
}

void AssetFile::SetLength(int64_t length) {
    if (ftruncate(file, length) != 0) Fail("its length can't be changed");
}

void AssetFile::Write(int64_t position, const void* data, size_t size) {
    for (size_t done = 0; done < size;) {
        auto count = pwrite(file, static_cast<const char*>(data) + done, size - done, position + int64_t(done));
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) Fail("it can't be written");
        done += size_t(count);
    }
}

void AssetFile::Flush() {
    if (fdatasync(file) != 0) Fail("it can't be written");
}

void AssetFile::Fail(const std::string& what, int error) const {
    throw std::runtime_error(Name() + ": " + what + (error ? std::string(", ") + std::strerror(error) : ""));
}
