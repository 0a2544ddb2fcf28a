#pragma once

#include <string>
#include <vector>

// The list of all files that the game has downloaded, in the writable folder.
//
// Downloaded files replace those of the app. An updated app deletes them, because its own files may be newer.
// It only deletes files in this list, because the folder may contain other programs' files. So add every file
// and package before you write it.
class DownloadedFiles {
public:
    static bool add(const std::vector<std::string>& files);  // false if the list cannot be written
    static void removeAll();
    static void removeUnfinished();  // deletes packages, and files that were not written completely
};
