// Keeps a list of the downloaded files, and deletes them.
#include "Updater/DownloadedFiles.h"

#include <filesystem>
#include <fstream>

#include "Updater/DiskTools.h"
#include "Updater/FileTools.h"
#include "Updater/NewFile.h"
#include "engine/io/Files.h"

using namespace engine;

namespace {

constexpr const char* listName = "fetched.txt";

// Skips names that the game must not delete. A server could add them, for example with a line break in the
// name of a file.
std::vector<std::string> listedFiles() {
    std::ifstream list(Files::getWritablePath() + listName);
    std::vector<std::string> files;
    for (std::string file; std::getline(list, file);) {
        if (staysInside(file) && !isProtected(file)) files.push_back(file);
    }
    return files;
}

// `DownLoadNode` names a package after the time of its download, for example "1700000000.zip".
bool isPackage(const std::string& file) {
    return file.ends_with(".zip") && file.find_first_not_of("0123456789") == file.size() - 4;
}

}  // namespace

bool DownloadedFiles::add(const std::vector<std::string>& files) {
    std::ofstream list(Files::getWritablePath() + listName, std::ios::app);
    for (const std::string& file : files) list << file << '\n';
    list.close();
    return bool(list);
}

void DownloadedFiles::removeAll() {
    const std::string folder = Files::getWritablePath();
    std::error_code ignored;
    for (const std::string& file : listedFiles()) std::filesystem::remove(folder + file, ignored);
    std::filesystem::remove(folder + listName, ignored);
    Files::refresh();
}

// Also deletes unfinished files from the app's archive, which is unpacked to the same folder.
void DownloadedFiles::removeUnfinished() {
    const std::string folder = Files::getWritablePath();
    if (folder.empty()) return;
    std::error_code ignored;
    auto removeTemporary = [&](const std::string& file) {
        if (staysInside(file)) std::filesystem::remove(folder + file + NewFile::ending, ignored);
    };
    for (const FileEntity& entry : FileTools::shareInstance()->m_entries) removeTemporary(entry.filepath);
    for (const std::string& file : listedFiles()) {
        removeTemporary(file);
        if (isPackage(file)) std::filesystem::remove(folder + file, ignored);  // not unpacked completely
    }
}
