#pragma once

#include <string>
#include <vector>

namespace engine {

// What was asked for and is not there or broken: files, frames, widgets, fonts, animations, unknown
// members. The game goes on without it; tests read the list and fail.
class Faults {
public:
    struct Fault {
        std::string kind, name, where;
    };

    // One log line and one entry for each new pair of kind and name. From any thread.
    static void report(const std::string& kind, const std::string& name, const std::string& where = "");
    static std::vector<Fault> list();
    static void clear();
};

}  // namespace engine
