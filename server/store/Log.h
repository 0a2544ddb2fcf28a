#pragma once

#include <string>

// Writes a line to the server's log, with the time. Messages about the same `matter` are written only once a
// minute, so that a lasting problem, such as a full disk, does not fill the log.
void note(const std::string& line, const std::string& matter);
inline void note(const std::string& line) {
    note(line, line);
}
