#pragma once

#include <string>
#include <vector>

namespace engine {

// The list of missing or broken resources, for example pictures, widgets, fonts and animations. The game
// continues without them; tests read the list and fail.
class Faults {
public:
    struct Fault {
        std::string kind, name, where;
    };

    // Logs a fault and adds it to the list, unless its kind and name are listed already. Thread-safe.
    static void report(const std::string& kind, const std::string& name, const std::string& where = "");
    static std::vector<Fault> list();
    static void clear();
};

}  // namespace engine
