// Finds and reads the game's files.
//
// A name is looked up in the search paths first, and then in the resource roots, which contain the files that
// come with the game. A full path is only accepted if it is inside the writable folder or a resource root.
#include "engine/io/Files.h"

#include <SDL_rwops.h>
#include <sys/stat.h>

#include <algorithm>
#include <mutex>
#include <sstream>
#include <unordered_map>
#include <unordered_set>

namespace engine {
namespace {

// The prefix of resource roots that are inside an installed Android app. Only SDL can read files there.
constexpr std::string_view appPrefix = "app:";

struct Places {
    std::mutex mutex;
    std::string writable;  // empty until the host has set it
    std::vector<std::string> roots;
    std::vector<std::string> searchPaths;
    std::unordered_map<std::string, std::string> knownPaths;  // full paths by name
    std::unordered_set<std::string> filesInApp;               // full paths
    int changes = 0;  // grows whenever a name may lead to a different file than before
};

Places& places() {
    static auto* all = new Places;  // never deleted, so that it outlives all static objects
    return *all;
}

std::string asFolder(std::string path) {
    if (!path.empty() && path.back() != '/') path += '/';
    return path;
}

bool isInApp(std::string_view path) {
    return path.starts_with(appPrefix);
}

bool isFullPath(std::string_view path) {
    return path.starts_with('/') || isInApp(path);
}

std::string readWhole(const std::string& path) {
    SDL_RWops* file = Files::open(path);
    if (!file) return "";
    std::string bytes(static_cast<size_t>(std::max<Sint64>(SDL_RWsize(file), 0)), '\0');
    bytes.resize(SDL_RWread(file, bytes.data(), 1, bytes.size()));
    SDL_RWclose(file);
    return bytes;
}

bool hasParentStep(std::string_view path) {
    while (!path.empty()) {
        size_t slash = path.find('/');
        if (path.substr(0, slash) == "..") return true;  // leads to the parent folder
        if (slash == std::string_view::npos) return false;
        path.remove_prefix(slash + 1);
    }
    return false;
}

// --- Functions with a `Places` argument must be called with its mutex locked.

void forgetKnownPaths(Places& p) {
    p.knownPaths.clear();
    ++p.changes;
}

bool isFile(const Places& p, const std::string& path) {
    if (isInApp(path)) return p.filesInApp.contains(path);
    struct stat info;
    return stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}

std::string findInRoots(const Places& p, const std::string& name) {
    for (const auto& root : p.roots) {
        if (isFile(p, root + name)) return root + name;
    }
    return "";
}

// Returns the path of the file, or nothing if it does not exist or must not be opened.
std::string resolveFullPath(const Places& p, const std::string& path) {
    if (hasParentStep(path)) return "";
    const bool isWritable = !p.writable.empty() && path.starts_with(p.writable);
    if (isWritable) {
        // The game unpacks its packages into the writable folder. Developers and tests skip that and use the
        // original files in the resource roots.
        return isFile(p, path) ? path : findInRoots(p, path.substr(p.writable.size()));
    }
    const bool isInRoot =
        std::ranges::any_of(p.roots, [&](const std::string& root) { return path.starts_with(root); });
    return isInRoot && isFile(p, path) ? path : "";
}

std::string findByName(const Places& p, const std::string& name) {
    for (const auto& folder : p.searchPaths) {
        const std::string file = folder + name;
        std::string path = isFullPath(folder) ? resolveFullPath(p, file) : findInRoots(p, file);
        if (!path.empty()) return path;
    }
    return findInRoots(p, name);
}

}  // namespace

std::string Files::fullPath(const std::string& name) {
    Places& p = places();
    const std::lock_guard lock(p.mutex);
    if (auto known = p.knownPaths.find(name); known != p.knownPaths.end()) return known->second;
    std::string path;
    if (isFullPath(name)) {
        path = resolveFullPath(p, name);
    } else if (isSafeName(name)) {
        path = findByName(p, name);
    }
    const bool isMissing = path.empty();  // not remembered, because the file may be added later
    if (!isMissing) p.knownPaths.emplace(name, path);
    return path;
}

std::string Files::read(const std::string& name) {
    std::string path = fullPath(name);
    return path.empty() ? "" : readWhole(path);
}

// Does not check the path. Only pass results of `fullPath`, which refuses files outside the game's folders.
SDL_RWops* Files::open(const std::string& path) {
    const size_t start = isInApp(path) ? appPrefix.size() : 0;
    return SDL_RWFromFile(path.c_str() + start, "rb");
}

// Looks for a file in the same folder as another file. If it is not there, returns the name unchanged, so
// that the caller looks for it in all folders.
std::string Files::findNeighbour(const std::string& file, const std::string& name) {
    const std::string path = fullPath(file);
    if (path.empty() || name.empty()) return name;
    const std::string neighbour = path.substr(0, path.rfind('/') + 1) + name;
    return exists(neighbour) ? neighbour : name;
}

bool Files::isSafeName(std::string_view name) {
    return !name.empty() && name.front() != '/' && name.find('\\') == std::string_view::npos &&
           name.find('\0') == std::string_view::npos && !hasParentStep(name);
}

// --- The folders with the files

std::string Files::getWritablePath() {
    Places& p = places();
    const std::lock_guard lock(p.mutex);
    return p.writable;
}

void Files::setWritablePath(const std::string& path) {
    Places& p = places();
    const std::lock_guard lock(p.mutex);
    p.writable = asFolder(path);
    forgetKnownPaths(p);
}

void Files::setResourceRoots(const std::vector<std::string>& roots) {
    Places& p = places();
    const std::lock_guard lock(p.mutex);
    p.roots.clear();
    p.filesInApp.clear();
    for (const std::string& root : roots) {
        const bool isWholeApp = root == appPrefix;  // file names follow directly, without a slash
        const std::string folder = isWholeApp ? root : asFolder(root);
        p.roots.push_back(folder);
        if (!isInApp(root)) continue;
        // An app cannot list its own files, so the build adds a list of them.
        std::istringstream names(readWhole(folder + "files.txt"));
        for (std::string name; std::getline(names, name);) p.filesInApp.insert(folder + name);
    }
    forgetKnownPaths(p);
}

std::vector<std::string> Files::getResourceRoots() {
    Places& p = places();
    const std::lock_guard lock(p.mutex);
    return p.roots;
}

void Files::setSearchPaths(const std::vector<std::string>& paths) {
    Places& p = places();
    const std::lock_guard lock(p.mutex);
    p.searchPaths.clear();
    for (const auto& path : paths) p.searchPaths.push_back(asFolder(path));
    forgetKnownPaths(p);
}

std::vector<std::string> Files::getSearchPaths() {
    Places& p = places();
    const std::lock_guard lock(p.mutex);
    return p.searchPaths;
}

void Files::refresh() {
    Places& p = places();
    const std::lock_guard lock(p.mutex);
    forgetKnownPaths(p);
}

int Files::getChanges() {
    Places& p = places();
    const std::lock_guard lock(p.mutex);
    return p.changes;
}

}  // namespace engine
