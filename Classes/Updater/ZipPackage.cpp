// Unpacks a downloaded zip package. Every name is checked first, so that a package cannot write files outside
// its folder.
#include "Updater/ZipPackage.h"

#include <minizip/unzip.h>

#include "Updater/DownloadedFiles.h"
#include "Updater/NewFile.h"
#include "engine/base/Log.h"

using engine::log;

namespace {

// Returns the package's top folder, for example "update/", or "" if it has none. The top folder is always the
// first entry.
std::string topFolderOf(const std::vector<std::string>& names) {
    return !names.empty() && names[0].ends_with('/') ? names[0] : "";
}

std::vector<std::string> withoutFolder(const std::string& folder, std::vector<std::string> names) {
    for (std::string& name : names) {
        if (!folder.empty() && name.starts_with(folder)) name.erase(0, folder.size());
    }
    return names;
}

}  // namespace

ZipPackage::ZipPackage(const std::string& path) : path(path), zip(unzOpen(path.c_str())) {}

ZipPackage::~ZipPackage() {
    if (zip) unzClose(zip);
}

bool ZipPackage::unpackTo(const std::string& folder, bool keepRoot) {
    if (!zip) {
        log("can not open downloaded zip file %s", path.c_str());
        return false;
    }
    std::vector<std::string> names;
    if (!readNames(names)) return false;
    log("start uncompressing");
    entryCount = names.size();

    const std::vector<std::string> files = keepRoot ? names : withoutFolder(topFolderOf(names), names);
    if (!DownloadedFiles::add(files)) return reportNotWritten();  // first, so that all files can be deleted
    for (size_t i = 0; i < files.size(); ++i) {
        currentEntry = names[i];
        entryIndex = i;
        const std::string& file = files[i];  // "" for the top folder
        if (!file.empty() && !createFoldersFor(folder, file)) return reportNotWritten();
        const bool isFolder = file.empty() || file.ends_with('/');
        if (!isFolder && !unpackEntry(folder + file)) return false;
        if (i + 1 < files.size() && unzGoToNextFile(zip) != UNZ_OK) {
            log("can not read next file");
            return false;
        }
    }
    flushToDisk();
    log("end uncompressing");
    return true;
}

// Reads the names of all entries and returns to the first entry. Returns false if an entry cannot be read, or
// if it would be written outside the folder.
bool ZipPackage::readNames(std::vector<std::string>& names) {
    unz_global_info info;
    if (unzGetGlobalInfo(zip, &info) != UNZ_OK) {
        log("can not read file global info of %s", path.c_str());
        return false;
    }
    for (uLong i = 0; i < info.number_entry; ++i) {
        char name[512];
        unz_file_info entry;
        if ((i > 0 && unzGoToNextFile(zip) != UNZ_OK) ||
            unzGetCurrentFileInfo(zip, &entry, name, sizeof name, nullptr, 0, nullptr, 0) != UNZ_OK ||
            entry.size_filename >= sizeof name) {
            log("can not read file info");
            return false;
        }
        names.emplace_back(name, entry.size_filename);
        if (!staysInside(names.back())) {  // also rejects ".." after the top folder
            log("unsafe name in the package: %s", names.back().c_str());
            return false;
        }
    }
    return unzGoToFirstFile(zip) == UNZ_OK || names.empty();
}

// Writes the current entry to a file. Returns false if the entry is damaged or the file cannot be written.
bool ZipPackage::unpackEntry(const std::string& target) {
    if (unzOpenCurrentFile(zip) != UNZ_OK) {
        log("can not open file %s", target.c_str());
        return false;
    }
    NewFile file(target);
    const bool isCopied = copyEntry(file);
    const bool isChecksumRight = unzCloseCurrentFile(zip) == UNZ_OK;
    const bool isUnpacked = isCopied && isChecksumRight && (file.finish() || reportNotWritten());
    if (!isUnpacked) log("can not unpack %s", target.c_str());
    return isUnpacked;
}

bool ZipPackage::copyEntry(NewFile& file) {
    char bytes[8192];
    while (true) {
        const int count = unzReadCurrentFile(zip, bytes, sizeof bytes);
        if (count == 0) return true;
        if (count < 0) {
            log("can not read zip file %s, error code is %d", path.c_str(), count);
            return false;
        }
        if (!file.write(bytes, static_cast<size_t>(count))) return reportNotWritten();
    }
}

// Must run before the incomplete file is deleted. Deleting it frees some space, so the disk would no longer
// look full.
bool ZipPackage::reportNotWritten() {
    trouble = whyNotWritten();
    return false;
}
