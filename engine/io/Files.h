#pragma once

#include <string>
#include <string_view>
#include <vector>

struct SDL_RWops;

namespace engine {

// Finds and reads the game's files by name.
//
// There are two kinds of folders. The resource roots contain the files that come with the game. The writable
// path contains downloaded files and everything that the game stores. Files outside these folders are never
// opened.
//
// A name is looked up in the search paths, in their order, and then in the resource roots. A search path is
// either a full path or a folder inside the resource roots. If a full path inside the writable path does not
// exist, a file with the same name in the resource roots is used instead.
//
// A root that begins with "app:" is inside an installed Android app. Folders inside an app cannot be listed,
// so the app contains a file "files.txt" with the names of all its files, one per line.
class Files {
public:
    static std::string getWritablePath();  // ends with "/"; can be called from any thread
    static void setWritablePath(const std::string& path);
    static void setResourceRoots(const std::vector<std::string>& roots);
    static std::vector<std::string> getResourceRoots();

    static void setSearchPaths(const std::vector<std::string>& paths);
    static std::vector<std::string> getSearchPaths();
    static void refresh();  // must be called after files were added or removed, because results are cached
    // Returns a number that changes whenever a name may lead to a different file than before. Use it to find
    // out whether your own cache is outdated.
    static int getChanges();

    static std::string fullPath(const std::string& name);  // empty if the file does not exist
    static bool exists(const std::string& name) { return !fullPath(name).empty(); }
    // Returns an empty text if the file does not exist. Can be called from any thread.
    static std::string read(const std::string& name);
    static SDL_RWops* open(const std::string& fullPath);  // takes a result of `fullPath`; null on failure
    // Looks for `name` in the folder that contains `file`. Returns the full path, or `name` itself if there
    // is no such file in that folder.
    static std::string findNeighbour(const std::string& file, const std::string& name);

    // Returns false if the name is empty or absolute, or if it contains "..", a backslash or a zero byte.
    // Names of files in subfolders are safe. Check all names that come from data.
    static bool isSafeName(std::string_view name);
};

}  // namespace engine
