#pragma once

#include <string>
#include <string_view>
#include <vector>

struct SDL_RWops;

namespace engine {

// Reads the game's files by name, through a list of folders.
//
// A folder of the list is a full path or lies below the resource roots. The first hit wins. A full path
// below the writable path that does not exist is looked for under the same name in the roots. Nothing
// outside the writable path and the roots is opened.
//
// A root that begins with "app:" lies inside an installed app, where files cannot be looked for: "files.txt"
// there names all others, one a line.
class Files {
public:
    static std::string getWritablePath();  // ends with "/"; from any thread
    static void setWritablePath(const std::string& path);
    static void setResourceRoots(const std::vector<std::string>& roots);
    static std::vector<std::string> getResourceRoots();

    static void setSearchPaths(const std::vector<std::string>& paths);
    static std::vector<std::string> getSearchPaths();
    static void forgetHits();  // a file came or went
    static int getChanges();   // how often names may have got another meaning since the start

    static std::string fullPath(const std::string& name);  // "" when there is none
    static bool exists(const std::string& name) { return !fullPath(name).empty(); }
    static std::string read(const std::string& name);     // whole, as bytes; "" when missing; from any thread
    static SDL_RWops* open(const std::string& fullPath);  // for who reads piece by piece; null when missing

    // Whether a name made from data may be used: not empty, not absolute, no ".." part, no backslash, no
    // zero byte. Sub-folders are fine.
    static bool isSafeName(std::string_view name);
};

}  // namespace engine
