#include "store/Packages.h"

#include <minizip/unzip.h>
#include <minizip/zip.h>
#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "store/Log.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view updates = "update_";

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

bool addEntry(zipFile zip, const std::string& name, const std::string& content) {
    return zipOpenNewFileInZip(zip, name.c_str(), nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED,
                               Z_DEFAULT_COMPRESSION) == ZIP_OK &&
           zipWriteInFileInZip(zip, content.data(), static_cast<unsigned>(content.size())) == ZIP_OK &&
           zipCloseFileInZip(zip) == ZIP_OK;
}

// False if the file cannot be opened or is a broken link.
bool isReadable(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    stream.peek();
    return stream.is_open() && !stream.bad();
}

// Returns nothing if the file cannot be read to its end.
std::optional<std::string> contentOf(const fs::path& file) {
    try {
        std::ifstream stream(file, std::ios::binary);
        if (stream.is_open()) return std::string{std::istreambuf_iterator<char>(stream), {}};
    } catch (const std::ios_base::failure&) {
    }
    return std::nullopt;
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
        const auto rights = static_cast<unsigned>(fs::status(file).permissions());
        const std::string line = file.lexically_relative(folder).generic_string() + "\n" +
                                 std::to_string(fs::file_size(file)) + "\n" + std::to_string(time) + "\n" +
                                 std::to_string(rights) + "\n";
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

// Zips a folder. Returns the file that could not be read or written, or an empty path if there was no
// problem.
fs::path createZip(const fs::path& folder, const std::set<fs::path>& files, const fs::path& target,
                   const std::string& checksum) {
    const auto unreadable = std::ranges::find_if_not(files, isReadable);
    if (unreadable != files.end()) return *unreadable;
    // The zip is written under another name first, so that a killed server or a full disk never leaves an
    // incomplete package.
    const fs::path partial = target.string() + ".half";
    const zipFile zip = zipOpen(partial.c_str(), APPEND_STATUS_CREATE);
    if (!zip) return partial;
    fs::path failed = addEntry(zip, folder.filename().string() + "/", "") ? fs::path() : partial;
    for (auto file = files.begin(); failed.empty() && file != files.end(); ++file) {
        const std::string name = file->lexically_relative(folder.parent_path()).generic_string();
        const auto content = contentOf(*file);
        if (!content) {
            failed = *file;
        } else if (!addEntry(zip, name, *content)) {
            failed = partial;
        }
    }
    if (zipClose(zip, checksum.c_str()) != ZIP_OK && failed.empty()) failed = partial;
    if (failed.empty()) fs::rename(partial, target);
    fs::remove(partial);  // after an error, this frees the disk space again
    return failed;
}

}  // namespace

Packages::Packages(fs::path folder, fs::path zips)
    : folder(std::move(folder)), zips(std::move(zips)), watch(this->folder) {}

std::optional<fs::path> Packages::find(const std::string& name) const {
    if (!isPlainName(name) || fs::path(name).extension() != ".zip") return std::nullopt;
    try {
        return pack(name);
    } catch (const std::exception& error) {
        note("Cannot pack " + name + ": " + error.what());
        return std::nullopt;
    }
}

std::optional<fs::path> Packages::pack(const std::string& name) const {
    const auto exists = [](const fs::path& path) {
        std::error_code ignored;
        return fs::exists(fs::symlink_status(path, ignored));
    };
    const fs::path finished = folder / name, source = folder / finished.stem(), zip = zips / name;
    const bool isFinished = exists(finished);
    if (!isFinished && !exists(source)) return std::nullopt;
    if (watch.hasChanged()) checked.clear();
    const fs::path& packed = isFinished ? finished : zip;
    if (checked.contains(name) && fs::exists(packed)) return packed;
    if (isFinished) {
        if (!isReadable(finished)) throw std::runtime_error(finished.string());
    } else {
        std::error_code ignored;  // if this fails, writing the zip fails, too
        fs::create_directories(zips, ignored);
        const auto files = filesIn(source);
        const std::string checksum = checksumOf(source, files);
        if (checksumIn(zip) != checksum) {
            const fs::path failed = createZip(source, files, zip, checksum);
            if (!failed.empty()) throw std::runtime_error(failed.string());
        }
    }
    checked.insert(name);
    return packed;
}

// Returns the numbers of all updates. Other files in the folder are ignored.
std::set<int> Packages::versions() const {
    std::set<int> all;
    if (!fs::is_directory(folder)) return all;
    for (const auto& entry : fs::directory_iterator(folder)) {
        const std::string name = entry.path().filename().string();
        if (!name.starts_with(updates)) continue;
        const int number = numberIn(std::string_view(name).substr(updates.size()));
        const std::string update = std::string(updates) + std::to_string(number);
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
            const std::string name = std::string(updates) + std::to_string(*newer) + ".zip";
            const auto file = find(name);
            if (!file) break;  // players who install a later update never ask for this one again
            megabytes += static_cast<double>(fs::file_size(*file)) / 1'048'576;
            files.add(name);
            latest = std::to_string(*newer);
        }
    } catch (const std::exception& error) {
        note(error.what());
    }
    if (files.empty()) return;
    reply.set("latest_resource_version", latest).set("update_files", files).set("upadte_size", megabytes);
}
