/*
 * Starts at the folder of the running program and climbs towards the root until one of the names
 * exists.
 */
#include "host/Places.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace {

std::string findAbove(std::initializer_list<const char*> names) {
    std::error_code problem;
    // An unreadable link gives an empty path, which skips the loop.
    fs::path folder = fs::read_symlink("/proc/self/exe", problem).parent_path();
    for (; folder.has_relative_path(); folder = folder.parent_path()) {
        // A nearer folder beats an earlier name.
        for (const char* name : names) {
            if (fs::exists(folder / name, problem)) return folder / name;
        }
    }
    return "";
}

}  // namespace

std::string Places::pack() {
    return findAbove({"pack", "build/pack"});
}

std::string Places::server() {
    return findAbove({"pelmix-server", "server/pelmix-server"});
}
