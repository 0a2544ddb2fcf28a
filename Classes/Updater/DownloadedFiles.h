#pragma once

#include <string>
#include <vector>

// The list of all files that the game has downloaded, in the writable folder.
//
// Downloaded files replace those of the app. A newer app may contain newer files, so it deletes the
// downloaded ones, but the folder may also contain other programs' files. So add every file and every package
// to this list before you write it.
class DownloadedFiles {
public:
    static bool add(const std::vector<std::string>& files);  // false if the list cannot be written
    static void removeAll();
    static void removeUnfinished();  // deletes packages, and files that were not written completely
};
