#pragma once

#include <string>

// Writes a line to the server's log, with the time. Lines about the same `problem` are written only once a
// minute, so that a lasting problem, such as a full disk, does not fill the log.
void writeLog(const std::string& line, const std::string& problem);
inline void writeLog(const std::string& line) {
    writeLog(line, line);
}
