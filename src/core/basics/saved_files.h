#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <span>
#include <string>

#include "engine/object/list.h"

// Collects the changes that one save makes in the shared folder, also to files of sibling apps. Move makes all of the
// changes or none: when an app is killed during Move, the next app finishes the changes. Keep the DatabaseLock while
// you use this class.
class TempFileHolder {
  public:
    struct TempFileData {
        std::filesystem::path tempFile, targetFile;
    };
    explicit TempFileHolder(std::filesystem::path sharedFolder);
    ~TempFileHolder();  // drops changes that weren't moved
    TempFileHolder(const TempFileHolder&) = delete;

    // Returns a temporary file to write instead of the target. Throws when the target's folder can't be written.
    std::filesystem::path AddFile(const std::filesystem::path& target);
    void Write(const std::filesystem::path& target, std::span<const uint8_t> content);
    void Write(const std::filesystem::path& target, std::string_view content);
    void Remove(const std::filesystem::path& target);
    // The content written here, or else the file's present content, even after Remove. "" when there is no file.
    std::string Read(const std::filesystem::path& target) const;
    const List<TempFileData>& GetBuffer() const { return buffer; }  // the files added so far
    void Move() { Move(SafeFrom::PowerCuts); }
    void MoveWithoutFlushing() { Move(SafeFrom::Crashes); }  // faster, but a power cut may lose the files

    // Finishes the Move of an app that was killed. Call it before you only read files. Files that can't be moved now
    // wait for the next call.
    static void FinishMove(const std::filesystem::path& sharedFolder);

  private:
    enum class SafeFrom { Crashes, PowerCuts };
    void Move(SafeFrom safety);
    std::filesystem::path TempFileOf(const std::filesystem::path& target) const;
    bool IsUnchanged(const std::filesystem::path& target, std::string_view content) const;

    const std::filesystem::path folder;
    List<TempFileData> buffer;
};

// All files in it and its folders. Links aren't followed.
List<std::filesystem::path> FilesBelow(const std::filesystem::path& folder);

// Whether the disk or the memory is the cause of the problem. Then the file itself may be fine.
bool IsDeviceProblem(const std::exception& problem);

// The content of a file in the shared folder, or "" when there is no file. Throws when the file can't be read at the
// moment, because it may be fine and must not be replaced. Anything there that isn't a file is set aside.
std::string ReadShared(const std::filesystem::path& file);
// Whether the disk has refused the file again and again. Until the next start it counts as missing, and isn't written.
bool IsRefusedByDisk(const std::filesystem::path& file);
std::filesystem::path DamagedPathOf(std::filesystem::path file);  // where a damaged one lies
// Where a file lay before it was set aside, perhaps several times. Any other file lies there still.
std::filesystem::path OriginalPathOf(std::filesystem::path aside);

// Calls read with the file's content. False when there is no file, or when it is damaged. A damaged file gets the name
// DamagedPathOf, with a line in the log. Throws like ReadShared.
bool ReadOrSetAside(const std::filesystem::path& file, const std::function<void(std::span<const uint8_t>)>& read);
