// Unpacks a downloaded zip package. All names and sizes are checked first, so that a package cannot write
// files outside its folder, replace the player's progress or fill the disk.
#include "Updater/ZipPackage.h"

#include <minizip/unzip.h>

#include <algorithm>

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

std::string withoutFolder(const std::string& folder, const std::string& name) {
    return name.starts_with(folder) ? name.substr(folder.size()) : name;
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
    const std::optional<std::vector<std::string>> names = readNames();
    if (!names) return false;
    log("start uncompressing");
    entryCount = names->size();

    const std::string removedFolder = keepRoot ? "" : topFolderOf(*names);
    std::vector<std::string> files;
    for (const std::string& name : *names) files.push_back(withoutFolder(removedFolder, name));
    if (const auto found = std::ranges::find_if(files, isProtected); found != files.end()) {
        log("the package would replace %s", found->c_str());
        return false;
    }
    if (!DownloadedFiles::add(files)) return reportNotWritten();  // listed first, so that all can be deleted
    for (size_t i = 0; i < files.size(); ++i) {
        if (i > 0 && unzGoToNextFile(zip) != UNZ_OK) {
            log("can not read next file");
            return false;
        }
        currentEntry = names->at(i);
        entryIndex = i;
        const std::string& file = files[i];
        if (file.empty()) continue;  // the top folder itself
        if (!createFoldersFor(folder, file)) return reportNotWritten();
        const bool isFolder = file.ends_with('/');
        if (!isFolder && !unpackEntry(folder + file)) return false;
    }
    flushToDisk();
    log("end uncompressing");
    return true;
}

// Returns the names of all entries, and goes back to the first entry. Returns nothing if an entry cannot be
// read or would be written outside the folder, or if the entries are too large.
std::optional<std::vector<std::string>> ZipPackage::readNames() {
    unz_global_info info;
    if (unzGetGlobalInfo(zip, &info) != UNZ_OK) {
        log("can not read file global info of %s", path.c_str());
        return {};
    }
    std::vector<std::string> names;
    std::uint64_t freeBytes = maxBytes;
    for (uLong i = 0; i < info.number_entry; ++i) {
        char name[512];
        unz_file_info64 entry;
        const bool isRead =
            (i == 0 || unzGoToNextFile(zip) == UNZ_OK) &&
            unzGetCurrentFileInfo64(zip, &entry, name, sizeof name, nullptr, 0, nullptr, 0) == UNZ_OK;
        if (!isRead || entry.size_filename >= sizeof name) {
            log("can not read file info");
            return {};
        }
        names.emplace_back(name, entry.size_filename);
        if (!staysInside(names.back())) {  // also rejects ".." after the top folder
            log("unsafe name in the package: %s", names.back().c_str());
            return {};
        }
        if (entry.uncompressed_size > freeBytes) {
            log("the package is too large: %s", path.c_str());
            return {};
        }
        freeBytes -= entry.uncompressed_size;
    }
    const bool canStart = names.empty() || unzGoToFirstFile(zip) == UNZ_OK;
    return canStart ? std::optional(names) : std::nullopt;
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
    if (isCopied && isChecksumRight) {
        if (file.finish()) return true;
        reportNotWritten();
    }
    log("can not unpack %s", target.c_str());
    return false;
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

// Must run before the incomplete file is deleted, because that frees some space, and the disk would no longer
// look full.
bool ZipPackage::reportNotWritten() {
    trouble = whyNotWritten();
    return false;
}
