#include "engine/io/Files.h"

#include <sys/stat.h>

#include <algorithm>
#include <fstream>
#include <mutex>
#include <unordered_map>

namespace engine {
namespace {

struct Places {
    std::recursive_mutex guard;
    std::string writable;  // empty until the host has told it
    std::vector<std::string> roots;
    std::vector<std::string> searchPaths;
    std::unordered_map<std::string, std::string> hits;  // name -> full path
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
    struct stat info;
    return stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}

bool climbs(std::string_view path) {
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

// A full path as it stands, or what the roots have under the same name.
std::string findFull(const Places& p, const std::string& path) {
    if (climbs(path)) return "";
    if (!p.writable.empty() && path.starts_with(p.writable)) {
        return isFile(path) ? path : findInRoots(p, path.substr(p.writable.size()));
    }
    auto holds = [&](const std::string& root) { return path.starts_with(root); };
    return std::ranges::any_of(p.roots, holds) && isFile(path) ? path : "";
}

std::string findNamed(const Places& p, const std::string& name) {
    for (const auto& folder : p.searchPaths) {
        const std::string below = folder + name;
        std::string path = folder.starts_with('/') ? findFull(p, below) : findInRoots(p, below);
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
    for (const auto& root : roots) places().roots.push_back(asFolder(root));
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
    if (name.starts_with('/')) {
        path = findFull(p, name);
    } else if (isSafeName(name)) {
        path = findNamed(p, name);
    }
    if (!path.empty()) p.hits.emplace(name, path);  // a missing file may still come
    return path;
}

std::string Files::read(const std::string& name) {
    std::string path = fullPath(name);
    if (path.empty()) return "";
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file) return "";
    std::string bytes(static_cast<size_t>(file.tellg()), '\0');
    file.seekg(0);
    file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    bytes.resize(static_cast<size_t>(file.gcount()));
    return bytes;
}

bool Files::isSafeName(std::string_view name) {
    return !name.empty() && name.front() != '/' && name.find('\\') == std::string_view::npos &&
           name.find('\0') == std::string_view::npos && !climbs(name);
}

}  // namespace engine
