#pragma once
#include <filesystem>
#include <vector>

// The files of one save: each is written under a temporary name, and all of them replace their targets at the end.
class TempFileHolder {
  public:
    struct TempFileData {
        std::filesystem::path tempFile, targetFile;
    };
    explicit TempFileHolder(std::filesystem::path directory) : directory(std::move(directory)) {}

    std::filesystem::path AddFile(const std::filesystem::path& target);  // where to write instead
    const std::vector<TempFileData>& GetBuffer() const { return buffer; }
    void Move();  // throws when a target can't be replaced; a target is never without its old or its new content

  private:
    std::vector<TempFileData> buffer;
    std::filesystem::path directory;
};
