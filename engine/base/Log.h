#pragma once

#include <functional>
#include <string>

namespace engine {

// One line for the log, by a format that stands in the code (never one from a table or a reply: see
// `format`). Long lines are split between characters.
void log(const char* pattern, ...) __attribute__((format(printf, 1, 2)));

// Where the lines go; an empty one restores the standard error output (Android: the log, tag "main").
void setLogSink(std::function<void(const std::string& line)> sink);

}  // namespace engine
