#pragma once
#include <filesystem>
#include <string>
#include <string_view>

std::string ReadFile(const std::filesystem::path& file);  // "" when it can't be read
// "" when there is no such file. Throws a std::system_error when the file can't be read now: then it may still be
// sound, and mustn't be replaced.
std::string ReadFileIfExists(const std::filesystem::path& file);

// Writes a whole file. Even after a crash it contains either the old or the new content. False, and a line in the log,
// when it can't be written.
bool ReplaceFile(const std::filesystem::path& file, std::string_view content);

// Copies a file over another one, or throws a std::system_error. Since GCC 14, std::filesystem::copy_file ends the
// program if the disk fails while it reads, even when it is given an error code.
void CopyFile(const std::filesystem::path& from, const std::filesystem::path& to);
