#include "store/Packages.h"

#include <minizip/unzip.h>
#include <minizip/zip.h>
#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <utility>

#include "store/Log.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view updatePrefix = "update_";

bool isPlainName(const std::string& name) {
    const bool isFine = std::ranges::all_of(name, [](unsigned char letter) {
        return std::isalnum(letter) || letter == '_' || letter == '-' || letter == '.';
    });
    return isFine && !name.empty() && name.front() != '.' && name.find("..") == std::string::npos;
}

int numberIn(std::string_view text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::runtime_error cannotRead(const fs::path& file) {
    return std::runtime_error("Cannot read " + file.string());
}

bool isReadable(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    stream.peek();
    return stream.is_open() && !stream.bad();
}

// Throws if the file cannot be read to its end.
std::string contentOf(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    try {
        if (stream.is_open()) return {std::istreambuf_iterator<char>(stream), {}};
    } catch (const std::ios_base::failure&) {  // its message does not name the file
    }
    throw cannotRead(file);
}

// True if a folder contains this name. A broken link counts, too, so that the missing file is reported.
bool hasEntry(const fs::path& path) {
    std::error_code ignored;
    return fs::exists(fs::symlink_status(path, ignored));
}

// Returns all files in a folder and its subfolders. Throws if a folder cannot be read.
std::set<fs::path> filesIn(const fs::path& folder) {
    std::set<fs::path> files;
    for (const auto& entry : fs::directory_iterator(folder)) {
        if (entry.is_directory() && !entry.is_symlink()) files.merge(filesIn(entry.path()));
        // Broken links count as files, so that the missing file is reported.
        if (entry.is_regular_file() || !entry.exists()) files.insert(entry.path());
    }
    return files;
}

// Returns a checksum that changes when the files in a folder change.
std::string checksumOf(const fs::path& folder, const std::set<fs::path>& files) {
    uLong sum = 0;
    for (const fs::path& file : files) {
        const auto time = fs::last_write_time(file).time_since_epoch().count();
        // Permissions count, too: if a file can no longer be read, this is reported, even if the last zip
        // contains it.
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

void writeZip(const fs::path& zip, const fs::path& folder, const std::set<fs::path>& files,
              const std::string& checksum) {
    ZipWriter writer(zip);
    writer.add(folder.filename().string() + "/", "");
    for (const fs::path& file : files)
        writer.add(file.lexically_relative(folder.parent_path()).generic_string(), contentOf(file));
    writer.finish(checksum);
}

}  // namespace

Packages::Packages(fs::path folder, fs::path zips)
    : folder(std::move(folder)), zips(std::move(zips)), watch(this->folder) {}

std::optional<fs::path> Packages::find(const std::string& name) const {
    if (!isPlainName(name) || fs::path(name).extension() != ".zip") return std::nullopt;
    try {
        return pack(name);
    } catch (const std::exception& error) {
        writeLog("Cannot pack " + name + ": " + error.what());
        return std::nullopt;
    }
}

// Returns the up-to-date zip of a package, or nothing if there is no such package. Throws if a file cannot be
// read or written.
std::optional<fs::path> Packages::pack(const std::string& name) const {
    const fs::path readyMade = folder / name;
    const fs::path source = folder / readyMade.stem();
    const bool isReadyMade = hasEntry(readyMade);
    if (!isReadyMade && !hasEntry(source)) return std::nullopt;
    const fs::path zip = isReadyMade ? readyMade : zips / name;
    if (watch.hasChanged()) upToDate.clear();
    if (upToDate.contains(name) && fs::exists(zip)) return zip;
    if (isReadyMade) {
        if (!isReadable(zip)) throw cannotRead(zip);
    } else {
        packFolder(source, zip);
    }
    upToDate.insert(name);
    return zip;
}

// Zips a folder, unless the zip already contains the same files.
void Packages::packFolder(const fs::path& source, const fs::path& zip) const {
    const auto files = filesIn(source);
    const std::string checksum = checksumOf(source, files);
    if (checksumIn(zip) == checksum) return;
    std::error_code ignored;  // if this fails, writing the zip fails, too
    fs::create_directories(zips, ignored);
    // The zip is written under another name first, so that a killed server or a full disk never leaves an
    // incomplete package.
    const fs::path partial = zip.string() + ".half";
    try {
        writeZip(partial, source, files, checksum);
        fs::rename(partial, zip);
    } catch (...) {
        fs::remove(partial, ignored);  // frees the disk space again
        throw;
    }
}

// Returns the numbers of all updates. Other files in the folder are ignored.
std::set<int> Packages::versions() const {
    std::set<int> all;
    if (!fs::is_directory(folder)) return all;
    for (const auto& entry : fs::directory_iterator(folder)) {
        const std::string name = entry.path().filename().string();
        if (!name.starts_with(updatePrefix)) continue;
        const int number = numberIn(std::string_view(name).substr(updatePrefix.size()));
        const std::string update = std::string(updatePrefix) + std::to_string(number);
        if (name == update || name == update + ".zip") all.insert(number);
    }
    return all;
}

void Packages::describeUpdates(const std::string& version, Json& reply) const {
    Json files = Json::list();
    double megabytes = 0;
    std::string latest;
    // After an error, the reply contains no updates: without a reply, players could not start the game.
    try {
        const std::set<int> all = versions();
        for (auto newer = all.upper_bound(numberIn(version)); newer != all.end(); ++newer) {
            const std::string name = std::string(updatePrefix) + std::to_string(*newer) + ".zip";
            const auto file = find(name);
            if (!file) break;  // players who install a later update never ask for this one again
            megabytes += static_cast<double>(fs::file_size(*file)) / 1'048'576;
            files.add(name);
            latest = std::to_string(*newer);
        }
    } catch (const std::exception& error) {
        writeLog(error.what());
    }
    if (files.empty()) return;
    reply.set("latest_resource_version", latest).set("update_files", files).set("upadte_size", megabytes);
}
