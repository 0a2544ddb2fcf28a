#pragma once

#include <functional>
#include <string>

namespace engine {

// Writes one line to the log. The pattern must be a literal; for texts from tables or replies, use `format`.
// Long messages are split into several lines, never in the middle of a character.
void log(const char* pattern, ...) __attribute__((format(printf, 1, 2)));

// Sends log lines to `sink`, which must not log anything itself. An empty function restores the default:
// standard error or, on Android, the system log with the tag "main".
void setLogSink(std::function<void(const std::string& line)> sink);

}  // namespace engine
