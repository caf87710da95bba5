#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class Object;

// The town's log, for its developers. Lines go to standard error and to all LogListeners.
enum class LogLevel { Info, Warning, Error };

// With an object, the line also tells which object and where it is.
void LogInfo(std::string_view text, const Object* about = nullptr);
void LogWarning(std::string_view text, const Object* about = nullptr);
void LogError(std::string_view text, const Object* about = nullptr);
// Logs each text only once, for errors that would otherwise repeat in every frame.
void LogErrorOnce(std::string text);

// For a copy of the game: its lines go to standard error, and the game logs them again.
void LogOnlyToStandardError();  // without any of the listeners
void RepeatLogLine(std::string_view printedLine);

// Receives all lines of the log while it lives. The newest listener decides whether lines are also printed.
class LogListener {
  public:
    explicit LogListener(std::function<void(LogLevel, const std::string&)> heard, bool print = true);
    ~LogListener();
    LogListener(const LogListener&) = delete;

    std::function<void(LogLevel, const std::string&)> handleLine;
    bool print;
};

// For tests: keeps the log's lines off the screen, and collects them for the test.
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
