/*
 * Passes each log line to the living listeners, and prints it to standard error unless the newest
 * of them has print off. The logging functions end in Say, which adds the object's description and
 * holds the mutex while it calls the listeners. Listeners enter their own address into the shared
 * list when constructed and take it out when destroyed.
 */
#include "engine/object/log.h"

#include <algorithm>
#include <cstdio>
#include <mutex>
#include <unordered_set>

#include "engine/object/object.h"

namespace {
// Recursive, because a handler called by Say may itself log or create a listener on the same
// thread, which would deadlock on a plain mutex.
std::recursive_mutex mutex;
std::vector<LogListener*> listeners;

const char* PrefixOf(LogLevel level) {
    return level == LogLevel::Error ? "error: " : level == LogLevel::Warning ? "warning: " : "";
}

void Say(LogLevel level, std::string_view text, const Object* about) {
    std::scoped_lock lock(mutex);
    std::string line(text);
    if (about) line += " (" + about->Describe() + ")";
    bool print = listeners.empty() || listeners.back()->print;
    // Walks a copy, because a handler that creates a listener changes the vector during the loop.
    // The new listener misses the present line.
    for (auto* listener : std::vector(listeners)) listener->handleLine(level, line);
    if (print) std::fprintf(stderr, "%s%s\n", PrefixOf(level), line.c_str());
}
}  // namespace

void LogInfo(std::string_view text, const Object* about) { Say(LogLevel::Info, text, about); }
void LogWarning(std::string_view text, const Object* about) { Say(LogLevel::Warning, text, about); }
void LogError(std::string_view text, const Object* about) { Say(LogLevel::Error, text, about); }

void LogErrorOnce(std::string text) {
    static std::unordered_set<std::string> said;
    {
        std::scoped_lock lock(mutex);
        if (!said.insert(text).second) return;
    }
    LogError(text);
}

void LogOnlyToStandardError() {
    new (&mutex) std::recursive_mutex;  // another thread, which the copy lacks, may have locked it
    listeners.clear();
}

void RepeatLogLine(std::string_view printedLine) {
    auto level = LogLevel::Info;
    // "warning: no fuel" becomes level Warning with the text "no fuel", and Say puts the prefix
    // back when it prints. Without a known prefix the level stays Info, whose empty prefix cuts
    // nothing.
    for (auto kind : {LogLevel::Error, LogLevel::Warning})
        if (printedLine.starts_with(PrefixOf(kind))) level = kind;
    Say(level, printedLine.substr(std::string_view(PrefixOf(level)).size()), nullptr);
}

LogListener::LogListener(std::function<void(LogLevel, const std::string&)> heard, bool print)
    : handleLine(std::move(heard)), print(print) {
    std::scoped_lock lock(mutex);
    listeners.push_back(this);
}

LogListener::~LogListener() {
    std::scoped_lock lock(mutex);
    std::erase(listeners, this);
}

LogCapture::LogCapture()
    : LogListener(
          [this](LogLevel level, const std::string& text) {
              lines.push_back({level, text});
          },
          false) {}

bool LogCapture::Has(std::string_view part) const {
    return std::ranges::any_of(lines, [&](auto& line) { return line.text.find(part) != line.text.npos; });
}

int LogCapture::Count(LogLevel level) const {
    return int(std::ranges::count_if(lines, [&](auto& line) { return line.level == level; }));
}

std::string LogCapture::All() const {
    std::string all;
    for (auto& line : lines) all += line.text + "\n";
    return all;
}
