#pragma once
#include <functional>
#include <string>
#include <utility>

// Logs once that there is no such asset, and where the content names it: "there is no picture cap; did you mean cup?"
void ReportMissingAsset(const std::string& what);

// While this lives, the content is read at that place.
class ReadingAt {
  public:
    explicit ReadingAt(std::function<std::string()> place) : outer(std::exchange(current, std::move(place))) {}
    ~ReadingAt() { current = std::move(outer); }
    ReadingAt(const ReadingAt&) = delete;

  private:
    friend void ReportMissingAsset(const std::string& what);
    static inline std::function<std::string()> current;
    std::function<std::string()> outer;
};
