// Packs a folder into a zip file. The comment of the zip is a checksum of the packed files, so that an
// unchanged folder is not packed again after a restart of the server.
#include "store/ZipFolder.h"

#include <minizip/unzip.h>
#include <minizip/zip.h>
#include <zlib.h>

#include <fstream>
#include <iterator>
#include <set>
#include <stdexcept>
#include <string>
#include <utility>

namespace fs = std::filesystem;

namespace {

// Throws if the file cannot be read to its end.
std::string contentOf(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    try {
        if (stream.is_open()) return {std::istreambuf_iterator<char>(stream), {}};
    } catch (const std::ios_base::failure&) {
        // Reading has failed. The exception below names the file, unlike this one.
    }
    throw std::runtime_error("Cannot read " + file.string());
}

// Returns all files in a folder and its subfolders. Does not follow links to other folders.
std::set<fs::path> filesIn(const fs::path& folder) {
    std::set<fs::path> files;
    for (const auto& entry : fs::directory_iterator(folder)) {
        if (entry.is_directory() && !entry.is_symlink()) files.merge(filesIn(entry.path()));
        const bool isBrokenLink = !entry.exists();  // returned, too, so that the missing file is reported
        if (entry.is_regular_file() || isBrokenLink) files.insert(entry.path());
    }
    return files;
}

// Returns a checksum that changes when the files in a folder change. It also covers their sizes, because a
// corrected file may keep its old modification time.
std::string checksumOf(const fs::path& folder, const std::set<fs::path>& files) {
    uLong sum = 0;
    for (const fs::path& file : files) {
        const auto time = fs::last_write_time(file).time_since_epoch().count();
        // The checksum also depends on the permissions. Otherwise, a file that has become unreadable would go
        // unnoticed, because the last zip still contains it.
        const auto permissions = static_cast<unsigned>(fs::status(file).permissions());
        const std::string line = file.lexically_relative(folder).generic_string() + "\n" +
                                 std::to_string(fs::file_size(file)) + "\n" + std::to_string(time) + "\n" +
                                 std::to_string(permissions) + "\n";
        sum = crc32_z(sum, reinterpret_cast<const Bytef*>(line.data()), line.size());
    }
    return std::to_string(sum);
}

// Returns the checksum that is stored in a zip, or "" if there is none.
std::string checksumIn(const fs::path& zip) {
    const unzFile file = unzOpen(zip.c_str());
    if (!file) return "";
    char checksum[32] = "";
    unzGetGlobalComment(file, checksum, sizeof checksum - 1);
    unzClose(file);
    return checksum;
}

// A zip file that is being written.
class ZipWriter {
public:
    explicit ZipWriter(const fs::path& file) : file(file), zip(zipOpen(file.c_str(), APPEND_STATUS_CREATE)) {
        check(zip != nullptr);
    }
    ~ZipWriter() {
        if (zip) zipClose(zip, nullptr);
    }
    ZipWriter(const ZipWriter&) = delete;
    ZipWriter& operator=(const ZipWriter&) = delete;

    void add(const std::string& name, const std::string& content) {
        check(zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                                  Z_DEFAULT_COMPRESSION) == ZIP_OK);
        check(zipWriteInFileInZip(zip, content.data(), static_cast<unsigned>(content.size())) == ZIP_OK);
        check(zipCloseFileInZip(zip) == ZIP_OK);
    }
    void finish(const std::string& comment) {
        check(zipClose(std::exchange(zip, nullptr), comment.c_str()) == ZIP_OK);
    }

private:
    void check(bool isWritten) const {
        if (!isWritten) throw std::runtime_error("Cannot write " + file.string());
    }

    fs::path file;
    zipFile zip;
};

void writeZip(const fs::path& folder, const std::set<fs::path>& files, const std::string& checksum,
              const fs::path& zip) {
    ZipWriter writer(zip);
    // The client strips the top folder from all paths. The first entry tells it the name of this folder.
    writer.add(folder.filename().string() + "/", "");
    for (const fs::path& file : files)
        writer.add(file.lexically_relative(folder.parent_path()).generic_string(), contentOf(file));
    writer.finish(checksum);
}

}  // namespace

void zipFolder(const fs::path& folder, const fs::path& zip) {
    const auto files = filesIn(folder);
    const std::string checksum = checksumOf(folder, files);
    if (checksumIn(zip) == checksum) return;
    // The zip is written under another name first, so that a killed server or a full disk never leaves an
    // incomplete package.
    const fs::path partial = zip.string() + ".half";
    try {
        writeZip(folder, files, checksum, partial);
        fs::rename(partial, zip);
    } catch (...) {
        std::error_code ignored;
        fs::remove(partial, ignored);  // frees the disk space again
        throw;
    }
}
