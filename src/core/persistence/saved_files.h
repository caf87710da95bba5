#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <vector>

// The changes that one save makes in the shared folder, also to files of sibling apps. All of them take effect in Move
// or none does: where an app was killed in the middle of it, the next one ends what it had begun. Keep the DatabaseLock
// meanwhile.
class TempFileHolder {
  public:
    struct TempFileData {
        std::filesystem::path tempFile, targetFile;
    };
    explicit TempFileHolder(std::filesystem::path sharedFolder);
    ~TempFileHolder();  // drops what wasn't moved
    TempFileHolder(const TempFileHolder&) = delete;

    // Answers where to write instead. Throws when nothing can be written where the target stands.
    std::filesystem::path AddFile(const std::filesystem::path& target);
    void Write(const std::filesystem::path& target, std::span<const uint8_t> content);
    void Write(const std::filesystem::path& target, std::string_view content);
    void Remove(const std::filesystem::path& target);
    // What the file will hold: what was written here, or else what it holds now. "" when there is none.
    std::string Read(const std::filesystem::path& target) const;
    const std::vector<TempFileData>& GetBuffer() const { return buffer; }  // what was added so far
    void Move(bool isFlushed = true);  // else a power cut may take it away: for copies

    // For whoever only reads: ends what an app had begun to move. What can't be moved now stays for the next time.
    static void FinishMove(const std::filesystem::path& sharedFolder);

  private:
    std::filesystem::path TempFileOf(const std::filesystem::path& target) const;
    bool Holds(const std::filesystem::path& target, std::string_view content) const;

    const std::filesystem::path folder;
    std::vector<TempFileData> buffer;
};

// All files in it and its folders. Links aren't followed.
std::vector<std::filesystem::path> FilesBelow(const std::filesystem::path& folder);

// Whether the disk or the memory refused something: that says nothing about the files.
bool IsOfMachine(const std::exception& problem);

// What a file of the shared folder holds, "" when there is none. Throws when it can't be read just now: what it holds
// may be sound, and mustn't be replaced. What is no file is set aside.
std::string ReadShared(const std::filesystem::path& file);
// The disk has refused it again and again. Until the next start it counts as none, and nobody writes there.
bool IsLeftAlone(const std::filesystem::path& file);
std::filesystem::path AsideOf(std::filesystem::path file);  // where a damaged one lies

// Gives what a file holds to read. False when there is none, and when it is damaged: then it is set aside under another
// name, with a line in the log, and all else goes on. Throws as ReadShared does.
bool ReadOrSetAside(const std::filesystem::path& file, const std::function<void(std::span<const uint8_t>)>& read);
