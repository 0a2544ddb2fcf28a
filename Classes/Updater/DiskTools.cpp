// Helpers for code that writes files: the reasons for failures, folders and safe names.
#include "Updater/DiskTools.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <string_view>

#include "Tools/LocalMultiLanguage.h"
#include "engine/base/Log.h"
#include "engine/io/Files.h"

using namespace engine;

WriteTrouble whyNotWritten(size_t bytes) {
    std::string folder = Files::getWritablePath();
    // If the disk is full, the game's folder may not exist yet. In that case, measure the free space in the
    // home directory, which is on the same disk.
    if (const char* home = std::getenv("HOME"); folder.empty() && home) folder = home;
    std::error_code problem;
    const auto space = std::filesystem::space(folder, problem);
    constexpr size_t spare = 64 << 10;  // for the file system itself
    return !problem && space.available < bytes + spare ? WriteTrouble::NoRoom : WriteTrouble::NoRight;
}

std::string wordsFor(WriteTrouble trouble) {
    const char* const key = trouble == WriteTrouble::NoRoom ? "key_L20" : "key_L21";
    return LocalMultiLanguage::getInstance()->ConvertByLanguage(key);
}

bool createFoldersFor(const std::string& root, const std::string& file) {
    const std::filesystem::path folder = std::filesystem::path(root + file).parent_path();
    std::error_code problem;
    std::filesystem::create_directories(folder, problem);
    if (problem) log("can not create directory %s", folder.c_str());
    return !problem;
}

// Callers append the name to their folder, so a leading "/" is harmless.
bool staysInside(const std::string& name) {
    const size_t start = name.find_first_not_of('/');
    return start != std::string::npos && Files::isSafeName(std::string_view(name).substr(start));
}

bool isProtected(const std::string& name) {
    const auto path = std::filesystem::path(name).relative_path().lexically_normal();
    const std::string top = path.empty() ? "" : path.begin()->string();
    constexpr std::string_view names[] = {"server",      "joined",  "guest.key",
                                          "fetched.txt", "log.txt", "log-before.txt"};
    const bool isSettings = top.starts_with("settings.db");  // also its journal
    return isSettings || std::ranges::find(names, top) != std::end(names);
}

void flushToDisk() {
#ifdef __ANDROID__
    sync();
#else
    const int folder = open(Files::getWritablePath().c_str(), O_RDONLY | O_DIRECTORY);
    if (folder < 0) return;
    syncfs(folder);
    close(folder);
#endif
}
