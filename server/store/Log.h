#pragma once

#include <string>

// Writes a line to the server's log, with the time. What happens over and over, such as a full disk, is
// written once a minute: `matter` tells it from others where the line alone does not.
void note(const std::string& line, const std::string& matter);
inline void note(const std::string& line) {
    note(line, line);
}
