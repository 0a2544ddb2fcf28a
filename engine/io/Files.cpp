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

// The beginning of roots inside an installed Android app. Only SDL can read files there.
constexpr std::string_view inApp = "app:";

struct Places {
    std::recursive_mutex guard;
    std::string writable;  // empty until the host has set it
    std::vector<std::string> roots;
    std::vector<std::string> searchPaths;
    std::unordered_map<std::string, std::string> hits;  // full paths by name
    std::unordered_set<std::string> filesInApp;         // full paths
    int changes = 0;
};

Places& places() {
    static auto* all = new Places;
    return *all;
}

std::string asFolder(std::string path) {
    if (!path.empty() && path.back() != '/') path += '/';
    return path;
}

bool isFile(const std::string& path) {
    if (path.starts_with(inApp)) return places().filesInApp.contains(path);
    struct stat info;
    return stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}

std::string readWhole(const std::string& path) {
    SDL_RWops* file = Files::open(path);
    if (!file) return "";
    std::string bytes(static_cast<size_t>(std::max<Sint64>(SDL_RWsize(file), 0)), '\0');
    bytes.resize(SDL_RWread(file, bytes.data(), 1, bytes.size()));
    SDL_RWclose(file);
    return bytes;
}

// Whether the path contains "..".
bool leavesFolder(std::string_view path) {
    while (!path.empty()) {
        size_t slash = path.find('/');
        if (path.substr(0, slash) == "..") return true;
        if (slash == std::string_view::npos) return false;
        path.remove_prefix(slash + 1);
    }
    return false;
}

std::string findInRoots(const Places& p, const std::string& name) {
    for (const auto& root : p.roots) {
        if (isFile(root + name)) return root + name;
    }
    return "";
}

std::string findFullPath(const Places& p, const std::string& path) {
    if (leavesFolder(path)) return "";
    if (!p.writable.empty() && path.starts_with(p.writable)) {
        return isFile(path) ? path : findInRoots(p, path.substr(p.writable.size()));
    }
    const bool isInRoot =
        std::ranges::any_of(p.roots, [&](const std::string& root) { return path.starts_with(root); });
    return isInRoot && isFile(path) ? path : "";
}

std::string findByName(const Places& p, const std::string& name) {
    for (const auto& folder : p.searchPaths) {
        const std::string file = folder + name;
        std::string path = folder.starts_with('/') ? findFullPath(p, file) : findInRoots(p, file);
        if (!path.empty()) return path;
    }
    return findInRoots(p, name);
}

}  // namespace

std::string Files::getWritablePath() {
    std::lock_guard lock(places().guard);
    return places().writable;
}

void Files::setWritablePath(const std::string& path) {
    std::lock_guard lock(places().guard);
    places().writable = asFolder(path);
    forgetHits();
}

void Files::setResourceRoots(const std::vector<std::string>& roots) {
    std::lock_guard lock(places().guard);
    places().roots.clear();
    places().filesInApp.clear();
    for (const auto& root : roots) {
        const bool isInside = root.starts_with(inApp);
        places().roots.push_back(isInside && root.size() == inApp.size() ? root : asFolder(root));
        if (!isInside) continue;
        const std::string& folder = places().roots.back();
        std::istringstream names(readWhole(folder + "files.txt"));
        for (std::string name; std::getline(names, name);) places().filesInApp.insert(folder + name);
    }
    forgetHits();
}

std::vector<std::string> Files::getResourceRoots() {
    std::lock_guard lock(places().guard);
    return places().roots;
}

void Files::setSearchPaths(const std::vector<std::string>& paths) {
    std::lock_guard lock(places().guard);
    places().searchPaths.clear();
    for (const auto& path : paths) places().searchPaths.push_back(asFolder(path));
    forgetHits();
}

std::vector<std::string> Files::getSearchPaths() {
    std::lock_guard lock(places().guard);
    return places().searchPaths;
}

void Files::forgetHits() {
    std::lock_guard lock(places().guard);
    places().hits.clear();
    ++places().changes;
}

int Files::getChanges() {
    std::lock_guard lock(places().guard);
    return places().changes;
}

std::string Files::fullPath(const std::string& name) {
    Places& p = places();
    std::lock_guard lock(p.guard);
    if (auto hit = p.hits.find(name); hit != p.hits.end()) return hit->second;
    std::string path;
    if (name.starts_with('/') || name.starts_with(inApp)) {
        path = findFullPath(p, name);
    } else if (isSafeName(name)) {
        path = findByName(p, name);
    }
    if (!path.empty())
        p.hits.emplace(name, path);  // missing files are not remembered, because they may be added
    return path;
}

std::string Files::read(const std::string& name) {
    std::string path = fullPath(name);
    return path.empty() ? "" : readWhole(path);
}

SDL_RWops* Files::open(const std::string& fullPath) {
    const size_t from = fullPath.starts_with(inApp) ? inApp.size() : 0;
    return SDL_RWFromFile(fullPath.c_str() + from, "rb");
}

bool Files::isSafeName(std::string_view name) {
    return !name.empty() && name.front() != '/' && name.find('\\') == std::string_view::npos &&
           name.find('\0') == std::string_view::npos && !leavesFolder(name);
}

}  // namespace engine
