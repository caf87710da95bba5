#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// The one place where the town speaks to its makers. Lines go to standard error and to whoever listens.
enum class LogLevel { Info, Warning, Error };

void LogInfo(std::string_view text);
void LogWarning(std::string_view text);
void LogError(std::string_view text);
// Says the same text only the first time: for what would otherwise repeat every frame.
void LogErrorOnce(std::string text);

// Receives every line while it lives; the newest listener also decides whether the line is still printed.
class LogListener {
  public:
    explicit LogListener(std::function<void(LogLevel, const std::string&)> heard, bool print = true);
    ~LogListener();
    LogListener(const LogListener&) = delete;

    std::function<void(LogLevel, const std::string&)> heard;
    bool print;
};

// Keeps errors and warnings off the screen and lets a test read them.
class LogCapture : LogListener {
  public:
    LogCapture();
    bool Has(std::string_view part) const;
    int Count(LogLevel level) const;
    std::string All() const;

    struct Line {
        LogLevel level;
        std::string text;
    };
    std::vector<Line> lines;
};
